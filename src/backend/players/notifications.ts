/*
 * Reads the signed-in player's notices and their unread count, and marks the notices read. With
 * nobody signed in, the list is empty and the count is 0, without a call to the server. Rows are
 * turned into typed objects here, with fallbacks for missing fields.
 */
import { currentUserId } from '../client/backendClient';
import { rememberedRead } from '../client/rememberedRead';
import { isRow, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';

export type PlayerNotification = {
  id: string;
  type: string;
  meta: Row;
  link: string | null;
  read: boolean;
  createdAt: string;
  actorHandle: string | null;
  actorName: string | null;
  actorAvatar: string | null;
  actorAura: string | null;
};

export async function listNotifications(limit = 30): Promise<PlayerNotification[]> {
  if (!currentUserId()) return [];
  return rowsOf(await readRpc('list_notifications', { p_limit: limit })).map((row) => ({
    id: String(row.id),
    type: textOf(row.type) ?? '',
    meta: isRow(row.meta) ? row.meta : {},
    link: textOf(row.link),
    read: Boolean(row.read),
    createdAt: textOf(row.created_at) ?? '',
    actorHandle: textOf(row.actor_handle),
    actorName: textOf(row.actor_name),
    actorAvatar: textOf(row.actor_avatar),
    actorAura: textOf(row.actor_aura),
  }));
}

const unread = rememberedRead(async () =>
  currentUserId() ? (numberOf(await readRpc('notify_unread_count')) ?? 0) : 0,
);

export const fetchUnreadCount = unread.read;

/** Other bells of the page hear of it through the window event "kvt:notif-read". */
export async function markNotificationsRead(): Promise<void> {
  await readRpc('mark_notifications_read');
  // Reached only when the server call succeeded; if it rejects, the count stays and no event goes
  // out. The 0 must be kept before the event, since listeners run inside dispatchEvent.
  unread.keep(0);
  window.dispatchEvent(new Event('kvt:notif-read'));
}
