/*
 * Plays an event with two laptops and six judges' phones in one process, with late cloud rows,
 * wrong clocks, page deaths and rough delivery drawn from one seeded random. The first laptop
 * creates the event and runs the caller's start; the second opens it from the cloud; then both
 * serve panels, and the phones join with their keys. From there a test drives the day through the
 * returned object and finishes with endTrouble. What phones send is collected in made under the
 * wire's id, and what they are told in answers under the reply's cid, so that a test can compare
 * the two.
 */
import { seededRandom } from '../../src/engine/model/seededRandom';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { judgeCodeForEvent } from '../../src/judge/channel/judgeLink';
import type { DeskMessages, JudgeWire } from '../../src/judge/channel/messages';
import { startJudgesPanel, type JudgesPanel } from '../../src/judge/hub/panel/startJudgesPanel';
import { startJudging } from '../../src/judge/phone/judging';
import { createTeamRecords } from '../../src/judge/phone/team/teamRecords';
import { createHall, type Desk } from './deskWorld';
import { createMemoryCloud } from './memoryCloud';
import { memoryTexts } from './memoryTexts';
import { createRoughWays } from './roughWays';

/**
 * The place in this list is the judge's table and also picks the laptop by its remainder: Ida, Kim
 * and Mia join north; Jon, Leo and Noa join south.
 */
const JUDGES = ['Ida', 'Jon', 'Kim', 'Leo', 'Mia', 'Noa'];
/** Clocks are wrong by up to so much. */
const HOURS = 5;

/**
 * The time comes from the hall's own clock, not from the wrong clock of a laptop or phone, so
 * answers from different senders can be put in order.
 */
type Answer = { kind: 'counted' | 'void' | 'other score'; at: number };

/**
 * One event with two laptops and six phones, each as it really is, on a bad day. A laptop or phone may end at any moment
 * and come back with what it had stored.
 */
