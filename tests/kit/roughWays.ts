import { dualPathFactory } from '../../src/judge/channel/dualPathChannel';
import type { JudgeTransport, JudgeTransportFactory } from '../../src/judge/channel/transport';
import type { Timers } from '../../src/shared/timers';
import { createJudgeRoom, type RoomMessage } from './judgeRoom';

type Random = () => number;

const LOST = 0.12;
const DOUBLED = 0.08;
const DELAYED = 0.25;
const LONGEST_DELAY_MS = 9000;

/**
 * The hall's Wi-Fi and the internet on a bad day: each way loses, doubles and delays what it carries, so that it also
 * comes out of order. `heard`: what a receiver was given.
 */
export function createRoughWays(time: Timers, random: Random, heard: (message: RoomMessage) => void) {
  const rooms = { lan: createJudgeRoom(), cloud: createJudgeRoom() };
  const arrivals = new WeakMap<RoomMessage, number>();
  const away = new Set<string>();
  let isCalm = false;

  /** Infinity: never. Who is on the channel is told at once and in order, as the real ones do. */
  function arrivalOf(message: RoomMessage): number {
    if (isCalm || message.event === 'presence') return -Infinity;
    const known = arrivals.get(message);
    if (known !== undefined) return known;
    const luck = random();
    const isLost = luck < LOST || away.has(message.from) || away.has(message.to);
    const at = isLost ? Infinity : time.now() + (luck > 1 - DELAYED ? Math.round(random() * LONGEST_DELAY_MS) : 0);
    arrivals.set(message, at);
    return at;
  }

  return {
    deliver(): number {
      let count = 0;
      for (const room of Object.values(rooms)) {
        const fresh = new Set(room.waiting((message) => message.event !== 'presence' && !arrivals.has(message)));
        if (fresh.size > 0 && !isCalm) room.double((message) => fresh.has(message) && random() < DOUBLED);
        room.drop((message) => arrivalOf(message) === Infinity);
        const due = (message: RoomMessage) => arrivalOf(message) <= time.now();
        for (const message of room.waiting(due)) if (message.event !== 'presence') heard(message);
        count += room.deliver(due);
      }
      return count;
    },
    calm: () => void (isCalm = true),
    /** Whoever is on the channel by that name hears and says nothing, without knowing it. */
    setAway(name: string, isAway: boolean) {
      if (isAway) away.add(name);
      else away.delete(name);
    },

    /** One page with its clock, until it ends without a word. */
    openPage(minutesWrong = 0) {
      const transports: JudgeTransport[] = [];
      let isAlive = true;
      const page: Timers = {
        ...time,
        now: () => time.now() + minutesWrong * 60_000,
        setTimer: (run, delayMs) => time.setTimer(() => isAlive && run(), delayMs),
      };
      const within =
        (make: JudgeTransportFactory): JudgeTransportFactory =>
        (channel, options) => {
          const transport = make(channel, options);
          transports.push(transport);
          return { ...transport, send: async (...sent) => (isAlive ? transport.send(...sent) : 'error') };
        };
      const ways = [
        { kind: 'lan', make: within(rooms.lan.transport) },
        { kind: 'cloud', make: within(rooms.cloud.transport) },
      ] as const;
      return {
        time: page,
        transport: dualPathFactory(ways, { ...page, random }),
        end() {
          isAlive = false;
          for (const transport of transports) void transport.close();
        },
      };
    },
  };
}
