/*
 * Applies the ops of team events to the format, the teams and the notes on matches. A format patch
 * is judged key by key against what is already paired: open keys are written, and the frozen ones
 * are gathered into one report. Notes are merged part by part into what is stored for the match.
 * The order of the judges' notes and the writer of each board are kept in the fold, outside the
 * event, and have to change together with the notes.
 */
import { jsonEqual } from '../../shared/jsonEqual';
import type { BoardNote, EventTeam, FinishCounts, TeamFormat, TeamNote } from '../model/event';
import { firstSwissRound, hasKnockout } from '../model/findInEvent';
import { isStaleBoardWrite, recordBoardWrite } from '../ops/boardWrites';
import type { Payload } from '../ops/formats';
import { hasMatchStarted, teamFinalMatch } from '../team/boardRules';
import { DEFAULT_TEAM_FORMAT } from '../team/teamFormatPreset';
import { teamSizeLabel } from '../team/teamSizeLabel';
import type { Fold, OpHandlers } from './fold';
import { reinstate } from './walkovers';

export const teamOps = {
  SET_FORMAT: setFormat,
  SET_TEAM: setTeam,
  TEAM_NOTE: teamNote,
  SET_RANK_RULE: setRankRule,
  SET_PLACE_RULE: setPlaceRule,
  SET_FINAL_BO: setFinalSeries,
  SET_CLINCH_RULE: setClinchRule,
} satisfies Partial<OpHandlers>;

type Note = Payload<'TEAM_NOTE'>;
/**
 * Either the full note of a board or an order to clear it; the presence of the key clear tells
 * them apart.
 */
type BoardPayload = NonNullable<Note['board']>;

/**
 * Three stages of freezing: by any paired round, by Swiss round 1 and by the knockout. A key in
 * none of these lists, such as warnLimit, stays open throughout.
 */
const ROUND_FROZEN_FORMAT_KEYS: readonly string[] = ['mode', 'teamSize', 'boards', 'toWin', 'koOnly'];
const DRAW_FROZEN_FORMAT_KEYS: readonly string[] = ['groups', 'drawId'];
const KNOCKOUT_FROZEN_FORMAT_KEYS: readonly string[] = [
  'rankChain',
  'advance',
  'tieOrder',
  'tieAt',
  'koSize',
  'countTo',
  'forfeitScore',
];

/** Records keyed by ids of the log have no prototype, so that an id such as "__proto__" is an ordinary key. */
const recordById = <T>(): Record<string, T> => Object.create(null) as Record<string, T>;

/** Null takes a key away, an absent one leaves it as it is. */
function setOrRemove(record: object, key: string, value: unknown): void {
  if (value === null) delete (record as Record<string, unknown>)[key];
  else if (value !== undefined) Object.assign(record, { [key]: value });
}

/** Makes an event one of teams, or changes its format as far as the paired rounds allow. */
function setFormat(fold: Fold, { patch }: Payload<'SET_FORMAT'>): void {
  const { event } = fold;
  if (!event.format) {
    // soloPaired covers solo pairings that come later in the order than this op, when event.rounds
    // is still empty.
    const refusal =
      ((fold.concurrency.soloPaired || event.rounds.length > 0) && 'rounds are already paired as a solo event') ||
      (event.players.length > 0 && 'players are already registered');
    if (refusal) return fold.report('structural_conflict', `team format refused — ${refusal}`);
    // A copy, because the patch is written into this object and would otherwise change the default
    // for other events.
    event.format = { ...DEFAULT_TEAM_FORMAT };
    delete event.phases;
  }
  const frozen: string[] = [];
  for (const [key, value] of Object.entries(patch)) {
    // A frozen key is reported only if its value would change. With a round paired, boards 3 on
    // top of 3 is silent, while teamSize 5 on top of 3 is listed.
    const reason = freezeReason(fold, key);
    if (!reason) setOrRemove(event.format, key, value);
    else if (value !== undefined && !jsonEqual(value, event.format[key as keyof TeamFormat] ?? null)) {
      frozen.push(`${key} (${reason})`);
    }
  }
  if (frozen.length > 0) fold.report('ignored', `team format frozen: ${frozen.join(', ')}`);
}

