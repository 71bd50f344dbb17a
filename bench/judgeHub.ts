/*
 * Measures the way of a judge's tap to the desk and back through a real LAN hub on this machine.
 * openHall starts the hub and plays the phones as plain sockets, while the desk is a browser page
 * that joins by the hub's address. run first takes the unavoidable costs, an echo through the hub
 * and a fold with a write, then the answers to one phone, then those to all phones while the desk
 * is pressed too. timeOfList needs neither hub nor page and folds its own log in this process.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import ws from 'ws';
import { createLanHub } from '../services/lanHub/lanHub';
import { replayOpLog } from '../src/engine/fold/replayOpLog';
import type { Op } from '../src/engine/ops/op';
import { judgeChannelName, normalizeJudgeCode } from '../src/judge/channel/judgeLink';
import { lanSocketFactory } from '../src/judge/channel/lanSocketChannel';
import { buildJudgeSnapshot } from '../src/judge/hub/buildJudgeSnapshot';
import type { BenchRow } from './benchRow';
import { timeOfTap } from './desk';
import { openDeskPages } from './openDeskPages';
import { tappedLog } from './tappedLog';
import { median, timed } from './timing';

type Serving = { code: string; key: string; matchIds: string[] };
/**
 * Both functions live on the desk page's window and are called inside evaluate; these lines only
 * give them types.
 */
declare const serveJudges: () => Serving;
declare const measureFoldAndWrite: () => Promise<number>;

const RUNS = 41;
const PHONES = 30;
const SECONDS = 60;

/** How long a judge waits for the desk of a big event, alone and with 29 others. */
export async function run(): Promise<BenchRow[]> {
  const hall = await openHall();
  const pages = await openDeskPages();
  try {
    const desk = await pages.open(`?lan=${hall.address}`);
    await desk.waitForFunction(() => 'serveJudges' in window);
    // Taken before any judge has joined, so that no tap of theirs adds to the cost the answers are
    // compared with.
    const needed = await desk.evaluate(() => measureFoldAndWrite());
    const serving = await desk.evaluate(() => serveJudges());
    const echo = await hall.timeOfEcho();
    const phones = await Promise.all(serving.matchIds.slice(0, PHONES).map((id, at) => hall.enter(serving, id, at)));
    const alone: number[] = [];
    for (let turn = 0; turn < RUNS; turn++) {
      alone.push(await phones[0]!.tap());
      // Nobody calls two finishes faster.
      await sleep(300);
    }

    const all: number[] = [];
    const busy = phones.map(async (phone, at) => {
      // Spreads the phones over the second: phone 15 starts after 500 ms.
      await sleep((1000 * at) / PHONES);
      for (let second = 0; second < SECONDS; second++) {
        // Waits for the answer and for the full second, so a phone never has two taps under way; a
        // late answer puts off its next tap. All phones together give 30 × 60 = 1,800 answers.
        const [ms] = await Promise.all([phone.tap(), sleep(1000)]);
        all.push(ms);
      }
    });
    // The desk's own presses go to pairs that no phone is on.
    const press = await timeOfTap(desk, PHONES);
    await Promise.all(busy);
    return [
      {
        name: "a judge's tap to the desk's answer over the hall's Wi-Fi",
        value: median(alone) / (echo + needed),
        unit: '× (echo + fold + write)',
        aim: 'at most 2',
      },
      { name: `the slowest answer to ${PHONES} judges`, value: Math.max(...all), unit: 'ms', aim: 'at most 1000' },
      { name: 'a finish button of that desk meanwhile', value: press, unit: 'ms of script', aim: 'at most 50' },
      timeOfList(),
    ];
  } finally {
    await pages.close();
    hall.close();
  }
}

const sleep = (ms: number) => new Promise<void>((resolve) => void setTimeout(resolve, ms));

