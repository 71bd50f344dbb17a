/*
 * Tests the watcher with a fake Worker and fake timers: messages and exits are emitted by hand,
 * and `threads` lists the workers in the order they were made.
 */
import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import { watchThread } from './watchThread';

const threads: (EventEmitter & { terminate: () => void })[] = [];
vi.mock('node:worker_threads', () => ({
  Worker: class extends EventEmitter {
    terminate = vi.fn();
    constructor() {
      super();
      threads.push(this);
    }
  },
}));
vi.spyOn(console, 'error').mockImplementation(() => {});

beforeEach(() => {
  threads.length = 0;
  vi.useFakeTimers();
});

test('a silent thread is ended, but not since the laptop was asleep', () => {
  watchThread({ name: 'hall', file: '', memoryMb: 1, data: {}, onStart: () => {} });
  const [thread] = threads;
  thread!.emit('message', { kind: 'ready', value: null });
  // Moves the clock without firing timers, so eight hours count as no look at all.
  vi.setSystemTime(Date.now() + 8 * 3600_000);
  vi.advanceTimersByTime(1000);
  expect(thread!.terminate).not.toHaveBeenCalled();
  // The look after waking was the first; the twentieth reaches 20 seconds of silence.
  vi.advanceTimersByTime(20_000);
  expect(thread!.terminate).toHaveBeenCalled();
});

test('a thread that can’t start again in the middle of the day, as on a full disk, goes on trying', () => {
  watchThread({ name: 'database', file: '', memoryMb: 1, data: {}, onStart: () => {} });
  threads[0]!.emit('message', { kind: 'ready', value: null });
  threads[0]!.emit('exit');
  threads[1]!.emit('message', { kind: 'refused', sentence: 'The disk is full.' });
  // Enough for the five-second pause after a refusal.
  vi.advanceTimersByTime(10_000);
  expect(threads[1]!.terminate).toHaveBeenCalled();
  // The fake `terminate` emits nothing, so the exit is emitted here.
  threads[1]!.emit('exit');
  expect(threads).toHaveLength(3);
});
