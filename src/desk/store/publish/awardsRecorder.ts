/*
 * Works out the award rows of the folded event and sends them to the cloud. Each call of record
 * replaces the stored request and starts run, which leaves at once while a write is under way or
 * this desk may not speak for the event. The rows as JSON are the signature that tells a known
 * result from a changed one.
 */
import type { ResolvedHandle } from '../../../backend/players/playerAccounts';
import { applyHandleRenames } from '../../../engine/roster/entryIdentity';
import { awardsByHandle } from '../../../engine/stats/awardsByHandle';
import { eventStats } from '../../../engine/stats/eventStats';
import { STATS_RULES_VERSION } from '../../../engine/stats/statsModel';
import type { EventActor } from '../log/eventActor';

const AWARD_RETRY_BASE_MS = 3000;
const AWARD_RETRY_LIMIT = 5;

type AwardsRequest = { current: Map<string, ResolvedHandle>; eventDate: string };

/** Puts the awards of a decided 1v1 event onto the winners' profiles: once for each result, in the background. */
export function createAwardsRecorder(actor: EventActor) {
  const { context, log, sync } = actor;
  let request: AwardsRequest | null = null;
  let recorded: string | null = null;
  let current: string | null = null;
  let retries = 0;
  let isBusy = false;

  async function run(): Promise<void> {
    if (!request || isBusy || !actor.maySpeakForEvent()) return;
    const { tournament, championId } = log.getFold();
    const rows = awardsByHandle(eventStats(applyHandleRenames(tournament, request.current), { championId }));
    const signature = JSON.stringify(rows);
    if (signature === recorded) return;
    if (signature !== current) retries = 0;
    current = signature;
    if (retries > AWARD_RETRY_LIMIT) return;

    // Until it answers, nobody knows which awards the server has.
    recorded = null;
    isBusy = true;
    const opsKnown = new Set(log.getRecord().ops.map((op) => op.opId)).size;
    const outcome = await context.cloud.recordPlayerAwards(
      actor.id,
      request.eventDate,
      rows,
      opsKnown,
      STATS_RULES_VERSION,
    );
    isBusy = false;
    if (outcome === 'ok' || outcome === 'done') {
      recorded = signature;
      // A request that came in during the write was only stored, so it is picked up here; without
      // a change the signature matches and run ends.
      return run();
    }
    if (outcome === 'behind') void sync.syncNow({ deep: true });
    // The waits are 3, 6, 12, 24 and 48 seconds; a sixth failure raises retries to 6 and sets no
    // timer.
    const waitMs = AWARD_RETRY_BASE_MS * 2 ** retries;
    retries += 1;
    if (retries <= AWARD_RETRY_LIMIT) context.time.setTimer(() => void run(), waitMs);
  }

  return {
    record(next: AwardsRequest) {
      request = next;
      void run();
    },
    // With both cleared, the next record sends even unchanged rows again and counts its tries from
    // zero.
    forget: () => void (recorded = current = null),
  };
}

export type AwardsRecorder = ReturnType<typeof createAwardsRecorder>;
