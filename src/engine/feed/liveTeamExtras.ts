/*
 * Gathers what the feed tells about the team matches of the featured round besides their score:
 * the judge, the boards, the board being played, and tags for teams and members. Readers for
 * members and teams are prepared once per round and then asked for each match. Tags and unbeaten
 * runs rest on the rounds before the featured one, so they say what a side was known for when the
 * round began, while a member's record also counts the featured round. The score decides how many
 * board notes are believed.
 */
import { canonHandle } from '../../shared/canonHandle';
import { cutText } from '../../shared/cutText';
import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState, type Match, type Round, type Side } from '../model/event';
import { findTeam, findTeamNote, roundsInOrder } from '../model/findInEvent';
import { FORMER_MEMBER } from '../stats/accumulateTeamStats';
import { teamMemberStats, type TeamMemberStatRow } from '../stats/teamMemberStats';
import { boardOf, boardRules, boardWinner } from '../team/boardRules';
import { matchGamePoints } from '../team/teamScoreLegality';
import { boardFinishCode } from './finishCodes';
import { boardsPlayed, boardsWon, liveBoardOf } from './liveBoards';
import type { BoardHeat, LiveBoard, LiveNowBoard, LiveSnapshotOptions, LiveTeamExtras } from './liveSnapshot';
import { withoutAbsent } from './withoutAbsent';

/** Ranks of the players' ladder that the feed shows. */
export const LADDER_RANKED_MAX = 25;

const NAME_MAX = 40;
const UNBEATEN_MIN_WINS = 2;
/**
 * Board numbers above this are not listed, whatever the score says.
 */
const BOARDS_MAX = 5;
/** So many places apart on the ladder make a win an upset. */
const UPSET_RANKS = 5;

/** Board notes beyond the score are of a match that was corrected, or of a board still open: nobody counts them. */
export const trimUncountedBoards = rememberWith((event: EventState): EventState => {
  const { teamNotes } = event;
  if (!teamNotes) return event;
  const played = new Map(
    event.rounds.flatMap((round) => round.matches.map((match) => [match.id, boardsPlayed(event, match)])),
  );
  const trimmed = Object.entries(teamNotes).map(([matchId, note]) => {
    // At a score of 2-1 three boards are played, so notes 1 to 3 stay and note 4 goes. A note
    // whose match is in no round counts zero boards and loses all of them.
    const counted = Object.entries(note.boards ?? {}).filter(([n]) => Number(n) <= (played.get(matchId) ?? 0));
    return [matchId, note.boards ? { ...note, boards: Object.fromEntries(counted) } : note];
  });
  return { ...event, teamNotes: Object.fromEntries(trimmed) };
});

type Members = {
  /** A member's boards up to and with the featured round, as "<won>-<lost>". */
  recordOf: (teamId: string, mid: string) => string | undefined;
  /**
   * The ladder rank comes first, then the lead in points, xtremes or bursts, then "u" for
   * unbeaten.
   */
  tagOf: (teamId: string, mid: string) => string | undefined;
  isUnbeaten: (teamId: string, mid: string) => boolean;
};
type Teams = { tagOf: (teamId: string) => string | undefined };
type Sources = Pick<LiveSnapshotOptions, 'live' | 'caliber'>;

/** What the feed tells about each team match of the featured round besides its score. */
export function liveTeamExtrasByMatch(
  event: EventState,
  featured: Round,
  { live, caliber }: Sources,
): Map<string, LiveTeamExtras> {
  const rounds = roundsInOrder(event);
  // The featured round must be one of the event's own objects. With a copy, indexOf gives -1 and
  // the slice would cut off just the last round.
  const before = rounds.slice(0, rounds.indexOf(featured));
  const rankOf = ladderReader(event, caliber);
  const members = memberReader(event, before, [...before, featured], rankOf);
  const teams = teamReader(event, before, rankOf);
  const extras = featured.matches.map((match): [string, LiveTeamExtras] => [
    match.id,
    liveTeamMatchExtras(event, featured, match, members, teams, live),
  ]);
  // A match with nothing to tell gets no key in the map, so callers must expect a miss.
  return new Map(extras.filter(([, fields]) => Object.keys(fields).length > 0));
}

