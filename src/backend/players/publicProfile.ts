/*
 * Fetches a player's public page as JSON and describes its shape. PublicProfile is the whole body,
 * and the other types are the pieces nested in it. They describe what is expected and check
 * nothing at run time, so code that reads a field has to cope with a missing one.
 */
import type { EntryDeck } from '../../engine/model/event';
import { fetchPublicJson } from '../client/publicJson';
import { isRow } from '../client/request';

/* A player's public page as the product's API writes it; every field may be missing. */

export type PublicProfileStats = Partial<
  Record<
    | 'events'
    | 'winRate'
    | 'wins'
    | 'losses'
    | 'championships'
    | 'runnerUps'
    | 'thirds'
    | 'topCuts'
    | 'swissKings'
    | 'kingSlayers'
    | 'birdKings'
    | 'spinFinishes'
    | 'overFinishes'
    | 'burstFinishes'
    | 'xtremeFinishes',
    number
  >
> & { bestPlacement?: number | null };

export type LadderStanding = {
  rank: number | null;
  points: number;
  provisional: boolean;
  events: number;
  titles: number;
};

export type WonAward = { k: string; p: boolean };

export type PublicResultRow = {
  tournament_id: string;
  event_name: string;
  event_date: string | null;
  org_name: string | null;
  location: string | null;
  placement: number | null;
  is_champion: boolean;
  is_runner_up: boolean;
  made_cut: boolean;
  swiss_king: boolean;
  king_slayer: boolean;
  bird_king: boolean;
  wins: number;
  losses: number;
  awards: WonAward[];
};

/** An individual award of a team event; `t` is the event. */
export type OtherAwardRow = WonAward & { t: string; e: string; d: string | null };

/**
 * Likes may come as text, so convert them before adding: "5" + 1 would give "51".
 */
export type PublicDeck = EntryDeck & { likes: number | string };

export type RivalRecord = {
  handle: string;
  display_name: string | null;
  avatar_url: string | null;
  aura_color: string | null;
  wins: number;
  losses: number;
  draws: number;
  played: number;
  last_played: string | null;
};

export type MatchHistoryItem = {
  result: 'win' | 'loss' | 'draw';
  opponent_handle: string | null;
  opponent_name: string | null;
  opponent_avatar: string | null;
  opponent_aura: string | null;
  event_name: string | null;
  stage: 'swiss' | 'knockout';
  played_at: string | null;
  my_deck?: EntryDeck[] | null;
  opponent_deck?: EntryDeck[] | null;
};

/**
 * An optional field that also allows null has two empty forms, undefined and null; `??` covers
 * both, while a comparison with null by `===` misses the first.
 */
export type PublicProfile = {
  handle: string;
  display_name?: string;
  avatar_url?: string | null;
  banner_url?: string | null;
  aura_color?: string | null;
  tagline?: string | null;
  signature_combo?: string | null;
  tags?: string[];
  community?: { tag: string | null; name: string; accent: string | null } | null;
  followers?: number;
  stats?: PublicProfileStats;
  ladder?: LadderStanding | null;
  results?: PublicResultRow[];
  other_awards?: OtherAwardRow[];
  decks?: PublicDeck[];
  rivals?: RivalRecord[];
  matches?: MatchHistoryItem[];
};

/** Null: there is no such player. */
export async function fetchPublicProfile(handle: string): Promise<PublicProfile | null> {
  // Encoding keeps a handle with "/", "?" or "#" within one path segment: "a/b" becomes "a%2Fb".
  const body = await fetchPublicJson(`/p/${encodeURIComponent(handle)}`);
  // The handle is the one field that is checked before the cast. A body of another shape gives
  // null, the same answer as for an unknown player, while a rejected fetch passes on to the
  // caller.
  return isRow(body) && typeof body.handle === 'string' ? (body as PublicProfile) : null;
}
