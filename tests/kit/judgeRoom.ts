import type { PresenceState } from '../../src/judge/channel/messages';
import type { ChannelStatus, JudgeTransportFactory } from '../../src/judge/channel/transport';

type Handler = (payload: unknown) => void;
type Member = {
  key: string;
  channel: string;
  handlers: Map<string, Handler>;
  presence: () => void;
  status: (status: ChannelStatus) => void;
  meta: object | null;
  seen: PresenceState;
  up: boolean;
};
/** What is under way. Presence travels too, as the event "presence". */
export type RoomMessage = { from: string; to: string; event: string; payload: Record<string, unknown> };
type Waiting = RoomMessage & { member: Member };
type Which = string | ((message: RoomMessage) => boolean);

/**
 * A judge channel whose messages move when the test moves them: until then nothing arrives. `which` is an event, the
 * presence key of a receiver ("organizer" for every desk), or a test of the message; left out, it means all.
 */
export function createJudgeRoom() {
  const members = new Set<Member>();
  const cut = new Set<string>();
  let waiting: Waiting[] = [];

  const matcher = (which?: Which) => (message: RoomMessage) =>
    which === undefined ||
    (typeof which === 'function' ? which(message) : message.event === which || message.to === which);

  function post(from: Member, event: string, payload: object) {
    // As on a real channel, nothing of what one end holds reaches the other.
    const text = JSON.stringify(payload);
    for (const member of members) {
      if (member === from || !member.up || member.channel !== from.channel || !member.handlers.has(event)) continue;
      waiting.push({ from: from.key, to: member.key, event, payload: JSON.parse(text), member });
    }
  }

  function announce(channel: string) {
    const state: PresenceState = {};
    for (const { key, meta, up, ...member } of members) {
      if (meta && up && member.channel === channel) state[key] = [...(state[key] ?? []), structuredClone(meta)];
    }
    for (const member of members) {
      if (!member.up || member.channel !== channel) continue;
      waiting.push({ from: '', to: member.key, event: 'presence', payload: state, member });
    }
  }

  function leave(member: Member, status: ChannelStatus | null) {
    const wasUp = member.up;
    member.up = false;
    member.seen = {};
    waiting = waiting.filter((message) => message.member !== member);
    if (wasUp) announce(member.channel);
    if (status) member.status(status);
  }

  function hand({ member, event, payload }: Waiting) {
    if (!member.up) return;
    if (event === 'presence') {
      member.seen = payload as PresenceState;
      member.presence();
    } else member.handlers.get(event)?.(payload);
  }

  const transport: JudgeTransportFactory = (channel, { presenceKey }) => {
    const member: Member = {
      key: presenceKey,
      channel,
      handlers: new Map(),
      presence: () => {},
      status: () => {},
      meta: null,
      seen: {},
      up: false,
    };
    return {
      on: (event, handler) => void member.handlers.set(event, handler),
      onPresence: (handler) => void (member.presence = handler),
      onStatus: (handler) => void (member.status = handler),
      async send(event, payload) {
        if (!member.up) return 'error';
        post(member, event, payload);
        return 'ok';
      },
      track(meta) {
        if (!member.up) return;
        member.meta = JSON.parse(JSON.stringify(meta)) as object;
        announce(channel);
      },
      presenceState: () => member.seen,
      connect() {
        members.add(member);
        queueMicrotask(() => {
          if (!members.has(member)) return;
          if (cut.has(presenceKey)) return member.status('CHANNEL_ERROR');
          member.up = true;
          member.status('SUBSCRIBED');
          announce(channel);
        });
      },
      close() {
        members.delete(member);
        leave(member, null);
      },
    };
  };

  const room = {
    transport,
    /** What is under way, oldest first. */
    waiting: (which?: Which): RoomMessage[] => waiting.filter(matcher(which)),
    /** Hands over what waits now, in order; what the receivers answer waits for the next call. */
    deliver(which?: Which): number {
      const due = waiting.filter(matcher(which));
      waiting = waiting.filter((message) => !due.includes(message));
      due.forEach(hand);
      return due.length;
    },
    /** Delivers until nobody has anything more to say. */
    async settle() {
      do await new Promise<void>((resolve) => setImmediate(resolve));
      while (room.deliver() > 0);
    },
    drop(which?: Which): number {
      const before = waiting.length;
      waiting = waiting.filter((message) => !matcher(which)(message));
      return before - waiting.length;
    },
    /** What waits arrives twice. */
    double: (which?: Which) => void waiting.push(...waiting.filter(matcher(which)).map((one) => ({ ...one }))),
    shuffle(random: () => number) {
      const order = new Map(waiting.map((message) => [message, random()]));
      waiting.sort((a, b) => order.get(a)! - order.get(b)!);
    },
    /** Somebody from outside posts to the room, as the app around a phone's page does. */
    broadcast(channel: string, event: string, payload: object) {
      post({ channel, key: '' } as Member, event, payload);
    },
    /** Takes everybody with that presence key off the network, until `reconnect`. */
    disconnect(key: string) {
      cut.add(key);
      for (const member of members) if (member.key === key && member.up) leave(member, 'CLOSED');
    },
    reconnect: (key: string) => void cut.delete(key),
  };
  return room;
}

export type JudgeRoom = ReturnType<typeof createJudgeRoom>;
