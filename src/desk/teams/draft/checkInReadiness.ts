import { canonHandle } from '../../../shared/canonHandle';
import type { TeamDraftMember } from './teamDraft';

export type Readiness = {
  ready: boolean;
  /** Rows of players who were invited and have not accepted. */
  pendingRows: number[];
  missing: string[];
};

type Needs = { players: number; reserveRequired: boolean; pending: readonly string[] };

/** A team that signed up online checks in only when it is complete. The last row is the reserve's. */
export function checkInReadiness(rows: readonly TeamDraftMember[], needs: Needs): Readiness {
  const pending = new Set(needs.pending.map(canonHandle));
  const named = rows.flatMap(({ name, handle }, row) => (name.trim() ? [{ row, handle: canonHandle(handle) }] : []));
  const pendingRows = named.filter(({ handle }) => handle && pending.has(handle)).map(({ row }) => row);
  const hasReserve = named.some(({ row }) => row === rows.length - 1);
  const lacking = needs.players - (named.length - (hasReserve ? 1 : 0));
  const missing = [
    pendingRows.length > 0 && `${pendingRows.length} not accepted · replace or remove them`,
    lacking > 0 && `${lacking} more player${lacking === 1 ? '' : 's'} needed`,
    needs.reserveRequired && !hasReserve && 'the reserve is required at this event',
  ].filter((text) => text !== false);
  return { ready: missing.length === 0, pendingRows, missing };
}
