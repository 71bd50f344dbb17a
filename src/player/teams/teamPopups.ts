import type { EventFeedItem } from '../../backend/events/eventFeed';
import type { MyTeam, ReceivedTeamInvite } from '../../backend/teams/myTeam';
import { deviceTexts } from '../../platform/pageStorage';
import { lockOf } from './teamTexts';

/** A team event for which the player has picked no deck yet. */
export type DeckPrompt = { event: string; title: string; team: { id: string; name: string; logoUrl: string | null } };

/** What comes up once by itself: a new invitation, or the reminder of a missing deck. */
export type TeamPopup =
  | { kind: 'invite'; invite: ReceivedTeamInvite; lock: { team: string; titles: string } | null }
  | { kind: 'deck'; prompt: DeckPrompt };

const POPPED = 'kvt_invite_popped';
const MOST_KEPT = 50;

/** What this device has shown before, the oldest first. */
export function readPoppedInvites(): string[] {
  try {
    const keys: unknown = JSON.parse(deviceTexts.get(POPPED) ?? '[]');
    return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : [];
  } catch {
    return [];
  }
}

export function rememberPoppedInvite(key: string): void {
  const others = readPoppedInvites().filter((other) => other !== key);
  deviceTexts.set(POPPED, JSON.stringify([...others, key].slice(-MOST_KEPT)));
}

export const popupKey = (popup: TeamPopup) =>
  popup.kind === 'invite'
    ? `${popup.invite.team.id}:${popup.invite.createdAt}`
    : `deck:${popup.prompt.event}:${popup.prompt.team.id}`;

/** My signed-up teams that don't know yet what I play. */
const registrationsNeedingDeck = (feed: readonly EventFeedItem[]): DeckPrompt[] =>
  feed.flatMap(({ id, title, myTeam: mine }) => {
    const plays = mine?.registered && mine.member && mine.onLineup && !mine.moved && !mine.checkedIn;
    if (!plays || !mine.team || mine.myDeckId || !mine.deckOpen) return [];
    const { id: teamId, name, logoUrl } = mine.team;
    return [{ event: id, title, team: { id: teamId, name, logoUrl } }];
  });

/** An invitation first; only without one, a missing deck. */
export function nextPopup(my: MyTeam | null, feed: readonly EventFeedItem[]): TeamPopup | null {
  const popped = readPoppedInvites();
  const invites = (my?.invites ?? []).map((invite): TeamPopup => ({
    kind: 'invite',
    invite,
    lock: lockOf(my?.team ?? null, invite),
  }));
  const decks = registrationsNeedingDeck(feed).map((prompt): TeamPopup => ({ kind: 'deck', prompt }));
  return [...invites, ...decks].find((popup) => !popped.includes(popupKey(popup))) ?? null;
}
