import type { Side } from '../../engine/model/event';
import type { TapKind } from '../../engine/ops/liveTaps';
import { createListeners } from '../../shared/createListeners';
import { resolveTimers } from '../../shared/timers';
import { createAlarms } from '../channel/alarms';
import { normalizeJudgeCode } from '../channel/judgeCode';
import type { JudgeMatch, JudgeSnapshot } from '../channel/judgeSnapshot';
import type { JudgeWire } from '../channel/messages';
import { createConfirmedResults } from './delivery/confirmedResults';
import { createDeliveryTracker, type Delivery } from './delivery/deliveryTracker';
import type { Pair } from './delivery/pairLabel';
import type { NoHubReason } from './link/deskWatch';
import {
  startJudgeLink,
  type FinalWrite,
  type Judge,
  type LinkStatus,
  type LinkWorld,
  type WholeScore,
} from './link/startJudgeLink';
import { asSent, tapsAfterList, tapsLeft, withoutTap, type MadeBoard, type MadeTap, type Taps } from './pad/madeTaps';

const WRONG_LAPTOP_MS = 6000;
const RECENT_MS = 20_000;
const ASK_AFTER_MS = [20_000, 40_000, 80_000, 120_000];
const SETTLE_MS = 2500;
const UNHEARD_MS = 6000;
/** A list that crossed a tap on its way is older than the answer to it. */
const CROSSED_MS = 1500;

export type Confirmed = 'reopening' | { cid: string; a: number; b: number };

export type JudgingState = {
  status: LinkStatus;
  /** The organizer's laptop is on the channel. */
  hasDesk: boolean;
  /** The desk says nothing to what was scored here: a connection can be dead long before it is closed. */
  isUnheard: boolean;
  list: JudgeSnapshot | null;
  openId: string | null;
  /** A list has shown it since it was opened: one whose result was taken back isn't there yet. */
  wasListed: boolean;
  /** The desk takes single taps; older ones know only whole scores. */
  speaksTaps: boolean;
  /** This phone's laptop is gone or another one serves. */
  wrongLaptop: { why: NoHubReason; queued: boolean } | null;
  /** A write was refused and dropped, since this phone has no key. */
  isDenied: boolean;
  /** An out-of-date laptop refused a write; it is kept. */
  isRefusedByOld: boolean;
  /** A result was taken back here, and no desk has answered yet. */
  isUndoing: boolean;
  /** The desk has answered, and the match did not open again: told until the next one is opened. */
  isUndoLate: boolean;
  /** What the judge did with the open match's result. */
  confirmed: Confirmed | null;
  taps: Taps;
  delivery: Delivery;
  /** A result for this match went out from here. */
  finalsSent: ReadonlySet<string>;
  /** Other events for which something waits here, by their codes. */
  others: readonly string[];
};

/** The open pair left the list without a word, from here or about its result. */
export const isPairLost = ({ openId, list, wasListed, finalsSent, isUndoing, delivery }: JudgingState): boolean =>
  openId !== null &&
  wasListed &&
  !isUndoing &&
  !finalsSent.has(openId) &&
  !delivery.notes.some(({ matchId, isRead }) => matchId === openId && !isRead) &&
  !list?.matches.some(({ id, done }) => id === openId && !done);

/** The score that the desk has, where it isn't the one that the judge confirmed. */
export const scoreOnRecord = ({ delivery }: JudgingState, matchId: string) =>
  delivery.notes.find((note) => note.matchId === matchId)?.onRecord ?? null;

export type Judging = ReturnType<typeof startJudging>;

