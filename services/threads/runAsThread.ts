/*
 * Runs a thread's work and speaks for it to the watcher: a sign of life each second, then "ready"
 * or "refused". Orders come back over the same port, and are listened for before `start` is
 * awaited.
 */
import { parentPort, type MessagePort } from 'node:worker_threads';
import { StartRefusal } from '../StartRefusal';
import type { ThreadMessage, ThreadOrder } from './watchThread';

type Work<Ready> = {
  ready: Ready;
  /** The other thread has started: this is the way to it. */
  connect: (port: MessagePort) => void;
  /** The password that was made has been shown. */
  keepPassword?: () => Promise<unknown> | undefined;
  close: () => Promise<void>;
};

/** The thread's own side of being watched. */
export async function runAsThread<Ready>(start: () => Promise<Work<Ready>>): Promise<void> {
  const tell = (message: ThreadMessage<Ready>) => parentPort!.postMessage(message);
  const alive = setInterval(() => tell({ kind: 'alive' }), 1000);
  // Ports that arrive while `start` still runs wait here, and are connected before "ready" is
  // told.
  const early: MessagePort[] = [];
  let work: Work<Ready> | null = null;
  parentPort!.on('message', (order: ThreadOrder) => {
    if (order.kind === 'connect') {
      if (work) work.connect(order.port);
      else early.push(order.port);
      return;
    }
    if (order.kind === 'keep password') return void work?.keepPassword?.();
    clearInterval(alive);
    // Exits even if closing fails, and at once when no work exists yet.
    void Promise.resolve(work?.close()).finally(() => process.exit());
  });
  try {
    work = await start();
    for (const port of early) work.connect(port);
    tell({ kind: 'ready', value: work.ready });
  } catch (error) {
    // Anything but a refusal is thrown on.
    if (!(error instanceof StartRefusal)) throw error;
    tell({ kind: 'refused', sentence: error.message });
  }
}
