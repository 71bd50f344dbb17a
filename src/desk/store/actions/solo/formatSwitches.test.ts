/*
 * Runs the format switches and the straight bracket against a whole desk from the test kit, so
 * guards, log and fold all take part. One table applies sequences of switches and compares the
 * resulting settings, one test follows a bracket through start, undo and a second start, and a
 * last table checks refusals. Helpers read the event from the session on each call, so an
 * assertion sees the state after the latest action. Success is null throughout, and refusals are
 * compared word for word.
 */
import { expect, test } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { TIEBREAK_KEYS, type EventConfig, type EventPhases } from '../../../../engine/model/event';
import { defaultTournamentConfig, ROUND_ROBIN_TIEBREAKERS } from '../../../../engine/presets/soloDefaults';

const NAMES = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal'];

/**
 * The event has to exist before players can be registered. Names come from a list of eight, so a
 * larger number still gives eight players.
 */
async function deskWith(players: number, config: Partial<EventConfig> = {}): Promise<Desk> {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig(config));
  await desk.session.registerPlayers(NAMES.slice(0, players).map((displayName) => ({ displayName })));
  return desk;
}

const eventOf = ({ session }: Desk) => session.tournament!;
const idsOf = (desk: Desk) => eventOf(desk).players.map((player) => player.id);

type Step = 'swiss' | 'swiss_only' | 'single' | 'double' | 'round robin' | 'round robin only' | 'no round robin';

/**
 * Plain 'round robin' passes no knockout choice and leaves that decision to the switch, while
 * 'round robin only' turns the knockout off explicitly. The remaining steps are shape names and go
 * to setShape unchanged.
 */
async function change({ session }: Desk, step: Step) {
  const { bracket, soloPhases } = session;
  if (step === 'no round robin') return soloPhases.setRoundRobin(false);
  if (step === 'round robin') return soloPhases.setRoundRobin(true);
  return step === 'round robin only' ? soloPhases.setRoundRobin(true, { ko: false }) : bracket.setShape(step);
}

// Each row starts from the default settings overlaid with its own and lists only the fields it
// cares about. In the first row the cut of 16 returns after the detour, but placements end at 3
// instead of 8, since the switch remembers just the cut.
test.each<{ from?: Partial<EventConfig>; steps: Step[]; config: Partial<EventConfig>; phases?: Partial<EventPhases> }>([
  {
    from: { topCut: 16, placements: 8 },
    steps: ['swiss_only', 'swiss'],
    config: { topCut: 16, placements: 3, elimination: 'single' },
  },
  {
    from: { topCut: 4, autoTopCut: true },
    steps: ['single', 'double', 'swiss'],
    config: { topCut: 4, autoTopCut: true, elimination: 'single' },
  },
  { steps: ['double'], config: { topCut: 0, bracketOnly: true, elimination: 'double' } },
  { from: { topCut: 0 }, steps: ['single', 'swiss'], config: { topCut: 8, autoTopCut: true } },
  { from: { topCut: 8, elimination: 'auto' }, steps: ['swiss'], config: { topCut: 8, elimination: 'single' } },
  {
    from: { topCut: 16, placements: 8 },
    steps: ['round robin'],
    config: { topCut: 16, placements: 8, tiebreakerChain: [...ROUND_ROBIN_TIEBREAKERS] },
    phases: { first: 'rr', ko: true },
  },
  { from: { topCut: 0 }, steps: ['round robin'], config: { topCut: 0, placements: 3 }, phases: { ko: false } },
  {
    steps: ['single', 'round robin', 'round robin only'],
    config: { topCut: 0 },
    phases: { first: 'rr', ko: false },
  },
  { steps: ['round robin', 'no round robin'], config: { topCut: 4, tiebreakerChain: [...TIEBREAK_KEYS] } },
  // Another laptop may have made it a round robin since the organizer chose.
  { steps: ['round robin', 'single'], config: { bracketOnly: true, tiebreakerChain: [...TIEBREAK_KEYS] } },
])('from $from by $steps', async ({ from, steps, config, phases }) => {
  const desk = await deskWith(2, from);
  // Steps run one after another because each must see what the previous one left in the event.
  for (const step of steps) expect(await change(desk, step)).toBeNull();
  expect(eventOf(desk).config).toMatchObject(config);
  // A row without phases demands that none remain, which also covers the rows that enter a round
  // robin and leave it again.
  if (phases) expect(eventOf(desk).phases).toMatchObject(phases);
  else expect(eventOf(desk).phases).toBeUndefined();
  expect(desk.session.audit).toEqual([]);
});

