/*
 * Connects a real judging phone to an in-memory room where a hand-driven desk does nothing but
 * send match lists, so a test decides exactly what the phone sees.
 */
import { hubHash } from '../../src/judge/channel/judgeLink';
import { startJudging } from '../../src/judge/phone/judging';
import { createJudgeRoom } from './judgeRoom';
import { memoryTexts } from './memoryTexts';

const KEY = 'the key of the laptop';

/** A judge's phone, and a desk that only lists matches, as the test says. */
export async function openListedPhone() {
  const room = createJudgeRoom();
  const judging = startJudging(
    'D4FT8B',
    { id: 'j1', name: 'Tobin', token: KEY },
    { transport: room.transport, texts: memoryTexts(), mirror: null },
  );
  const desk = room.transport('kvt-judge:D4FT8B', { presenceKey: 'organizer' });
  // The room brings a member up in a microtask and refuses sends until then, so the desk has to
  // settle before it can list anything.
  desk.connect();
  await room.settle();
  let sq = 0;

  async function list(...matches: object[]) {
    const rest = { aName: 'Ana', bName: 'Ben', aScore: 0, bScore: 0, firstTo: 4, stage: 'swiss', done: false };
    const finishPoints = { spin: 1, over: 2, burst: 2, xtreme: 3 };
    const listed = matches.map((match) => ({ ...rest, ...match }));
    // The number rises with each list, and the hash is made from the same key that the phone holds
    // as its token.
    const about = { v: 2, sv: 'x', sq: ++sq, hk: hubHash(KEY) };
    void desk.send('matches', { tournamentName: 'Cup', finishPoints, matches: listed, ...about });
    await room.settle();
  }
  return { judging, list };
}
