/*
 * Applies roster ops to the entries in the fold: registration, names, decks, drops, seeds and
 * walkovers. Entries are changed in place, so later ops of the same fold see the new state.
 * Rename, deck change and drop pass over an unknown player in silence, while the deck check and
 * the walkover report an orphan. A walkover needs an entry that is already out of the event, so
 * the drop has to come first, and each drop op goes on to reinstate.
 */
import type { PlayerEntry } from '../model/event';
import { isOutOfEvent, swissStageMatches } from '../model/findInEvent';
import type { Payload } from '../ops/formats';
import { isBracketOnly } from '../pairing/eventShape';
import { isRoundRobin } from '../pairing/groupRoundPairings';
import { accountIdentityKey } from '../roster/entryIdentity';
import { entriesOfPerson, inRoundOne } from '../roster/roundOneDeckCheckInfo';
import type { Fold, OpHandlers } from './fold';
import { autoWalkover, clearWalkover, reinstate, roundRobinEnd } from './walkovers';

export const rosterOps = {
  REGISTER_PLAYER: registerPlayer,
  // Nothing creates links between entries any more.
  LINK_PLAYER: () => {},
  RENAME_PLAYER: renamePlayer,
  SET_PLAYER_DECKS: setPlayerDecks,
  CONFIRM_ROUND1_DECKS: confirmRoundOneDecks,
  DROP_PLAYER: dropPlayer,
  RESEED: reseed,
  WALKOVER: walkover,
} satisfies Partial<OpHandlers>;

/**
 * The first registration wins; a later one for the same id changes nothing. Optional fields are
 * stored only if they have a truthy value, so registered: false leaves no key, while an absent
 * seed becomes null.
 */
function registerPlayer(fold: Fold, player: Payload<'REGISTER_PLAYER'>): void {
  if (fold.entry(player.playerId)) return;
  const { registered, accountHandle, personKey, avatarUrl, auraColor, decks } = player;
  fold.addEntry({
    id: player.playerId,
    orgId: fold.event.orgId,
    displayName: player.displayName,
    seed: player.seed ?? null,
    ...(fold.op.wallClock && { registeredAt: fold.op.wallClock }),
    ...(registered && { registered }),
    ...(accountHandle && { accountHandle }),
    ...(personKey && { personKey }),
    ...(avatarUrl && { avatarUrl }),
    ...(auraColor && { auraColor }),
    ...(decks && { decks }),
  });
}

function renamePlayer(fold: Fold, { playerId, newName }: Payload<'RENAME_PLAYER'>): void {
  const entry = fold.entry(playerId);
  if (entry) entry.displayName = newName;
}

/**
 * Replaces the whole deck list and leaves decksConfirmed as it is.
 */
function setPlayerDecks(fold: Fold, { playerId, decks }: Payload<'SET_PLAYER_DECKS'>): void {
  const entry = fold.entry(playerId);
  if (entry) entry.decks = decks;
}

