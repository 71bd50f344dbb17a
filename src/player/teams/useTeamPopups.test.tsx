/*
 * Runs the real useTeamPopups against a faked server and checks which pop-ups come up, and in what
 * order. openApp plays the app around the hook: opening a pop-up makes the tab no longer free,
 * closing frees it, and a visibilitychange event counts as a new look.
 */
import { act, renderHook } from '@testing-library/react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import type { MyTeam, ReceivedTeamInvite } from '../../backend/teams/myTeam';
import { popupKey, type TeamPopup } from './teamPopups';
import { useTeamPopups } from './useTeamPopups';

/**
 * vi.mock calls are moved above the imports, so this has to be hoisted with them. The fakes read
 * it at each call, which lets a test change the answers with Object.assign.
 */
const server = vi.hoisted(() => ({ unread: 0, my: null as unknown }));
vi.mock('../../backend/players/notifications', () => ({ fetchUnreadCount: async () => server.unread }));
vi.mock('../../backend/teams/myTeam', () => ({ fetchMyTeam: async () => server.my }));

const inviteOf = (id: string): ReceivedTeamInvite => ({
  team: { id, slug: id, name: id, logoUrl: null, status: 'unofficial', teamSize: 3, memberCount: 1 },
  invitedBy: null,
  invitedByName: null,
  role: 'player',
  createdAt: 'monday',
  events: [],
  checkedInEvents: [],
});
const team = { id: 'reds', name: 'Reds', logoUrl: null };
const signedUp = { registered: true, member: true, onLineup: true, deckOpen: true, team };
const feed = [{ id: 'cup', title: 'Cup', myTeam: signedUp } as unknown as EventFeedItem];

async function openApp() {
  const shown: string[] = [];
  const app = renderHook(() => {
    const [isFree, setFree] = useState(true);
    const open = (popup: TeamPopup) => {
      shown.push(popupKey(popup));
      setFree(false);
    };
    useTeamPopups({ isKnown: true, isFree, feed, open });
    return () => setFree(true);
  });
  // Lets the promises of the first look settle before anything is expected.
  await act(async () => {});
  return {
    shown,
    closePopup: () => act(async () => app.result.current()),
    lookAgain: () => act(async () => void document.dispatchEvent(new Event('visibilitychange'))),
  };
}

test('invitations come up one a look and only once, a missing deck after them', async () => {
  const my: MyTeam = { team: null, invites: [inviteOf('blues'), inviteOf('greens')] };
  Object.assign(server, { unread: 2, my });
  const app = await openApp();
  await app.lookAgain();
  await app.closePopup();
  // The look made while blues was open does not count, and closing alone brings up nothing: greens
  // needs a look after the closing.
  expect(app.shown).toEqual(['blues:monday']);
  await app.lookAgain();
  await app.closePopup();
  await app.lookAgain();
  expect(app.shown).toEqual(['blues:monday', 'greens:monday', 'deck:cup:reds']);
  // A second mount starts with fresh state and refs, so only what was remembered outside the hook
  // keeps the three from coming again.
  const nextStart = await openApp();
  expect(nextStart.shown).toEqual([]);
});

test('whoever types is not interrupted: the invitation comes up at the next look', async () => {
  Object.assign(server, { unread: 1, my: { team: null, invites: [inviteOf('golds')] } });
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  const app = await openApp();
  expect(app.shown).toEqual([]);
  // Removing the field takes the focus from it. The invitation was held back, not used up, so the
  // next look can show it.
  field.remove();
  await app.lookAgain();
  expect(app.shown).toEqual(['golds:monday']);
});