function liveTeamMatchExtras(
  event: EventState,
  round: Round,
  match: Match,
  members: Members,
  teams: Teams,
  live: Sources['live'],
): LiveTeamExtras {
  const { id, playerAId, playerBId } = match;
  // Extras need two real teams that meet: byes, walkovers, open sides and the ghost have none.
  if (match.isBye || match.wo || !playerAId || !playerBId) return {};
  if (playerAId === GHOST_ID || playerBId === GHOST_ID) return {};
  const sides = { a: playerAId, b: playerBId };
  // The judge is named only while the match is live.
  const judge = match.status === 'live' ? match.claimedBy?.name : undefined;
  const extras: LiveTeamExtras = {
    jn: judge ? cutText(judge, NAME_MAX) : undefined,
    ka: teams.tagOf(playerAId),
    kb: teams.tagOf(playerBId),
  };
  // After a forfeit the judge and the team tags still show, but the boards and the live board are
  // never read.
  if (findTeamNote(event, id)?.forfeit) return withoutAbsent({ ...extras, ff: 1 });

  const boards = listedBoards(event, match, sides, members);
  // The map is keyed by match id, and only its own keys count, not names inherited from Object.
  const stored = live && Object.hasOwn(live, id) ? live[id] : null;
  // Checks the stored board against the match as it stands now, so a claim for a board that has
  // since been recorded yields null.
  const board = liveBoardOf(event, boardRules(event, round), match, round.stage === 'knockout', stored);
  const a = board && memberName(event, playerAId, board.a);
  const b = board && memberName(event, playerBId, board.b);
  // The ids of both members are overwritten with their names, while the tags are still looked up
  // by id. Without both names no live board is shown.
  const now: LiveNowBoard | undefined =
    board && a && b
      ? withoutAbsent({
          ...board,
          a,
          b,
          ta: members.tagOf(playerAId, board.a),
          tb: members.tagOf(playerBId, board.b),
        })
      : undefined;
  return withoutAbsent({ ...extras, bd: boards.length > 0 ? boards : undefined, now });
}

/**
 * Lists the recorded boards in order, but never more wins for a side than the score grants it. If
 * the score is 2-1 and the notes give side a the first three boards, the third is skipped.
 */
function listedBoards(event: EventState, match: Match, sides: Record<Side, string>, members: Members): LiveBoard[] {
  const note = findTeamNote(event, match.id);
  const score = boardsWon(event, match);
  const listed: Record<Side, number> = { a: 0, b: 0 };
  const boards: LiveBoard[] = [];
  for (let n = 1; n <= Math.min(score.a + score.b, BOARDS_MAX); n++) {
    const board = boardOf(note, n);
    const winner = board ? boardWinner(board) : null;
    // A board without a note or a winner is passed over, which leaves a gap in the numbers.
    if (!board || !winner || listed[winner] >= score[winner]) continue;
    listed[winner]++;
    const { pa, pb, finA, finB } = board;
    // A board that names no member for a side yields undefined, and the field is left out.
    const ofMember = <Value>(side: Side, read: (teamId: string, mid: string) => Value) =>
      board[side] ? read(sides[side], board[side]) : undefined;
    const contender = (side: Side) => ({
      tag: ofMember(side, members.tagOf),
      isUnbeaten: ofMember(side, members.isUnbeaten),
    });
    boards.push(
      withoutAbsent({
        n,
        a: memberName(event, sides.a, board.a),
        b: memberName(event, sides.b, board.b),
        w: winner,
        pa,
        pb,
        fA: boardFinishCode(finA),
        fB: boardFinishCode(finB),
        nb: pa === undefined && pb === undefined && !finA && !finB ? (1 as const) : undefined,
        ra: ofMember('a', members.recordOf),
        rb: ofMember('b', members.recordOf),
        ta: ofMember('a', members.tagOf),
        tb: ofMember('b', members.tagOf),
        h: boardHeat(contender(winner), contender(winner === 'a' ? 'b' : 'a')),
      }),
    );
  }
  return boards;
}

/**
 * An empty id gives an empty name; an id that is no longer in the team gets the text for former
 * members.
 */
function memberName(event: EventState, teamId: string, mid: string): string {
  if (!mid) return '';
  const member = findTeam(event, teamId)?.members.find((candidate) => candidate.mid === mid);
  return member ? cutText(member.name, NAME_MAX) : FORMER_MEMBER;
}

type Contender = { tag: string | undefined; isUnbeaten: boolean | undefined };

/** What makes a board worth a look. */
export function boardHeat(winner: Contender, loser: Contender): BoardHeat | undefined {
  // The order of the checks matters, since a board can meet several of them and only the first one
  // counts.
  const [winnerRank, loserRank] = [ladderRankOf(winner.tag), ladderRankOf(loser.tag)];
  // A loser known for more than the winner makes an upset, as when "t7" loses to "m" or "m" loses
  // to "u". A loser with just "u" is too weak for this and is left to the unbeaten check.
  if (tagStrength(loser.tag) >= 2 && tagStrength(loser.tag) > tagStrength(winner.tag)) return 'upset';
  // Two ranked players are equal in strength, so their places decide: rank 12 beating rank 7 is an
  // upset, rank 11 beating it is not.
  if (winnerRank !== null && loserRank !== null && winnerRank - loserRank >= UPSET_RANKS) return 'upset';
  // Asks for the run itself, not the tag, because an unbeaten member on the ladder is tagged with
  // the rank.
  if (loser.isUnbeaten) return 'snapped';
  if (winner.tag && loser.tag) return 'clash';
  return winner.isUnbeaten ? 'perfect' : undefined;
}

