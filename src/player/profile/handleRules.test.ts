/*
 * Checks what a player is told before and after changing a handle. The first table runs
 * explainHandleChange for the current handle "mia" and compares the kind of notice and a piece of
 * its text; the last test feeds refusals of the server to friendlyHandleError.
 */
import { expect, test } from 'vitest';
import { parseHandleQuota } from '../../backend/players/myAccount';
import { explainHandleChange, friendlyHandleError } from './handleRules';

/**
 * Goes through the real parser, so the cases also cover how the server's field names are read.
 * Used and remaining add up to the cap of 3.
 */
const quota = (remaining: number, old: string[] = []) =>
  parseHandleQuota({ handle: 'mia', cap: 3, used: 3 - remaining, remaining, old_handles: old });

// An undefined kind means that no notice is expected. Where old handles repeat or include the
// current one, as in ana, mia, ana, each is named once and the current one comes last.
test.each([
  { typed: ' MIA ', with: quota(3), kind: undefined, because: 'only capitals and blanks differ' },
  { typed: 'mi', with: quota(3), kind: undefined, because: 'too short: the server says so' },
  { typed: 'mia-2', with: quota(0), kind: undefined, because: 'no handle at all' },
  {
    typed: 'mia2',
    with: quota(2),
    kind: 'change',
    says: 'You have 2 changes left — saving uses 1 (1 left after this).',
  },
  {
    typed: 'mia2',
    with: quota(1, ['ana', 'mia', 'ana']),
    kind: 'change',
    says: "You have 1 change left — saving uses 1. After that you can't pick a new handle, but you can always switch back to @ana or @mia for free.",
  },
  {
    typed: 'mia2',
    with: quota(0, ['ana', 'leo', 'zoe']),
    kind: 'capped',
    says: 'back to @ana, @leo or @zoe at any time',
  },
  { typed: 'mia2', with: quota(0), kind: 'capped', says: 'back to one of your old handles at any time' },
  { typed: 'Ana', with: quota(0, ['ana']), kind: 'takeBack', says: "doesn't use one of your 3 changes" },
  { typed: 'mia2', with: null, kind: 'unknown', says: '3 times in total' },
  {
    typed: 'mia2',
    with: parseHandleQuota({ handle: 'mia', cap: 3, used: 3, remaining: '0' }),
    kind: 'unknown',
    because: 'a count sent as text is not trusted',
  },
])('typing "$typed": $kind $because', ({ typed, with: known, kind, says = '' }) => {
  const notice = explainHandleChange('mia', typed, known);
  expect(notice?.kind).toBe(kind);
  // Without a notice the text is empty, and a case without says looks for the empty string, which
  // any text contains.
  expect(notice?.lines.join(' ') ?? '').toContain(says);
});

test("the server's refusals in the player's words", () => {
  expect(friendlyHandleError('You can only change your handle 3 times.', 'mia')).toMatch(/Put back @mia/);
  expect(friendlyHandleError('That handle is already taken.', null)).toMatch(/try another one/);
  // A message that matches no known refusal comes back unchanged.
  expect(friendlyHandleError('Your profile needs a name.', 'mia')).toBe('Your profile needs a name.');
});
