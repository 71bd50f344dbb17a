import { isolateName } from '../../shared/isolateName';
import type { EventState, Match } from '../model/event';
import { registrationNumbers } from './registrationNumbers';

type Sides = Pick<Match, 'playerAId' | 'playerBId' | 'isBye'>;

export type PairTexts = ReturnType<typeof createPairTexts>;

/** How the desk names entries and pairs: by the number that is called out, then by name. */
export function createPairTexts(event: EventState) {
  const entries = new Map(event.players.map((entry) => [entry.id, entry]));
  const numbers = registrationNumbers(event.players);
  const number = (id: string | null) => `#${(id !== null && numbers.get(id)) || '?'}`;
  const name = (id: string | null) => (id !== null && entries.get(id)?.displayName) || '—';
  const entry = (id: string | null) => `${number(id)} ${isolateName(name(id))}`;
  return {
    number,
    name,
    entry,
    /** "#3 Ann vs #8 Ben" */
    pair: ({ playerAId, playerBId, isBye }: Sides) =>
      isBye ? `${entry(playerAId)} (bye)` : `${entry(playerAId)} vs ${entry(playerBId)}`,
    /** "#3 vs #8" */
    shortPair: ({ playerAId, playerBId }: Sides) => `${number(playerAId)} vs ${number(playerBId)}`,
  };
}

/** The first items, and how many more there are: "a, b, … and 3 more". */
export function listWithRest(items: readonly string[], shown = 5): string {
  const rest = items.length - shown;
  return items.slice(0, shown).join(', ') + (rest > 0 ? `, … and ${rest} more` : '');
}