test('a straight bracket starts, is taken back while nobody played, and starts again', async () => {
  const desk = await deskWith(8, { bracketOnly: true, elimination: 'double', topCut: 0, placements: 3 });
  const { bracket } = desk.session;
  // Reversing the roster shows that seeding follows the order passed in: the first match must pair
  // the last registered player with the first.
  const order = idsOf(desk).toReversed();
  // Kept for comparison after the undo, which has to bring back the cut of 0 and placements of 3.
  const before = eventOf(desk).config;
  // Both calls are made before either is awaited, so the second one meets the lock held by the
  // first.
  expect(await Promise.all([bracket.start(order), bracket.start(order)])).toEqual([
    null,
    'Already starting — one moment.',
  ]);
  // Starting replaces the cut of 0 with the size of the field, eight.
  expect(eventOf(desk).config).toMatchObject({ topCut: 8, placements: 4 });
  expect(eventOf(desk).rounds).toMatchObject([{ bracket: 'winners', matches: { length: 4 } }]);
  expect(eventOf(desk).rounds[0]!.matches[0]).toMatchObject({ playerAId: order[0], playerBId: order[7] });

  expect(bracket.undoStart()).toBeNull();
  expect(eventOf(desk)).toMatchObject({ rounds: [], config: before });
  expect(await bracket.start(order)).toBeNull();
  expect(desk.session.audit).toEqual([]);

  // A single tap on one first-round match is enough to close the way back.
  desk.session.deskDelta(eventOf(desk).rounds[0]!.matches[0]!.id, { side: 'a', finish: 'spin' });
  expect(bracket.undoStart()).toBe(
    'A first-round match has already started — the bracket can no longer be taken back.',
  );
});

const straight = { bracketOnly: true, topCut: 0 };
const STARTED = 'The event has started (another desk may have paired round 1) — its format can no longer change.';

// The answer is both the expected text and the test's title; before prepares the desk and act is
// the call under test.
test.each<{
  players?: number;
  config?: Partial<EventConfig>;
  before?: (desk: Desk) => unknown;
  act: (desk: Desk) => unknown;
  answer: string;
}>([
  { before: (desk) => desk.session.pairRound(), act: (desk) => change(desk, 'single'), answer: STARTED },
  { before: (desk) => desk.session.pairRound(), act: (desk) => change(desk, 'round robin'), answer: STARTED },
  {
    players: 0,
    before: (desk) => desk.session.team.convertToTeams({ size: 3 }),
    act: (desk) => change(desk, 'single'),
    answer: 'This is a team event.',
  },
  {
    config: straight,
    // Three ids are passed for a roster of four, so the length comparison already refuses them.
    act: (desk) => desk.session.bracket.start(idsOf(desk).slice(1)),
    answer: 'The roster changed on another desk — check the bracket preview again, then start.',
  },
  {
    // The default format is no straight bracket, so the shape check answers before the roster is
    // compared.
    act: (desk) => desk.session.bracket.start(idsOf(desk)),
    answer: 'The format changed on another desk — check it again, then start.',
  },
  {
    players: 5,
    config: { ...straight, elimination: 'double' },
    // The roster matches here, so the refusal comes from the bracket preview.
    act: (desk) => desk.session.bracket.start(idsOf(desk)),
    answer:
      'Double elimination needs exactly 4, 8, 16, 32 or 64 players — this roster has 5 (nearest: 4 or 8). Add or remove players, or switch to single elimination.',
  },
  {
    // One round exists, but it is not round one of a winners bracket, so the undo is refused.
    before: (desk) => desk.session.pairRound(),
    act: (desk) => desk.session.bracket.undoStart(),
    answer: 'Only the first round can be taken back, before any later round exists.',
  },
  { config: straight, act: (desk) => desk.session.pairRound(), answer: 'superseded' },
  { players: 1, act: (desk) => desk.session.pairRound(), answer: 'superseded' },
])('$answer', async ({ players = 4, config, before, act, answer }) => {
  const desk = await deskWith(players, config);
  await before?.(desk);
  // The tip is read after the preparation, so only what the tested call appends could move it.
  const { tip } = desk.session;
  expect(await act(desk)).toBe(answer);
  expect(desk.session.tip, 'nothing is appended').toBe(tip);
});
