import { createReaders } from './createReaders';
import { createSpeaking } from './createSpeaking';

export type Traffic = ReturnType<typeof createTraffic>;

/** What people of the hall say to each other. One of them can fill neither the memory nor everybody's time. */
export const createTraffic = () => ({ ...createReaders(), ...createSpeaking() });
