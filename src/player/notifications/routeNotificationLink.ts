/** Where opening a notice leads; null when it only closes. */
export type NotificationRoute =
  | { kind: 'team' }
  | { kind: 'event'; id: string }
  | { kind: 'player'; handle: string }
  | { kind: 'url'; path: string }
  | null;

type Linked = { type: string; link: string | null; actorHandle?: string | null };

export function routeNotificationLink(
  { type, link, actorHandle }: Linked,
  can: { team: boolean; event: boolean; player: boolean },
): NotificationRoute {
  const id = /[?&]event=([0-9a-f-]{36})/i.exec(link ?? '')?.[1];
  if (can.event && id) return { kind: 'event', id };
  if (can.team && type.startsWith('team_')) return { kind: 'team' };
  const handle = /^\/@(\w+)$/.exec(link ?? '')?.[1] ?? actorHandle;
  if (can.player && handle) return { kind: 'player', handle };
  // "//host" would lead to a stranger's site.
  return link && /^\/(?!\/)/.test(link) ? { kind: 'url', path: link } : null;
}
