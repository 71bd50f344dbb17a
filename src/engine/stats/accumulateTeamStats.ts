/*
 * Collects battle points per team member from the recorded boards, and works out how much the gaps
 * in those records could hide. The members of the teams are listed first, then each match that
 * counts goes through addMatch, and eligibility is settled at the end, when everybody's units are
 * known. Named boards go to their players; unnamed and missing ones become slots, offered to
 * members who may have played them. The nested functions share one tally, and the roster has to be
 * in it before the first match, since memberOf takes anyone it cannot find for a former member.
 */
import {
  FINISH_TYPES,
  GHOST_ID,
  type BoardNote,
  type EventState,
  type Match,
  type Round,
  type Side,
} from '../model/event';
import { areResultsAnnulled, findTeam, findTeamNote, isOutOfEvent } from '../model/findInEvent';
import { registrationNumbers } from '../roster/registrationNumbers';
import { matchResult } from '../standings/matchResult';
import { BOARD_FINISH_POINTS, boardPoints, boardRules } from '../team/boardRules';
import { splitBattlePoints } from './splitBattlePoints';
import type { FinishNumbers, MissingSlots, StatsSource } from './statsModel';
import { statsRoundLabel } from './statsRoundLabel';
import { addEventPoints, addPlayer, addUnit, emptyTally, type StatsTally, type TalliedPlayer } from './statsTally';

export const FORMER_MEMBER = 'Former member';

/** What a member may have scored on a board that nobody recorded. */
const MISSING_BOARD_MAX_POINTS = 6;
/**
 * Each ceiling holds for its type alone. They add up to more than the 6 points above, since one
 * board cannot reach them together.
 */
const MISSING_BOARD_TYPE_MAX: FinishNumbers = { spin: 4, over: 4, burst: 4, xtreme: 6 };
/** No match has more boards; a mistyped score must not make a thousand of them. */
const HIGHEST_BOARD_NO = 99;

/** A board side that some member of the team played, nobody knows who. */
type Slot = { points: number; perType: FinishNumbers };

