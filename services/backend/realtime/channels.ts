import { randomUUID } from 'node:crypto';
import { writeBroadcast, writeFrame, type Broadcast, type Payload } from './frames';

/** One socket's place in one channel. */
export type Member = {
  joinRef: string | null;
  presenceKey: string;
  /** Wants to know who is there. */
  watches: boolean;
  hearsItself: boolean;
  wantsAnswers: boolean;
  /** What it tells the others about itself. */
  meta: Payload | null;
  send: (data: string | Buffer) => void;
};

export type Channels = ReturnType<typeof createChannels>;

/** Who is in which channel, and what they say to each other. */
export function createChannels() {
  const channels = new Map<string, Set<Member>>();
  const membersOf = (topic: string) => channels.get(topic) ?? new Set<Member>();

  function tellPresence(topic: string, member: Member, joined: Payload | null, left: Payload | null) {
    const group = (meta: Payload | null) => (meta ? { [member.presenceKey]: { metas: [meta] } } : {});
    const payload = { joins: group(joined), leaves: group(left) };
    const frame = writeFrame({ joinRef: null, ref: null, topic, event: 'presence_diff', payload });
    for (const other of membersOf(topic)) if (other.watches) other.send(frame);
  }

  return {
    join(topic: string, member: Member) {
      channels.set(topic, membersOf(topic).add(member));
    },

    leave(topic: string, member: Member) {
      const members = membersOf(topic);
      members.delete(member);
      if (!members.size) channels.delete(topic);
      if (member.meta) tellPresence(topic, member, null, member.meta);
      member.meta = null;
    },

    /** Null: the member no longer tells anything about itself. */
    track(topic: string, member: Member, about: Payload | null) {
      const before = member.meta;
      // Every meta has a mark of its own: clients find by it which of several went.
      member.meta = about && { ...about, phx_ref: randomUUID() };
      if (before || member.meta) tellPresence(topic, member, member.meta, before);
    },

    presenceState(topic: string): Payload {
      // Without a prototype: a key may be called "constructor".
      const state = Object.create(null) as Record<string, { metas: Payload[] }>;
      for (const { presenceKey, meta } of membersOf(topic)) {
        if (meta) (state[presenceKey] ??= { metas: [] }).metas.push(meta);
      }
      return state;
    },

    broadcast(topic: string, broadcast: Broadcast, sender?: Member) {
      const frame = writeBroadcast(topic, broadcast);
      for (const member of membersOf(topic)) if (member !== sender || member.hearsItself) member.send(frame);
    },
  };
}
