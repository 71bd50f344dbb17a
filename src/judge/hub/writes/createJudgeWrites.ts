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
  const pull = createPullPacer((options) => session().syncNow(options), timers);
  const event = () => session().tournament;
  /** An event that was left or deleted takes nothing: the phones keep what they have. */
  const isOpen = () => world.isOpen() && !session().deletedInCloud;
  /** Everything but a tap rests on the score as it is now. */
  function isReady() {
    if (!isOpen()) return false;
    desk.taps.flush();
    return true;
  }
  const queue = createJudgeWriteQueue(timers, isReady);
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
    taps: createTapBatches((taps) => {
      if (isOpen()) session().scoreDeltas(taps);
      // Not taken after all: they count when they come again.
      else for (const { tapId } of taps) desk.seenTaps.delete(tapId);
    }, timers),
    handled: new Set(),
    seenTaps: new Set(),
    droppedTaps: new Set(),
    firstHeard: new Map(),
    boardTaps: new Map(),
    finals: new Map(),
    triedFinals: new Set(),
    failedFinals: new Set(),
    async whenStored() {
      await desk.taps.allAppended();
      return isOpen() && session().whenStored();
    },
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

  return {
    onScore: (write) => isTaking({}) && takeScore(desk, write),
    onTap: (write) => isTaking(write) && takeTap(desk, write),
    onFinal2(write, reply) {
      if (isTaking(write)) takeFinal(desk, write, reply);
    },
    onClaim(write) {
      if (isTaking(write) && isReady()) takeClaim(desk, write);
    },
    onDeckCheck: (write) => isTaking(write) && isReady() && takeDeckCheck(desk, write),
    onTeamNote: (write) => isTaking(write) && isReady() && takeTeamNote(desk, write),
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
