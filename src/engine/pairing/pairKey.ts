import { compareTexts } from '../../shared/compareTexts';
import type { EventState } from '../model/event';
import { swissStageMatches } from '../model/findInEvent';
import { entryIdentity } from '../roster/entryIdentity';

/** One key for a pair, whichever side is A. */
export function pairKey(a: string, b: string): string {
  return compareTexts(a, b) < 0 ? `${a}|${b}` : `${b}|${a}`;
}

/** A paired match counts as met from the start, played or not. */
export function playedPairs(event: EventState): Set<string> {
  const pairs = new Set<string>();
  for (const { isBye, playerAId, playerBId } of swissStageMatches(event)) {
    if (!isBye && playerAId && playerBId) pairs.add(pairKey(playerAId, playerBId));
  }
  return pairs;
}

/** A match against the ghost entry is no bye. */
export function byeHolders(event: EventState): Set<string> {
  const byes = swissStageMatches(event).filter((match) => match.isBye);
  return new Set(byes.map((match) => match.playerAId));
}

export function samePersonPairs(event: EventState): Set<string> {
  return samePersonPairsAmong(
    event,
    event.players.map((player) => player.id),
  );
}

/** The pairs of these entries that would make one person play against themselves. */
export function samePersonPairsAmong(event: EventState, ids: readonly string[]): Set<string> {
  const wanted = new Set(ids);
  const idsOfPerson = new Map<string, string[]>();
  const pairs = new Set<string>();
  for (const player of event.players) {
    const identity = wanted.delete(player.id) ? entryIdentity(player) : null;
    if (identity === null) continue;
    const others = idsOfPerson.get(identity) ?? [];
    for (const other of others) pairs.add(pairKey(other, player.id));
    idsOfPerson.set(identity, [...others, player.id]);
  }
  return pairs;
}
