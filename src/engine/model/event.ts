/** The records of an event as the fold builds them. Nobody edits them: a change is a new op and a fresh fold. */

export const FINISH_TYPES = ['spin', 'over', 'burst', 'xtreme'] as const;
export type FinishType = (typeof FINISH_TYPES)[number];

export const TIEBREAK_KEYS = ['buchholz', 'median_buchholz', 'sonneborn_berger', 'head_to_head', 'game_diff'] as const;
export type TiebreakKey = (typeof TIEBREAK_KEYS)[number];

export const BRACKETS = ['winners', 'losers', 'grand_final', 'bronze', 'placement'] as const;
export type Bracket = (typeof BRACKETS)[number];

export const TEAM_RANK_KEYS = ['board_diff', 'head_to_head', 'point_diff'] as const;
export type TeamRankKey = (typeof TEAM_RANK_KEYS)[number];

export const TEAM_SIZES = [3, 5] as const;
export type TeamSize = (typeof TEAM_SIZES)[number];

export type Side = 'a' | 'b';
export type Stage = 'swiss' | 'knockout';
export type FirstPhase = 'swiss' | 'rr';

/** Points of one penalty tap; a penalty never counts as a finish. */
export const PENALTY_POINTS = 1;

/** The roster entry that takes byes when byes are played as ghost matches. */
export const GHOST_ID = '__ghost__';

/** A bey: part slot to part name. */
export type DeckCombo = Record<string, string>;
export type EntryDeck = { name: string; combos: DeckCombo[] };

export type ScoringRules = {
  finishPoints: Record<FinishType, number>;
  firstTo: number;
  winPoints: number;
  drawPoints: number;
  lossPoints: number;
  byePoints: number;
  byeAsGhost?: boolean;
};

export type EventConfig = {
  swissRounds: number;
  topCut: number;
  autoTopCut?: boolean;
  elimination: 'single' | 'double' | 'auto';
  scoring: ScoringRules;
  tiebreakerChain: TiebreakKey[];
  championshipPoints: number;
  ghostPlayer?: boolean;
  placements?: number;
  bracketOnly?: boolean;
};

export type PlayerEntry = {
  id: string;
  orgId: string;
  displayName: string;
  seed: number | null;
  registeredAt?: string;
  registered?: true;
  accountHandle?: string;
  personKey?: string;
  avatarUrl?: string;
  auraColor?: string;
  decks?: EntryDeck[];
  decksConfirmed?: true;
  /** Null or absent: active; 0: removed before play; n: left after round n. */
  droppedRound?: number | null;
  walkover?: true;
};

export type FinishCounts = Record<FinishType, number> & { penalty?: number };

export function noFinishes(): Record<FinishType, number> {
  return { spin: 0, over: 0, burst: 0, xtreme: 0 };
}

export type MatchClaim = { id: string; name: string };

export type Game = {
  gameNo: number;
  winnerId: string;
  loserId: string;
  finishType: FinishType;
  points: number;
};

export type Tap = {
  id: string;
  side?: Side;
  pts?: number;
  finish?: FinishType;
  penalty?: true;
  judgeId?: string;
  undoOf?: string;
  dead?: true;
};

export type MatchStatus = 'upcoming' | 'live' | 'final';

export type Match = {
  id: string;
  tournamentId: string;
  roundId: string;
  tableNo: number | null;
  playerAId: string;
  playerBId: string | null;
  isBye: boolean;
  bestOf: number;
  status: MatchStatus;
  winnerId: string | null;
  games: Game[];
  /** Index of the group the match belongs to. */
  g?: number;
  pointsA?: number;
  pointsB?: number;
  finishesA?: FinishCounts | null;
  finishesB?: FinishCounts | null;
  taps?: Tap[];
  claimedBy?: MatchClaim;
  /** The result is a walkover. */
  wo?: true;
};

export type Round = {
  id: string;
  tournamentId: string;
  roundNumber: number;
  stage: Stage;
  /** Absent means winners wherever a bracket is compared. */
  bracket?: Bracket;
  placementBase?: number;
  status: 'live' | 'closed';
  matches: Match[];
  team?: true;
  groups?: string[][];
  drawId?: string;
};

export type EventPhases = {
  first: FirstPhase;
  ko: boolean;
  brackets?: number;
  advance?: number;
  drawId?: string;
};

export type TeamFormat = {
  mode: 'team';
  teamSize: TeamSize;
  reserves: 0 | 1;
  boards: TeamSize;
  toWin: 2 | 3;
  drawId?: string;
  groups?: string[][];
  advance: number;
  koSize?: number;
  rankChain: TeamRankKey[];
  tieOrder?: Record<string, string[]>;
  tieAt?: Record<string, number>;
  countTo: 'played' | 'clinch';
  forfeitScore: 'full' | 'win_only';
  lineupScreen?: boolean;
  warnLimit?: number;
  koOnly?: boolean;
  bdAfterPd?: 'decides';
  koPlaces?: 'round';
  finalBo?: 5;
  clinchRule?: 'order';
};

export type EventTeamMember = { mid: string; name: string; handle?: string; deck?: DeckCombo[] };

export type EventTeam = {
  members: EventTeamMember[];
  captainMid?: string;
  reserveMid?: string;
  logoUrl?: string;
  checkedIn?: boolean;
  warnings?: { n: number; reason?: string };
  withdrawal?: { reason: string; annul: boolean };
};

export type BoardNote = {
  a: string;
  b: string;
  pa?: number;
  pb?: number;
  winner?: Side;
  finA?: FinishCounts;
  finB?: FinishCounts;
};

export type TeamNote = {
  forfeit?: { winner: Side; reason: string };
  lineup?: Record<Side, string[]>;
  reentry?: { a: string[]; b: string[]; by: string };
  /** Keyed by the board number written as text, "1" to "5". */
  boards?: Record<string, BoardNote>;
};

export type EventState = {
  id: string;
  orgId: string;
  name: string;
  config: EventConfig;
  players: PlayerEntry[];
  rounds: Round[];
  /** Present exactly when the event is a team event. */
  format?: TeamFormat;
  phases?: EventPhases;
  teams?: Record<string, EventTeam>;
  teamNotes?: Record<string, TeamNote>;
};

export type TeamEvent = EventState & { format: TeamFormat };

/** What stands beside the log: the fold starts from it. */
export type EventHeader = Pick<EventState, 'id' | 'orgId' | 'name' | 'config'>;
