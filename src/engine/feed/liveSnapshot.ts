import type { Aura } from '../bracket/playerAura';
import type { Bracket, EntryDeck, FirstPhase, MatchStatus, Side } from '../model/event';
import type { AwardKey } from '../stats/awardCatalog';
import type { FinishNumbers } from '../stats/statsModel';
import type { LiveBoardsMap } from './liveBoards';

/**
 * The public document of one event. The live-results site reads it, so every name, text and kind of value here is a
 * public format. A field that is optional is left out, never written as null.
 */
export type LiveSnapshot = {
  pv: 3;
  pvAt: number;
  slug: string;
  name: string;
  updatedAt: string;
  phase: 'swiss' | 'knockout' | 'complete';
  currentRound: { label: string; matches: LiveMatch[] } | null;
  history?: { label: string; matches: LiveHistoryMatch[] }[];
  standings: LiveStandingRow[];
  champion: string | null;
  championRecord: { wins: number; losses: number } | null;
  championFinal: { scoreFor: number; scoreAgainst: number; opponent: string } | null;
  firstTo: number;
  org: LiveOrg | null;
  bracket: LiveBracket | null;
  cutReveal?: boolean;
  recap?: LiveRecapRow[];
  awarded?: number;
  team?: { size: number; boards: number; toWin: number; advance: number; groups: number };
  stages?: { first: FirstPhase; ko: boolean; brackets?: number };
  race?: LiveAwardsRace;
  awards?: LiveAwards;
};

/** What the engine builds; the publisher adds version and time. */
export type LiveSnapshotBody = Omit<LiveSnapshot, 'pv' | 'pvAt'>;

type LiveOrg = {
  name: string;
  verified: boolean;
  logo: string | null;
  sponsor: { name: string; logo: string | null; url: string | null } | null;
};

export type LiveSnapshotOptions = {
  slug: string;
  championId: string | null;
  broadcast: 'cut' | 'knockout' | null;
  awards: boolean;
  /** Team events: the boards being played now. */
  live?: LiveBoardsMap | null;
  /** Team events: canonical member handle to ladder rank. */
  caliber?: Readonly<Record<string, number>> | null;
  org: LiveOrg | null;
  updatedAt: string;
};

export type LiveStandingRow = {
  rank: number;
  name: string;
  seed: number | null;
  wins: number;
  losses: number;
  points: number;
  buchholz: number;
  qualified: boolean;
  place: number | null;
  streak: number;
  aura: LiveAura;
  avatar: string | null;
  handle: string | null;
  tiebreak: { abbr: string; label: string; value: number } | null;
  group?: string;
  boardDiff?: number;
  pointDiff?: number | null;
  why?: string;
};

export type LiveAura = Omit<Aura, 'title'> & { title: string | null };

/** One digit for each of spin, over, burst and xtreme. */
export type FinishCode = string;

export type LiveMatch = {
  id: string;
  status: MatchStatus;
  aName: string | null;
  bName: string | null;
  aSeed: number | null;
  bSeed: number | null;
  scoreA: number;
  scoreB: number;
  winner: 'A' | 'B' | null;
  isBye: boolean;
  table?: number | null;
  xtA?: number;
  xtB?: number;
  fA?: FinishCode;
  fB?: FinishCode;
  aAvatar?: string;
  bAvatar?: string;
  group?: string;
  wo?: 1;
  nb?: number;
  tw?: number;
} & LiveTeamExtras;

export type LiveTeamExtras = {
  bd?: LiveBoard[];
  jn?: string;
  ka?: string;
  kb?: string;
  now?: LiveNowBoard;
  ff?: 1;
};

export type LiveBoard = {
  n: number;
  a: string;
  b: string;
  w: Side;
  pa?: number;
  pb?: number;
  fA?: FinishCode;
  fB?: FinishCode;
  nb?: 1;
  ra?: string;
  rb?: string;
  ta?: string;
  tb?: string;
  h?: BoardHeat;
};

export type BoardHeat = 'upset' | 'snapped' | 'clash' | 'perfect';

export type LiveNowBoard = {
  n: number;
  a: string;
  b: string;
  ta?: string;
  tb?: string;
  pa?: number;
  pb?: number;
  lf?: string;
  ls?: Side;
};

export type LiveHistoryMatch = {
  a: string | null;
  as: number | null;
  b: string | null;
  bs: number | null;
  sa: number;
  sb: number;
  w: 'A' | 'B' | null;
  wo?: 1;
};

type LiveBracketSide = { name: string | null; seed: number | null; aura: LiveAura; avatar: string | null };

export type LiveBracketMatch = {
  id: string;
  status: MatchStatus;
  a: LiveBracketSide;
  b: LiveBracketSide;
  scoreA: number;
  scoreB: number;
  winner: 'A' | 'B' | null;
  isBye: boolean;
  fA?: FinishCode;
  fB?: FinishCode;
};

type LiveBracketRound = { bracket: Bracket; roundNumber: number; label: string; matches: LiveBracketMatch[] };

export type LiveBracket = {
  format: 'single' | 'double';
  size: number;
  winners: LiveBracketRound[];
  losers: LiveBracketRound[];
  grandFinal: LiveBracketRound[];
  bronze: LiveBracketRound[];
  placements: LiveBracketRound[];
};

export type LiveRunRow = {
  r: string;
  vs: string | null;
  sf: number;
  sa: number;
  o: 'w' | 'l' | 'd' | 'b';
  wo?: 1;
};

export type LiveRecapRow = {
  place: number;
  name: string;
  seed: number | null;
  handle?: string;
  avatar?: string;
  decks?: EntryDeck[];
  run: LiveRunRow[];
  finishes?: FinishNumbers;
  members?: string[];
};

export type LiveAwards = {
  known: number;
  mb?: number;
  list: {
    k: AwardKey;
    v: number;
    p?: 1;
    w: { n: string; s: number | null; bt: number; av: number | null }[];
    more?: number;
  }[];
};

export type LiveAwardsRace = { k: AwardKey; w: { n: string; v: number }[] }[];
