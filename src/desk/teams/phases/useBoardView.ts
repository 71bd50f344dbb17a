import { useState } from 'react';
import type { EventState, Match } from '../../../engine/model/event';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import type { SyncedAction } from '../../views/useSyncedAction';
import { matchesSearch } from '../roster/teamsTabTexts';

/** What the desk looks at on a running phase: which round, which team, which match. */
export function useBoardView(t: EventState, latest: number, { forget }: SyncedAction) {
  const [picked, setPicked] = useState<number | null>(null);
  const [search, setSearch] = useState('');
  const [openMatchId, setOpenMatch] = useState<string | null>(null);
  const regNo = registrationNumbers(t.players);
  const isHit = ({ playerAId, playerBId }: Match) =>
    search.trim() !== '' && [playerAId, playerBId].some((id) => id !== null && matchesSearch(t, id, regNo, search));
  function openMatch(id: string | null) {
    // It may be the result that a refusal asked for. One that comes while a match is open is read once that is closed.
    if (id !== null) forget();
    setOpenMatch(id);
  }
  return {
    regNo,
    /** Taken back, a round can't be shown any more. */
    shownRound: Math.min(picked ?? latest, latest),
    showRound: setPicked,
    search,
    setSearch,
    isHit,
    openMatchId,
    openMatch,
  };
}

export type BoardView = ReturnType<typeof useBoardView>;
