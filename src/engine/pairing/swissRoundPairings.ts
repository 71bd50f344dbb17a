import type { EventState } from '../model/event';
import { rankStandings } from '../standings/rankStandings';
import { byeHolders, playedPairs, samePersonPairs } from './pairKey';
import { pairWithoutRepeats } from './pairWithoutRepeats';

/** In the order of side A in the standings; the bye comes last. */
export type Pairing = { playerAId: string; playerBId: string | null; isBye: boolean }[];

/** The next Swiss round of a 1v1 event. In round 1 the entries of one person avoid each other. */
export function swissRoundPairings(event: EventState, roundNumber: number): Pairing {
  const active = new Set(event.players.filter((player) => player.droppedRound == null).map((player) => player.id));
  const order = rankStandings(event)
    .map((row) => row.playerId)
    .filter((id) => active.has(id));
  return pairSwissOrder(
    order,
    playedPairs(event),
    byeHolders(event),
    roundNumber === 1 ? samePersonPairs(event) : undefined,
  );
}

/** Pairs neighbours from the top of the order; a rematch only when there is no way around one. */
export function pairSwissOrder(
  order: readonly string[],
  played: ReadonlySet<string>,
  byes: ReadonlySet<string>,
  samePerson: ReadonlySet<string> = new Set(),
): Pairing {
  const byeId = order.length % 2 === 1 ? (order.findLast((id) => !byes.has(id)) ?? order.at(-1)) : undefined;
  const paired = order.filter((id) => id !== byeId);
  const pairs =
    (samePerson.size > 0 ? pairWithoutRepeats(paired, new Set([...played, ...samePerson])) : null) ??
    pairWithoutRepeats(paired, played) ??
    pairAdjacent(paired);
  const pairing: Pairing = pairs.map(([playerAId, playerBId]) => ({ playerAId, playerBId, isBye: false }));
  if (byeId !== undefined) pairing.push({ playerAId: byeId, playerBId: null, isBye: true });
  return pairing;
}

/** First with second, third with fourth, and so on; an odd last one is left out. */
export function pairAdjacent<Item>(list: readonly Item[]): [Item, Item][] {
  const pairs: [Item, Item][] = [];
  for (let i = 0; i + 1 < list.length; i += 2) pairs.push([list[i]!, list[i + 1]!]);
  return pairs;
}