/** "t7" is rank 7 of the ladder. */
function ladderRankOf(tag: string | undefined): number | null {
  return tag?.startsWith('t') ? Number(tag.slice(1)) : null;
}

/**
 * A ladder rank weighs 3, a lead in the event 2, an unbeaten run 1 and no tag 0.
 */
function tagStrength(tag: string | undefined): number {
  if (!tag) return 0;
  if (ladderRankOf(tag) !== null) return 3;
  return tag === 'u' ? 1 : 2;
}

type LadderReader = (teamId: string, mid: string) => number | null;

function ladderReader(event: EventState, caliber: Sources['caliber']): LadderReader {
  return (teamId, mid) => {
    const handle = findTeam(event, teamId)?.members.find((member) => member.mid === mid)?.handle;
    const key = canonHandle(handle ?? '');
    // A handle missing from the ladder gets 0, which the range check below turns into null, as it
    // does with any rank beyond 25.
    const rank = caliber && Object.hasOwn(caliber, key) ? caliber[key]! : 0;
    return Number.isInteger(rank) && rank >= 1 && rank <= LADDER_RANKED_MAX ? rank : null;
  };
}

function memberReader(event: EventState, before: Round[], through: Round[], rankOf: LadderReader): Members {
  const counted = trimUncountedBoards(event);
  const statsOver = (rounds: Round[]) => {
    const rows = teamMemberStats({ ...counted, rounds });
    // Members are keyed by team and id together; as JSON, two different pairs can't run into the
    // same text.
    const byMember = new Map(rows.map((row) => [JSON.stringify([row.teamId, row.mid]), row]));
    return { rows, rowOf: (teamId: string, mid: string) => byMember.get(JSON.stringify([teamId, mid])) };
  };
  const earlier = statsOver(before);
  const now = statsOver(through);
  const leaders: [tag: string, valueOf: (row: TeamMemberStatRow) => number][] = [
    ['m', (row) => row.points],
    ['x', (row) => row.finPts.xtreme],
    ['b', (row) => row.finPts.burst],
  ];
  // The floor of 1 keeps members with zero from leading when nobody has scored yet.
  const best = leaders.map(([, valueOf]) => Math.max(1, ...earlier.rows.map(valueOf)));

  const isUnbeaten = (teamId: string, mid: string) => {
    const { boardsWon: won = 0, boardsLost: lost = 0 } = earlier.rowOf(teamId, mid) ?? {};
    return won >= UNBEATEN_MIN_WINS && lost === 0;
  };
  return {
    isUnbeaten,
    recordOf: (teamId, mid) => {
      const row = now.rowOf(teamId, mid);
      return row && `${row.boardsWon}-${row.boardsLost}`;
    },
    tagOf: (teamId, mid) => {
      const rank = rankOf(teamId, mid);
      if (rank !== null) return `t${rank}`;
      const row = earlier.rowOf(teamId, mid);
      // All who tie for the best value lead. A member who leads in several ways gets the first tag
      // of the list, so "m" goes before "x".
      const lead = row && leaders.find(([, valueOf], index) => valueOf(row) === best[index]);
      return lead ? lead[0] : isUnbeaten(teamId, mid) ? 'u' : undefined;
    },
  };
}

/**
 * Counts wins and remembers losers over the earlier rounds, using only matches that two real teams
 * played.
 */
function teamReader(event: EventState, before: Round[], rankOf: LadderReader): Teams {
  const wins = new Map<string, number>();
  const beaten = new Set<string>();
  for (const match of before.flatMap((round) => round.matches)) {
    const { playerAId: a, playerBId: b } = match;
    if (match.isBye || match.wo || !a || !b || a === GHOST_ID || b === GHOST_ID) continue;
    const { winnerId } = matchGamePoints(event, match);
    // A match without a winner counts for neither side, so two wins and a draw still read as "u2".
    if (!winnerId) continue;
    wins.set(winnerId, (wins.get(winnerId) ?? 0) + 1);
    beaten.add(winnerId === a ? b : a);
  }
  return {
    tagOf: (teamId) => {
      const won = wins.get(teamId) ?? 0;
      // An unbeaten run goes before a ranked member: "s" is given only to a team without such a
      // run.
      if (won >= UNBEATEN_MIN_WINS && !beaten.has(teamId)) return `u${won}`;
      const members = findTeam(event, teamId)?.members ?? [];
      return members.some(({ mid }) => rankOf(teamId, mid) !== null) ? 's' : undefined;
    },
  };
}
