/*
 * Assembles the public live document of an event. Team events go straight to their own builder.
 * For the others this code works out the standings rows up front and hands them to `liveDocument`
 * together with small callbacks, which supply the extra fields of a match, a bracket cell or a
 * recap entry. Lookups by match and by entry are prepared first, so the callbacks can answer from
 * an id.
 */
import { settledPlace } from '../bracket/openPlaces';
import { resultStandings } from '../bracket/finalPlaces';
import { knockoutEntrants } from '../bracket/knockoutEntrants';
import { placesSoFar } from '../bracket/placesSoFar';
import { playerAura, swissStreaks } from '../bracket/playerAura';
import { birdKingId } from '../bracket/swissKingId';
import { FINISH_TYPES, GHOST_ID, noFinishes, type EventState, type FinishCounts, type Match } from '../model/event';
import { isTeamEvent } from '../model/findInEvent';
import { explainTiebreak } from '../standings/explainTiebreak';
import type { StandingsEntry } from '../standings/rankStandings';
import { isRoundRobinGroups, roundRobinGroups } from '../standings/roundRobinGroups';
import { standingsTable } from '../standings/standingsTable';
import { tiebreakValue } from '../standings/tiebreakValue';
import { sumFinishes } from '../stats/splitBattlePoints';
import type { FinishNumbers } from '../stats/statsModel';
import { groupLetter } from '../team/groupLetter';
import { buildTeamLiveSnapshot } from './buildTeamLiveSnapshot';
import { feedEntries } from './feedEntries';
import { matchFinishCode } from './finishCodes';
import { liveDocument, PLAIN_AURA } from './liveDocument';
import type { LiveAura, LiveSnapshotBody, LiveSnapshotOptions, LiveStandingRow } from './liveSnapshot';
import { withoutAbsent } from './withoutAbsent';

/** The public document of an event as it stands. */
export function buildLiveSnapshot(event: EventState, options: LiveSnapshotOptions): LiveSnapshotBody {
  if (isTeamEvent(event)) return buildTeamLiveSnapshot(event, options);

  const groupCount = roundRobinGroups(event)?.length ?? 0;
  // A single group is shown like a plain table: no letters, and the overall rank.
  const isGrouped = groupCount > 1;
  const isRoundRobin = isRoundRobinGroups(event);
  const auraOf = auraReader(event);
  // Bracket cells bring just an id, so their finish codes need this way back to the match.
  const matches = new Map(event.rounds.flatMap((round) => round.matches).map((match) => [match.id, match]));
  // Totals are added up only once there is a champion; before that the empty map leaves `finishes`
  // undefined in the recap fields.
  const finishes = options.championId ? finishTotals(matches.values()) : new Map<string, FinishNumbers>();

  return liveDocument(event, options, {
    standings: standingRows(event, options.championId, isGrouped, auraOf),
    firstPhaseHeadline: isRoundRobin ? 'Round robin · Round' : 'Swiss Round',
    firstPhaseShort: isRoundRobin ? 'RR' : 'Swiss',
    matchFields: (match) => ({
      table: match.tableNo,
      xtA: match.finishesA?.xtreme,
      xtB: match.finishesB?.xtreme,
      ...finishCodes(match),
      group: isGrouped && match.g !== undefined ? groupLetter(match.g) : undefined,
    }),
    cellFields: ({ id }) => finishCodes(matches.get(id)),
    auraOf,
    places: placesSoFar(event),
    recapFields: (id) => {
      const { accountHandle, decks } = feedEntries(event).entryOf(id) ?? {};
      // An empty deck list becomes undefined, the same as having none.
      return { handle: accountHandle, decks: decks?.length ? decks : undefined, finishes: finishes.get(id) };
    },
    stages: event.phases && {
      first: event.phases.first,
      ko: event.phases.ko,
      ...(isGrouped && { brackets: groupCount }),
    },
  });
}

function finishCodes(match: Match | undefined) {
  return { fA: matchFinishCode(match?.finishesA), fB: matchFinishCode(match?.finishesB) };
}

function auraReader(event: EventState): (entryId: string) => LiveAura {
  const { entryOf } = feedEntries(event);
  // The ghost entry is no real player, so it gets the plain aura without a lookup.
  return (id) => (id === GHOST_ID ? PLAIN_AURA : playerAura(event, id, entryOf(id)?.auraColor));
}

