import { resolveTimers } from '../../../shared/timers';
import type { PhoneMessages } from '../../channel/messages';
import type { JudgeHubHandlers } from '../startJudgeHub';
import { createMissingMatches } from './createMissingMatches';
import { createPullPacer } from './createPullPacer';
import { createTapBatches } from './createTapBatches';
import { createJudgeWriteQueue } from './judgeWriteQueue';
import { takeClaim } from './takeClaim';
import { takeDeckCheck } from './takeDeckCheck';
import { takeFinal } from './takeFinal';
import { takeLiveBoard } from './takeLiveBoard';
import { takeScore } from './takeScore';
import { takeTap } from './takeTap';
import { takeTeamNote } from './takeTeamNote';
import type { JudgeWritesWorld, WriteDesk } from './writeDesk';

export type JudgeWrites = Pick<
  JudgeHubHandlers,
  'onScore' | 'onTap' | 'onFinal2' | 'onClaim' | 'onDeckCheck' | 'onTeamNote' | 'onLive'
> & {
  /** One pacer for every pull that judges cause; false: it failed. */
  pull: (options?: { deep?: boolean }) => Promise<boolean>;
  /** After every change of the folded event. */
  eventChanged: () => void;
  close: () => void;
};

/** Turns what judges' phones send for the open event into its ops, each exactly once. */
export function createJudgeWrites(world: JudgeWritesWorld): JudgeWrites {
  const timers = resolveTimers(world);
  const { session } = world;
  const eventId = session().tournament?.id;
  const pull = createPullPacer((options) => session().syncNow(options), timers);
  const event = () => session().tournament!;
  /** An event that was left or deleted takes nothing: the phones keep what they have. */
  const isOpen = () => session().tournament?.id === eventId && !session().deletedInCloud;
  const queue = createJudgeWriteQueue(timers, isOpen);
  const missing = createMissingMatches({
    ...timers,
    isKnown: (matchId) => isOpen() && session().matchEverPaired(matchId),
    pull,
    resync: world.resync,
  });
  const desk: WriteDesk = {
    ...world,
    now: timers.now,
    event,
    queue,
    taps: createTapBatches((taps) => isOpen() && session().scoreDeltas(taps), timers),
    handled: new Set(),
    seenTaps: new Set(),
    droppedTaps: new Set(),
    boardTaps: new Map(),
    finals: new Map(),
    triedFinals: new Set(),
    failedFinals: new Set(),
    awaitMatch(matchId) {
      missing.add(matchId);
      return false;
    },
  };

  function isTaking({ nb, matchId, judgeId }: Partial<PhoneMessages['claim']>) {
    if (!isOpen()) return false;
    world.onKeyedWrite();
    if (nb && matchId && judgeId) world.claims.noteClaimWrite(matchId, judgeId);
    return true;
  }

  /** Everything else rests on the score as it is now. */
  function isTakingAfterTaps(write: Partial<PhoneMessages['claim']>) {
    if (!isTaking(write)) return false;
    desk.taps.flush();
    return true;
  }

  return {
    onScore: (write) => isTakingAfterTaps({}) && takeScore(desk, write),
    onTap: (write) => isTaking(write) && takeTap(desk, write),
    onFinal2(write, reply) {
      if (isTakingAfterTaps(write)) takeFinal(desk, write, reply);
    },
    onClaim(write) {
      if (isTakingAfterTaps(write)) takeClaim(desk, write);
    },
    onDeckCheck: (write) => isTakingAfterTaps(write) && takeDeckCheck(desk, write),
    onTeamNote: (write) => isTakingAfterTaps(write) && takeTeamNote(desk, write),
    onLive(write) {
      if (isOpen()) takeLiveBoard(desk, write);
    },
    pull,
    eventChanged() {
      missing.check();
      queue.askAgain();
    },
    close() {
      desk.taps.close();
      queue.close();
      missing.close();
    },
  };
}
