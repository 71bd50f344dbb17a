import type { RealtimeChannel, SupabaseClient } from '@supabase/supabase-js';
import type { Heartbeats, JudgeTransportFactory } from './transport';

export type RealtimeClient = Pick<SupabaseClient, 'channel' | 'removeChannel'>;

/** The way over the internet: a realtime channel of the backend, whose client is there as soon as a channel opens. */
export function cloudChannelFactory(getClient: () => Promise<RealtimeClient | null>): JudgeTransportFactory {
  // Asked for a channel whose predecessor has not quite left, the client would hand out that one.
  let leaving: Promise<unknown> = Promise.resolve();

  return (channelName, { presenceKey, ack = false }) => {
    const handlers = new Map<string, (payload: unknown) => void>();
    let onPresence = () => {};
    let onStatus: Parameters<ReturnType<JudgeTransportFactory>['onStatus']>[0] = () => {};
    let client: RealtimeClient | null = null;
    let channel: RealtimeChannel | null = null;
    let up = false;
    let closed = false;

    async function open() {
      await leaving;
      client = await getClient();
      if (closed) return;
      if (!client) return onStatus('CHANNEL_ERROR');
      channel = client.channel(channelName, {
        config: { broadcast: { self: false, ack }, presence: { key: presenceKey } },
      });
      for (const [event, handler] of handlers) {
        channel.on('broadcast', { event }, (message: { payload?: unknown }) => {
          if (!closed) handler(message.payload);
        });
      }
      channel.on('presence', { event: 'sync' }, () => {
        if (!closed) onPresence();
      });
      channel.subscribe((status) => {
        if (closed) return;
        up = status === 'SUBSCRIBED';
        onStatus(status);
      });
    }

    return {
      on: (event, handler) => void handlers.set(event, handler),
      onPresence: (handler) => void (onPresence = handler),
      onStatus: (handler) => void (onStatus = handler),
      async send(event, payload, options) {
        // The client would post the message over http, where nothing keeps its order.
        if (!channel || !up) return 'error';
        try {
          const result = await channel.send({ type: 'broadcast', event, payload }, options);
          return result === 'ok' ? 'ok' : result === 'timed out' ? 'timed out' : 'error';
        } catch {
          return 'error';
        }
      },
      track: (meta) => void channel?.track(meta as Record<string, unknown>).catch(() => {}),
      presenceState: () => channel?.presenceState() ?? {},
      connect: () => void open().catch(() => closed || onStatus('CHANNEL_ERROR')),
      async close() {
        closed = true;
        up = false;
        if (client && channel) leaving = client.removeChannel(channel).catch(() => {});
        await leaving;
      },
    };
  };
}

/** Keeps the time of the last heartbeat that came back. */
export function watchHeartbeats(subscribe: Heartbeats['subscribe'], now: () => number = Date.now): Heartbeats {
  let lastOkAt = 0;
  subscribe((status) => {
    if (status === 'ok') lastOkAt = now();
  });
  return { lastOkAt: () => lastOkAt, subscribe };
}
