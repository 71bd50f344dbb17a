import type { Outgoing } from './Outgoing';

const MAX_WAITING_BYTES = 60_000_000;
/** What the place of one message in the list of one reader takes. */
const PLACE_BYTES = 50;

/** Everything that waits to be read. Beyond the limit, whoever has most waiting is dropped. */
export function createReaders(maxWaiting = MAX_WAITING_BYTES) {
  const readers = new Set<{ bytes: number; drop: () => void }>();
  let total = 0;

  function dropSlowest() {
    for (const reader of [...readers].sort((a, b) => b.bytes - a.bytes)) {
      if (total <= maxWaiting) return;
      reader.drop();
    }
  }

  return {
    addReader(onDrop: () => void) {
      let messages: Outgoing[] = [];
      /** So many at the beginning of the list are done with. */
      let done = 0;
      const waiting = () => messages.slice(done);
      const reader = {
        bytes: 0,
        drop() {
          leave();
          onDrop();
        },
      };
      readers.add(reader);

      function add(message: Outgoing) {
        if (!readers.has(reader)) return;
        messages.push(message);
        reader.bytes += message.data.length + PLACE_BYTES;
        total += PLACE_BYTES + (message.waitingFor++ === 0 ? message.data.length : 0);
        if (total > maxWaiting) dropSlowest();
      }

      /** The reader has got so many, the oldest ones. */
      function remove(count: number) {
        for (const message of messages.slice(done, done + count)) {
          done++;
          reader.bytes -= message.data.length + PLACE_BYTES;
          total -= PLACE_BYTES + (--message.waitingFor === 0 ? message.data.length : 0);
        }
        if (done * 2 < messages.length) return;
        messages = waiting();
        done = 0;
      }

      function leave() {
        readers.delete(reader);
        remove(messages.length);
      }

      return { waiting, next: () => messages[done], add, remove, leave };
    },
  };
}
