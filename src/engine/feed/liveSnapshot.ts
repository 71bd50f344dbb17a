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
  /** Won without a match. */
  wo?: 1;
  /** The match's boards, where they aren't the event's. */
  nb?: number;
  /** Boards that win it. */
  tw?: number;
} & LiveTeamExtras;

export type LiveTeamExtras = {
  bd?: LiveBoard[];
  /** The judge's name. */
  jn?: string;
  /** What side a is known for: "u3" unbeaten after three wins, "s" a member at the top of the ladder. */
  ka?: string;
  kb?: string;
  now?: LiveNowBoard;
  /** A team gave up: its boards are left out. */
  ff?: 1;
};

export type LiveBoard = {
  n: number;
  /** The players' names. */
  a: string;
  b: string;
  w: Side;
  /** Points of side a. */
  pa?: number;
  pb?: number;
  fA?: FinishCode;
  fB?: FinishCode;
  /** Given without battles. */
  nb?: 1;
  /** Boards that the player of side a has won and lost: "3-1". */
  ra?: string;
  rb?: string;
  /** What that player is known for: "t7" on the ladder, "m", "x" or "b" most points, xtremes or bursts, "u" unbeaten. */
  ta?: string;
  tb?: string;
  h?: BoardHeat;
};

export type BoardHeat = 'upset' | 'snapped' | 'clash' | 'perfect';

/** The board being played; its names are those of `LiveBoard`. */
export type LiveNowBoard = {
  n: number;
  a: string;
  b: string;
  ta?: string;
  tb?: string;
  pa?: number;
  pb?: number;
  /** The last finish: "s", "o", "b", "x", or "p" for a penalty. */
  lf?: string;
  /** Whose it was. */
  ls?: Side;
};

export type LiveHistoryMatch = {
  a: string | null;
  /** The seed of side a. */
  as: number | null;
  b: string | null;
  bs: number | null;
  /** The score of side a. */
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
  /** The round's name. */
  r: string;
  vs: string | null;
  /** Points for and against. */
  sf: number;
  sa: number;
  /** Won, lost, drawn, or a bye. */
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
  /** Percent of the points whose finish type is known. */
  known: number;
  /** Boards of which something is missing. */
  mb?: number;
  list: {
    k: AwardKey;
    v: number;
    /** Provisional. */
    p?: 1;
    /** The winners: name, seed, battles, and points on average. */
    w: { n: string; s: number | null; bt: number; av: number | null }[];
    /** Winners beyond those. */
    more?: number;
  }[];
};

export type LiveAwardsRace = { k: AwardKey; w: { n: string; v: number }[] }[];
