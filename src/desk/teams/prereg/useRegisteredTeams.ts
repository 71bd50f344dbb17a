import { useCallback, useEffect, useRef, useState } from 'react';
import { teamErrorMessage, type EventTeams } from '../../../backend/teams/teamRegistrations';
import type { TournamentSession } from '../../store/deskStore';

const FOCUS_PAUSE_MS = 60_000;
const REFRESH_MS = 5 * 60_000;

/**
 * The teams that signed up online: read again when the event gets its post, when a key changes, when the desk comes back
 * to it, and now and then.
 */
export function useRegisteredTeams(session: TournamentSession, ...keys: [number, string]) {
  const { cloudEnabled, eventTeams, boardPost } = session;
  const [list, setList] = useState<EventTeams | null>(null);
  const [error, setError] = useState<string | null>(null);
  const askedAt = useRef(0);
  const refresh = useCallback(() => {
    const asked = Date.now();
    askedAt.current = asked;
    return eventTeams.listStrict().then(
      (answer) => {
        // A slow answer says less than a later one.
        if (asked !== askedAt.current) return;
        setList(answer);
        setError(null);
      },
      (reason: unknown) => setError(`Couldn't refresh: ${teamErrorMessage(reason)}`),
    );
  }, [eventTeams]);

  const key = [boardPost?.id, ...keys].join(' ');
  useEffect(() => {
    if (cloudEnabled) void refresh();
  }, [cloudEnabled, refresh, key]);
  useEffect(() => {
    if (!cloudEnabled) return;
    const onFocus = () => Date.now() - askedAt.current >= FOCUS_PAUSE_MS && void refresh();
    const timer = setInterval(() => document.visibilityState === 'visible' && void refresh(), REFRESH_MS);
    window.addEventListener('focus', onFocus);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', onFocus);
    };
  }, [cloudEnabled, refresh]);

  return { list: cloudEnabled ? list : null, error, refresh };
}

export type RegisteredTeams = ReturnType<typeof useRegisteredTeams>;
