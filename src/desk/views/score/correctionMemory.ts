import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { findMatch } from '../../../engine/model/findInEvent';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';
import { pushBackHandler } from '../../../platform/backHandlers';
import type { Correction } from './scoreCorrection';

/**
 * Corrections under way, by match id. A match that turns final moves to another list and gets a new score panel: that
 * one goes on where the old one was. Closing a panel leaves nothing here.
 */
const kept = new Map<string, Correction>();
/** Matches whose final result is typed over and not saved: whatever comes next takes the old one. */
const unsaved = new Set<string>();

export const saveScorerState = (correction: Correction) => void kept.set(correction.matchId, correction);
export function dropScorerState(matchId: string) {
  kept.delete(matchId);
  unsaved.delete(matchId);
}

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

/** While the panel holds such a result, nobody goes on without a question. The phone's Back closes the panel only. */
export function useUnsavedCorrection(matchId: string, isUnsaved: boolean, onBack: () => void) {
  useAskBeforeLeaving(isUnsaved);
  const back = useEffectEvent(onBack);
  useEffect(() => {
    if (!isUnsaved) return;
    unsaved.add(matchId);
    const stopCatchingBack = pushBackHandler(() => back());
    return () => {
      unsaved.delete(matchId);
      stopCatchingBack();
    };
  }, [matchId, isUnsaved]);
}

export const isCorrectionUnsaved = (matchId: string | null) => matchId !== null && unsaved.has(matchId);

const mayDrop = () => window.confirm("The corrected score isn't saved yet. Go on with the old one?");
/** Asked before the panel of this match closes. */
export const mayCloseMatch = (matchId: string | null) => !isCorrectionUnsaved(matchId) || mayDrop();
/** Asked before the event goes on from its results, or something else takes the place of the open tab. */
export const mayGoOn = () => unsaved.size === 0 || mayDrop();
