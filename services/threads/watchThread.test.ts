import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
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

test('a silent thread is ended, but not since the laptop was asleep', () => {
  vi.useFakeTimers();
  watchThread({ name: 'hall', file: '', memoryMb: 1, data: {}, onStart: () => {} });
  const [thread] = threads;
  thread!.emit('message', { kind: 'ready', value: null });
  vi.setSystemTime(Date.now() + 8 * 3600_000);
  vi.advanceTimersByTime(1000);
  expect(thread!.terminate).not.toHaveBeenCalled();
  vi.advanceTimersByTime(20_000);
  expect(thread!.terminate).toHaveBeenCalled();
});