/**
 * The first reason that fits is the one told. The two tests on phases also freeze keys before any
 * round exists, whereas a knockout without Swiss rounds leaves groups and drawId open.
 */
function freezeReason({ event }: Fold, key: string): string | null {
  const { phases, rounds } = event;
  const isDraw = DRAW_FROZEN_FORMAT_KEYS.includes(key);
  if (key === 'koOnly' && phases) return 'the event plays a first phase';
  if (isDraw && phases?.first === 'swiss') return 'a Swiss has no brackets';
  if (ROUND_FROZEN_FORMAT_KEYS.includes(key) && rounds.length > 0) return 'rounds are paired';
  if (isDraw && firstSwissRound(event)) return 'round 1 carries the draw';
  return KNOCKOUT_FROZEN_FORMAT_KEYS.includes(key) && hasKnockout(event) ? 'the knockout is paired' : null;
}

function setTeam(fold: Fold, { teamId, patch }: Payload<'SET_TEAM'>): void {
  const entry = fold.entry(teamId);
  if (!entry) return fold.report('orphan', `no team entry ${teamId}`);
  const teams = (fold.event.teams ??= recordById<EventTeam>());
  // Made before the patch is applied, so even an empty patch leaves a record without members.
  const team = (teams[teamId] ??= { members: [] });
  for (const [key, value] of Object.entries(patch)) setOrRemove(team, key, value);
  // Must follow the patch: reinstate looks at whether the entry is still out of the event, and the
  // patch may just have removed its withdrawal.
  reinstate(fold, entry);
}

/** What judges and the desk write down about one team match. Its parts are independent of each other. */
function teamNote(fold: Fold, payload: Note): void {
  const { matchId, forfeit, lineup, board, by, jid, nb } = payload;
  if (!fold.match(matchId)) return fold.report('orphan', `no match ${matchId}`);
  const notes = (fold.event.teamNotes ??= recordById<TeamNote>());
  // A stored note is changed in place; a new one joins the record only at the end, and only if
  // something was written to it.
  const note = notes[matchId] ?? {};

  setOrRemove(note, 'forfeit', forfeit);
  if (lineup) {
    // Without an earlier lineup nothing differs, so the first one is taken even when it carries a
    // name.
    const differs = note.lineup && !(jsonEqual(note.lineup.a, lineup.a) && jsonEqual(note.lineup.b, lineup.b));
    if (by && differs) {
      note.reentry = { ...lineup, by };
    } else {
      note.lineup = lineup;
      delete note.reentry;
    }
  }
  if (board) {
    // The order is checked before it is recorded, as the note has to be measured against the
    // earlier ones and not against itself.
    if (isStaleBoardWrite(fold.noteStamps, payload)) {
      fold.report('ignored', `stale board note: board ${board.n} — judge ${jid} already sent a later one`);
    } else {
      recordBoardWrite(fold.noteStamps, payload);
      writeBoard(fold, note, payload, board);
    }
  } else if (nb && jid) {
    // Nothing is written to the board, but the order must still be recorded, or an older note of
    // this judge that arrives later would count.
    recordBoardWrite(fold.noteStamps, { ...payload, board: { n: nb } });
    fold.report('ignored', `refused board note: board ${nb} — judge ${jid}'s order kept`);
  }

  // An emptied note is deleted, so that a match id in teamNotes means that something is written
  // there.
  if (Object.keys(note).length > 0) notes[matchId] = note;
  else delete notes[matchId];
}

