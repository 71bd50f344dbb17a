import type { Outgoing } from './Outgoing';

const MAX_WAITING_BYTES = 60_000_000;
/** Twice the longest message: no phone that is in use has so much waiting. */
const MUCH_BYTES = 2_000_000;
/** What the place of one message in the list of one reader takes. */
const PLACE_BYTES = 16;

/**
 * Everything that waits to be read. Beyond the limit, readers are dropped who leave something waiting for longest: by
 * size alone, judges would go who are just taking in a long message. Only who has more waiting than any such message
 * goes before them, however short a time it waits: sessions that nobody reads can be opened again and again.
 */
export function createReaders(maxWaiting = MAX_WAITING_BYTES, much = MUCH_BYTES) {
  const readers = new Set<{ waitingBytes: number; waitsSince: () => number; drop: () => void }>();
  let total = 0;

  /** As many as make room for a while: what thousands wait for goes only with the last of them. */
  function dropSlowest() {
    const inTime = [...readers].sort((a, b) => a.waitsSince() - b.waitsSince());
    const hasMuch = ({ waitingBytes }: (typeof inTime)[0]) => waitingBytes > much;
    for (const reader of [...inTime.filter(hasMuch), ...inTime.filter((reader) => !hasMuch(reader))]) {
      if (total < maxWaiting * 0.75) return;
      reader.drop();
    }
  }

  return {
    addReader(onDrop: () => void) {
      let messages: Outgoing[] = [];
      /** So many at the beginning of the list are done with. */
      let done = 0;
      const joinedAt = performance.now();
      const reader = {
        waitingBytes: 0,
        // Who is there may have been written long before: whoever joins is told the same.
        waitsSince: () => Math.max(messages[done]?.writtenAt ?? Number.MAX_VALUE, joinedAt),
        drop() {
          leave();
          onDrop();
        },
      };
      readers.add(reader);

      function add(message: Outgoing) {
        if (!readers.has(reader)) return;
        messages.push(message);
        reader.waitingBytes += PLACE_BYTES + message.data.length;
        total += PLACE_BYTES + (message.waitingFor++ === 0 ? message.data.length : 0);
        if (total > maxWaiting) dropSlowest();
      }

      /** The reader has got so many, the oldest ones. */
      function remove(count: number) {
        for (const message of messages.slice(done, done + count)) {
          done++;
          reader.waitingBytes -= PLACE_BYTES + message.data.length;
          total -= PLACE_BYTES + (--message.waitingFor === 0 ? message.data.length : 0);
        }
        if (done * 2 < messages.length) return;
        messages = messages.slice(done);
        done = 0;
      }

      function leave() {
        readers.delete(reader);
        remove(messages.length);
      }

      return { waiting: () => messages.slice(done), at: (nr: number) => messages[done + nr], add, remove, leave };
    },
  };
}
