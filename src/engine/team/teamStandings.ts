import { bandsByValue } from '../../shared/bandsByValue';
import { rememberWith } from '../../shared/rememberWith';
import { signedNumber } from '../../shared/signedNumber';
import { knockoutRounds } from '../bracket/knockoutRounds';
import type { EventState, Round, TeamEvent, TeamFormat, TeamRankKey } from '../model/event';
import { areResultsAnnulled } from '../model/findInEvent';
import { registrationNumbers } from '../roster/registrationNumbers';
import { boardDiffDecides, DIFF_KEY_WORDS, type TeamDecidingKey } from './rankChain';
import { groupLetter } from './groupLetter';
import { groupIndexOf, qualifiersPerGroup, teamGroups } from './teamGroups';
import { teamMatchRecords, teamTally, type TeamMatchRecord, type TeamTally } from './teamTally';

export type TeamStandingsEntry = {
  teamId: string;
  w: number;
  l: number;
  boardDiff: number;
  /** Null when a counted match has no battle points. */
  pointDiff: number | null;
  /** 1 to n within the group, never shared; withdrawn teams last. */
  rank: number;
  /** The place in words. */
  why: string;
  qualifies: boolean;
  /** Still level after the whole chain, and not ordered by the organizer. */
  tied?: true;
  withdrawn?: true;
  walkovers?: number;
  /** What put this team ahead of the next one, and its value for this team. */
  decidedBy?: TeamDecidingKey;
  decidedValue?: number;
  /** "<group>:<counted records>:<position>" of the tie the chain left open: a new result makes it a new tie. */
  tieKey?: string;
};

export type TeamStandingsGroup = { group: number; rows: TeamStandingsEntry[] };

/** A tie between teams of different groups. `decided`: the organizer ordered them. */
export type OverallTie = { key: string; ids: string[]; decided: boolean };
type OverallOrder = { order: string[]; ties: OverallTie[] };

/** What the table is made from, read once for each event. */
type FirstPhase = {
  groups: string[][];
  groupRecords: TeamMatchRecord[][];
  tallies: Map<string, TeamTally>;
  numberOf: (teamId: string) => number;
  /** Frozen once the knockout is paired, so that a late correction does not reopen an ordered tie. */
  recordCount: (key: string) => number;
};

const firstPhaseOf = rememberWith((event: TeamEvent): FirstPhase => {
  const groups = teamGroups(event);
  const groupOf = groupIndexOf(groups);
  const groupRecords = groups.map((): TeamMatchRecord[] => []);
  for (const record of teamMatchRecords(event, groupOf)) groupRecords[groupOf.get(record.a)!]!.push(record);
  const numbers = registrationNumbers(event.players);
  const stamped = firstKnockoutRound(event) ? event.format.tieAt : null;
  const counted = countRecords(groupRecords);
  return {
    groups,
    groupRecords,
    tallies: new Map(groups.flatMap((ids, group) => [...teamTally(ids, groupRecords[group]!, event)])),
    numberOf: (teamId) => numbers.get(teamId) ?? 0,
    recordCount: (key) => stamped?.[key] ?? counted[key] ?? 0,
  };
});

function countRecords(groupRecords: TeamMatchRecord[][]): Record<string, number> {
  const counts: Record<string, number> = { o: groupRecords.flat().length };
  groupRecords.forEach((records, group) => (counts[group] = records.length));
  return counts;
}

/** The counted records of each group, and of all as "o": written into the format when the knockout is paired. */
export function recordCounts(event: TeamEvent): Record<string, number> {
  return countRecords(firstPhaseOf(event).groupRecords);
}

export function firstKnockoutRound(event: EventState): Round | null {
  return knockoutRounds(event, 'winners')[0] ?? null;
}

/** The table of the first phase, group by group. */
export const teamStandings = rememberWith((event: TeamEvent): TeamStandingsGroup[] => {
  const perGroup = event.phases?.ko === false ? 0 : qualifiersPerGroup(event);
  const standings = firstPhaseOf(event).groups.map((ids, group) => {
    const rows = rankGroup(event, group, ids);
    rows.forEach((row, index) => (row.qualifies = !row.withdrawn && index < perGroup));
    return { group, rows };
  });
  const qualified = qualifiersNow(event, standings, perGroup);
  if (qualified) {
    for (const row of standings.flatMap(({ rows }) => rows)) row.qualifies = qualified.has(row.teamId);
  }
  return standings;
});

/** Null when the place in the group alone decides. */
function qualifiersNow(event: TeamEvent, standings: TeamStandingsGroup[], perGroup: number): Set<string | null> | null {
  const knockout = firstKnockoutRound(event);
  if (knockout) return new Set(knockout.matches.flatMap((match) => [match.playerAId, match.playerBId]));
  const { koSize = 0 } = event.format;
  const qualifying = standings.flatMap(({ rows }) => rows).filter((row) => row.qualifies).length;
  if (koSize <= 0 || qualifying <= koSize) return null;
  return new Set(capQualifiers(standings, perGroup, koSize, orderAcross(event, standings).order).flat());
}

