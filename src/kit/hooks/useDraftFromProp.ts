import { useState, type SetStateAction } from 'react';
import { jsonEqual } from '../../shared/jsonEqual';

/** What a changed setting makes of a draft: (draft, the setting before, the setting now). */
type MergeDraft<T> = (draft: T, before: T, now: T) => T;

/**
 * A setting that the user edits here while another desk may change it: what the user touched stays, the rest follows.
 * `commit(base)` gives the value to save on top of the newest one.
 */
export function useDraftFromProp<T>(
  value: T,
  merge: MergeDraft<T> = keepDraftUnlessEdited,
): [draft: T, setDraft: (draft: SetStateAction<T>) => void, commit: (base: T) => T] {
  const [held, setHeld] = useState({ value, draft: value });
  let { draft } = held;
  if (!jsonEqual(held.value, value)) {
    draft = merge(draft, held.value, value);
    setHeld({ value, draft });
  }
  const setDraft = (next: SetStateAction<T>) =>
    setHeld((now) => ({ ...now, draft: next instanceof Function ? next(now.draft) : next }));
  return [draft, setDraft, (base) => merge(draft, value, base)];
}

export function keepDraftUnlessEdited<T>(draft: T, before: T, now: T): T {
  return jsonEqual(draft, before) ? now : draft;
}

/** Field by field: what the user left as it was takes the new value. */
export function mergeDraftFields<T extends object>(draft: T, before: T, now: T): T {
  const merged = { ...draft };
  let changed = false;
  for (const key of Object.keys(now) as (keyof T)[]) {
    if (!jsonEqual(draft[key], before[key]) || jsonEqual(before[key], now[key])) continue;
    merged[key] = now[key];
    changed = true;
  }
  return changed ? merged : draft;
}