/** The round-1 deck check. A person with two entries may have put each one's deck on the other. */
function confirmRoundOneDecks(fold: Fold, { playerId, swapped }: Payload<'CONFIRM_ROUND1_DECKS'>): void {
  if (!inRoundOne(fold.event)) {
    const detail = `round-1 deck confirm for ${playerId} refused — decks are locked past round 1`;
    return fold.report('structural_conflict', detail);
  }
  const entry = fold.entry(playerId);
  if (!entry) return fold.report('orphan', `no player ${playerId}`);

  const person = accountIdentityKey(entry);
  // An entry without an account key is treated as a person with a single entry.
  const siblings = person === null ? [] : entriesOfPerson(fold.event, person);
  if (siblings.length <= 1) {
    // Refused without confirming, so a plain confirm can still follow.
    if (swapped) return fold.report('invalid', `player ${playerId} has no sibling entry — nothing to swap with`);
    if (entry.decksConfirmed) return fold.report('ignored', `player ${playerId} decks already confirmed`);
    entry.decksConfirmed = true;
    return;
  }
  if (siblings.length > 2) {
    return fold.report('invalid', `entrant ${person} has ${siblings.length} entries — deck confirm needs exactly 2`);
  }

  const [first, second] = siblings as [PlayerEntry, PlayerEntry];
  // Compares objects, not ids, so it relies on entriesOfPerson giving the fold's own entries.
  const other = first === entry ? second : first;
  // The sibling comes first, so it is the one named if both were removed. Round 0 counts as
  // removed too, since only null and undefined mean still in.
  const removed = [other, entry].find((sibling) => sibling.droppedRound != null);
  if (swapped && removed) {
    if (entry.decksConfirmed) {
      const detail = `player ${playerId} decks already confirmed — swap with removed entry ${removed.id} refused`;
      return fold.report('ignored', detail);
    }
    // The request still counts as a confirm of this entry's own deck; the removed entry keeps its
    // deck and stays unconfirmed.
    entry.decksConfirmed = true;
    const detail = `swap with removed entry ${removed.id} refused — confirmed ${playerId}'s own deck only`;
    return fold.report('invalid', detail);
  }
  // One confirm settles both entries, so either flag is enough to stop a second swap.
  if (first.decksConfirmed || second.decksConfirmed) {
    return fold.report('ignored', `entrant ${person} decks already confirmed`);
  }
  if (swapped) [first.decks, second.decks] = [second.decks, first.decks];
  for (const sibling of siblings) {
    // After a swap with an entry that had no decks, the key would be left holding undefined.
    if (!sibling.decks) delete sibling.decks;
    sibling.decksConfirmed = true;
  }
}

function dropPlayer(fold: Fold, { playerId, droppedRound }: Payload<'DROP_PLAYER'>): void {
  const entry = fold.entry(playerId);
  if (!entry) return;
  // Set before reinstate is called, which is handed the entry in its new state. A null round
  // brings the entry back.
  entry.droppedRound = droppedRound;
  reinstate(fold, entry);
}

function reseed(fold: Fold, { order, round }: Payload<'RESEED'>): void {
  if (round) {
    // An order for a given round is held for its start and changes no seeds now. Whatever else is
    // held for that round is kept.
    fold.heldStarts.set(round, { ...fold.heldStarts.get(round), order });
  } else if (!fold.event.format && isBracketOnly(fold.event)) {
    fold.report('ignored', 'reseed ignored — the bracket has started');
  } else {
    applySeedOrder(fold, order);
  }
}

/**
 * Seeds start at 1, and an unknown id still uses up its place: ana, an unknown id, ben gives ana 1
 * and ben 3. Entries outside the order keep their seed.
 */
export function applySeedOrder(fold: Fold, order: readonly string[]): void {
  order.forEach((id, index) => {
    const entry = fold.entry(id);
    if (entry) entry.seed = index + 1;
  });
}

function walkover(fold: Fold, { playerId, on }: Payload<'WALKOVER'>): void {
  const entry = fold.entry(playerId);
  if (!entry) return fold.report('orphan', `no entry ${playerId}`);
  if (!isRoundRobin(fold.event)) return fold.report('ignored', 'walkover ignored — not a round robin');
  // Taking a walkover back skips the checks below, so they don't stand in its way here.
  if (!on) return clearWalkover(fold, entry);
  if (!isOutOfEvent(fold.event, playerId)) {
    return fold.report('ignored', `walkover ignored — ${playerId} is not out of the event`);
  }
  const end = roundRobinEnd(fold);
  if (end) return fold.report('ignored', `walkover ignored — the round robin is over (${end})`);
  // The flag goes on first, because autoWalkover is given only the fold and a match, not the
  // entry.
  entry.walkover = true;
  for (const match of swissStageMatches(fold.event)) autoWalkover(fold, match);
}
