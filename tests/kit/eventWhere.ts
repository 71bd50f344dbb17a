import { eliminationMode } from '../../src/engine/bracket/eliminationMode';
import { placementRoundNumber } from '../../src/engine/bracket/nextPlacementRounds';
import type {
  Bracket,
  EventConfig,
  EventPhases,
  EventState,
  Match,
  PlayerEntry,
  Round,
} from '../../src/engine/model/event';
import { TIEBREAK_KEYS } from '../../src/engine/model/event';
import { DEFAULT_SCORING } from '../../src/engine/standings/scoring';

export type Story = {
  /** Ids and names in one, seeded in this order: "ana ben cem". */
  players: string;
  /** What is special about single entries. */
  entries?: Record<string, Partial<PlayerEntry>>;
  /** A round a line: "ana 4-1 ben, cem 2:3 dia, eva v fay, gil wo hal, ida bye". 4-1 is final, 2:3 still live. */
  swiss?: string[];
  /** "winners 1: ana 4-1 ben"; a placement round names its base: "placement 4: …". */
  knockout?: string[];
  /** Groups of a round robin, a line each. */
  groups?: string[];
  config?: Partial<EventConfig>;
  phases?: EventPhases;
};

/** A folded event as somebody would tell it, without a log. */
export function eventWhere(story: Story): EventState {
  const { players, entries = {}, swiss = [], knockout = [], groups, config, phases } = story;
  const event: EventState = {
    id: 'event',
    orgId: 'local',
    name: 'Friday Cup',
    config: {
      swissRounds: 3,
      topCut: 4,
      elimination: 'single',
      scoring: DEFAULT_SCORING,
      tiebreakerChain: [...TIEBREAK_KEYS],
      championshipPoints: 4,
      ...config,
    },
    players: words(players).map((id, index) => ({
      id,
      orgId: 'local',
      displayName: id,
      seed: index + 1,
      ...entries[id],
    })),
    rounds: [],
    ...(groups || phases ? { phases: phases ?? { first: 'rr', ko: false } } : {}),
  };
  event.rounds = [
    ...swiss.map((line, index) => ({
      ...roundOf(line, { roundNumber: index + 1, stage: 'swiss' }),
      ...(groups && index === 0 && { groups: groups.map(words) }),
    })),
    ...knockout.map((line) => {
      const [name = '', matches = ''] = line.split(': ');
      const [bracket, number] = name.split(' ') as [Bracket, string];
      const base = Number(number);
      const placement = bracket === 'placement' && {
        placementBase: base,
        roundNumber: placementRoundNumber(base, matches.split(',').length),
      };
      const round = roundOf(matches, { roundNumber: base, stage: 'knockout', bracket, ...placement });
      // As the desks write it: only a double elimination has a winners bracket by name.
      if (bracket === 'winners' && eliminationMode(event.config) === 'single') delete round.bracket;
      return round;
    }),
  ];
  return event;
}

export function roundOf(line: string, place: Pick<Round, 'roundNumber' | 'stage'> & Partial<Round>): Round {
  const id = `${place.stage}-${place.bracket ?? ''}${place.roundNumber}`;
  const matches = line.split(',').map((text, index) => matchOf(text.trim(), `${id}-m${index + 1}`, id));
  return { id, tournamentId: 'event', status: 'live', matches, ...place };
}

function matchOf(text: string, id: string, roundId: string): Match {
  const [playerAId = '', result = '', playerBId = null] = text.split(' ');
  const score = /^(\d+)([-:])(\d+)$/.exec(result);
  const isBye = result === 'bye';
  const isWalkover = result === 'wo';
  const isFinal = isBye || isWalkover || score?.[2] === '-';
  const [pointsA, pointsB] = isWalkover ? [0, 0] : [Number(score?.[1]), Number(score?.[3])];
  const leader = pointsA > pointsB ? playerAId : pointsA < pointsB ? playerBId : null;
  return {
    id,
    tournamentId: 'event',
    roundId,
    tableNo: null,
    playerAId,
    playerBId,
    isBye,
    bestOf: 1,
    status: isFinal ? 'final' : score ? 'live' : 'upcoming',
    winnerId: isBye || isWalkover ? playerAId : isFinal ? leader : null,
    games: [],
    ...((score || isWalkover) && { pointsA, pointsB }),
    ...(isWalkover && { wo: true }),
  };
}

const words = (text: string) => text.split(' ').filter(Boolean);
