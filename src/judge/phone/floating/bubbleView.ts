import { FINISH_TYPES, PENALTY_POINTS, type Side } from '../../../engine/model/event';
import { tapKindLabel, type TapKind } from '../../../engine/ops/liveTaps';
import { pointsOf, type FinishPoints } from '../pad/padState';
import type { BubblePress } from './bubbleScreen';

/* The format in which the app's floating scorer is told what to show, and the words that all its views share. */

export type BubbleSide = {
  name: string;
  sub: string;
  score: string;
  /** Whether each finish may be pressed. */
  fin: boolean[];
  pen: boolean;
  penNote: string;
  /** The question before a penalty. */
  ask: string;
  warn: string;
  team?: string;
  tno?: string;
  who?: string;
  col?: string;
  logo?: string;
  ini?: string;
};

type Tone = 'info' | 'ok' | 'warn' | 'error';

export type BubbleView = {
  v: 1;
  /** "msg": `text` stands large with `msg`; "score": the buttons. */
  mode: 'msg' | 'score';
  kind: 'solo' | 'team';
  text: string;
  cap: string;
  /** Somebody has won, and nobody has confirmed it. */
  ring: boolean;
  title: string;
  sub: string;
  a: BubbleSide;
  b: BubbleSide;
  fin: string[];
  pen: string;
  undo: string;
  undoOn: boolean;
  ok: string;
  okOn: boolean;
  okAct: '' | 'open' | 'board';
  okWarn: false;
  status: string;
  tone: Tone;
  sAct: '' | 'open' | 'undoBoard';
  sBtn: string;
  msg: string;
  dot: 'offline' | 'error' | 'pending' | 'ok';
  /** Rises with everything that the judge must notice. */
  alert: number;
};

/** What a screen shows, before the state of the connection is added. */
export type ScreenView = Omit<BubbleView, 'v' | 'dot' | 'alert'> & {
  /** Taps that the desk has not shown yet. */
  pending: number;
  /** Names what the judge must notice; empty when there is nothing. */
  alertKey: string;
};

export const HOLD_CONFIRM_LABEL = 'HOLD ↗ Confirm in Korvanta';

const emptyBubbleSide = (): BubbleSide => ({
  name: '',
  sub: '',
  score: '',
  fin: FINISH_TYPES.map(() => false),
  pen: false,
  penNote: '',
  ask: '',
  warn: '',
});

export const emptyBubbleView = (kind: BubbleView['kind']): ScreenView => ({
  mode: 'msg',
  kind,
  text: '–',
  cap: '',
  ring: false,
  title: 'Korvanta',
  sub: '',
  a: emptyBubbleSide(),
  b: emptyBubbleSide(),
  fin: FINISH_TYPES.map(tapKindLabel),
  pen: '⚠ +1',
  undo: '↶ Undo',
  undoOn: false,
  ok: '',
  okOn: false,
  okAct: '',
  okWarn: false,
  status: '',
  tone: 'info',
  sAct: '',
  sBtn: '',
  msg: '',
  pending: 0,
  alertKey: '',
});

export const bubbleFinishLabels = (points: FinishPoints) =>
  FINISH_TYPES.map((type) => `${tapKindLabel(type)}\n+${points[type]}`);

export const tapWords = (kind: TapKind, points: FinishPoints) => `${tapKindLabel(kind)} +${pointsOf(kind, points)}`;

export const tappedText = (kind: TapKind, points: FinishPoints, name: string) =>
  kind === 'penalty' ? `✓ Penalty +${PENALTY_POINTS} → ${name}` : `✓ ${name} · ${tapWords(kind, points)}`;
export const undoneText = (kind: TapKind, points: FinishPoints, name: string) =>
  `↶ Undone · ${tapWords(kind, points)} · ${name}`;

/** The undo button: what it takes back and from whom. */
export const undoPart = (
  last: { side: Side; ft: TapKind } | null,
  points: FinishPoints,
  nameOf: (side: Side) => string,
  nothing: string,
) =>
  last
    ? { undo: `↶ Undo ${tapWords(last.ft, points)} · ${nameOf(last.side)}`, undoOn: true }
    : { undo: `↶ Undo last ${nothing}`, undoOn: false };

/** The desk has another score on record. */
export const onRecordPart = (matchId: string, { a, b }: { a: number; b: number }) =>
  ({
    status: `On record ${a}–${b} — check it in Korvanta`,
    tone: 'error',
    alertKey: `scoreIs:${matchId}:${a}-${b}`,
  }) as const;

/** What a press asks for, or why it counts for nothing. */
export type PressResult<Action> = { no: string } | (Action & { msg: string });

/** The side and kind of a scoring press; null when the app sent something else. */
export function pressedTap({ act, side, ft }: BubblePress): { side: Side; kind: TapKind } | null {
  const kind = act === 'penalty' ? 'penalty' : FINISH_TYPES.find((type) => type === ft);
  return (side === 'a' || side === 'b') && kind ? { side, kind } : null;
}
