import { useEffect, useState } from 'react';
import { searchSavedTeams, type ServerTeam } from '../../../backend/teams/topTeams';
import { foldTeamName } from '../../../shared/teamNames';

const WAIT_MS = 300;
const MIN_CHARS = 2;

type Answer = { query: string; teams: ServerTeam[]; error: string | null };

/** Teams on the server by name, while somebody types it. A failed search leaves the last teams in sight. */
export function useTeamSearch(query: string, unavailable: string) {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const isLong = foldTeamName(query).length >= MIN_CHARS;
  useEffect(() => {
    if (!isLong) return;
    let isWanted = true;
    const timer = setTimeout(() => {
      void searchSavedTeams(query, unavailable).then((found) => {
        if (!isWanted) return;
        setAnswer((known) =>
          'teams' in found
            ? { query, teams: found.teams, error: null }
            : { query, teams: known?.teams ?? [], error: found.error },
        );
      });
    }, WAIT_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query, isLong, unavailable]);
  const isSearching = isLong && answer?.query !== query;
  return {
    teams: isLong ? (answer?.teams ?? []) : [],
    error: isLong ? (answer?.error ?? null) : null,
    isSearching,
    noneFound: isLong && !isSearching && answer?.teams.length === 0 && !answer.error,
  };
}
