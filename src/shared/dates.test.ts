/*
 * Pins down how dates read, against a fixed moment that is passed in, so results don't depend on
 * the day of the run. Formatted text is matched loosely, by digits, because its language and order
 * follow the device.
 */
import { expect, test } from 'vitest';
import { formatDay, formatMonthDayYear, formatTimeAgo, formatWhen, isSeasonOver, todayLocalDate } from './dates';

/**
 * Months count from 0, so this is 5 March, 19:30 local time.
 */
const now = new Date(2026, 2, 5, 19, 30).getTime();

test.each([
  { secondsAgo: -90, text: 'just now', because: 'the other clock runs ahead' },
  { secondsAgo: 59, text: 'just now', because: 'under a minute' },
  { secondsAgo: 60, text: '1m ago', because: 'a whole minute' },
  { secondsAgo: 3600 * 24 - 1, text: '23h ago', because: 'hours are whole ones' },
  { secondsAgo: 3600 * 24 * 6, text: '6d ago', because: 'within the week' },
])('$secondsAgo s ago is "$text": $because', ({ secondsAgo, text }) => {
  expect(formatTimeAgo(now - secondsAgo * 1000, now)).toBe(text);
});

// The language is the device's, so these look only at what every language writes.
test('after a week the date says more than the age', () => {
  // Exactly seven days is no longer under the limit, so the date is written: 26 February.
  expect(formatTimeAgo(now - 3600 * 24 * 7 * 1000, now)).toMatch(/26/);
});

test('a day without a time is that day in every time zone', () => {
  expect(formatDay('2026-03-01')).toBe(formatMonthDayYear(new Date(2026, 2, 1, 23, 59)));
  expect(formatDay('')).toBe('');
});

test('a time of today needs no date', () => {
  expect(formatWhen(now, now)).toMatch(/^at .*:30/);
  // Seen a day later, the same time must show its day, 5, and not start with "at ".
  expect(formatWhen(now, now + 86_400_000)).toMatch(/^(?!at ).*5.*:30/);
});

test('a season runs through its last day', () => {
  const today = todayLocalDate(now);
  expect(today).toBe('2026-03-05');
  expect(isSeasonOver({ active: true, endsOn: today }, today)).toBe(false);
  expect(isSeasonOver({ active: true, endsOn: '2026-03-04' }, today)).toBe(true);
  expect(isSeasonOver({ active: true }, today)).toBe(false);
  expect(isSeasonOver({ active: false }, today)).toBe(true);
});
