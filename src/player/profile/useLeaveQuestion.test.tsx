/*
 * Checks the question that protects a form with unsaved changes, with window.confirm replaced by
 * scripted answers.
 */
import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { mayReplaceForm, useLeaveQuestion } from './useLeaveQuestion';

test('a tapped notice asks once before it takes the place of a form with changes', () => {
  const confirm = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(true);
  vi.stubGlobal('confirm', confirm);
  const form = renderHook(() => useLeaveQuestion(() => {}));
  expect(mayReplaceForm()).toBe(true);
  form.result.current.setChanged(true);
  // The first call is refused; the second is confirmed and clears the changes, so the third passes
  // unasked.
  expect([mayReplaceForm(), mayReplaceForm(), mayReplaceForm()]).toEqual([false, true, true]);
  expect(confirm).toHaveBeenCalledTimes(2);
});
