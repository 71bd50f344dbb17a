import {
  DEFAULT_CHAMPIONSHIP_POINTS,
  type ChampionshipPoints,
} from '../../../engine/bracket/championshipPointsByEntry';
import { GHOST_ID, type EventState } from '../../../engine/model/event';
import { isDecidedWithoutKnockout } from '../../../engine/pairing/eventShape';
import { applyHandleRenames } from '../../../engine/roster/entryIdentity';
import { pointsAwards } from '../../../engine/stats/pointsAwards';
import { careerRows, matchRecords } from '../../../engine/stats/careerRecords';
import type { AwardsRecorder } from './awardsRecorder';
import type { EventActor } from '../log/eventActor';
import { eventDateOf } from './eventDate';
import { STATS_RETRYING_TEXT, type FailureBanner } from './failureBanner';
import { knockoutChampionOf } from '../../../engine/bracket/nextKnockoutRounds';

/** Equal for two states exactly when their results are. */
function statsFingerprint(event: EventState): string {
  const finals = event.rounds.flatMap((round) => round.matches).filter((match) => match.status === 'final');
  const results = finals.map(({ id, pointsA, pointsB, finishesA, finishesB }) => [
    id,
    pointsA,
    pointsB,
    finishesA,
    finishesB,
  ]);
  return JSON.stringify([results, knockoutChampionOf(event)]);
}

type WriterOptions = {
  actor: EventActor;
  banner: FailureBanner;
  awards: AwardsRecorder;
};

/**
 * Writes what a decided 1v1 event means beyond itself: season points, and for a verified organization careers and match
 * history. The server takes every repeat, so a corrected result is simply written again.
 */
export function createResultsWriter({ actor, banner, awards }: WriterOptions) {
  const { context, log } = actor;
  const { cloud } = context;
  let written: string | null = null;
  let failed: string | null = null;
  let isWriting = false;

  const isDecided = (event: EventState) => knockoutChampionOf(event) !== null || isDecidedWithoutKnockout(event);

  /** The event's fingerprint when it is decided and its results may be written; else null. */
  function due(): string | null {
    const { tournament: event } = log.getFold();
    if (!actor.maySpeakForEvent() || !actor.getOrgId() || event.format || !isDecided(event)) return null;
    const fingerprint = statsFingerprint(event);
    return fingerprint === written ? null : fingerprint;
  }

  /** After a failure the same results wait for the next retry. */
  async function check({ isRetry = false } = {}): Promise<void> {
    if (failed !== null && !isDecided(log.getFold().tournament)) {
      // Another laptop had taken a round or a result back: there is nothing to save until the event is decided again.
      failed = null;
      banner.clear();
    }
    const seen = isWriting ? null : due();
    if (seen === null || (seen === failed && !isRetry)) return;
    isWriting = true;
    // The backend must know the event before it can take its results, and another laptop may have taken one back.
    await actor.sync.syncNow();
    const fingerprint = due();
    // Until everything has landed, nobody knows which results the server has.
    if (fingerprint !== null) written = null;
    const isRecorded = fingerprint !== null && (await recordEventStats(actor.getEvent()).catch(() => false));
    isWriting = false;
    if (fingerprint === null) return;
    if (isRecorded) {
      written = fingerprint;
      failed = null;
      banner.clear();
    } else {
      failed = fingerprint;
      banner.fail(STATS_RETRYING_TEXT);
    }
    await check();
  }
  banner.onRetry(() => void check({ isRetry: true }));

  async function recordEventStats(event: EventState): Promise<boolean> {
    const orgId = actor.getOrgId()!;
    const handles = event.players.flatMap(({ id, accountHandle }) =>
      id !== GHOST_ID && accountHandle ? [accountHandle] : [],
    );
    // A read that failed must not be taken for "no season" or "the usual points": the whole attempt is repeated.
    const [current, organization, seasonId, scheme] = await Promise.all([
      cloud.resolveHandles(handles, { missingOk: true }),
      cloud.fetchOrganization(orgId),
      cloud.fetchTournamentSeasonId(event.id),
      cloud.fetchPointsScheme(),
    ]);
    if (!current) return false;

    const renamed = applyHandleRenames(event, current);
    const points = pointsAwards(renamed, (scheme as ChampionshipPoints | null) ?? DEFAULT_CHAMPIONSHIP_POINTS);
    const writes = [await succeeds(cloud.awardSeasonPoints(orgId, event.id, seasonId, points))];
    if (organization?.verified) {
      const eventDate = eventDateOf(event, log.getRecord().ops, context.clock());
      writes.push(await succeeds(cloud.recordCareerRows(orgId, event.id, event.name, eventDate, careerRows(renamed))));
      awards.record({ current, eventDate });
      writes.push(await succeeds(cloud.recordMatchRecords(orgId, event.id, seasonId, matchRecords(renamed))));
    }
    return writes.every(Boolean);
  }

  return {
    check,
    /** Decided results that have not been written yet. */
    isBehind: () => isWriting || due() !== null,
    /** What was written, or could not be, counts no more. */
    forget() {
      written = failed = null;
      awards.forget();
    },
  };
}

const succeeds = (write: Promise<unknown>) =>
  write.then(
    () => true,
    () => false,
  );

export type ResultsWriter = ReturnType<typeof createResultsWriter>;