function standingRows(
  event: EventState,
  championId: string | null,
  isGrouped: boolean,
  auraOf: (entryId: string) => LiveAura,
): LiveStandingRow[] {
  // The order matters beyond display: each row's tiebreak is worked out against the row right
  // after it.
  const rows = isGrouped ? byGroup(resultStandings(event)) : resultStandings(event);
  const table = standingsTable(event);
  const isRoundRobin = isRoundRobinGroups(event);
  const entrants = knockoutEntrants(event);
  const places = new Map(placesSoFar(event).map(({ playerId, place }) => [playerId, place]));
  const streaks = swissStreaks(event);
  const birdKing = birdKingId(event);
  const { entryOf, nameOf, seedOf } = feedEntries(event);

  // Rows are level when both group and score agree, so 3 points in group A never count as equal to
  // 3 in group B. Without groups the first part is the same for everyone.
  const levelKey = ({ group, standing }: StandingsEntry) => `${group}:${standing.score}`;
  const level = new Map<string, string[]>();
  for (const row of rows) level.set(levelKey(row), [...(level.get(levelKey(row)) ?? []), row.playerId]);
  const tiebreakOf = (row: StandingsEntry, next: StandingsEntry | undefined) => {
    if (!next || levelKey(row) !== levelKey(next)) return null;
    // The whole level set goes along, not just the pair, so that the explanation can take into
    // account everyone tied on that score.
    const reason = explainTiebreak(event, row.playerId, next.playerId, level.get(levelKey(row)));
    // The table has a column of its own for Buchholz.
    if (!reason || reason.key === 'buchholz') return null;
    return { abbr: reason.abbr, label: reason.label, value: reason.higher };
  };

  return rows.map((row, index) => {
    const { playerId: id, standing } = row;
    const letter = isGrouped && row.group !== undefined ? groupLetter(row.group) : undefined;
    const aura = auraOf(id);
    // A champion who also ended the first phase last does not get this title. It is a fallback in
    // any case: a title the aura already has comes first.
    const birdTitle = id === birdKing && id !== championId ? 'Bird King' : null;
    // The `buchholz` field has two meanings. In a round robin it holds the game difference, so 12
    // points for and 9 against give 3; otherwise it is the real Buchholz value.
    return withoutAbsent({
      rank: isGrouped ? (row.groupRank ?? row.rank) : row.rank,
      name: letter === undefined ? nameOf(id) : `${letter} · ${nameOf(id)}`,
      seed: seedOf(id),
      wins: standing.wins,
      losses: standing.losses,
      points: standing.score,
      buchholz: isRoundRobin
        ? standing.gamePointsFor - standing.gamePointsAgainst
        : tiebreakValue('buchholz', table, id, []),
      qualified: entrants.has(id),
      place: settledPlace(event, places.get(id)),
      streak: streaks.get(id) ?? 0,
      aura: { ...aura, title: aura.title ?? birdTitle },
      avatar: entryOf(id)?.avatarUrl ?? null,
      handle: entryOf(id)?.accountHandle ?? null,
      tiebreak: tiebreakOf(row, rows[index + 1]),
      group: letter,
    });
  });
}

/** Who plays in no group comes last. */
function byGroup(rows: readonly StandingsEntry[]): StandingsEntry[] {
  // A finite number is needed here: with Infinity, two entries without a group would subtract to
  // NaN and the later sort keys would be compared by luck.
  const groupOf = ({ group = Number.MAX_SAFE_INTEGER }: StandingsEntry) => group;
  return [...rows].sort(
    (a, b) => groupOf(a) - groupOf(b) || (a.groupRank ?? 0) - (b.groupRank ?? 0) || a.rank - b.rank,
  );
}

/** Only entries that scored a finish. */
function finishTotals(matches: Iterable<Match>): Map<string, FinishNumbers> {
  const totals = new Map<string, FinishNumbers>();
  const add = (id: string | null, counts: FinishCounts | null | undefined) => {
    // Skips the empty side of a bye, sides without recorded finishes and counts that are all zero,
    // so such entries get no total at all.
    if (!id || !counts || sumFinishes(counts) === 0) return;
    // The total is changed in place, so `noFinishes` has to give each entry an object of its own.
    const total = totals.get(id) ?? noFinishes();
    for (const type of FINISH_TYPES) total[type] += counts[type];
    totals.set(id, total);
  };
  for (const { playerAId, playerBId, finishesA, finishesB } of matches) {
    add(playerAId, finishesA);
    // If both sides carry the same id, only side A counts.
    if (playerBId !== playerAId) add(playerBId, finishesB);
  }
  return totals;
}
