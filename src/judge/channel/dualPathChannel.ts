/*
 * Runs one logical channel over several transports at once. Each opened channel keeps a Path per
 * way with its own transport, retry timer and roster; the paths share the handlers and the closed
 * flag. Statuses drive it: rise and fall update a path and tell the user, fall schedules again,
 * and that replaces the transport through connect. Sending and tracking go to the paths that are
 * up, and their rosters are merged on reading. Event handlers must be set before connect, which
 * copies them to the new transport.
 */
import { resolveTimers, type TimerHandle, type Timers } from '../../shared/timers';
import { DESK_KEY, presenceMetas, type PresenceState } from './messages';
import {
  closeTransport,
  reconnectBackoffMs,
  type ChannelStatus,
  type JudgeTransport,
  type JudgeTransportFactory,
  type PathKind,
} from './transport';

const HOPELESS_AFTER = 5;

type Path = {
  kind: PathKind;
  make: JudgeTransportFactory;
  transport: JudgeTransport | null;
  up: boolean;
  everUp: boolean;
  /**
   * Time of the last change between up and down; failed retries do not move it.
   */
  since: number;
  retry: TimerHandle | null;
  tries: number;
  presence: PresenceState;
};

type Options = Partial<Timers> & { random?: () => number };

/** A phone whose hall has no hub asks for it about once a minute; the other path carries everything. */
function dualRetryWait(path: Pick<Path, 'kind' | 'everUp' | 'tries'>, isPhone: boolean, random = Math.random) {
  // The wait is worked out before tries is counted up, so the first five use the normal backoff
  // and the sixth is the first long one.
  if (path.kind === 'lan' && !path.everUp && isPhone && path.tries >= HOPELESS_AFTER) {
    // Between 45 and 75 seconds, which spreads the phones out.
    return Math.round(60_000 * (0.75 + random() / 2));
  }
  return reconnectBackoffMs(path.tries, random);
}

/**
 * Several ways at once: a message counts when it arrives on any. Copies are handed on, since both ends know what they
 * have seen. Each path comes back by itself; the whole is down only while all of them are.
 */
export function dualPathFactory(
  ways: readonly { kind: PathKind; make: JudgeTransportFactory }[],
  { random = Math.random, ...given }: Options = {},
): JudgeTransportFactory {
  const timers = resolveTimers(given);
  const { now, setTimer, clearTimer } = timers;

  return (channelName, options) => {
    const handlers = new Map<string, (payload: unknown) => void>();
    const isPhone = options.presenceKey !== DESK_KEY;
    let onPresence = () => {};
    let onStatus: (status: ChannelStatus) => void = () => {};
    let closed = false;
    const paths = ways.map(({ kind, make }): Path => ({
      kind,
      make,
      transport: null,
      up: false,
      everUp: false,
      since: now(),
      retry: null,
      tries: 0,
      presence: {},
    }));
    const open = () => paths.filter((path) => path.up && path.transport);

    function connect(path: Path) {
      const transport = path.make(channelName, options);
      path.transport = transport;
      // The old transport may still report while it closes; by then it no longer matches the path
      // and is ignored.
      const isCurrent = () => !closed && path.transport === transport;
      for (const [event, handler] of handlers) {
        transport.on(event, (payload) => {
          if (isCurrent()) handler(payload);
        });
      }
      transport.onPresence(() => {
        if (!isCurrent()) return;
        path.presence = transport.presenceState();
        onPresence();
      });
      transport.onStatus((status) => {
        if (!isCurrent()) return;
        if (status === 'SUBSCRIBED') rise(path);
        else fall(path);
      });
      transport.connect();
    }

    function rise(path: Path) {
      const wasUp = path.up;
      path.up = path.everUp = true;
      path.tries = 0;
      if (path.retry !== null) clearTimer(path.retry);
      path.retry = null;
      if (wasUp) return;
      path.since = now();
      // Also when another path is up: this one has heard nothing yet of what its user publishes and sends.
      onStatus('SUBSCRIBED');
    }

    function fall(path: Path) {
      const wasUp = path.up;
      if (wasUp) path.since = now();
      path.up = false;
      path.presence = {};
      // Called after the roster is emptied, so that a reader no longer finds this path's people.
      onPresence();
      // A transport may report several failures in a row; only the first starts a retry.
      if (path.retry === null) {
        path.retry = setTimer(() => void again(path), dualRetryWait(path, isPhone, random));
        path.tries++;
      }
      // A path that never came up reports nothing here, and one that falls while another is up
      // stays silent too.
      if (wasUp && open().length === 0) onStatus('CLOSED');
    }

    async function again(path: Path) {
      const old = path.transport;
      path.transport = null;
      await closeTransport(old, timers);
      path.retry = null;
      // The user may have closed the channel while the old transport was being closed.
      if (!closed) connect(path);
    }

    return {
      on: (event, handler) => void handlers.set(event, handler),
      onPresence: (handler) => void (onPresence = handler),
      onStatus: (handler) => void (onStatus = handler),
      async send(event, payload, sendOptions) {
        const results = await Promise.all(open().map(({ transport }) => transport!.send(event, payload, sendOptions)));
        // One path that fails decides the result: "ok" and "timed out" give "timed out".
        return results.length === 0 ? 'error' : (results.find((result) => result !== 'ok') ?? 'ok');
      },
      // Reaches only the paths that are up now; nothing is kept for one that comes up later.
      track: (meta) => open().forEach(({ transport }) => transport!.track(meta)),
      presenceState: () => mergedPresence(open().map(({ presence }) => presence)),
      connect: () => paths.forEach(connect),
      async close() {
        closed = true;
        for (const path of paths) if (path.retry !== null) clearTimer(path.retry);
        // The async wrapper turns a throw into a rejection, and one failing close does not cut
        // short the wait for the others.
        await Promise.allSettled(paths.map(async ({ transport }) => transport?.close()));
      },
      // Without a hash any desk on the path counts as organizer; with one, the desk must publish
      // it in hk or hks.
      pathStatus: (hubHash) =>
        paths.map(({ kind, up, since, presence }) => ({
          kind,
          up,
          since,
          organizer:
            up &&
            presenceMetas(presence, DESK_KEY).some(
              ({ hk, hks }) => !hubHash || hk === hubHash || hks?.includes(hubHash),
            ),
        })),
      pathRosters: () => paths.map(({ kind, up, presence }) => ({ kind, up, state: up ? presence : {} })),
    };
  };
}

/** Who is on several paths counts once, with what was published last. */
function mergedPresence(states: PresenceState[]): PresenceState {
  const newest = new Map<string, { key: string; meta: unknown; at: number }>();
  for (const state of states) {
    for (const key of Object.keys(state)) {
      for (const meta of Array.isArray(state[key]) ? state[key] : []) {
        const { hk = '', judgeId = '', at } = (meta ?? {}) as Record<string, unknown>;
        // As JSON, since plain joining could make two different triples equal.
        const identity = JSON.stringify([key, hk, judgeId]);
        // An entry without a numeric time loses to one stamped zero or later; on a tie the later
        // path wins.
        const time = typeof at === 'number' ? at : -1;
        if (time >= (newest.get(identity)?.at ?? -Infinity)) newest.set(identity, { key, meta, at: time });
      }
    }
  }
  const merged: PresenceState = {};
  for (const { key, meta } of newest.values()) (merged[key] ??= []).push(meta);
  return merged;
}
