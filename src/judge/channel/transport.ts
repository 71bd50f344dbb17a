import type { Timers } from '../../shared/timers';
import type { HubHash, PresenceState } from './messages';

const CLOSE_WAIT_MS = 5000;

/*
 * The way between desk and phones, as both ends see it. None reconnects by itself: who uses it closes it and makes a
 * new one after `reconnectBackoffMs`, except for the double path, which looks after its own paths.
 */

/** "SUBSCRIBED" is up; the three others all mean down. */
export type ChannelStatus = 'SUBSCRIBED' | 'CHANNEL_ERROR' | 'TIMED_OUT' | 'CLOSED';
/** "timed out": sent, but nobody said that it arrived. */
export type SendResult = 'ok' | 'timed out' | 'error';

export type PathKind = 'lan' | 'cloud';
/** `since`: when the path last went up or down. */
export type PathStatus = { kind: PathKind; up: boolean; organizer: boolean; since: number };
export type PathRoster = { kind: PathKind; up: boolean; state: PresenceState };

export type JudgeTransport = {
  /** Once for each event, before `connect`. What arrives is unchecked. */
  on: (event: string, handler: (payload: unknown) => void) => void;
  /** Called when the presence state may have changed. */
  onPresence: (handler: () => void) => void;
  onStatus: (handler: (status: ChannelStatus) => void) => void;
  /** Never rejects. */
  send: (event: string, payload: object, options?: { timeout?: number }) => Promise<SendResult>;
  /** Replaces what this participant published before; to be called after every "SUBSCRIBED". */
  track: (meta: object) => void;
  presenceState: () => PresenceState;
  connect: () => void;
  close: () => Promise<void> | void;
  /** Only where there are several paths. `organizer`: the desk of that hub hash is on the path. */
  pathStatus?: (hubHash?: HubHash) => PathStatus[];
  pathRosters?: () => PathRoster[];
};

/** `ack`: the backend confirms what it took. */
export type JudgeTransportFactory = (
  channelName: string,
  options: { presenceKey: string; ack?: boolean },
) => JudgeTransport;

/** How the backend's realtime connection fares, for telling a quiet channel from a dead one. */
export type Heartbeats = {
  /** 0 until one came back. */
  lastOkAt: () => number;
  subscribe: (listener: (status: string) => void) => () => void;
};

/** About 1, 2, 4, then 8 seconds. */
export function reconnectBackoffMs(attempt: number, random: () => number = Math.random): number {
  return Math.round(Math.min(1000 * 2 ** attempt, 8000) * (0.75 + random() / 2));
}

/** Waits for the end of a connection, but not for ever: a dead one may never tell. */
export async function closeTransport(transport: JudgeTransport | null, { setTimer }: Timers): Promise<void> {
  await Promise.race([
    Promise.resolve(transport?.close()).catch(() => {}),
    new Promise<void>((resolve) => void setTimer(resolve, CLOSE_WAIT_MS)),
  ]);
}
