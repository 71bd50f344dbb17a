import { randomUUID } from 'node:crypto';
import { handOut } from '../../traffic/handOut';
import { mayTell, type Present } from '../../traffic/mayTell';
import type { Outgoing } from '../../traffic/Outgoing';
import { writeBroadcast, writeFrame, type Broadcast, type Payload } from './frames';

/** One socket's place in one channel. */
export type Member = Present & {
  joinRef: string | null;
  presenceKey: string;
  /** Wants to know who is there. */
  watches: boolean;
  hearsItself: boolean;
  wantsAnswers: boolean;
  /** What it tells the others about itself. */
  meta: Payload | null;
  deliver: (message: Outgoing) => void;
};

export type Channels = ReturnType<typeof createChannels>;

type Change = { key: string; meta: Payload };

export const GATHER_MS = 50;

function byKey(list: Change[]): Record<string, { metas: Payload[] }> {
  // Without a prototype: a key may be called "constructor".
  const state = Object.create(null) as Record<string, { metas: Payload[] }>;
  for (const { key, meta } of list) (state[key] ??= { metas: [] }).metas.push(meta);
  return state;
}

/** Who is in which channel, and what they say to each other. */
export function createChannels() {
  const channels = new Map<string, Set<Member>>();
  const membersOf = (topic: string) => channels.get(topic) ?? new Set<Member>();

  /** Two hundred phones that come back at once would tell each other two hundred times two hundred changes. */
  const changes = new Map<string, { joins: Change[]; leaves: Change[] }>();

  function tellPresence(topic: string, { presenceKey: key }: Member, joined: Payload | null, left: Payload | null) {
    const change = changes.get(topic) ?? { joins: [], leaves: [] };
    if (!changes.has(topic)) {
      changes.set(topic, change);
      setTimeout(() => sendChanges(topic), GATHER_MS);
    }
    // Who came and went meanwhile was never there for the others.
    const unseen = left && change.joins.findIndex(({ meta }) => meta.phx_ref === left.phx_ref);
    if (unseen !== null && unseen >= 0) change.joins.splice(unseen, 1);
    else if (left) change.leaves.push({ key, meta: left });
    if (joined) change.joins.push({ key, meta: joined });
  }

  function sendChanges(topic: string) {
    const { joins, leaves } = changes.get(topic)!;
    changes.delete(topic);
    if (joins.length + leaves.length === 0) return;
    const payload = { joins: byKey(joins), leaves: byKey(leaves) };
    const frame = writeFrame({ joinRef: null, ref: null, topic, event: 'presence_diff', payload });
    for (const other of membersOf(topic)) if (other.watches) other.deliver(frame);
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

    /** Null: the member no longer tells anything about itself. False when it is too much. */
    track(topic: string, member: Member, about: Payload | null): boolean {
      const metaBytes = about ? member.presenceKey.length + JSON.stringify(about).length : 0;
      if (!mayTell(metaBytes, member, membersOf(topic))) return false;
      member.metaBytes = metaBytes;
      const before = member.meta;
      // Every meta has a mark of its own: clients find by it which of several went.
      member.meta = about && { ...about, phx_ref: randomUUID() };
      if (before || member.meta) tellPresence(topic, member, member.meta, before);
      return true;
    },

    presenceState(topic: string): Payload {
      return byKey([...membersOf(topic)].flatMap(({ presenceKey: key, meta }) => (meta ? [{ key, meta }] : [])));
    },

    broadcast(topic: string, broadcast: Broadcast, sender?: Member) {
      const listeners = [...membersOf(topic)].filter((member) => member !== sender || member.hearsItself);
      handOut(writeBroadcast(topic, broadcast), listeners);
    },
  };
}