function writeBoard(fold: Fold, note: TeamNote, { matchId, jid }: Note, board: BoardPayload): void {
  const writers = fold.boardWriters.get(matchId) ?? new Map<number, string>();
  fold.boardWriters.set(matchId, writers);
  // A judge is named only for a note that stands. A clear, or a note without a judge, takes the
  // former name off the board.
  if (jid && !('clear' in board)) writers.set(board.n, jid);
  else writers.delete(board.n);

  if (!('clear' in board)) {
    // Spreading absent boards adds nothing, so this line also makes the record for the first
    // board.
    note.boards = { ...note.boards, [board.n]: boardNote(board) };
  } else if (note.boards) {
    delete note.boards[board.n];
    if (Object.keys(note.boards).length === 0) delete note.boards;
  }
}

/**
 * Copied field by field, so that the board number and other parts of the payload stay out of the
 * note. The points are tested against undefined because 0 is a score to keep.
 */
function boardNote({ a, b, pa, pb, winner, finA, finB }: Exclude<BoardPayload, { clear: true }>): BoardNote {
  return {
    a,
    b,
    ...(pa !== undefined && { pa }),
    ...(pb !== undefined && { pb }),
    ...(winner && { winner }),
    ...(finA && { finA: copyFinishCounts(finA) }),
    ...(finB && { finB: copyFinishCounts(finB) }),
  };
}

function copyFinishCounts({ spin, over, burst, xtreme, penalty }: FinishCounts): FinishCounts {
  // A penalty of 0 is left out, just like an absent one.
  return { spin, over, burst, xtreme, ...(penalty && { penalty }) };
}

/** The rules for ranks and clinching can only be switched on. */
function setRankRule(fold: Fold, { bdAfterPd }: Payload<'SET_RANK_RULE'>): void {
  const { format } = fold.event;
  if (!format) return fold.report('ignored', 'rank rule ignored — this is not a team event');
  // Tested before the freeze, so that sending the present rule again after the knockout is paired
  // gives no report.
  if (format.bdAfterPd === bdAfterPd) return;
  if (hasKnockout(fold.event)) return fold.report('ignored', 'rank rule frozen: bdAfterPd (the knockout is paired)');
  format.bdAfterPd = bdAfterPd;
}

function setClinchRule(fold: Fold, { clinchRule }: Payload<'SET_CLINCH_RULE'>): void {
  const { format } = fold.event;
  if (!format) return fold.report('ignored', 'clinch rule ignored — this is not a team event');
  if (format.clinchRule === clinchRule) return;
  if (hasKnockout(fold.event)) return fold.report('ignored', 'clinch rule frozen: clinchRule (the knockout is paired)');
  format.clinchRule = clinchRule;
}

function setPlaceRule(fold: Fold, { koPlaces }: Payload<'SET_PLACE_RULE'>): void {
  const { format } = fold.event;
  if (!format) return fold.report('ignored', 'place rule ignored — this is not a team event');
  format.koPlaces = koPlaces;
}

function setFinalSeries(fold: Fold, { finalBo }: Payload<'SET_FINAL_BO'>): void {
  const { event } = fold;
  const { format } = event;
  if (!format) return fold.report('ignored', 'final series ignored — this is not a team event');
  if (format.teamSize !== 3) {
    const label = teamSizeLabel(format.teamSize);
    return fold.report('ignored', `final series ignored — a ${label} match is already best of ${format.boards}`);
  }
  // An absent finalBo counts as 3, so asking for 3 on a fresh format ends here.
  if ((format.finalBo ?? 3) === finalBo) return;
  if (fold.championId !== null) return fold.report('ignored', 'final series frozen: the event is crowned');
  const final = teamFinalMatch(event);
  // A paired knockout alone is no obstacle: the length of the final may change until that match
  // starts.
  if (final && hasMatchStarted(event, final)) {
    return fold.report('ignored', 'final series frozen: the final has started');
  }
  // The format stores only 5, so going back to 3 means removing the key.
  if (finalBo === 5) format.finalBo = finalBo;
  else delete format.finalBo;
}
