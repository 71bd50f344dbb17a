import type { Outgoing } from './Outgoing';

/** Of the longest list of matches, thirty judges take in less. */
const MUCH_BYTES = 20_000_000;
const SLICE_MS = 5;

/** What is much for all together goes to a few at a time: given to thousands at once, it would hold up every tap. */
export function handOut(message: Outgoing, listeners: { deliver: (message: Outgoing) => void }[]) {
  const isMuch = message.data.length * listeners.length > MUCH_BYTES;
  const sliceEnd = isMuch ? performance.now() + SLICE_MS : Infinity;
  while (listeners.length > 0 && performance.now() < sliceEnd) listeners.shift()!.deliver(message);
  if (listeners.length > 0) setImmediate(handOut, message, listeners);
}
