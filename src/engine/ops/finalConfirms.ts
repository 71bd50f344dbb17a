import type { Match } from '../model/event';

/** Which judge's confirmations made a match final, and which of those finals were reopened. */
export type ConfirmFinalRecord = {
  /** The confirmation whose final the match holds now. */
  by?: string;
  all: string[];
  undone?: string[];
};

/** A judge's confirmation waits this long for taps that are still on their way to the desk. */
export const PENDING_TAP_HOLD_MS = 120_000;
export const MAX_REFOLDS = 5;
const MAX_PENDING_IDS = 512;

/** Of the taps that a phone says it sent, those that the match doesn't hold yet. */
function pendingTapIds(tapIds: unknown, dropped: ReadonlySet<string>, match: Pick<Match, 'taps'>): string[] {
  if (!Array.isArray(tapIds) || tapIds.length > MAX_PENDING_IDS) return [];
  const held = new Set(match.taps?.map((tap) => tap.id));
  return tapIds.filter(
    (id): id is string =>
      typeof id === 'string' && id.length >= 1 && id.length <= 64 && !held.has(id) && !dropped.has(id),
  );
}

/** Whether a judge's final may be recorded now, after another fold, or only once its taps have come. */
export function pendingTapDecision(
  tapIds: unknown,
  match: Pick<Match, 'taps'>,
  { seen, dropped }: { seen: ReadonlySet<string>; dropped: ReadonlySet<string> },
  refolds: number,
  heldMs: number,
): 'go' | 'refold' | 'hold' {
  const pending = pendingTapIds(tapIds, dropped, match);
  if (pending.length === 0) return 'go';
  if (pending.every((id) => seen.has(id))) return refolds < MAX_REFOLDS ? 'refold' : 'go';
  return heldMs < PENDING_TAP_HOLD_MS ? 'hold' : 'go';
}

/** Whether an op that names a confirmation may act on the match's final: yes, no longer, or it's another one's. */
export function confirmFinalStatus(
  isFinal: boolean,
  record: ConfirmFinalRecord | null | undefined,
  confirmId: unknown,
): 'go' | 'gone' | 'other' {
  if (typeof confirmId !== 'string' || confirmId === '') return 'go';
  if (record?.undone?.includes(confirmId)) return 'gone';
  const madeFinalBefore = record?.all.includes(confirmId) ?? false;
  if (!isFinal) return madeFinalBefore ? 'gone' : 'go';
  return record?.by === confirmId || (!record?.by && !madeFinalBefore) ? 'go' : 'other';
}

export function isKnownConfirm(record: ConfirmFinalRecord | null | undefined, confirmId: string): boolean {
  return record !== null && record !== undefined && [...record.all, ...(record.undone ?? [])].includes(confirmId);
}
