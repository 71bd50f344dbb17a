import { useEffect, useState } from 'react';
import type { Correction } from './scoreCorrection';

/**
 * Corrections under way, by match id. A match that turns final moves to another list and gets a new score panel: that
 * one goes on where the old one was. Closing a panel leaves nothing here.
 */
const kept = new Map<string, Correction>();

export const saveScorerState = (correction: Correction) => void kept.set(correction.matchId, correction);
export const dropScorerState = (matchId: string) => void kept.delete(matchId);

/** What the panel before this one left; forgotten when this one goes. */
export function useSavedScorerState(matchId: string): Correction | null {
  const [saved] = useState(() => kept.get(matchId) ?? null);
  // React runs this before the effects of a panel that takes the place of this one, so the new one saves after it.
  useEffect(() => () => dropScorerState(matchId), [matchId]);
  return saved;
}