/** One judge at one event: the link to the desk, and all that its answers mean for what the judge sees. */
export function startJudging(code: string, judge: Judge, world: LinkWorld) {
  const timers = resolveTimers(world);
  const { now } = timers;
  const alarms = createAlarms<'wrongLaptop' | 'ask' | 'settle' | 'unheard'>(timers);
  const { notify, subscribe } = createListeners();
  const wires = createListeners<[wire: JudgeWire, isLive: boolean]>();
  const confirmed = createConfirmedResults();
  /** Taps whose answer came, until a list has them. */
  const ackedAt = new Map<string, number>();
  const delivery = createDeliveryTracker({
    ...timers,
    texts: world.texts,
    place: `kvt_judge_nc:${normalizeJudgeCode(code)}:${judge.id}`,
    onChange: () => set({ delivery: delivery.view() }),
  });
  let trouble: JudgingState['wrongLaptop'] = null;
  let asked = 0;
  /** The undo that is to open its match again, until a list tells whether it did. */
  let undoing: { id: string; matchId: string; cid?: string } | null = null;

  let state: JudgingState = {
    status: 'connecting',
    hasDesk: true,
    isUnheard: false,
    list: null,
    openId: null,
    wasListed: false,
    speaksTaps: false,
    wrongLaptop: null,
    isDenied: false,
    isRefusedByOld: false,
    isUndoing: false,
    isUndoLate: false,
    confirmed: null,
    taps: [],
    delivery: delivery.view(),
    finalsSent: new Set(),
    others: [],
  };

  function set(change: Partial<JudgingState>) {
    state = { ...state, ...change };
    const result = confirmedOf(state.openId);
    if (!isSameResult(result, state.confirmed)) state = { ...state, confirmed: result };
    if (isUndoing() !== state.isUndoing) state = { ...state, isUndoing: isUndoing() };
    notify();
  }

  const isUndoing = () => (link?.reopenPending().length ?? 0) > 0;

  function confirmedOf(matchId: string | null): Confirmed | null {
    if (!matchId || !state.speaksTaps) return null;
    return link?.reopenPending().includes(matchId) ? 'reopening' : confirmed.of(matchId);
  }

  const matchOf = (matchId: string | null): JudgeMatch | undefined =>
    state.list?.matches.find(({ id, done }) => id === matchId && !done);
  const finalsWithout = (matchId: string) => new Set([...state.finalsSent].filter((id) => id !== matchId));

  /** It does not count, so nothing is left to take back either. */
  function dropResult(cid: string) {
    confirmed.drop(cid);
    if (undoing?.cid === cid) undoing = null;
  }

  function clearWrongLaptop() {
    alarms.cancel('wrongLaptop');
    if (state.wrongLaptop) set({ wrongLaptop: null });
  }

  function watchAnswers() {
    if (link.waitingWrites().length > 0) alarms.set('unheard', UNHEARD_MS, () => set({ isUnheard: true }));
  }

  function hearDesk() {
    alarms.cancel('unheard');
    if (state.isUnheard) set({ isUnheard: false });
    watchAnswers();
  }

  /** With nothing to score, the phone asks for a list now and then: the one with the new round may have been lost. */
  function watchList() {
    const isIdle = state.status === 'connected' && state.hasDesk && !state.list?.matches.some(({ done }) => !done);
    if (!isIdle) {
      asked = 0;
      alarms.cancel('ask');
      return;
    }
    alarms.set('ask', ASK_AFTER_MS[Math.min(asked, ASK_AFTER_MS.length - 1)]!, () => {
      asked++;
      if (now() - link.confirmedAt() > RECENT_MS) link.ask();
      watchList();
    });
  }

  function takeList(list: JudgeSnapshot) {
    hearDesk();
    const openIds = new Set(list.matches.flatMap(({ id, done }) => (done ? [] : [id])));
    for (const { id, judgedById } of list.matches) if (judgedById && judgedById !== judge.id) link.dropClaim(id);
    const recent = new Map(list.matches.map(({ id, recentTaps }) => [id, recentTaps]));
    confirmed.listed(openIds, now(), link.isInList);
    const wasOpen = matchOf(state.openId) !== undefined && state.confirmed !== 'reopening';
    const undone = undoing && !link.isWaiting(undoing.id) && link.isInList(undoing.id) !== false ? undoing : null;
    if (undone) undoing = null;
    set({
      list,
      wasListed: state.wasListed || (state.openId !== null && openIds.has(state.openId)),
      isUndoLate: undone ? !openIds.has(undone.matchId) : state.isUndoLate,
      speaksTaps: state.speaksTaps || (list.v ?? 0) >= 2,
      taps: tapsAfterList(
        state.taps,
        (matchId) => recent.get(matchId),
        (id) => link.isInList(id) ?? now() - (ackedAt.get(id) ?? now()) > CROSSED_MS,
      ),
    });
    for (const { id, isListed } of state.taps) if (isListed) ackedAt.delete(id);
    delivery.listed(list.matches);
    // The result that this judge confirmed is recorded: on to the next pair.
    if (wasOpen && !openIds.has(state.openId!) && state.finalsSent.has(state.openId!)) open(null);
    watchList();
  }

  function open(matchId: string | null) {
    link.setMatch(matchId);
    const isUndoLate = state.isUndoLate && matchId === null;
    set({ openId: matchId, isUndoLate, wasListed: matchOf(matchId) !== undefined });
  }

  const link = startJudgeLink(
    code,
    judge,
    {
      onState: takeList,
      onStatus(status) {
        set({ status });
        watchList();
      },
      onOrganizer(hasDesk) {
        if (hasDesk !== state.hasDesk) set({ hasDesk });
        watchList();
      },
      onHubKey(ok, detail) {
        if (ok) return clearWrongLaptop();
        trouble = detail!;
        if (state.wrongLaptop) return set({ wrongLaptop: trouble });
        alarms.set('wrongLaptop', WRONG_LAPTOP_MS, () => set({ wrongLaptop: trouble }));
      },
      onAck(id, voided, refused, reason) {
        hearDesk();
        if (voided) dropResult(id);
        else confirmed.acked(id, now());
        const isNews = isUndoing() !== state.isUndoing || !isSameResult(confirmedOf(state.openId), state.confirmed);
        if (state.isRefusedByOld || isNews) {
          set({ isRefusedByOld: false });
        }
        clearWrongLaptop();
        delivery.answered(id, voided, refused, reason);
        // The list with the tap may have been lost, or the desk left the tap out: either way the next one says so.
        const isTap = state.taps.some((tap) => tap.id === id);
        if (isTap) ackedAt.set(id, now());
        if (isTap || id === undoing?.id) {
          alarms.set('settle', SETTLE_MS, () => (ackedAt.size > 0 || undoing !== null) && link.ask());
        }
      },
      onScoreIs(id, a, b) {
        hearDesk();
        dropResult(id);
        const matchId = delivery.scoreIs(id, a, b);
        // Its result is open again: should the match leave the list now, the judge is told.
        set({ isRefusedByOld: false, finalsSent: matchId ? finalsWithout(matchId) : state.finalsSent });
        clearWrongLaptop();
      },
      onDenied(id, dropped) {
        hearDesk();
        if (!dropped) return set({ isRefusedByOld: true });
        confirmed.drop(id);
        delivery.denied(id);
        set({ isDenied: true, taps: withoutTap(state.taps, id) });
      },
      onRestored: () => takeOver(),
      onWrite(wire) {
        watchAnswers();
        wires.notify(wire, false);
      },
      onLive: (wire) => wires.notify(wire, true),
    },
    world,
  );

  function sentFinal(cid: string, matchId: string, a: number, b: number, undoId?: string, pair?: Pair) {
    // The match did open again.
    if (undoing?.matchId === matchId) undoing = null;
    set({ finalsSent: new Set([...state.finalsSent, matchId].slice(-50)) });
    delivery.sent(cid, matchId, pair ?? matchOf(matchId), { a, b }, undoId);
  }

  /** What an earlier page sent and nobody answered still counts, on the pad and as a result on its way. */
  function takeOver() {
    const known = new Set(state.taps.map(({ id }) => id));
    const left = link.waitingWrites().filter(({ id }) => !known.has(id));
    set({ taps: [...tapsLeft(left), ...state.taps] });
    const undone = new Set(left.map(({ write }) => write.uf));
    for (const { id, list, write } of left) {
      const { matchId, expectA, expectB, was } = write as FinalWrite & { was?: Pair };
      if (list !== 'f2' || undone.has(id) || confirmed.of(matchId)?.cid === id) continue;
      confirmed.sent(matchId, { cid: id, a: expectA, b: expectB });
      sentFinal(id, matchId, expectA, expectB, id, was);
      delivery.hideChip(matchId);
    }
  }
  set({ speaksTaps: link.isV2() });
  takeOver();

  return {
    judge,
    code,
    link,
    getState: () => state,
    subscribe,
    /** Each write in the form in which the app around the page can send it. */
    onWire: wires.subscribe,

    open,
    /** A match that nobody else holds is claimed; taking one over is the pad's question. */
    startMatch(matchId: string) {
      const match = matchOf(matchId);
      if (!match) return;
      open(matchId);
      if ((state.list?.v ?? 0) < 2) link.sendScore({ matchId, a: match.aScore, b: match.bScore, final: false });
      else if (!match.judgedById || match.judgedById === judge.id) link.sendClaim(matchId);
    },

    tap(matchId: string, side: Side, kind: TapKind, points: number) {
      const isPenalty = kind === 'penalty';
      const finish = isPenalty ? undefined : kind;
      const id = link.sendTap({ matchId, side, pts: points, finish, penalty: isPenalty || undefined });
      set({ taps: [...state.taps, { id, matchId, side, kind, points }] });
    },
    /** `ub`: the undo that took this board back before. */
    tapBoard(matchId: string, side: Side, board: number, ub?: string): string {
      const id = link.sendTap({ matchId, side, pts: 1, bn: board, ub });
      set({ taps: [...state.taps, { id, matchId, side, points: 1, board }] });
      return id;
    },
    undoTap(tap: MadeTap | MadeBoard): string {
      const { isListed: _, ...undone } = tap;
      const id = link.sendUndoTap({ matchId: tap.matchId, undoOf: tap.id }, asSent(tap));
      set({ taps: [...state.taps, { ...undone, id, undoOf: tap.id }] });
      return id;
    },

    sendFinal(final: FinalWrite) {
      const match = matchOf(final.matchId);
      const pair = match && { aName: match.aName, aNo: match.aNo, bName: match.bName, bNo: match.bNo };
      const cid = link.sendFinal2(final, pair);
      confirmed.sent(final.matchId, { cid, a: final.expectA, b: final.expectB });
      sentFinal(cid, final.matchId, final.expectA, final.expectB, cid);
    },
    /** For desks that know no taps. */
    sendScore(score: WholeScore) {
      const cid = link.sendScore(score);
      if (cid) sentFinal(cid, score.matchId, score.a, score.b);
    },
    isFinalPending: delivery.isPending,

    undoResult({ matchId, a, b, cid }: { matchId: string; a: number; b: number; cid?: string }) {
      undoing = { id: link.sendUndo({ matchId, a, b, uf: cid }), matchId, cid };
      confirmed.undone(matchId);
      delivery.undone(matchId);
      set({ finalsSent: finalsWithout(matchId) });
      if (state.openId && state.openId !== matchId && matchOf(state.openId)) return;
      open(matchId);
      if (state.speaksTaps) link.sendClaim(matchId);
    },
    addNote: delivery.addNote,
    notesRead() {
      const wasLost = isPairLost(state);
      delivery.notesRead();
      // One of them was about the pair that is gone: nothing more to say.
      if (!wasLost && isPairLost(state)) open(null);
    },
    setOthers: (others: readonly string[]) => set({ others }),
    /** What no desk has answered yet, of this event or another. */
    isWaiting: () => link.unackedWires().length + state.others.length > 0,

    stop() {
      alarms.cancelAll();
      delivery.stop();
      link.leave();
    },
  };
}

function isSameResult(a: Confirmed | null, b: Confirmed | null): boolean {
  if (a === null || b === null || typeof a === 'string' || typeof b === 'string') return a === b;
  return a.cid === b.cid;
}
