import { isRecord } from '../../src/shared/isRecord';
import { handOut } from '../traffic/handOut';
import { mayTell, type Present } from '../traffic/mayTell';
import { Outgoing } from '../traffic/Outgoing';

const GATHER_MS = 50;

/** What travels between the members of a room; "ping" and "pong" never leave their own socket. */
export type BroadcastFrame = { kind: 'broadcast'; event: string; payload: Record<string, unknown> };
export type Member = Present & {
  /** Several connections may share one presence key. */
  key: string;
  meta: Record<string, unknown> | null;
  deliver: (frame: Outgoing) => void;
};

type Room = {
  members: Set<Member>;
  /** Who is there, as last told. */
  presence: Outgoing;
  /** Who is there has changed, and is told in a moment. */
  isChanging: boolean;
};

/** All members of a room hear each other, whether they came by socket or by long poll. Nothing is kept for later. */
export function createRooms() {
  const rooms = new Map<string, Room>();

  function broadcast(room: string, message: BroadcastFrame, sender?: Member) {
    const frame = new Outgoing(JSON.stringify(message));
    const members = [...(rooms.get(room)?.members ?? [])].filter((member) => member !== sender);
    handOut(frame, members);
  }

  function presenceOf(members: Iterable<Member>): Outgoing {
    const byKey = new Map<string, unknown[]>();
    for (const { key, meta } of members) {
      if (!meta) continue;
      if (byKey.has(key)) byKey.get(key)!.push(meta);
      else byKey.set(key, [meta]);
    }
    return new Outgoing(JSON.stringify({ kind: 'presence', state: Object.fromEntries(byKey) }));
  }

  /** Phones that come back together are announced together: each change would go to everybody. */
  function announcePresence(room: Room) {
    if (room.isChanging) return;
    room.isChanging = true;
    const tell = () => {
      room.isChanging = false;
      room.presence = presenceOf(room.members);
      for (const member of room.members) member.deliver(room.presence);
    };
    // A long list goes to everybody less often.
    setTimeout(tell, GATHER_MS + room.presence.data.length / 1000);
  }

  return {
    broadcast,
    join(name: string, member: Member) {
      const room = rooms.get(name) ?? { members: new Set(), presence: presenceOf([]), isChanging: false };
      rooms.set(name, room);
      room.members.add(member);
      if (!room.isChanging) member.deliver(room.presence);
    },
    leave(name: string, member: Member) {
      const room = rooms.get(name);
      if (!room?.members.delete(member)) return;
      if (room.members.size === 0) rooms.delete(name);
      else if (member.meta) announcePresence(room);
    },
    /** Takes one frame as a page sent it; false when it is none of ours. */
    receive(name: string, sender: Member, frame: unknown): boolean {
      if (!isRecord(frame)) return false;
      if (frame.kind === 'broadcast' && typeof frame.event === 'string' && isRecord(frame.payload)) {
        broadcast(name, { kind: 'broadcast', event: frame.event, payload: frame.payload }, sender);
        return true;
      }
      const room = rooms.get(name);
      if (frame.kind !== 'track' || !isRecord(frame.meta) || !room) return false;
      const metaBytes = sender.key.length + JSON.stringify(frame.meta).length;
      // Who is not shown is still heard: a phone whose message is refused gives up this way to the desk.
      if (!mayTell(metaBytes, sender, room.members)) return true;
      Object.assign(sender, { meta: frame.meta, metaBytes });
      announcePresence(room);
      return true;
    },
  };
}

export type Rooms = ReturnType<typeof createRooms>;
