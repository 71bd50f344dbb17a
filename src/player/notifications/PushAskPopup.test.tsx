/*
 * Checks how the stored record limits the push question.
 */
import { expect, test } from 'vitest';
import { recordPushAsk, shouldAskPush } from './PushAskPopup';

const DAY = 24 * 60 * 60 * 1000;

test('a player is asked twice at most, with two weeks between', () => {
  expect(shouldAskPush(0)).toBe(true);
  recordPushAsk(DAY);
  // The first ask was on day 1, so these are 13 and 15 days later, either side of the gap.
  expect([14 * DAY, 16 * DAY].map(shouldAskPush)).toEqual([false, true]);
  recordPushAsk(16 * DAY);
  expect(shouldAskPush(400 * DAY)).toBe(false);
  localStorage.setItem('kvt_push_ask', '{broken');
  expect(shouldAskPush(400 * DAY)).toBe(false);
});
