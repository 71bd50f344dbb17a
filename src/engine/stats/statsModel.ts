import type { FinishType } from '../model/event';
import type { AwardKey } from './awardCatalog';

/** Raise it when the same event would give other numbers: the server keeps the awards of the newest rules. */
export const STATS_RULES_VERSION = 1;

export type FinishNumbers = Record<FinishType, number>;

/** What one player scored: over the whole event, or over its knockout. */
export type StatLine = {
  /** Sides counted: one for each match of a 1v1 event, one for each board of a team event. */
  units: number;
  points: number;
  typed: number;
  penalty: number;
  untyped: number;
  fin: FinishNumbers;
  finPts: FinishNumbers;
  battles: number;
  /** Typed points for each battle won; null without battles. */
  avg: number | null;
  /** The most points of each finish type that the untyped points could hide. */
  cap: FinishNumbers;
};

/** The most a member could still have scored on boards that nobody recorded, or that name nobody. */
export type MissingSlots = { slots: number; maxPts: number; maxType: FinishNumbers };

export type StatsPlayer = {
  /** "e:<entry id>", or "tm:<team id>:<member id>". */
  key: string;
  /** The same for all entries of one person. */
  human: string;
  name: string;
  entryId?: string;
  teamId?: string;
  mid?: string;
  handle?: string;
  /** Registration number of the entry, or of the member's team. */
  seed: number | null;
  /** May be ranked and win awards. */
  eligible: boolean;
  all: StatLine;
  /** Null for everyone until a knockout match was counted. */
  ko: StatLine | null;
  /** Whole percentages of the battles won, which add up to 100. */
  pct: FinishNumbers | null;
  rank: number | null;
  missing: MissingSlots;
  koMissing: MissingSlots;
};

/** Points that could be given to nobody, and where they were scored. */
export type StatsSource = {
  matchId: string;
  round: string;
  a: number | null;
  b: number | null;
  board?: number;
  side?: 'a' | 'b';
  kind: 'untyped' | 'unnamed' | 'missing';
  points?: number;
};

export type AwardReason = 'missing' | 'untyped' | 'tie_missing' | 'tie_untyped';

export type AwardResult = {
  key: AwardKey;
  /** Keys of the players, one for each person. */
  winners: string[];
  value: number;
  line: 'all' | 'ko';
  provisional: boolean;
  reasons: AwardReason[];
  /** What could still change the winner, when provisional. */
  sources: StatsSource[];
  /** Rookie award: the champion's matches with boards, of all it played. */
  basis?: { counted: number; total: number };
};

export type EventStats = {
  team: boolean;
  rulesVersion: number;
  players: StatsPlayer[];
  awards: AwardResult[];
  points: number;
  /** Whole percent of the points whose finish type is known. */
  known: number;
  forfeitBoards: number;
  missingBoards: number;
  /** Board sides that name no player. */
  unnamedBoards: number;
  incompleteBoards: number;
  sources: StatsSource[];
  sourceCount: number;
};
