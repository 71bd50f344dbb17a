/*
 * Fixes which awards exist, their order, and how each is titled and marked.
 */
import type { FinishType } from '../model/event';

/** The order of awards in every list. */
export const AWARD_ORDER = [
  'league_mvp',
  'finals_mvp',
  'rookie',
  'stamina_king',
  'overlord',
  'burst_god',
  'xtreme_champion',
] as const;
/**
 * Derived from the list, so a key added there fails to compile until the catalog has an entry for
 * it.
 */
export type AwardKey = (typeof AWARD_ORDER)[number];

/**
 * An award with a finish belongs to that one finish type.
 */
export const AWARD_CATALOG: Record<AwardKey, { title: string; emoji: string; finish?: FinishType }> = {
  league_mvp: { title: 'League MVP', emoji: '⭐' },
  finals_mvp: { title: 'Finals MVP', emoji: '🔥' },
  rookie: { title: 'Rookie of the Season', emoji: '🌱' },
  stamina_king: { title: 'Stamina King', emoji: '🌀', finish: 'spin' },
  overlord: { title: 'Overlord', emoji: '🎯', finish: 'over' },
  burst_god: { title: 'Burst God', emoji: '💥', finish: 'burst' },
  xtreme_champion: { title: 'Xtreme Champion', emoji: '⚡', finish: 'xtreme' },
};
