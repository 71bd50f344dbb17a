/*
 * Checks what a phone may go back to after a page load: whether a stored session still counts, and
 * whether the app should reopen judging by itself. The first table feeds raw storage text through
 * the reader under a frozen clock. The second starts from a case that resumes and changes what
 * each row names.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readLastJudgeSession, shouldResumeJudging } from './judgeSession';

const HOURS = 60 * 60 * 1000;
const NOW = Date.UTC(2027, 0, 1);

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The age limit is exclusive: exactly 18 hours still counts, one millisecond more doesn't. A name
// of the wrong type becomes empty and doesn't cost the session, whereas a code under four symbols
// does.
test.each([
  {
    stored: { code: 'd4f-t8b', name: 'Tobin', match: 'm1', ts: NOW - 18 * HOURS },
    counts: true,
    because: 'just in time',
  },
  {
    stored: { code: 'D4FT8B', name: 'Tobin', match: null, ts: NOW - 18 * HOURS - 1 },
    counts: false,
    because: 'too old',
  },
  { stored: { code: 'D4FT8B', name: 7 }, counts: true, because: 'without a time it does not age' },
  { stored: { code: 'D4F', ts: NOW }, counts: false, because: 'no code is that short' },
  { stored: 'no JSON', counts: false, because: 'it is broken' },
])('a remembered session counts: $counts, as $because', ({ stored, counts }) => {
  vi.useFakeTimers({ now: NOW });
  const text = typeof stored === 'string' ? stored : JSON.stringify(stored);
  vi.stubGlobal('localStorage', { getItem: () => text });
  expect(readLastJudgeSession()?.code).toBe(counts ? 'D4FT8B' : undefined);
});

/**
 * Meets every condition for resuming, so a row that turns false shows the effect of its own
 * change. `as const` keeps `served` a literal; as a plain string it wouldn't fit the parameter's
 * type.
 */
const offlineStart = {
  inApp: true,
  coldStart: true,
  served: 'fail',
  offline: true,
  judgeResume: true,
  judgeLink: false,
} as const;

test.each([
  { start: {}, resumes: true, because: 'a judge opens the app without network' },
  { start: { served: 'slow' }, resumes: true, because: 'slow, and the phone says offline' },
  { start: { served: 'slow', offline: false }, resumes: false, because: 'slow, but online' },
  { start: { served: null }, resumes: false, because: 'the network served the page' },
  { start: { coldStart: false }, resumes: false, because: 'a reload' },
  { start: { judgeResume: false }, resumes: false, because: 'nothing to go back to' },
  { start: { judgeLink: true }, resumes: false, because: 'the link names its own event' },
  { start: { inApp: false }, resumes: false, because: 'a browser' },
] as const)('judging resumes: $resumes; $because', ({ start, resumes }) => {
  expect(shouldResumeJudging({ ...offlineStart, ...start })).toBe(resumes);
});
