/*
 * Maps each kind of event to three steps: create makes it and returns its id, act does one random
 * thing to it, and end brings it to a close. Solo kinds share the same act and end and differ
 * mainly in the configuration given to create. The choices made here draw from the random passed
 * in, so a seeded source repeats them.
 */
import { activeEntryIds } from '../../src/engine/pairing/drawGroups';
import type { Desk } from './deskWorld';
import { actInSoloEvent, createSoloEvent, endSoloEvent } from './soloOrganizer';
import { actInTeamEvent, createTeamEvent, endTeamEvent } from './teamOrganizer';
import { pick } from './world';

const SWISS = { swissRounds: 2, topCut: 4 };
const STRAIGHT = { bracketOnly: true, topCut: 0 };
const SOLO_SHAPES = ['swiss', 'swiss_only', 'single', 'double'] as const;

type Random = () => number;
type EventKind = {
  create: (desk: Desk, random: Random) => string;
  act: (desk: Desk, random: Random) => void;
  /** One organizer alone ends the event; the answer says what stood in the way. */
  end: (desk: Desk) => Promise<string | null>;
};

/** How organizers make an event, and what they may then do to it at any moment. */
export const ORGANIZERS: Record<string, EventKind> = {
  '1v1': { create: createSoloEvent(SWISS), act: actInSoloEvent, end: endSoloEvent },
  'single elimination': {
    create: createSoloEvent({ ...STRAIGHT, placements: 8 }),
    act: actInSoloEvent,
    end: endSoloEvent,
  },
  'double elimination': {
    create: createSoloEvent({ ...STRAIGHT, elimination: 'double' }),
    act: actInSoloEvent,
    end: endSoloEvent,
  },
  'Swiss only': { create: createSoloEvent({ swissRounds: 5, topCut: 0 }), act: actInSoloEvent, end: endSoloEvent },
  'round robin': { create: createRoundRobin, act: actInSoloEvent, end: endSoloEvent },
  '1v1, format undecided': { create: createSoloEvent(SWISS), act: changeFormatOrPlay, end: endSoloEvent },
  teams: { create: createTeamEvent, act: actInTeamEvent, end: endTeamEvent },
};

/**
 * Starts as an ordinary Swiss event and is then switched to round robin, in about half of the
 * cases with the ko option set.
 */
function createRoundRobin(desk: Desk, random: Random): string {
  const id = createSoloEvent(SWISS)(desk);
  void desk.session.soloPhases.setRoundRobin(true, { ko: random() < 0.5, force: true });
  return id;
}

function changeFormatOrPlay(desk: Desk, random: Random) {
  const { session } = desk;
  const event = session.tournament!;
  // The format is mostly changed early: with at most one round 60 percent of the calls go on to a
  // change, afterwards only 5 percent.
  if (random() < (event.rounds.length > 1 ? 0.95 : 0.4)) return actInSoloEvent(desk, random);
  const force = random() < 0.3;
  // These are functions so that only the picked one runs. Three of them are sometimes forced, at
  // 30 percent.
  const changes: (() => unknown)[] = [
    () => session.bracket.setShape(pick(random, SOLO_SHAPES), { force }),
    () => session.soloPhases.setRoundRobin(random() < 0.7, { force }),
    () => session.bracket.start(activeEntryIds(event), { force }),
    () => session.bracket.undoStart(),
    () => session.unpairRound1(),
    () => session.shuffle(),
  ];
  pick(random, changes)();
}
