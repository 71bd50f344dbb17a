import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { findMatch } from '../../../engine/model/findInEvent';
import type { Correction } from './scoreCorrection';

/**
 * Corrections under way, by match id. A match that turns final moves to another list and gets a new score panel: that
 * one goes on where the old one was. Closing a panel leaves nothing here.
 */
const kept = new Map<string, Correction>();

export const saveScorerState = (correction: Correction) => void kept.set(correction.matchId, correction);
export const dropScorerState = (matchId: string) => void kept.delete(matchId);

/** Another laptop can take a round back while a score is typed over: the panel goes with its match. */
export function useLostCorrectionNotice(event: EventState) {
  const before = useRef(event);
  // A layout effect, since the panel forgets its correction in one that comes later: also that of an event that was left.
  useLayoutEffect(() => {
    const earlier = before.current;
    before.current = event;
    for (const { matchId, dirty, aScore, bScore } of kept.values()) {
      if (!dirty || !findMatch(earlier, matchId) || findMatch(event, matchId)) continue;
      window.alert(
        `The match that you were correcting is not played any more: its round was taken back. Your correction to ${aScore}–${bScore} was not saved.`,
      );
    }
  }, [event]);
}

/** Whoever re-shuffles round 1 has read that its results go, and needs no notice of a lost correction. */
export const giveUpCorrections = () => kept.clear();

/** What the panel before this one left; forgotten when this one goes. */
export function useSavedScorerState(matchId: string): Correction | null {
  const [saved] = useState(() => kept.get(matchId) ?? null);
  // React runs this before the effects of a panel that takes the place of this one, so the new one saves after it.
  useEffect(() => () => dropScorerState(matchId), [matchId]);
  return saved;
}
