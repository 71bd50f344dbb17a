import { createTurns } from '../backend/http/turns';

/** Taps and answers are far shorter, lists of matches longer. */
const LONG_BYTES = 20_000;
/** What thirty phones can take in. */
const LONG_BYTES_A_MS = 2000;
/** For so long short messages go on without a look at what else there is to do. Writing them out takes far longer. */
const SLICE_MS = 2;

/**
 * Everybody in a room has to take in what one of them says. So messages are said each sender's in turn, and long ones
 * leave time for the others.
 */
export function createSpeaking() {
  const takeTurn = createTurns({ atOnce: 1 });
  const takeLongTurn = createTurns({ atOnce: 1, waitingEach: 20 });
  let sliceEnd = 0;

  return {
    async say<Answer>(sender: string, bytes: number, work: () => Answer | Promise<Answer>): Promise<Answer> {
      const isLong = bytes >= LONG_BYTES;
      return new Promise((resolve, reject) => {
        const saying = (isLong ? takeLongTurn : takeTurn)(sender, async () => {
          resolve(await work());
          if (isLong) await new Promise((next) => void setTimeout(next, bytes / LONG_BYTES_A_MS));
          else if (performance.now() > sliceEnd) {
            await new Promise((next) => void setImmediate(next));
            sliceEnd = performance.now() + SLICE_MS;
          }
        });
        saying.catch(reject);
      });
    },
  };
}
