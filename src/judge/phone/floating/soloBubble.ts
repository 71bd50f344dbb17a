/*
 * Turns the state of an open solo match into what the floating bubble displays, and decides what a
 * press on that bubble amounts to. Both directions read the same input and check the same
 * obstacles in the same order, so a bubble that shows a message instead of a score also refuses
 * presses for that reason. Nothing is changed here: an accepted press comes back as an action with
 * its reply text, and the caller has to carry it out.
 */
import { FINISH_TYPES, PENALTY_POINTS, type Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { isolateName } from '../../../shared/isolateName';
import { otherSide, pointsOf } from '../pad/padState';
import type { BubblePress, SoloBubbleInput } from './bubbleScreen';
import {
  bubbleFinishLabels,
  emptyBubbleView,
  HOLD_CONFIRM_LABEL,
  onRecordPart,
  pressedTap,
  tappedText,
  undoneText,
  undoPart,
  type BubbleSide,
  type PressResult,
  type ScreenView,
} from './bubbleView';

/**
 * None given yields an empty string, one warns of a SECOND, and from two on the number is spelled
 * out: 2 gives "ALREADY has 2 penalty points".
 */
export function secondPenaltyWarning(name: string, given: number): string {
  if (given === 0) return '';
  return given === 1
    ? `⚠ ${name} ALREADY has a penalty point — this adds a SECOND one`
    : `⚠ ${name} ALREADY has ${given} penalty points — this adds another`;
}

const nameIn = (input: SoloBubbleInput) => (side: Side) => (side === 'a' ? input.aName : input.bName);
/**
 * With 3 points and a `max` of 4, a tap worth 2 doesn't fit (3 + 2 > 4) while one worth 1 does,
 * since reaching `max` exactly is allowed. View and press share this test, so an enabled button
 * and an accepted tap follow one rule.
 */
const fits = (input: SoloBubbleInput, side: Side, kind: TapKind) =>
  input[side] + pointsOf(kind, input.pts) <= input.max;

export function soloBubbleView(input: SoloBubbleInput): ScreenView {
  const { matchId, aName, bName, a, b, firstTo, pts, win, unattr, lock, scoreIs } = input;
  const nameOf = nameIn(input);
  const view = { ...emptyBubbleView('solo'), title: `${aName} vs ${bName}` };
  if (!input.v2) return { ...view, msg: 'This event’s laptop runs an older Korvanta — score in the app.' };
  if (lock) {
    return { ...view, text: '🔒', msg: `${lock} is scoring this match. To take it over, open Korvanta.` };
  }
  if (input.deck) return { ...view, text: 'DECK', msg: 'Round 1 deck check — answer it in Korvanta first.' };

  const sideOf = (side: Side): BubbleSide => {
    const given = side === 'a' ? input.penA : input.penB;
    return {
      ...view[side],
      name: nameOf(side),
      score: String(input[side]),
      fin: FINISH_TYPES.map((type) => fits(input, side, type)),
      pen: fits(input, side, 'penalty'),
      penNote: given > 0 ? `${given} given` : '',
      ask: `${nameOf(otherSide(side))} has 2 warnings — give ${nameOf(side)} +${PENALTY_POINTS}?`,
      warn: secondPenaltyWarning(nameOf(side), given),
    };
  };
  // Spread after the other fields, so what it returns wins over them, and the empty object leaves
  // them alone. A differing score on record goes before a win, and points without a finish go
  // before the winner's line.
  const status = () => {
    if (scoreIs) return onRecordPart(matchId, scoreIs);
    if (!win) return {};
    if (unattr > 0) {
      const tone = 'warn' as const;
      return { status: `${unattr} ${unattr === 1 ? 'pt' : 'pts'} with no finish — won’t reach stats`, tone };
    }
    const score = `${Math.max(a, b)}–${Math.min(a, b)}`;
    return { status: `${nameOf(win)} wins ${score} — confirm it in Korvanta`, tone: 'ok' as const };
  };
  return {
    ...view,
    mode: 'score',
    text: `${a}–${b}`,
    ring: win !== null,
    title: `${isolateName(aName)} ${a} – ${b} ${isolateName(bName)}`,
    sub: `first to ${firstTo}`,
    fin: bubbleFinishLabels(pts),
    a: sideOf('a'),
    b: sideOf('b'),
    ...undoPart(input.last, pts, nameOf, 'tap'),
    ...(win ? { ok: HOLD_CONFIRM_LABEL, okOn: true, okAct: 'open' } : { ok: `First to ${firstTo}` }),
    ...status(),
    pending: input.pending,
  };
}

type SoloAction = { do: 'tap'; side: Side; kind: TapKind } | { do: 'undo' };

/**
 * Repeats the view's checks because the input is the state at the time of the press, which may
 * have moved on since the bubble was drawn.
 */
export function soloBubblePress(press: BubblePress, input: SoloBubbleInput): PressResult<SoloAction> {
  const { pts, last } = input;
  const nameOf = nameIn(input);
  if (!input.v2) return { no: 'Score in Korvanta' };
  if (input.lock) return { no: `${input.lock} holds this match — open Korvanta` };
  if (input.deck) return { no: 'Deck check first — open Korvanta' };
  switch (press.act) {
    case 'finish':
    case 'penalty': {
      const tap = pressedTap(press);
      if (!tap) return { no: 'Not counted' };
      const { side, kind } = tap;
      if (!fits(input, side, kind)) return { no: 'Too many points — check the score' };
      return { do: 'tap', side, kind, msg: tappedText(kind, pts, nameOf(side)) };
    }
    case 'undo':
      if (!last) return { no: 'Nothing to undo' };
      return { do: 'undo', msg: undoneText(last.ft, pts, nameOf(last.side)) };
    // Confirming is refused here even after a win; the view's hold button carries the act `open`
    // instead.
    case 'confirm':
      return { no: 'Confirm it in Korvanta' };
    default:
      return { no: 'Open Korvanta for that' };
  }
}
