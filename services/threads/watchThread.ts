import { resolve } from 'node:path';
import { Worker, type MessagePort, type TransferListItem } from 'node:worker_threads';
import { StartRefusal } from '../StartRefusal';

const SILENCE_MS = 20_000;
/** A slow laptop may make its database for minutes, without a word in between. */
const START_SILENCE_MS = 300_000;
const LOOK_EVERY_MS = 1000;
const REFUSED_PAUSE_MS = 5000;

/** What a thread tells the one that watches it. */
export type ThreadMessage<Ready> =
  | { kind: 'alive' }
  | { kind: 'ready'; value: Ready }
  /** The sentence why it cannot start. */
  | { kind: 'refused'; sentence: string };

type ThreadOptions = {
  name: string;
  /** From the project's folder. */
  file: string;
  memoryMb: number;
  data: object;
  /** Each time the thread has started: it needs a port to the other one. */
  onStart: () => void;
};

/**
 * Keeps a thread running: one that ended, ran out of memory or fell silent is started again, and the log says why.
 * Results are on the disk before they are answered, so nothing is lost by it.
 */
export function watchThread<Ready>({ name, file, memoryMb, data, onStart }: ThreadOptions) {
  let worker: Worker;
  let ended: Promise<unknown>;
  /** Looks since the thread was heard last. No clock: a laptop that slept has not looked. */
  let silentLooks = 0;
  let isStarting = true;
  let isReady = false;
  let isClosing = false;
  let settle: { resolve: (value: Ready) => void; reject: (error: Error) => void };
  const ready = new Promise<Ready>((resolve, reject) => (settle = { resolve, reject }));

  function start() {
    silentLooks = 0;
    isStarting = true;
    let reason = 'it ended';
    worker = new Worker(resolve('scripts/thread.mjs'), {
      workerData: { ...data, file },
      resourceLimits: { maxOldGenerationSizeMb: memoryMb },
    });
    worker.on('message', (message: ThreadMessage<Ready>) => {
      silentLooks = 0;
      if (message.kind === 'ready') {
        isStarting = false;
        isReady = true;
        settle.resolve(message.value);
      }
      if (message.kind === 'refused') {
        settle.reject(new StartRefusal(message.sentence));
        reason = message.sentence;
        // In the middle of the day nobody may be there to start it again.
        if (isReady) setTimeout(() => void worker.terminate(), REFUSED_PAUSE_MS).unref();
      }
    });
    worker.on('error', (error) => {
      reason = error instanceof Error ? (error.stack ?? error.message) : String(error);
    });
    ended = new Promise((resolve) => worker.once('exit', resolve));
    worker.on('exit', () => {
      if (isClosing) return;
      if (!isReady) return settle.reject(new StartRefusal(`The ${name} could not start:\n${reason}`));
      console.error(`The ${name} starts again: ${reason}`);
      start();
    });
    onStart();
  }

  const watching = setInterval(() => {
    const patience = isStarting ? START_SILENCE_MS : SILENCE_MS;
    silentLooks += 1;
    if (silentLooks * LOOK_EVERY_MS < patience) return;
    console.error(`The ${name} was silent for ${patience / 1000} seconds and is ended.`);
    silentLooks = 0;
    void worker.terminate();
  }, LOOK_EVERY_MS);
  start();

  return {
    ready,
    post: (message: object, transfer: TransferListItem[] = []) => worker.postMessage(message, transfer),
    /** Lets the thread end by itself. */
    async close() {
      isClosing = true;
      clearInterval(watching);
      worker.postMessage({ kind: 'close' });
      const patience = setTimeout(() => void worker.terminate(), 5000);
      await ended;
      clearTimeout(patience);
    },
  };
}

/** What the watcher tells a thread. */
export type ThreadOrder = { kind: 'connect'; port: MessagePort } | { kind: 'keep password' } | { kind: 'close' };
