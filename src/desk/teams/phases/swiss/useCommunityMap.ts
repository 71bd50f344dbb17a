/*
 * Loads which community each team plays for, from two sources: the official teams held in the
 * store and the event's team list read here. The screen gets the combined result of the last load,
 * while readFresh waits for new answers from both and returns them directly.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { EventTeams } from '../../../../backend/teams/teamRegistrations';
import { inTime } from '../../../../shared/inTime';
import type { TournamentSession } from '../../../store/deskStore';
import { communitiesOf, linksOf, type Communities, type Source } from '../../official/playsFor';

const SETTLE_MS = 500;
const FAILED = { state: 'failed' } as const;

/** Which community each team plays for: read when the screen opens, and again when teams have come or gone. */
export function useCommunityMap(store: TournamentSession, teamCount: number) {
  const { cloudEnabled, topTeams, officialTeams, eventTeams } = store;
  const [list, setList] = useState<Source<EventTeams | null>>({ state: 'pending' });
  // Number of the newest list reading, kept in a ref so that counting up causes no render.
  const newest = useRef(0);
  const hasLoaded = useRef(false);

  const readList = useCallback(async () => {
    const reading = (newest.current += 1);
    // A rejected read becomes a failed state, so callers don't have to catch anything.
    const answer = await eventTeams.listStrict().then(
      (value) => ({ state: 'ok' as const, value }),
      () => FAILED,
    );
    // If reading 2 began before reading 1 answered, answer 1 is not shown, but its own caller
    // still gets it.
    if (reading === newest.current) setList(answer);
    return answer;
  }, [eventTeams]);

  const load = useCallback(() => {
    hasLoaded.current = true;
    setList({ state: 'pending' });
    void officialTeams.load();
    void readList();
  }, [officialTeams, readList]);

  useEffect(() => {
    if (!cloudEnabled) return;
    // The first load runs without delay. Later ones wait 500 ms, and the cleanup cancels the
    // timer, so several teams added in quick succession cause one load.
    const timer = setTimeout(load, hasLoaded.current ? SETTLE_MS : 0);
    return () => clearTimeout(timer);
  }, [cloudEnabled, load, teamCount]);

  /** As the server has it now. What doesn't come in time counts as failed: the hall waits. */
  async function readFresh(): Promise<Communities> {
    // Both reads run side by side, each with its own time limit, so one slow source doesn't
    // discard the other's answer.
    const [links, teams] = await Promise.all([
      inTime(
        officialTeams.refresh().then((state) => linksOf(state, true)),
        FAILED,
      ),
      inTime(readList(), FAILED),
    ]);
    return communitiesOf(links, teams);
  }

  const communities: Communities = cloudEnabled
    ? communitiesOf(linksOf(topTeams), list)
    : { map: null, loading: false, missing: null };
  return { communities, retry: load, readFresh };
}