export function accumulateTeamStats(event: EventState, championId: string | null): StatsTally {
  const tally = emptyTally(true);
  const numbers = registrationNumbers(event.players);
  const members = new Map<string, TalliedPlayer[]>();

  // The key includes the team, so the same mid in two teams makes two players.
  const addMember = (teamId: string, mid: string, name: string, handle?: string) => {
    const key = `tm:${teamId}:${mid}`;
    const bare = handle?.trim().replace(/^@+/, '');
    const identity = { key, human: key, name, teamId, mid, seed: numbers.get(teamId) ?? null };
    return addPlayer(tally, { ...identity, ...(bare && { handle: bare }) });
  };
  // Somebody named on a board but absent from the roster still gets the points. They are not put
  // into members, so no slots are offered to them.
  const memberOf = (teamId: string, mid: string) =>
    tally.players.get(`tm:${teamId}:${mid}`) ?? addMember(teamId, mid, FORMER_MEMBER);

  for (const { id } of event.players) {
    // Skips the ghost, repeated ids, teams whose results are annulled and entries without a team.
    const team = id === GHOST_ID || members.has(id) || areResultsAnnulled(event, id) ? undefined : findTeam(event, id);
    if (!team) continue;
    // A team that is out without annulment keeps its points, but its members are not eligible and
    // get no slots.
    const rival = !isOutOfEvent(event, id);
    members.set(
      id,
      team.members.map((member) => Object.assign(addMember(id, member.mid, member.name, member.handle), { rival })),
    );
  }
  // Without a champion that is a team of this event, tally.rookie stays unset and addMatch skips
  // that part.
  if (championId !== null && findTeam(event, championId)) {
    tally.rookie = { teamId: championId, total: 0, withBoards: 0, played: new Map(), slots: 0 };
  }

  for (const round of event.rounds) {
    const { repick } = boardRules(event, round);
    for (const match of round.matches) {
      if (match.isBye || match.wo) continue;
      const isFinal = match.status === 'final';
      if (isFinal && round.stage !== 'knockout') tally.hasEarlierMatches = true;
      const { playerAId: a, playerBId: b } = match;
      if (
        !a ||
        !b ||
        a === b ||
        a === GHOST_ID ||
        b === GHOST_ID ||
        areResultsAnnulled(event, a) ||
        areResultsAnnulled(event, b)
      )
        continue;
      const note = findTeamNote(event, match.id);
      // A match in play counts as soon as it has recorded boards. A forfeited one never does, even
      // when final.
      if (note?.forfeit || (!isFinal && !note?.boards)) continue;
      addMatch(round, match, { a, b }, note?.boards ?? {}, repick);
    }
  }

  // Has to wait for the last match, because a member without any unit is not eligible.
  for (const player of tally.players.values()) player.eligible = player.rival && player.all.units > 0;
  return tally;

  // The order inside matters: the recorded boards fill boardsOf and recorded, the gaps are then
  // counted from recorded, and the slots are handed out last, when it is known how many boards
  // each member has used.
  function addMatch(
    round: Round,
    match: Match,
    teams: Record<Side, string>,
    boards: Record<string, BoardNote>,
    repick: boolean,
  ) {
    const knockout = round.stage === 'knockout';
    const isFinal = match.status === 'final';
    const recorded = new Set<number>();
    /** Boards of this match that each member is known to have played. */
    const boardsOf = new Map<TalliedPlayer, number>();
    const slots: Record<Side, Slot[]> = { a: [], b: [] };
    /** The champion's members who battled: a board given to somebody is none they played. */
    const championMembers = new Set<string>();
    // Boards on the champion's side whose player is unknown, whether unnamed or missing.
    let championSlots = 0;

    const source = (kind: StatsSource['kind'], board: number) => ({
      matchId: match.id,
      round: statsRoundLabel(event, round, true),
      a: numbers.get(teams.a) ?? null,
      b: numbers.get(teams.b) ?? null,
      board,
      kind,
      knockout,
    });

    const addSide = (boardNo: number, board: BoardNote, side: Side) => {
      const points = boardPoints(board, side);
      const split = splitBattlePoints(points, side === 'a' ? board.finA : board.finB, BOARD_FINISH_POINTS);
      const teamId = teams[side];
      // The event gets the points even when no player can be credited with them.
      addEventPoints(tally, split);
      if (!board[side]) {
        tally.unnamedBoards++;
        tally.sources.push({ ...source('unnamed', boardNo), side, points, teamIds: [teamId] });
        // The typed points plus the cap for each type give the most this board can hold of that
        // type. The copy keeps split unchanged.
        const perType = { ...split.finPts };
        for (const type of FINISH_TYPES) perType[type] += split.cap[type];
        slots[side].push({ points, perType });
        if (teamId === championId) championSlots++;
        return;
      }
      const member = memberOf(teamId, board[side]);
      addUnit(tally, member, split, knockout);
      boardsOf.set(member, (boardsOf.get(member) ?? 0) + 1);
      if (teamId === championId) championMembers.add(member.key);
      if (split.untyped > 0) {
        const untyped = { ...source('untyped', boardNo), side, points: split.untyped };
        tally.sources.push({ ...untyped, playerKey: member.key, teamIds: [] });
      }
    };

    const played = Object.entries(boards).map(([boardNo, board]) => [Number(boardNo), board] as const);
    for (const [boardNo, board] of played.sort(([a], [b]) => a - b)) {
      const hasBattles = board.pa !== undefined || board.pb !== undefined || board.finA || board.finB;
      // A board with neither battles nor a winner does not count as recorded, so in a final match
      // it can turn up as missing.
      if (!hasBattles && !board.winner) continue;
      recorded.add(boardNo);
      if (hasBattles) {
        addSide(boardNo, board, 'a');
        addSide(boardNo, board, 'b');
        if (!board.a || !board.b) tally.boardsWithUnnamedSide++;
        continue;
      }
      // Given without a battle: whoever was named has used up this board.
      tally.forfeitBoards++;
      for (const side of ['a', 'b'] as const) {
        if (!board[side]) continue;
        const member = memberOf(teams[side], board[side]);
        boardsOf.set(member, (boardsOf.get(member) ?? 0) + 1);
      }
    }

    if (isFinal) {
      const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
      // The two scores together give the number of boards: 2-1 means boards 1 to 3, and if 1 and 3
      // are recorded, board 2 is missing.
      const total = Math.min(Math.max(0, aGamePoints) + Math.max(0, bGamePoints), HIGHEST_BOARD_NO);
      let missing = 0;
      for (let boardNo = 1; boardNo <= total; boardNo++) {
        if (recorded.has(boardNo)) continue;
        missing++;
        tally.sources.push({ ...source('missing', boardNo), teamIds: [teams.a, teams.b] });
      }
      tally.missingBoards += missing;
      championSlots += missing;
      const slot = { points: MISSING_BOARD_MAX_POINTS, perType: MISSING_BOARD_TYPE_MAX };
      // Without repick a member plays at most one board per match, so any number of missing boards
      // offers one slot. With repick each missing board is a slot of its own. Both sides get them,
      // since both had somebody on the board.
      const hidden = Array.from({ length: repick ? missing : Math.min(missing, 1) }, () => slot);
      slots.a.push(...hidden);
      slots.b.push(...hidden);
    }

    for (const side of ['a', 'b'] as const) {
      for (const member of members.get(teams[side]) ?? []) {
        // With repick a member may play two boards, otherwise one. Given two slots and one board
        // already played, min(2, 2 - 1) leaves one free; a member who has used up the limit gets
        // none.
        const free = Math.min(slots[side].length, (repick ? 2 : 1) - (boardsOf.get(member) ?? 0));
        if (!member.rival || free <= 0) continue;
        addSlots(member.missing, slots[side], free);
        // Knockout slots count in both tallies, because koMissing is a part of missing.
        if (knockout) addSlots(member.koMissing, slots[side], free);
      }
    }

    const { rookie } = tally;
    // Only final matches of the champion count towards the rookie.
    if (!rookie || !isFinal || (teams.a !== championId && teams.b !== championId)) return;
    rookie.total++;
    rookie.slots += championSlots;
    if (championMembers.size > 0) rookie.withBoards++;
    // Counts matches, not boards: the set holds a member once even after two boards in the same
    // match.
    for (const key of championMembers) rookie.played.set(key, (rookie.played.get(key) ?? 0) + 1);
  }
}

/** The best that a member can have done on so many of the slots. */
function addSlots(missing: MissingSlots, slots: readonly Slot[], count: number) {
  // Adds up the highest values of one measure. Points and each finish type choose their slots
  // separately, so together they form an upper bound that no single set of boards need reach. The
  // sort works on the copy made by map.
  const bestOf = (valueOf: (slot: Slot) => number) => {
    const highest = slots.map(valueOf).sort((a, b) => b - a);
    return highest.slice(0, count).reduce((sum, value) => sum + value, 0);
  };
  missing.slots += count;
  missing.maxPts += bestOf((slot) => slot.points);
  for (const type of FINISH_TYPES) missing.maxType[type] += bestOf((slot) => slot.perType[type]);
}
