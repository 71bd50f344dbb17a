import type { Op } from './op';

/** The ops in their order, followed by those of `more` that are not among them yet. */
export function mergeOpsById(ops: Op[], more: Iterable<Op>): Op[] {
  const known = new Set(ops.map((op) => op.opId));
  const merged = [...ops];
  for (const op of more) {
    if (known.has(op.opId)) continue;
    known.add(op.opId);
    merged.push(op);
  }
  return merged;
}

type WithOps = { ops: Op[] };

/** What came to a record since it was last stored whole: its new ops, and its other fields as they are now. */
export type OpsJournal<R extends WithOps = WithOps> = {
  len: number;
  lastOpId: string | null;
  ops: Op[];
  rest: Omit<R, 'ops'>;
};

/** Null when the record did not simply grow. */
export function opsJournalDelta<R extends WithOps>(stored: R | null, record: R): OpsJournal<R> | null {
  if (!stored) return null;
  const len = stored.ops.length;
  const lastOpId = stored.ops.at(-1)?.opId ?? null;
  if (record.ops.length < len || (len > 0 && record.ops[len - 1]!.opId !== lastOpId)) return null;
  const { ops, ...rest } = record;
  return { len, lastOpId, ops: ops.slice(len), rest };
}

/** A journal that belongs to another write of the record still gives the ops that the record lacks. */
export function applyOpsJournal<R extends WithOps>(record: R, journal: OpsJournal<R> | null | undefined): R {
  if (!journal || !Array.isArray(journal.ops)) return record;
  const { len, lastOpId } = journal;
  const fits = record.ops.length === len && (len === 0 || record.ops[len - 1]!.opId === lastOpId);
  const ops = mergeOpsById(record.ops, journal.ops);
  // As a whole: a field that was taken away, such as the mark of a deleted event, must not come back.
  if (fits) return { ...journal.rest, ops } as R;
  return ops.length === record.ops.length ? record : { ...record, ops };
}
