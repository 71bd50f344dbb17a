import { setTimeout as sleep } from 'node:timers/promises';
import { ApiError } from '../backend/http/ApiError';
import { createTurns, takeTurnAndRest, type Visitor } from './turns';

/** Taps and answers are far shorter, lists of matches longer. */
const LONG_BYTES = 20_000;
/** What thirty phones can take in. */
const LONG_BYTES_A_MS = 2000;
/** For so long short messages go on without a look at what else there is to do. Writing them out takes far longer. */
const SLICE_MS = 2;
/** And for so much of the time that everything else took: one message a look would be too few when a look takes long. */
const SHARE = 1 / 2;
/** Of one address. Thirty of the longest messages fit. */
const MAX_UNSAID_BYTES = 30_000_000;
/** Of a request that does not say beforehand how long it is. */
const LONGEST_BYTES = 1_000_000;

export type Speaker = {
  /**
   * So much of what it sends lies here now, in messages that need not be complete. Refuses when that is long, and its
   * address has too much here.
   */
  hold: (bytes: number) => void;
  say: <Answer>(bytes: number, work: () => Answer | Promise<Answer>) => Promise<Answer>;
};

/**
 * Everybody in a room has to take in what one of them says. So messages are said each visitor's in turn, and long ones
 * leave time for the others.
 */
export function createSpeaking(maxUnsaid = MAX_UNSAID_BYTES) {
  const takeTurn = createTurns({ atOnce: 1 });
  // The time that a long one leaves for others is its own address's: the list of matches need not wait for it.
  const takeLongTurn = createTurns({ atOnce: 2, ofAddress: 1 });
  /** What each address has sent and nobody has heard yet, in bytes. */
  const unsaid = new Map<string, number>();
  let sliceEnd = 0;

  /** One connection. */
  function addSpeaker(visitor: Visitor): Speaker {
    let held = 0;
    return {
      hold(bytes) {
        const isMore = bytes > held;
        const total = (unsaid.get(visitor.address) ?? 0) + bytes - held;
        held = bytes;
        if (total > 0) unsaid.set(visitor.address, total);
        else unsaid.delete(visitor.address);
        if (isMore && bytes >= LONG_BYTES && total > maxUnsaid) {
          throw new ApiError(429, 'too_much_waiting', 'Too much is being sent here just now. Try again in a moment.');
        }
      },

      say(bytes, work) {
        const isLong = bytes >= LONG_BYTES;
        return takeTurnAndRest(isLong ? takeLongTurn : takeTurn, visitor, work, async () => {
          if (isLong) await sleep(bytes / LONG_BYTES_A_MS);
          else if (performance.now() > sliceEnd) {
            const start = performance.now();
            await new Promise((next) => void setImmediate(next));
            const now = performance.now();
            sliceEnd = now + Math.max(SLICE_MS, (now - start) * SHARE);
          }
        });
      },
    };
  }

  return {
    addSpeaker,

    /** One request. Its body lies here until the work is done. */
    async hear<Answer>(
      visitor: Visitor,
      length: string | null | undefined,
      work: (speaker: Speaker) => Promise<Answer>,
    ) {
      const speaker = addSpeaker(visitor);
      try {
        speaker.hold(Number(length ?? LONGEST_BYTES));
        return await work(speaker);
      } finally {
        speaker.hold(0);
      }
    },
  };
}