export async function openJudgedDay(seed: string, start: (desk: Desk) => Promise<unknown>) {
  const random = seededRandom(seed);
  let isCalm = false;
  // Once calm, the constant 1 passes the cloud's visibility test of more than 0.1, so new rows are
  // visible as soon as they are pushed.
  const { cloud, commitLateRows } = createMemoryCloud(() => (isCalm ? 1 : random()));
  // The function reads ways only when the hall delivers; it is declared further down, so nothing
  // may pass through the hall before that line has run.
  const hall = createHall({ seed, cloud, deliver: () => ways.deliver() });
  const { time } = hall;
  let eventId = '';

  /** Everything that a judge's phone was to send, and what the phone was told of it. */
  const made = new Map<string, JudgeWire>();
  const answers = new Map<string, Answer[]>();
  const story: string[] = [];
  const begunAt = time.now();
  const tell = (line: string) => void story.push(`${Math.round((time.now() - begunAt) / 1000)} s: ${line}`);

  const ways = createRoughWays(time, random, ({ event, payload, to }) => {
    const { cid, sb } = payload as DeskMessages['ack'];
    // A cid starts with the presence key of the phone that made it. A reply that reaches some
    // other receiver is therefore not counted as an answer.
    if ((event !== 'ack' && event !== 'scoreIs') || !cid.startsWith(`${to}:`)) return;
    const kind = event === 'scoreIs' ? 'other score' : sb ? 'void' : 'counted';
    // Answers are added, not replaced, so a second or contradicting reply to the same cid stays
    // visible to the test.
    answers.set(cid, [...(answers.get(cid) ?? []), { kind, at: time.now() }]);
  });
  // Gives whole minutes from -300 to 300: a draw of 0 is five hours slow, 0.5 is right, and 0.75
  // is 150 minutes fast.
  const minutesWrong = () => Math.round((random() * 2 - 1) * HOURS * 60);

  function createLaptop(name: string) {
    const device = memoryTexts();
    const wrong = minutesWrong();
    let disk = new Map<string, unknown>();
    let page = ways.openPage();
    const laptop = {
      name,
      desk: null as unknown as Desk,
      panel: null as unknown as JudgesPanel,
      isUp: false,
      hasDied: false,
      // Starts the desk on the disk left by its last death. If that brings no tournament back, the
      // desk fetches the event from the cloud. Judges are not served until serve is called, which
      // needs this desk.
      async start() {
        tell(`${name} starts`);
        laptop.desk = hall.createDesk(name, disk);
        laptop.desk.setClockWrong(wrong);
        await laptop.desk.start();
        if (eventId && !laptop.desk.session.tournament) await laptop.desk.session.openCloud(eventId);
        laptop.isUp = true;
      },
      // Each serving gets a new page and new tab texts, while the device texts and the clock error
      // stay the same, as after a browser restart on one machine.
      serve() {
        page = ways.openPage(wrong);
        laptop.panel = startJudgesPanel(laptop.desk.session, {
          ...page.time,
          store: laptop.desk.store,
          transport: page.transport,
          random,
          device,
          tab: memoryTexts(),
          imageBase: '',
        });
      },
      // The page ends before the desk is killed, and what kill returns becomes the disk for the
      // next start.
      die() {
        tell(`${name} dies`);
        page.end();
        disk = laptop.desk.kill();
        laptop.isUp = false;
        laptop.hasDied = true;
      },
    };
    return laptop;
  }

  // The laptop must already serve, because desk and panel are taken from it here. Later reopenings
  // still read the key from this same panel object.
  function createPhone(name: string, table: number, { desk, panel }: Laptop) {
    const id = `j-${name}`;
    const texts = memoryTexts();
    const wrong = minutesWrong();
    const code = judgeCodeForEvent(desk.session.tournament!.id);
    let page = ways.openPage(wrong);

    // Runs at first and again after each death: page, judging and records are new, but texts is
    // shared, so stored writes are found again.
    function open() {
      page = ways.openPage(wrong);
      const world = { ...page.time, transport: page.transport, texts, mirror: null, random };
      const judging = startJudging(code, { id, name, token: panel.judgeKey }, world);
      judging.onWire((wire, isLive) => {
        // Live wires and claims are left out of made, so a test must not expect answers for them.
        if (isLive || wire.event === 'claim') return;
        made.set(wire.id, wire);
        const { judgeId: _id, judgeName: _name, tok: _tok, ...what } = wire.payload;
        tell(`${wire.event} ${JSON.stringify(what)}`);
      });
      const records = createTeamRecords({ ...page.time, texts, storedKeys: () => null, mirror: null });
      return { judging, records };
    }

    const phone = {
      /** Where the judge sits: from 0. */
      table,
      ...open(),
      /** The page ends in the middle of what its judge does: stored, and not sent. */
      dieWhile(act: () => void) {
        // The page is ended before the act, so the act can only store. Reopening then replaces
        // judging and records on the same phone object; references taken earlier point to the dead
        // page.
        tell(`${name}'s phone dies`);
        page.end();
        act();
        Object.assign(phone, open());
      },
      /** Without a network, and without knowing it. */
      setAway: (isAway: boolean) => ways.setAway(id, isAway),
    };
    return phone;
  }

  const [north, south] = [createLaptop('north'), createLaptop('south')];
  const laptops = [north, south];
  for (const laptop of laptops) await laptop.start();
  eventId = north.desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3 }));
  await start(north.desk);
  await hall.pass(3000);
  // Some of the rows pushed so far may still be hidden; without this the second laptop could open
  // the event with ops missing.
  commitLateRows();
  await south.desk.session.openCloud(eventId);
  for (const laptop of laptops) laptop.serve();
  const phones = JUDGES.map((name, index) => createPhone(name, index, laptops[index % 2]!));

  return {
    random,
    /** What the backend had taken before is there for everybody from now on. */
    async pass(ms: number) {
      commitLateRows();
      await hall.pass(ms);
    },
    laptops,
    phones,
    made,
    answers,
    tell,
    story: () => story.join('\n'),
    waiting: () => phones.flatMap(({ judging }) => judging.link.waitingWrites()),
    /** From now on everybody is there, and everything arrives. */
    async endTrouble() {
      isCalm = true;
      ways.calm();
      commitLateRows();
      for (const laptop of laptops) {
        // A dead laptop needs both steps in this order, since serve builds the panel on the desk
        // that start has just made.
        if (!laptop.isUp) {
          await laptop.start();
          laptop.serve();
        }
        await laptop.desk.setOnline(true);
        await laptop.desk.session.syncNow({ deep: true });
      }
    },
  };
}

type Laptop = { desk: Desk; panel: JudgesPanel };
export type JudgedDay = Awaited<ReturnType<typeof openJudgedDay>>;