async function openHall() {
  const hub = createLanHub({ port: 0, addresses: () => [] });
  const server = createServer((request, response) => void hub.handle(request, response));
  server.on('upgrade', (request, socket, head) => void hub.upgrade(request, socket, head));
  // Port 0 lets the system pick a free one, which address() can tell only once the server is
  // listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  const way = lanSocketFactory(`ws://${address}`, { openSocket: (url) => new ws(url) as unknown as WebSocket });

  // Hands back the channel unconnected, so that the caller can add its handlers before start
  // connects it; start resolves when the status becomes SUBSCRIBED.
  async function join(room: string, presenceKey: string) {
    const channel = way(room, { presenceKey });
    const isUp = new Promise<void>((resolve) => channel.onStatus((status) => status === 'SUBSCRIBED' && resolve()));
    return { channel, start: async () => (channel.connect(), isUp) };
  }

  return {
    address,
    /** Through the hub and back, with nothing done at the other end. */
    async timeOfEcho() {
      const [here, there] = await Promise.all([join('echo', 'here'), join('echo', 'there')]);
      let answered = () => {};
      there.channel.on('tap', (payload) => void there.channel.send('ack', payload as object));
      here.channel.on('ack', () => answered());
      await Promise.all([here.start(), there.start()]);
      const times: number[] = [];
      for (let turn = 0; turn < RUNS; turn++) {
        const start = performance.now();
        // The resolver has to be in place before the tap is sent, as the one ack handler calls
        // whatever answered holds at that moment.
        const isBack = new Promise<void>((resolve) => void (answered = resolve));
        void here.channel.send('tap', { turn });
        await isBack;
        times.push(performance.now() - start);
      }
      return median(times);
    },
    /** A judge who is on the match. */
    async enter({ code, key }: Serving, matchId: string, at: number) {
      const judgeId = `judge${at}`;
      const { channel, start } = await join(judgeChannelName(normalizeJudgeCode(code)), judgeId);
      // One resolver per tap, found by the cid of the ack. An ack with a cid that is not in the
      // map, such as one for another judge in the same room, does nothing.
      const waiting = new Map<string, () => void>();
      channel.on('ack', (payload) => waiting.get((payload as { cid: string }).cid)?.());
      await start();
      const from = { judgeId, judgeName: `Judge ${at}`, tok: key, matchId };
      void channel.send('claim', from);
      let made = 0;
      return {
        async tap() {
          // The judge's id in front keeps the ids apart in the shared room: judge3:1 and judge4:1
          // are two taps.
          const tapId = `${judgeId}:${++made}`;
          const begun = performance.now();
          const isAnswered = new Promise<void>((resolve) => void waiting.set(tapId, resolve));
          void channel.send('tap', { ...from, side: 'a', pts: 1, finish: 'spin', tapId });
          await isAnswered;
          return performance.now() - begun;
        },
      };
    },
    close() {
      hub.close();
      server.closeAllConnections();
      server.close();
    },
  };
}

/** Round 1 with 64 held matches, each with the decks of both players. */
function timeOfList(): BenchRow {
  const { header, ops } = tappedLog(128, 7);
  const combo = { blade: 'Dran Sword', ratchet: '3-60', bit: 'Flat' };
  const decks = ['Main', 'Spare'].map((name) => ({ name, combos: [combo, combo, combo] }));
  // Keeps the log up to and including the first pairing, so that round 1 has no results yet, and
  // adds the decks to each registration. The op is copied, which leaves the full log for the other
  // fold as it was.
  const start = ops.slice(0, ops.findIndex((op) => op.type === 'PAIR_ROUND') + 1).map((op): Op => {
    return op.type === 'REGISTER_PLAYER' ? { ...op, payload: { ...op.payload, decks } } : op;
  });
  const times = { list: [] as number[], fold: [] as number[] };
  for (let turn = 0; turn < RUNS; turn++) {
    timed(times.fold, () => replayOpLog(header, [...ops]));
    // This shorter fold is not timed; only building the list and turning it into text count
    // against the fold of the full log.
    const { tournament } = replayOpLog(header, [...start]);
    const holders = new Map(tournament.rounds[0]!.matches.map(({ id }) => [id, { id: 'judge', name: 'Judge' }]));
    const desk = { holders, raceOverrideOf: () => undefined, liveNowVersion: 0, isOver: false, imageBase: '/images/' };
    timed(times.list, () => JSON.stringify(buildJudgeSnapshot(tournament, desk)));
  }
  return {
    name: 'the match list of round 1 with 64 held matches',
    value: median(times.list) / median(times.fold),
    unit: '× one fold',
    aim: 'at most 0.5',
  };
}
