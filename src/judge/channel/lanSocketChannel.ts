/*
 * Runs a judge channel over one WebSocket. Connecting opens the socket, and its opening reports
 * SUBSCRIBED and starts a chain of pings. Each incoming frame renews the time of the last sign of
 * life, which the next ping checks. Whichever comes first of a failure, a silence or a close ends
 * the channel for good, with at most one final status.
 */
import { isRecord } from '../../shared/isRecord';
import { resolveTimers, type TimerHandle, type Timers } from '../../shared/timers';
import type { PresenceState } from './messages';
import type { ChannelStatus, JudgeTransportFactory } from './transport';

const PING_MS = 15_000;
const SILENCE_MS = 45_000;

type Options = Partial<Timers> & { openSocket?: (url: string) => WebSocket };

/** The way over the hall's Wi-Fi, to the hub on the organizer's laptop at `ws://host:port`. */
export function lanSocketFactory(base: string, options: Options = {}): JudgeTransportFactory {
  const { now, setTimer, clearTimer } = resolveTimers(options);
  const openSocket = options.openSocket ?? ((url: string) => new WebSocket(url));

  return (channelName, { presenceKey }) => {
    const handlers = new Map<string, (payload: unknown) => void>();
    let onPresence = () => {};
    let onStatus: (status: ChannelStatus) => void = () => {};
    let presence: PresenceState = {};
    let socket: WebSocket | null = null;
    let ping: TimerHandle | null = null;
    let heardAt = 0;
    let over = false;

    function end(status: ChannelStatus | null) {
      // The timer goes even if the channel is already over, so no ping outlives it.
      if (ping !== null) clearTimer(ping);
      ping = null;
      if (over) return;
      over = true;
      if (status) onStatus(status);
    }

    function keepAlive() {
      if (now() - heardAt > SILENCE_MS) {
        socket?.close();
        // A connection that is gone may take its time to say so.
        return end('CLOSED');
      }
      write({ kind: 'ping' });
      // The check comes early when the limit is near: last heard at 60,020 ms and now at 105,000,
      // the next run is in 21 ms rather than 15 seconds. The extra 1 puts it just past the limit,
      // which must be exceeded.
      ping = setTimer(keepAlive, Math.min(PING_MS, heardAt + SILENCE_MS + 1 - now()));
    }

    function write(frame: object): boolean {
      try {
        // 1 is the open state of a WebSocket. In any other state the frame is dropped and not
        // queued, and send answers 'error'.
        if (over || socket?.readyState !== 1) return false;
        socket.send(JSON.stringify(frame));
        return true;
      } catch {
        return false;
      }
    }

    function read(data: unknown) {
      // Any frame counts as a sign of life, even one that can't be read, so a pong needs no
      // handling of its own.
      heardAt = now();
      const frame = parseJson(data);
      if (!isRecord(frame)) return;
      if (frame.kind === 'broadcast' && typeof frame.event === 'string') handlers.get(frame.event)?.(frame.payload);
      if (frame.kind === 'presence') {
        presence = isRecord(frame.state) ? (frame.state as PresenceState) : {};
        onPresence();
      }
    }

    return {
      on: (event, handler) => void handlers.set(event, handler),
      onPresence: (handler) => void (onPresence = handler),
      onStatus: (handler) => void (onStatus = handler),
      send: async (event, payload) => (write({ kind: 'broadcast', event, payload }) ? 'ok' : 'error'),
      track: (meta) => void write({ kind: 'track', meta }),
      presenceState: () => presence,
      connect() {
        try {
          socket = openSocket(`${base}/rt?${new URLSearchParams({ room: channelName, key: presenceKey })}`);
        } catch {
          return end('CHANNEL_ERROR');
        }
        let opened = false;
        socket.onopen = () => {
          if (over) return;
          opened = true;
          heardAt = now();
          ping = setTimer(keepAlive, PING_MS);
          onStatus('SUBSCRIBED');
        };
        socket.onmessage = ({ data }) => {
          if (!over) read(data);
        };
        socket.onerror = () => {
          // After opening, an error is left to onclose, which reports CLOSED.
          if (!opened) end('CHANNEL_ERROR');
        };
        socket.onclose = () => end('CLOSED');
      },
      close() {
        // Ends first, so that the socket's own close event finds the channel over and reports
        // nothing.
        end(null);
        socket?.close();
      },
    };
  };
}

function parseJson(data: unknown): unknown {
  try {
    return typeof data === 'string' ? JSON.parse(data) : null;
  } catch {
    return null;
  }
}
