import { isRow, textOf } from '../../../backend/client/request';
import type { TopTeamsRpcResult } from '../../../backend/teams/topTeams';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import { topTeamsResultRows } from '../../../engine/stats/topTeamsResultRows';
import type { EventActor } from '../log/eventActor';
import { eventDateOf } from './eventDate';
import { TOP_TEAMS_RETRYING_TEXT, type FailureBanner } from './failureBanner';
import type { TopTeamsRecordState, TopTeamsStore } from './topTeamsStore';

const TOP_TEAMS_RETRY_BASE_MS = 3000;
const TOP_TEAMS_MAX_RETRIES = 5;

/** What an answer means: nothing more to do, or another try after a sync. */
type Verdict = { done: TopTeamsRecordState } | { again: 'plain' | 'sync' | 'deep sync'; isBehind?: boolean };

function judge(answer: TopTeamsRpcResult): Verdict {
  if (answer.kind === 'unavailable') return { done: { state: 'unavailable' } };
  if (answer.kind === 'error') return { again: 'plain' };
  if (answer.kind === 'refused') {
    return /not authorized/i.test(answer.message) ? { done: { state: 'not_staff' } } : { again: 'sync' };
  }
  const reply = isRow(answer.data) ? answer.data : {};
  if (reply.recorded) return { done: { state: 'saved', reply } };
  if (reply.locked) return { done: { state: 'locked', lockedFrom: textOf(reply.locked_from) } };
  if (reply.reason === 'unverified') return { done: { state: 'unverified' } };
  if (reply.reason === 'champion_mismatch') return { again: 'sync' };
  return { again: 'deep sync', isBehind: true };
}

/** Sends the result of a crowned team event to the ranking of teams, again whenever it is corrected. */
export function createTopTeamsRecorder(actor: EventActor, banner: FailureBanner, store: TopTeamsStore) {
  const { context, log, sync } = actor;
  let answered: string | null = null;
  let current: string | null = null;
  let tries = 0;
  let isWriting = false;

  function due() {
    const { tournament: event, championId } = log.getFold();
    if (!isTeamEvent(event) || !championId || !actor.maySpeakForEvent()) return null;
    const result = topTeamsResultRows(event, championId);
    if (result.ok) return { event, rows: result.rows, signature: JSON.stringify([championId, result.rows]) };
    if (result.reason === 'champion_mismatch') {
      store.setTopTeamsRecord({ state: 'mismatch' });
      forget();
    }
    return null;
  }

  /** What was sent, or could not be, counts no more. */
  const forget = () => void (answered = current = null);

  async function check({ isRetry = false } = {}): Promise<void> {
    const next = isWriting ? null : due();
    if (!next || next.signature === answered) return;
    if (next.signature !== current) tries = 0;
    else if (!isRetry) return;
    current = next.signature;
    // Until it answers, nobody knows which result the server has.
    answered = null;
    isWriting = true;
    if (tries === 0) {
      store.setTopTeamsRecord({ state: 'saving' });
      await sync.syncNow();
    }
    const { ops } = log.getRecord();
    const answer = await context.cloud.callTopTeamsRpc('record_team_results', {
      p_tournament_id: actor.id,
      p_rows: next.rows,
      p_team_size: next.event.format?.teamSize ?? null,
      p_event_date: eventDateOf(next.event, ops, context.clock()),
      p_ops_known: new Set(ops.map((op) => op.opId)).size,
    });
    isWriting = false;

    const verdict = judge(answer);
    if ('done' in verdict) {
      store.setTopTeamsRecord(verdict.done);
      answered = next.signature;
      banner.clear();
      return check();
    }
    if (verdict.again !== 'plain') void sync.syncNow({ deep: verdict.again === 'deep sync' });
    if (tries < TOP_TEAMS_MAX_RETRIES) {
      if (verdict.isBehind) store.setTopTeamsRecord({ state: 'behind', tries: tries + 1 });
      context.time.setTimer(() => void check({ isRetry: true }), TOP_TEAMS_RETRY_BASE_MS * 2 ** tries);
    } else {
      store.setTopTeamsRecord({ state: 'failed', message: TOP_TEAMS_RETRYING_TEXT });
      banner.fail(TOP_TEAMS_RETRYING_TEXT);
    }
    tries += 1;
  }
  banner.onRetry(() => void check({ isRetry: true }));

  return {
    check,
    forget,
    sendAgain() {
      forget();
      void check();
    },
    isBehind: () => {
      const next = due();
      return isWriting || (next !== null && next.signature !== answered);
    },
  };
}
