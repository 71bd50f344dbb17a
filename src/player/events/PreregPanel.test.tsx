/*
 * Walks PreregPanel through joining, confirmation, cancelling and check-in by feeding it changed
 * items. The rsvp stub stores nothing, so each step has to rerender with the fields that a new
 * read would bring. Activity stands in for the app's tabs: hiding keeps the state but undoes the
 * effects.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { Activity } from 'react';
import { expect, test } from 'vitest';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import { PreregPanel } from './PreregPanel';
import type { Rsvp } from './useRsvp';

const GRAND = {
  id: 'cup',
  title: 'Grand Cup',
  status: 'upcoming',
  preregOpen: true,
  amGoing: false,
  myDeckIds: [] as string[],
  downpaymentRequired: true,
  receiptRequired: true,
  myReceiptAt: null,
  myCheckedInAt: null,
} as EventFeedItem;
/**
 * Every answer succeeds, and the item stays as it was until the test passes another.
 */
const rsvp: Rsvp = { busy: null, refusal: null, confirm: async () => true, cancel: async () => true };
const panel = (fields: Partial<EventFeedItem>, mode: 'visible' | 'hidden' = 'visible') => (
  <Activity mode={mode}>
    <PreregPanel item={{ ...GRAND, ...fields }} rsvp={rsvp} />
  </Activity>
);

test('whoever paid, cancelled and comes back shows no second screenshot; a check-in takes over by itself', async () => {
  // A player who left by themselves but whose receipt is still on record.
  const paid = { amGoing: true, myDropSelf: true, myDroppedAt: 'monday', myReceiptAt: 'sunday' };
  const { rerender } = render(panel(paid));
  fireEvent.click(screen.getByText('Pre-register'));
  fireEvent.click(await screen.findByText('Confirm pre-registration'));

  const going = { ...paid, myDropSelf: false, myDroppedAt: null };
  // The chooser closes once confirm resolves, which is a moment after the click. Only then does
  // the item say that the player is in.
  await expect.poll(() => screen.queryByText('Confirm pre-registration')).toBeNull();
  rerender(panel(going));
  expect(document.activeElement?.textContent).toBe("🎉 You're pre-registered!");

  // Another tab, and back: the view stays where it was.
  (document.activeElement as HTMLElement).blur();
  // Coming back runs the effects again, and the title must not take the focus a second time.
  rerender(panel(going, 'hidden'));
  rerender(panel(going));
  expect(document.activeElement).toBe(document.body);

  fireEvent.click(screen.getByText('Done'));
  fireEvent.click(screen.getByText('Cancel'));
  screen.getByText('Yes, cancel');
  // The cancel question is still open here. The check-in alone has to close it, without a press.
  rerender(panel({ ...going, myCheckedInAt: 'tuesday' }));
  screen.getByText('✓ Checked in');
});

// The busy id belongs to another event, so this panel is not busy itself, yet it must not send.
test('while the answer to another event is on its way, this one waits', async () => {
  render(<PreregPanel item={{ ...GRAND, receiptRequired: false }} rsvp={{ ...rsvp, busy: 'other' }} />);
  fireEvent.click(screen.getByText('Pre-register'));
  const confirm = await screen.findByRole<HTMLButtonElement>('button', { name: 'Confirm without a screenshot' });
  expect(confirm.disabled).toBe(true);
});