function rankGroup(event: TeamEvent, group: number, ids: string[]): TeamStandingsEntry[] {
  const { format } = event;
  const phase = firstPhaseOf(event);
  const tallyOf = (id: string) => phase.tallies.get(id)!;
  const rankByWins = (teams: string[], orderByHand: OrderByHand): Ranked[] => {
    const ranked: Ranked[] = [];
    for (const { value: wins, items: level } of bandsByValue(teams, (id) => tallyOf(id).w)) {
      const label = `${wins} ${wins === 1 ? 'win' : 'wins'}`;
      const context = { tallyOf, records: phase.groupRecords[group]!, format, orderByHand };
      ranked.push(...rankTiedTeams(level, format.rankChain ?? [], label, ranked.length, context));
    }
    return ranked;
  };

  const active = ids.filter((id) => !tallyOf(id).withdrawn);
  const withdrawn = ids.filter((id) => tallyOf(id).withdrawn);
  const ranked: (Ranked & { withdrawn?: true })[] = [
    ...rankByWins(active, (tied, label, position) => {
      const tieKey = `${group}:${phase.recordCount(String(group))}:${position}`;
      const chosen = chosenOrder(format, [tieKey, String(group), groupLetter(group)], tied);
      if (chosen) return chosen.map((teamId) => ({ teamId, why: `${label}; decided by the TO`, tieKey }));
      const why = `${label}; tied: TO decides (team number for now)`;
      return byNumber(tied, phase).map((teamId) => ({ teamId, why, tieKey, tied: true }));
    }),
    ...rankByWins(withdrawn, (tied) => byNumber(tied, phase).map((teamId) => ({ teamId, why: '' }))).map(
      ({ teamId }) => ({
        teamId,
        why: areResultsAnnulled(event, teamId) ? 'withdrew (results annulled)' : 'withdrew',
        withdrawn: true as const,
      }),
    ),
  ];
  return ranked.map((row, index) => {
    const { w, l, bd, pd, pdOk, wo } = tallyOf(row.teamId);
    const numbers = { w, l, boardDiff: bd, pointDiff: pdOk ? pd : null, rank: index + 1, qualifies: false };
    return { ...row, ...numbers, ...(wo > 0 && { walkovers: wo }) };
  });
}

type Ranked = Pick<TeamStandingsEntry, 'teamId' | 'why' | 'tied' | 'decidedBy' | 'decidedValue' | 'tieKey'>;
/** Orders teams that no rule separates. */
type OrderByHand = (ids: string[], label: string, position: number) => Ranked[];
type RankContext = {
  tallyOf: (id: string) => TeamTally;
  records: readonly TeamMatchRecord[];
  format: TeamFormat;
  orderByHand: OrderByHand;
};

/** `position`: how many teams of the group are ranked already. */
function rankTiedTeams(
  ids: string[],
  chain: readonly TeamRankKey[],
  label: string,
  position: number,
  context: RankContext,
): Ranked[] {
  if (ids.length === 1) return [{ teamId: ids[0]!, why: label }];
  const [key, ...rest] = chain;
  if (!key) {
    const ranked = context.orderByHand(ids, label, position);
    return ranked.map((row, index) =>
      index < ranked.length - 1 ? { ...row, decidedBy: row.tied ? 'team_no' : 'tie_order' } : row,
    );
  }

  const { tallyOf, records, format } = context;
  if (key === 'point_diff' && !ids.every((id) => tallyOf(id).pdOk)) {
    return rankTiedTeams(ids, rest, `${label}; point diff n/a`, position, context);
  }
  const remaining =
    key === 'point_diff' && !boardDiffDecides(format) ? rest.filter((later) => later !== 'board_diff') : rest;
  const bands = bandsByValue(ids, valuesOf(key, ids, tallyOf, records));
  const ranked: Ranked[] = [];
  bands.forEach((band, index) => {
    const bandLabel = bands.length > 1 ? `${label}; ${valueInWords(key, band.value, ids.length)}` : label;
    ranked.push(...rankTiedTeams(band.items, remaining, bandLabel, position + ranked.length, context));
    if (index < bands.length - 1) Object.assign(ranked.at(-1)!, { decidedBy: key, decidedValue: band.value });
  });
  return ranked;
}

function valuesOf(
  key: TeamRankKey,
  ids: string[],
  tallyOf: (id: string) => TeamTally,
  records: readonly TeamMatchRecord[],
): (id: string) => number {
  if (key === 'board_diff') return (id) => tallyOf(id).bd;
  if (key === 'point_diff') return (id) => tallyOf(id).pd;
  const wins = new Map(ids.map((id) => [id, 0]));
  for (const { a, b, winner } of records) {
    if (wins.has(a) && wins.has(b)) wins.set(winner, wins.get(winner)! + 1);
  }
  return (id) => wins.get(id)!;
}

