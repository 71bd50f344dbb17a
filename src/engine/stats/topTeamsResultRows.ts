/*
 * Builds one result row per team, or names the reason why there can be none. The checks come
 * first: there must be teams, a champion, and place 1 for that champion. Then places, match
 * records and rosters are joined by entry id. The records are filled in one walk over the rounds
 * and changed in place, so a match has to pass the filters before its first count.
 */
import { canonHandle } from '../../shared/canonHandle';
import { cutText } from '../../shared/cutText';
import { noShows } from '../bracket/noShows';
import { GHOST_ID, type EventTeam, type TeamEvent } from '../model/event';
import { areResultsAnnulled, findTeam, findTeamNote, isOutOfEvent } from '../model/findInEvent';
import { matchResult } from '../standings/matchResult';
import { boardRules } from '../team/boardRules';
import { countedBoards } from '../team/countedBoards';
import { isValidTeamScore } from '../team/teamScoreLegality';
import { teamPlacements } from './teamPlacements';

type TopTeamsMember = { name: string; handle: string | null; role: 'captain' | 'reserve' | 'player' };

/** One team's result as Vud Odiro stores it. */
export type TopTeamsResultRow = {
  entryId: string;
  name: string;
  /**
   * Null when teamPlacements gives the team no place.
   */
  placement: number | null;
  matchWins: number;
  matchLosses: number;
  boardDiff: number;
  madeCut: boolean;
  isChampion: boolean;
  isRunnerUp: boolean;
  withdrawn: boolean;
  roster: TopTeamsMember[];
};

type TopTeamsResult =
  { ok: true; rows: TopTeamsResultRow[] } | { ok: false; reason: 'no_teams' | 'no_champion' | 'champion_mismatch' };

const TEAM_NAME_MAX = 80;
const MEMBER_NAME_MAX = 40;
const HANDLE_MAX = 40;
const ROSTER_MAX = 8;

export function topTeamsResultRows(event: TeamEvent, championId: string | null): TopTeamsResult {
  // The ghost and entries without a team get no row, and matchRecords counts no result against
  // them, because it only knows the ids kept here.
  const entries = new Map(
    event.players.filter(({ id }) => id !== GHOST_ID && findTeam(event, id)).map((entry) => [entry.id, entry]),
  );
  if (entries.size === 0) return { ok: false, reason: 'no_teams' };
  if (!championId) return { ok: false, reason: 'no_champion' };
  const places = teamPlacements(event);
  if (places.get(championId) !== 1 || !entries.has(championId)) return { ok: false, reason: 'champion_mismatch' };

  const records = matchRecords(event, new Set(entries.keys()));
  const absent = noShows(event);
  const rows = [...entries.values()].map((entry): TopTeamsResultRow => {
    const placement = places.get(entry.id) ?? null;
    return {
      entryId: entry.id,
      name: cutText(entry.displayName.trim() || entry.id, TEAM_NAME_MAX),
      placement,
      ...records.get(entry.id)!,
      isChampion: placement === 1,
      isRunnerUp: placement === 2,
      withdrawn: isOutOfEvent(event, entry.id) || absent.has(entry.id),
      roster: rosterOf(findTeam(event, entry.id)!),
    };
  });
  return { ok: true, rows };
}

type TeamRecord = Pick<TopTeamsResultRow, 'matchWins' | 'matchLosses' | 'boardDiff' | 'madeCut'>;

/** Over all rounds, the knockout included. */
function matchRecords(event: TeamEvent, teamIds: ReadonlySet<string>): Map<string, TeamRecord> {
  // Every team starts with a record, even one that never plays, so the lookup by entry id in
  // topTeamsResultRows can rely on finding one.
  const records = new Map(
    [...teamIds].map((id): [string, TeamRecord] => [
      id,
      { matchWins: 0, matchLosses: 0, boardDiff: 0, madeCut: false },
    ]),
  );
  const absent = noShows(event);
  for (const round of event.rounds) {
    const rules = boardRules(event, round);
    for (const match of round.matches) {
      if (match.isBye) continue;
      const a = records.get(match.playerAId);
      const b = match.playerBId === null ? undefined : records.get(match.playerBId);
      // Set before the status check below, so being drawn into a knockout match is enough for the
      // cut, played or not.
      if (round.stage === 'knockout') for (const side of [a, b]) if (side) side.madeCut = true;
      if (match.status !== 'final' || !a || !b || match.playerBId === null) continue;
      if (areResultsAnnulled(event, match.playerAId) || areResultsAnnulled(event, match.playerBId)) continue;

      const { aGamePoints: ta, bGamePoints: tb, winnerId } = matchResult(match, event.config.scoring);
      if (match.wo) {
        const isAgainstNoShow = absent.has(match.playerAId) || absent.has(match.playerBId);
        // A walkover counts as a win and a loss only when both teams showed up and one of them is
        // the winner. It adds no board difference.
        if (isAgainstNoShow || (winnerId !== match.playerAId && winnerId !== match.playerBId)) continue;
        countResult(a, b, winnerId === match.playerAId);
        continue;
      }
      if (!isValidTeamScore(ta, tb, rules)) continue;
      countResult(a, b, ta > tb);
      const note = findTeamNote(event, match.id);
      // With 'win_only' a forfeit stays a win and a loss but leaves the board difference alone.
      if (note?.forfeit && event.format.forfeitScore === 'win_only') continue;
      // toWin comes last to replace the format's own value, because a best-of-5 final needs 3 wins
      // where other matches need 2. With countTo 'clinch' and toWin 3, a 4-1 without usable boards
      // is capped at 3-1, so the sides get +2 and -2.
      const counted = countedBoards(ta, tb, note, { ...event.format, toWin: rules.toWin });
      a.boardDiff += counted.ta - counted.tb;
      b.boardDiff += counted.tb - counted.ta;
    }
  }
  return records;
}

function countResult(a: TeamRecord, b: TeamRecord, aWon: boolean) {
  (aWon ? a : b).matchWins++;
  (aWon ? b : a).matchLosses++;
}

/**
 * Members past the eighth are left out. The captain is tested first, so a mid that is also the
 * reserve is sent as captain.
 */
function rosterOf({ members, captainMid, reserveMid }: EventTeam): TopTeamsMember[] {
  return members.slice(0, ROSTER_MAX).map(({ mid, name, handle = '' }) => ({
    name: cutText(name.trim(), MEMBER_NAME_MAX) || '—',
    handle: cutText(canonHandle(handle), HANDLE_MAX) || null,
    role: mid === captainMid ? 'captain' : mid === reserveMid ? 'reserve' : 'player',
  }));
}
