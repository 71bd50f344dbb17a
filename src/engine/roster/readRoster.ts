import { noShows } from '../bracket/noShows';
import { GHOST_ID, type EventState, type PlayerEntry } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { eventShape } from '../pairing/eventShape';
import { accountIdentityKey } from './entryIdentity';
import { registrationNumbers } from './registrationNumbers';
import { rememberWith } from '../../shared/rememberWith';

/** What the roster screens ask of an event again and again. */
export type Roster = {
  /** Everybody who was ever entered, in the order of the desk numbers. */
  entries: PlayerEntry[];
  active: PlayerEntry[];
  numbers: ReadonlyMap<string, number>;
  /** A round is paired: nobody joins any more. */
  locked: boolean;
  bracketOnly: boolean;
  knockoutStarted: boolean;
  /** Who takes no part in the results. */
  excluded: ReadonlySet<string>;
  /** Everybody who counts: players who left after a round still do. */
  count: number;
};

export const readRoster = rememberWith((event: EventState): Roster => {
  const numbers = registrationNumbers(event.players);
  const entries = event.players
    .filter(({ id }) => id !== GHOST_ID)
    .sort((a, b) => (numbers.get(a.id) ?? 0) - (numbers.get(b.id) ?? 0));
  const active = entries.filter(({ droppedRound }) => droppedRound == null);
  const locked = event.rounds.length > 0;
  const excluded = noShows(event);
  return {
    entries,
    active,
    numbers,
    locked,
    bracketOnly: eventShape(event).first === 'bracket',
    knockoutStarted: hasKnockout(event),
    excluded,
    count: locked ? entries.filter(({ id }) => !excluded.has(id)).length : active.length,
  };
});

/** The person's other entries that still play. */
export function siblingsOf(roster: Roster, entry: PlayerEntry): PlayerEntry[] {
  const person = accountIdentityKey(entry);
  if (person === null) return [];
  return roster.active.filter((other) => other.id !== entry.id && accountIdentityKey(other) === person);
}

export const decksOf = (entries: readonly PlayerEntry[]) => entries.flatMap((entry) => entry.decks ?? []);

/** "Ann" of "Ann (2)". */
export function baseName(displayName: string): string {
  return displayName.replace(/\s*\(\d+\)\s*$/, '').trim();
}

export function numberedName(roster: Roster, entry: PlayerEntry): string {
  return `#${roster.numbers.get(entry.id) ?? '?'} ${entry.displayName}`;
}