function valueInWords(key: TeamRankKey, value: number, tiedCount: number): string {
  if (key !== 'head_to_head') return `${DIFF_KEY_WORDS[key]} ${signedNumber(value)}`;
  return `${DIFF_KEY_WORDS[key]} ${value} ${value === 1 ? 'win' : 'wins'} among ${tiedCount} tied`;
}

/** The organizer's order of these teams, from the first list that names them all. */
function chosenOrder(format: TeamFormat, keys: string[], ids: string[]): string[] | null {
  const lists = keys.map((key) => format.tieOrder?.[key] ?? []);
  const list = lists.find((names) => ids.every((id) => names.includes(id)));
  return list ? [...ids].sort((x, y) => list.indexOf(x) - list.indexOf(y)) : null;
}

function byNumber(ids: readonly string[], { numberOf }: FirstPhase): string[] {
  return [...ids].sort((x, y) => numberOf(x) - numberOf(y));
}

/** All teams of all groups: group winners first, then the runners-up, and so on. */
export function overallTeamOrder(event: TeamEvent): OverallOrder {
  return orderAcross(event, teamStandings(event));
}

/** Also for standings that don't say yet who goes on. */
function orderAcross(event: TeamEvent, standings: TeamStandingsGroup[]): OverallOrder {
  const phase = firstPhaseOf(event);
  const order: string[] = [];
  const ties: OverallTie[] = [];
  const place = (rows: TeamStandingsEntry[], active: boolean) => {
    for (const level of levelTeams(rows, phase)) {
      const key = `o${phase.recordCount('o')}:${order.length}`;
      const chosen = active && level.length > 1 ? chosenOrder(event.format, [key], level) : null;
      const ids = chosen ?? byNumber(level, phase);
      if (active && level.length > 1) ties.push({ key, ids, decided: chosen !== null });
      order.push(...ids);
    }
  };
  for (const tier of activeTiers(standings)) place(tier, true);
  place(
    standings.flatMap(({ rows }) => rows.filter((row) => row.withdrawn)),
    false,
  );
  return { order, ties };
}

/** Groups may differ in size, so teams of different groups are compared by what they reached per match. */
function levelTeams(rows: TeamStandingsEntry[], { tallies }: FirstPhase): string[][] {
  const rowOf = new Map(rows.map((row) => [row.teamId, row]));
  const split = (bands: string[][], valueOf: (row: TeamStandingsEntry) => number) =>
    bands.flatMap((ids) => bandsByValue(ids, (id) => valueOf(rowOf.get(id)!)).map((band) => band.items));
  const perMatch = (value: number, matches: number) => (matches > 0 ? value / matches : 0);

  const byWins = split([rows.map((row) => row.teamId)], ({ w, l }) => perMatch(w, w + l));
  const byBoards = split(byWins, (row) => perMatch(row.boardDiff, tallies.get(row.teamId)?.bdMatches ?? 0));
  return byBoards.flatMap((ids) => {
    if (ids.some((id) => rowOf.get(id)!.pointDiff === null)) return [ids];
    return split([ids], ({ pointDiff, w, l, walkovers = 0 }) => perMatch(pointDiff ?? 0, w + l - walkovers));
  });
}

function activeTiers(standings: readonly TeamStandingsGroup[]): TeamStandingsEntry[][] {
  const tiers: TeamStandingsEntry[][] = [];
  for (const group of standings) activeRows(group).forEach((row, tier) => (tiers[tier] ??= []).push(row));
  return tiers;
}

export function activeRows({ rows }: TeamStandingsGroup): TeamStandingsEntry[] {
  return rows.filter((row) => !row.withdrawn);
}

/** Who goes on when the knockout has fewer places than the groups send: best tier first, in overall order. */
export function capQualifiers(
  standings: readonly TeamStandingsGroup[],
  perGroup: number,
  koSize: number,
  overallOrder: readonly string[],
): string[][] {
  const position = new Map(overallOrder.map((id, index) => [id, index]));
  const positionOf = ({ teamId }: TeamStandingsEntry) => position.get(teamId) ?? overallOrder.length;
  const tiers = activeTiers(standings).slice(0, perGroup);
  const ranked = tiers.flatMap((tier) => tier.sort((x, y) => positionOf(x) - positionOf(y)));
  const taken = new Set(ranked.slice(0, koSize));
  return standings.map(({ rows }) => rows.filter((row) => taken.has(row)).map((row) => row.teamId));
}

/** The first place (from 0) that not every group can send to the knockout. */
export function overflowTier(event: TeamEvent): number | null {
  const { koSize } = event.format;
  if (!koSize || koSize < 0) return null;
  let taken = 0;
  const tier = activeTiers(teamStandings(event))
    .slice(0, qualifiersPerGroup(event))
    .findIndex((rows) => (taken += rows.length) > koSize);
  return tier < 0 ? null : tier;
}
