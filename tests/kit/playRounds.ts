/*
 * Builds seeded events and plays them out, so that a test can get a whole tournament back from one
 * string. The seed becomes the event's id, and playRound derives its own random source from that
 * id and the round's, so the same field and pairings give the same results again. Rounds are added
 * to a copy; the event handed in keeps its own list.
 */
import type { EventConfig, EventState, Match, PlayerEntry, Round } from '../../src/engine/model/event';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { swissRoundPairings } from '../../src/engine/pairing/swissRoundPairings';
import { eventWhere } from './eventWhere';

/** A field of entries "e1", "e2", …; the seed decides who is one person with whom, and who will win. */
export function randomField(seed: string, size: number, config: Partial<EventConfig> = {}): EventState {
  const random = seededRandom(seed);
  const ids = Array.from({ length: size }, (_, index) => `e${index + 1}`);
  const entries: Record<string, Partial<PlayerEntry>> = {};
  // Up to a quarter of the people play a second entry.
  for (let i = 0; i + 1 < size; i += 2) {
    // Both entries get one shared object and so the same accountHandle. Stepping by two keeps the
    // pairs apart: of five entries, e1 and e2 may be one person, e3 and e4 another, and e5 stays
    // alone.
    if (random() < 0.25) entries[`e${i + 1}`] = entries[`e${i + 2}`] = { accountHandle: `person${i}` };
  }
  return { ...eventWhere({ players: ids.join(' '), entries, config }), id: seed };
}

type Sides = { playerAId: string; playerBId: string | null };

/** Appends a round that is played at once; now and then a draw, but never in the knockout. */
export function playRound<Event extends EventState>(
  event: Event,
  round: Partial<Round>,
  pairings: readonly Sides[],
): Event {
  const { stage = 'swiss', bracket, roundNumber = 1, placementBase } = round;
  const id = `${stage}-${bracket ?? ''}-${roundNumber}`;
  const random = seededRandom(`${event.id}-${id}`);
  const matches = pairings.map(({ playerAId, playerBId }, index): Match => {
    // One side gets 4 and the other 0 to 3, so the two can't be equal; the random comparator only
    // decides who has the 4.
    const [pointsA, pointsB] = [4, Math.floor(random() * 4)].sort(() => (random() < 0.5 ? -1 : 1)) as [number, number];
    const isDraw = stage === 'swiss' && random() < 0.1;
    return {
      id: `${id}-${index}`,
      tournamentId: event.id,
      roundId: id,
      tableNo: null,
      playerAId,
      playerBId,
      isBye: playerBId === null,
      bestOf: 1,
      status: 'final',
      winnerId: playerBId === null || (!isDraw && pointsA > pointsB) ? playerAId : isDraw ? null : playerBId,
      games: [],
      ...(playerBId !== null && (isDraw ? { pointsA: 2, pointsB: 2 } : { pointsA, pointsB })),
    };
  });
  const played: Round = { ...round, id, tournamentId: event.id, stage, roundNumber, status: 'closed', matches };
  if (placementBase !== undefined) played.placementBase = placementBase;
  return { ...event, rounds: [...event.rounds, played] };
}

export function playSwiss(event: EventState, roundCount: number): EventState {
  let played = event;
  for (let roundNumber = 1; roundNumber <= roundCount; roundNumber++) {
    // The pairing reads the rounds played so far, so each one must be appended before the next is
    // paired.
    played = playRound(played, { roundNumber }, swissRoundPairings(played, roundNumber));
  }
  return played;
}
