import { isRecord } from '../../src/shared/isRecord';

const GATHER_MS = 50;
const MAX_META_BYTES = 8000;

/** What travels between the members of a room; "ping" and "pong" never leave their own socket. */
export type BroadcastFrame = { kind: 'broadcast'; event: string; payload: Record<string, unknown> };
export type PresenceState = Record<string, unknown[]>;
export type HubFrame = BroadcastFrame | { kind: 'presence'; state: PresenceState };

export type Member = {
  /** Several connections may share one presence key. */
  key: string;
  meta: Record<string, unknown> | null;
  deliver: (frame: HubFrame) => void;
};

/** All members of a room hear each other, whether they came by socket or by long poll. Nothing is kept for later. */
export function createRooms() {
  const rooms = new Map<string, Set<Member>>();

  function broadcast(room: string, frame: BroadcastFrame, sender?: Member) {
    for (const member of rooms.get(room) ?? []) {
      if (member !== sender) member.deliver(frame);
    }
  }

  function presenceOf(room: string): HubFrame {
    const byKey = new Map<string, unknown[]>();
    for (const { key, meta } of rooms.get(room) ?? []) {
      if (meta) byKey.set(key, [...(byKey.get(key) ?? []), meta]);
    }
    return { kind: 'presence', state: Object.fromEntries(byKey) };
  }

  /** Phones that come back together are announced together: each change would go to everybody. */
  const announced = new Set<string>();
  function announcePresence(room: string) {
    if (announced.has(room)) return;
    announced.add(room);
    setTimeout(() => {
      announced.delete(room);
      const frame = presenceOf(room);
      for (const member of rooms.get(room) ?? []) member.deliver(frame);
    }, GATHER_MS);
  }

  return {
    broadcast,
    join(room: string, member: Member) {
      const members = rooms.get(room) ?? new Set();
      rooms.set(room, members.add(member));
      member.deliver(presenceOf(room));
    },
    leave(room: string, member: Member) {
      const members = rooms.get(room);
      if (!members?.delete(member)) return;
      if (members.size === 0) rooms.delete(room);
      else if (member.meta) announcePresence(room);
    },
    /** Takes one frame as a page sent it; false when it is none of ours. */
    receive(room: string, sender: Member, frame: unknown): boolean {
      if (!isRecord(frame)) return false;
      if (frame.kind === 'broadcast' && typeof frame.event === 'string' && isRecord(frame.payload)) {
        broadcast(room, { kind: 'broadcast', event: frame.event, payload: frame.payload }, sender);
        return true;
      }
      if (frame.kind === 'track' && isRecord(frame.meta) && JSON.stringify(frame.meta).length <= MAX_META_BYTES) {
        sender.meta = frame.meta;
        announcePresence(room);
        return true;
      }
      return false;
    },
  };
}

export type Rooms = ReturnType<typeof createRooms>;
