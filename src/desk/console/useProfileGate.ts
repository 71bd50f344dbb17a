/*
 * Decides whether a user in player mode has to make a profile first. An effect starts one profile
 * watch per user id, the watch reports into state, and the gate turns that state into what stands
 * in the way. A retry goes to the running watch, while open marks the profile as made without
 * waiting for another load.
 */
import { useEffect, useRef, useState } from 'react';
import { fetchMyPlayerAccount } from '../../backend/players/myAccount';
import { deviceTexts } from '../../platform/pageStorage';
import { resolveTimers } from '../../shared/timers';
import { writeOrgCache } from '../store/context/orgCache';
import { onboardingGate, watchProfileExists, type ProfileState } from '../store/context/profileWatch';
import type { DeskSession } from '../store/deskStore';

const PROFILE_LOAD_TIMEOUT_MS = 12_000;

function subscribeOnline(listener: () => void) {
  window.addEventListener('online', listener);
  return () => window.removeEventListener('online', listener);
}

/** A player without a profile makes one before anything else. */
export function useProfileGate(userId: string | null, { playerMode, tournament }: DeskSession) {
  const [state, setState] = useState<ProfileState>('loading');
  const watch = useRef<ReturnType<typeof watchProfileExists> | null>(null);

  useEffect(() => {
    if (!userId) return;
    watch.current = watchProfileExists({
      uid: userId,
      load: fetchMyPlayerAccount,
      set: setState,
      timeoutMs: PROFILE_LOAD_TIMEOUT_MS,
      subscribeOnline,
      storage: deviceTexts,
      time: resolveTimers(),
    });
    // Runs before the effect starts for another user id and on unmount, so the former watch ends
    // before the next one takes its place in the ref.
    return () => watch.current?.stop();
  }, [userId]);

  return {
    stands: userId && playerMode ? onboardingGate(state, tournament !== null) : null,
    retry: () => watch.current?.retry(),
    /** The player has just made their profile. */
    open() {
      setState('has');
      writeOrgCache(userId, { hasProfile: true }, deviceTexts, Date.now());
    },
  };
}
