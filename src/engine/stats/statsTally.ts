import { FINISH_TYPES, noFinishes } from '../model/event';
import { sumFinishes, type PointSplit } from './splitBattlePoints';
import type { MissingSlots, StatLine, StatsPlayer, StatsSource } from './statsModel';

/** A player while matches are still being added. */
export type TalliedPlayer = Omit<StatsPlayer, 'rank' | 'pct' | 'ko'> & {
  ko: StatLine;
  /** Plays for a team that is still in the event, so unrecorded boards may hide points of this member. */
  rival: boolean;
};

/** A source with whom it concerns: awards show only what could change their winner. */
export type TalliedSource = StatsSource & { playerKey?: string; teamIds: string[]; knockout: boolean };

/** How often the members of the champion team played. */
type RookieTally = {
  teamId: string;
  /** The champion's final matches, and those of them with a recorded board. */
  total: number;
  withBoards: number;
  played: Map<string, number>;
  /** Board sides of the champion that nobody is known to have played. */
  slots: number;
};

/** What the matches of an event add up to, before ranks and awards. */
export type StatsTally = {
  team: boolean;
  players: Map<string, TalliedPlayer>;
  sources: TalliedSource[];
  points: number;
  knownPoints: number;
  forfeitBoards: number;
  missingBoards: number;
  unnamedBoards: number;
  boardsWithUnnamedSide: number;
  hasKnockoutUnits: boolean;
  hasEarlierMatches: boolean;
  rookie: RookieTally | null;
};

export function emptyTally(team: boolean): StatsTally {
  return {
    team,
    players: new Map(),
    sources: [],
    points: 0,
    knownPoints: 0,
    forfeitBoards: 0,
    missingBoards: 0,
    unnamedBoards: 0,
    boardsWithUnnamedSide: 0,
    hasKnockoutUnits: false,
    hasEarlierMatches: false,
    rookie: null,
  };
}

export function addPlayer(
  tally: StatsTally,
  identity: Pick<TalliedPlayer, 'key' | 'human' | 'name' | 'entryId' | 'teamId' | 'mid' | 'handle' | 'seed'>,
): TalliedPlayer {
  const player: TalliedPlayer = {
    ...identity,
    eligible: false,
    rival: false,
    all: emptyLine(),
    ko: emptyLine(),
    missing: noSlots(),
    koMissing: noSlots(),
  };
  tally.players.set(player.key, player);
  return player;
}

export function addEventPoints(tally: StatsTally, split: PointSplit) {
  tally.points += split.pts;
  tally.knownPoints += split.typed + split.penalty;
}

export function addUnit(tally: StatsTally, player: TalliedPlayer, split: PointSplit, knockout: boolean) {
  addToLine(player.all, split);
  if (!knockout) return;
  addToLine(player.ko, split);
  tally.hasKnockoutUnits = true;
}

function addToLine(line: StatLine, split: PointSplit) {
  line.units++;
  line.points += split.pts;
  line.typed += split.typed;
  line.penalty += split.penalty;
  line.untyped += split.untyped;
  for (const type of FINISH_TYPES) {
    line.fin[type] += split.fin[type];
    line.finPts[type] += split.finPts[type];
    line.cap[type] += split.cap[type];
  }
  line.battles = sumFinishes(line.fin);
  line.avg = line.battles > 0 ? line.typed / line.battles : null;
}

function emptyLine(): StatLine {
  const numbers = { units: 0, points: 0, typed: 0, penalty: 0, untyped: 0, battles: 0, avg: null };
  return { ...numbers, fin: noFinishes(), finPts: noFinishes(), cap: noFinishes() };
}

function noSlots(): MissingSlots {
  return { slots: 0, maxPts: 0, maxType: noFinishes() };
}
