import { useCallback } from 'react';
import { searchSavedTeams } from '../../../backend/teams/topTeams';
import { useTypedSearch } from '../../../kit/hooks/useTypedSearch';
import { errorMessage } from '../../../shared/errorMessage';
import { foldTeamName } from '../../../shared/teamNames';

/** Teams on the server by name, while somebody types it. A failed search leaves the last teams in sight. */
export function useTeamSearch(query: string, unavailable: string) {
  const find = useCallback((name: string) => searchSavedTeams(name, unavailable), [unavailable]);
  const { found, error, isSearching } = useTypedSearch(foldTeamName(query), find);
  return {
    teams: found ?? [],
    error: error === null ? null : errorMessage(error),
    isSearching,
    noneFound: found?.length === 0 && !isSearching && error === null,
  };
}
