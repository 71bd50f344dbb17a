/*
 * Drives the hook with a fake auth client, whose session and listeners the test holds, and counts
 * what is written for the product's other sites. The hook remembers the last email told at module
 * level, so its instances share it.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { writeAuthCookie } from './sessionCookieStore';
import { useAuth } from './useAuth';

/**
 * Hoisted because vi.mock factories run before the module's ordinary constants are set.
 */
const page = vi.hoisted(() => ({
  session: null as { user: { email: string } } | null,
  listeners: new Set<() => void>(),
}));
vi.mock('./authClient', () => ({
  authClient: {
    getSession: () => page.session,
    subscribe(listener: () => void) {
      page.listeners.add(listener);
      return () => page.listeners.delete(listener);
    },
  },
}));
vi.mock('./sessionCookieStore', () => ({ writeAuthCookie: vi.fn() }));

test('other sites hear of each change of who is signed in once, however many screens ask', () => {
  const signedIn = (session: typeof page.session) =>
    act(() => {
      page.session = session;
      for (const listener of page.listeners) listener();
    });
  renderHook(useAuth);
  signedIn({ user: { email: 'ana@example.com' } });
  renderHook(useAuth);
  signedIn(null);
  // The first null is written because nothing was told before; the second hook finds the same
  // email already told and adds no call.
  expect(vi.mocked(writeAuthCookie).mock.calls).toEqual([[null], ['ana@example.com'], [null]]);
});
