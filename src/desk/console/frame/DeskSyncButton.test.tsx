/*
 * Checks what the sync button says and when, on fake time. The table runs one press through three
 * moments: just before the answer, at the answer, and once its text has had its time. A second
 * test covers unmounting in the middle of a sync.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DeskSyncButton, SYNC_TEXTS } from './DeskSyncButton';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The async advance also lets promises settle between timers, and `act` applies the state updates
 * that follow.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/**
 * An empty status line reads as null, the same value `SYNC_TEXTS` has for silent states.
 */
const line = () => screen.getByRole('status').textContent || null;

test.each([
  { answer: 'ok', after: 3000, texts: [null, SYNC_TEXTS.ok, null], shownFor: 5000 },
  { answer: 'ok', after: 12_000, texts: [SYNC_TEXTS.slow, SYNC_TEXTS.ok, null], shownFor: 5000 },
  { answer: 'slow', after: 30_000, texts: [SYNC_TEXTS.slow, SYNC_TEXTS.still, null], shownFor: 15_000 },
  { answer: 'refused', after: 1000, texts: [null, SYNC_TEXTS.fail, null], shownFor: 15_000 },
])('"$answer" after $after ms', async ({ answer, after, texts, shownFor }) => {
  const syncOutcome = () =>
    new Promise<'ok' | 'slow'>((resolve, reject) =>
      setTimeout(() => (answer === 'refused' ? reject(new Error()) : resolve(answer as 'ok')), after),
    );
  render(<DeskSyncButton syncOutcome={syncOutcome} />);
  const button = screen.getByRole<HTMLButtonElement>('button', { name: 'Sync' });
  fireEvent.click(button);
  // One millisecond short of the answer. At 11,999 ms the slow notice, due at 8000, is already up;
  // at 2999 it isn't.
  await pass(after - 1);
  expect([button.textContent, button.disabled, line()]).toEqual(['Syncing…', true, texts[0]]);
  await pass(1);
  expect([button.textContent, button.disabled, line()]).toEqual(['Sync', false, texts[1]]);
  await pass(shownFor);
  expect(line()).toBe(texts[2]);
});

test('an event closed while its sync runs leaves no timer behind', async () => {
  const { unmount } = render(<DeskSyncButton syncOutcome={() => Promise.resolve('ok')} />);
  fireEvent.click(screen.getByRole('button'));
  unmount();
  // Lets the resolved sync continue after the unmount, where it could have started a new timer.
  await pass(0);
  expect(vi.getTimerCount()).toBe(0);
});
