/*
 * Names the changes that the cloud refused, so that they can be entered again. Each op is turned
 * into a match, an entry or, failing both, its own type in plain words.
 */
import type { EventState } from '../../../engine/model/event';
import { findEntry, findMatch } from '../../../engine/model/findInEvent';
import type { Op } from '../../../engine/ops/op';
import { createPairTexts, listWithRest } from '../../../engine/roster/pairTexts';
import { Notice } from './Notice';

/** What this laptop entered and the cloud refuses: only whoever reads its name can enter it again. */
export function RefusedOpsNotice({ event, ops }: { event: EventState; ops: readonly Op[] }) {
  if (ops.length === 0) return null;
  // The set removes repeats: three refused changes to one match count as 3 in the text but name
  // the match once.
  const names = [...new Set(ops.map((op) => nameOf(event, op)))];
  return (
    <Notice live="alert" tone="loss">
      <b>⚠ The cloud refuses {ops.length === 1 ? 'a change' : `${ops.length} changes`} of this laptop</b> —{' '}
      {listWithRest(names)}. Everything else is synced. It counts on this laptop only: enter it again, without unusual
      characters.
    </Notice>
  );
}

function nameOf(event: EventState, { type, payload }: Op): string {
  const { matchId, playerId } = payload as { matchId?: string; playerId?: string };
  const match = matchId ? findMatch(event, matchId) : undefined;
  if (match) return `the match ${createPairTexts(event).pair(match)}`;
  const entry = playerId ? findEntry(event, playerId) : undefined;
  // An op whose match and entry can't be found still gets a name: a type spelled SOME_CHANGE would
  // read "some change".
  return entry ? `the entry ${entry.displayName}` : type.toLowerCase().replaceAll('_', ' ');
}
