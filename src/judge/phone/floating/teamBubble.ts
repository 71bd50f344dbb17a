/*
 * Does for a team match what the solo module does for a single one: it builds the bubble's view
 * and translates presses into actions for the caller. Two scores run side by side, boards won by
 * the teams and points within the current board, and the view shows one or the other as the big
 * number depending on the phase. Both functions pass through the phases lock, decided, not
 * started, pick and play in that order. Reordering one without the other would let the bubble show
 * one phase and answer for another.
 */
import { FINISH_TYPES, PENALTY_POINTS, type Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { isolateName } from '../../../shared/isolateName';
import { otherSide, pointsOf } from '../pad/padState';
import type { BubblePress, TeamBubbleInput } from './bubbleScreen';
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

const BUBBLE_SIDE_COLORS: Record<Side, string> = { a: '#5B9BFF', b: '#FB923C' };

/** The fields of one side. */
function sideIn(input: TeamBubbleInput, side: Side) {
  const isA = side === 'a';
  // A team without a number goes by its name. Number 2 gives the tag "T2" and a title of "T2" plus
  // the name.
  const [team, no] = isA ? [input.aTeam, input.aNo] : [input.bTeam, input.bNo];
  return {
    team,
    tno: no === undefined ? '' : `T${no}`,
    title: no === undefined ? isolateName(team) : `T${no} ${isolateName(team)}`,
    tag: no === undefined ? team : `T${no}`,
    player: isA ? input.aPlayer : input.bPlayer,
    boards: isA ? input.tA : input.tB,
    points: isA ? input.pa : input.pb,
    logo: isA ? input.aLogo : input.bLogo,
    ini: isA ? input.aIni : input.bIni,
  };
}

const highLow = (a: number, b: number) => `${Math.max(a, b)}–${Math.min(a, b)}`;
/**
 * `points` are those of the current board, not the boards won. As soon as the board has a winner
 * no tap fits for either side, so the score can't move before the board is confirmed or a battle
 * undone.
 */
const canTap = (input: TeamBubbleInput, side: Side, kind: TapKind) =>
  !input.boardWin && sideIn(input, side).points + pointsOf(kind, input.pts) <= input.battleMax;

export function teamBubbleView(input: TeamBubbleInput): ScreenView {
  const { tA, tB, boardNo, boards, firstTo, lock, undoBoard, scoreIs, boardWin, clinched, confirmed } = input;
  const [a, b] = [sideIn(input, 'a'), sideIn(input, 'b')];
  const view: ScreenView = {
    ...emptyBubbleView('team'),
    title: `${a.title} ${tA}–${tB} ${b.title}`,
    sub: `Board ${boardNo} of ${boards} · first to ${firstTo}`,
    pending: input.pending,
  };
  if (lock) {
    return { ...view, text: '🔒', sub: '', msg: `${lock} is scoring this match. To take it over, open Korvanta.` };
  }

  // On a tie this falls to b, which is why the tally tests for equality first. With 2 and 1 it
  // reads "leads 2–1".
  const leader = tA > tB ? a : b;
  const tally = tA === tB ? `tied ${tA}–${tB}` : `${leader.tag} leads ${highLow(tA, tB)}`;
  // Returns null rather than an empty object, so callers can fall back with `??`. A score on
  // record that differs goes before the offer to undo a board.
  const news = (): Partial<ScreenView> | null => {
    if (scoreIs) return onRecordPart(input.matchId, scoreIs);
    if (!undoBoard) return null;
    const status = `Board ${undoBoard.n} → ${sideIn(input, undoBoard.side).tag} · ${tally}`;
    return { status, tone: 'ok', sAct: 'undoBoard', sBtn: 'Undo' };
  };
  const sideOf = (side: Side, shown: Partial<BubbleSide>, who: string): BubbleSide => {
    const { team, tno, logo, ini } = sideIn(input, side);
    // Starts from the empty side, lets `shown` override it, and sets the team's own fields last so
    // that they hold in both the decided and the playing view.
    return { ...view[side], ...shown, team, tno, who, col: BUBBLE_SIDE_COLORS[side], ...(logo && { logo }), ini };
  };
  const fin = bubbleFinishLabels(input.pts);

  // Comes before the lineup and pick phases, so a decided match keeps showing its result. Here the
  // score of a side is its boards won.
  if (input.decided) {
    const boardsOf = (side: Side) => {
      const { title, boards: won } = sideIn(input, side);
      return sideOf(side, { name: title, sub: 'boards', score: String(won) }, 'Boards won');
    };
    const wins = `${leader.tag} wins ${highLow(tA, tB)} — confirm it in Korvanta`;
    return {
      ...view,
      mode: 'score',
      text: `${tA}–${tB}`,
      cap: 'END',
      ring: !confirmed,
      sub: 'Match decided',
      fin,
      a: boardsOf('a'),
      b: boardsOf('b'),
      undo: '↶ Undo last battle',
      ...(confirmed
        ? { ok: 'Result sent — waiting for the laptop' }
        : { ok: HOLD_CONFIRM_LABEL, okOn: true, okAct: 'open' }),
      ...(news() ?? (confirmed ? {} : { status: wins, tone: 'ok' })),
    };
  }
  const sub = `Board ${boardNo} of ${boards}`;
  if (!input.started) {
    const msg = 'Arrange both lineups privately in Korvanta, then press START.';
    return { ...view, fin, text: 'LINEUP', sub, msg };
  }
  if (input.pick) {
    const msg = `Captains pick board ${boardNo} privately in Korvanta, then press START.`;
    // Spreading null adds nothing, so without news the status of the empty view stays.
    return { ...view, fin, text: 'PICK', sub, msg, ...news() };
  }

  const boardOf = (side: Side) => {
    const { player, title, points } = sideIn(input, side);
    // The warnings belong to the opponent and the points go to this side, hence both names in the
    // question.
    const opponent = sideIn(input, otherSide(side)).player;
    const shown = {
      name: player,
      sub: title,
      score: String(points),
      fin: FINISH_TYPES.map((type) => canTap(input, side, type)),
      pen: canTap(input, side, 'penalty'),
      ask: `${opponent} has 2 warnings — give ${player} +${PENALTY_POINTS}?`,
    };
    return sideOf(side, shown, player);
  };
  // `&&` passes a null `boardWin` through, so `won` is null until someone has won, and the
  // button's label and state below both rest on that. Points of 2 and 4 read "4–2" whichever side
  // won.
  const won =
    boardWin &&
    `HOLD ✓ Board ${boardNo} → ${isolateName(sideIn(input, boardWin).player)} ${highLow(a.points, b.points)}`;
  // `clinched` is the weakest status: it appears when there is neither a differing score nor a
  // board to undo, and tells why play goes on after the match is settled.
  return {
    ...view,
    mode: 'score',
    text: `${a.points}–${b.points}`,
    cap: `B${boardNo}`,
    ring: boardWin !== null,
    fin,
    a: boardOf('a'),
    b: boardOf('b'),
    ...undoPart(input.last, input.pts, (side) => sideIn(input, side).player, 'battle'),
    ok: won ?? `First to ${firstTo}`,
    okOn: won !== null,
    okAct: 'board',
    ...(news() ??
      (clinched
        ? { status: `${sideIn(input, clinched).tag} has won — board ${boardNo} still played`, tone: 'info' }
        : {})),
  };
}

/**
 * Battles and boards have separate undo actions, because taking back a tap and reopening a
 * finished board are different calls on the screen.
 */
type TeamAction =
  | { do: 'battle'; side: Side; kind: TapKind }
  | { do: 'undoBattle' }
  | { do: 'board'; side: Side }
  | { do: 'undoBoard'; n: number };

export function teamBubblePress(press: BubblePress, input: TeamBubbleInput): PressResult<TeamAction> {
  const { act } = press;
  const { lock, undoBoard, boardNo, boardWin, last, pts } = input;
  const playerOf = (side: Side) => sideIn(input, side).player;
  if (lock) return { no: `${lock} holds this match — open Korvanta` };
  // Checked before `decided`, so the board that settled the match can still be undone.
  if (act === 'undoBoard') {
    if (!undoBoard) return { no: 'Board undo has expired' };
    return { do: 'undoBoard', n: undoBoard.n, msg: `↶ Board ${undoBoard.n} undone` };
  }
  // A decided match accepts no press from here on; both answers send the judge to the app or say
  // that the result has gone out.
  if (input.decided) {
    if (act !== 'result') return { no: 'Match decided — confirm it in Korvanta' };
    return { no: input.confirmed ? 'Already sent' : 'Confirm the result in Korvanta' };
  }
  if (!input.started) return { no: 'Arrange the lineups in Korvanta' };
  if (input.pick) return { no: `Captains pick board ${boardNo} in Korvanta` };
  switch (act) {
    case 'finish':
    case 'penalty': {
      const tap = pressedTap(press);
      if (!tap) return { no: 'Not counted' };
      // `canTap` would refuse this too, but with the message about too many points, which would
      // mislead.
      if (boardWin) return { no: 'Board won — hold ✓ Board' };
      const { side, kind } = tap;
      if (!canTap(input, side, kind)) return { no: 'Too many points — check the board' };
      return { do: 'battle', side, kind, msg: tappedText(kind, pts, playerOf(side)) };
    }
    // Not blocked by a board win, so a wrong last battle can be taken back before the board is
    // confirmed.
    case 'undo':
      if (!last) return { no: 'Nothing to undo' };
      return { do: 'undoBattle', msg: undoneText(last.ft, pts, playerOf(last.side)) };
    case 'board':
      if (!boardWin) return { no: 'Nobody has won this board yet' };
      // The winner comes from the match state, not from the press, so the bubble can't name a
      // different side.
      return { do: 'board', side: boardWin, msg: `✓ Board ${boardNo} → ${playerOf(boardWin)}` };
    default:
      return { no: 'Open Korvanta for that' };
  }
}
