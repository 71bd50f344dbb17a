/*
 * Turns names, accounts and decks into roster entries, for one person at the desk or for a whole
 * pasted list. Each way in first looks for a removed entry of the same account and puts that back,
 * so the player keeps the old desk number; only the rest are registered as new. Doubts about
 * duplicates are put to the organizer before the roster is touched, and the answer decides. People
 * are matched by account through `aliases`, and otherwise by name.
 */
import type { EntryDeck, EventState, PlayerEntry } from '../../../engine/model/event';
import { nameSuffix } from '../../../engine/roster/entryIdentity';
import { maybeSamePerson } from '../../../engine/roster/maybeSamePerson';
import { findDeckPartClashes } from '../../../gear/findDeckPartClashes';
import type { PartsIndex } from '../../../gear/partsIndex';
import { newUuid } from '../../../platform/newUuid';
import type { TournamentSession } from '../../store/deskStore';
import type { EntryAccount, NewEntry } from '../../store/actions/eventOperations';
import { entriesOfAccount, rosterSpelling, type AccountAliases } from './accountAliases';
import { baseName, decksOf, numberedName, readRoster, siblingsOf } from '../../../engine/roster/readRoster';

/**
 * Not a hard limit: going over it brings a question or a flag, and the organizer may still say
 * yes.
 */
const MAX_ENTRIES_PER_PERSON = 2;
const MAX_LISTED_FLAGS = 10;

type Desk = { session: TournamentSession; aliases: AccountAliases };

type NewEntries = {
  name: string;
  /** One entry for each deck. */
  count: 1 | 2;
  /**
   * Goes to the first entry only, and not to one that is put back.
   */
  orgPlayerId?: string;
  account?: EntryAccount;
  /**
   * In the order of the entries; there may be fewer decks than entries.
   */
  decks?: EntryDeck[];
};

/** Puts one person on the roster, with one or two entries. False when the organizer thought better of it. */
export function addRosterEntries({ session, aliases }: Desk, entries: NewEntries): boolean {
  const { name, count, orgPlayerId, account, decks } = entries;
  const { players } = session.tournament;
  const { active, locked } = readRoster(session.tournament);
  const base = baseName(name);
  // Counts by base name, so "Ana (1)" and "Ana (2)" are both Ana, and one more makes 3. Removed
  // entries don't count.
  const total = count + active.filter(({ displayName }) => baseName(displayName) === base).length;
  const question = `${base} would have ${total} decks — the cap is ${MAX_ENTRIES_PER_PERSON} (main + second). Add anyway?`;
  if (total > MAX_ENTRIES_PER_PERSON && !window.confirm(question)) return false;

  // Once the roster is locked nobody is put back here: the person gets a new entry.
  const removed = account && !locked ? entriesOfAccount(players, account.handle, aliases).removed : [];
  const person = account && { ...account, handle: rosterSpelling(players, account.handle, aliases) };
  // Ties two new entries together as one person, even without an account.
  const personKey = count === 2 ? newUuid() : undefined;
  for (let index = 0; index < count; index++) {
    const entryName = count === 2 ? `${name} (${index + 1})` : name;
    // A list of one deck, or an empty one where the decks run out. An empty one leaves a returning
    // entry the decks it had.
    const deck = decks?.slice(index, index + 1);
    // Removed entries are used up in order: with one removed and two wanted, the first is put back
    // and the second is new.
    const former = removed[index];
    if (former) putBack(session, former, entryName, deck);
    else session.registerPlayer(entryName, index === 0 ? orgPlayerId : undefined, person, deck, personKey);
  }
  return true;
}

/** An entry that comes back keeps its desk number, which stands on the player's deck case. */
function putBack(session: TournamentSession, entry: PlayerEntry, name: string, decks?: EntryDeck[]) {
  session.undropPlayer(entry.id);
  if (decks?.length) session.setPlayerDecks(entry.id, decks);
  if (entry.displayName !== name) session.renamePlayer(entry.id, name);
}

/** Gives a player who has one entry a second one for another deck; answers with the name both go by. */
export function addSecondDeck({ session, aliases }: Desk, first: PlayerEntry, account: EntryAccount, deck: EntryDeck) {
  const { players } = session.tournament;
  const base = baseName(first.displayName);
  const number = nameSuffix(first.displayName);
  // A lone "Ana" becomes "Ana (1)" so that the pair can be told apart; an entry that has a number
  // keeps it.
  if (number === null) session.renamePlayer(first.id, `${base} (1)`);
  // Takes whichever number the first entry leaves free: beside "Ana (2)" it is "Ana (1)",
  // otherwise "(2)".
  const name = `${base} (${number === '2' ? 1 : 2})`;
  const [former] = entriesOfAccount(players, account.handle, aliases).removed;
  // The spelling on the first entry wins, so both entries carry the same handle.
  const handle = first.accountHandle ?? account.handle;
  if (former) putBack(session, former, name, [deck]);
  else session.registerPlayer(name, undefined, { ...account, handle }, [deck]);
  return base;
}

/** For each new entry of a list why the organizer should look again, or null. */
export function flagBatch(event: EventState, aliases: AccountAliases, rows: readonly NewEntry[]): (string | null)[] {
  const roster = readRoster(event);
  // Holds an account key for each earlier row with an account, flagged or not, since each would
  // take a place under the cap. `unflagged` holds only rows without a doubt. Both grow along the
  // way, so the order of the list matters.
  const pasted: string[] = [];
  const unflagged: NewEntry[] = [];
  const named = ({ displayName, account }: NewEntry) => ({ displayName, accountHandle: account?.handle });
  return rows.map((row) => {
    const { displayName, account } = row;
    if (account) {
      const key = aliases.accountKey(account.handle);
      const onRoster = entriesOfAccount(roster.active, account.handle, aliases).active.length;
      // With one entry on the roster, the first pasted row counts 1 and is "on the roster
      // already"; the second counts 1 + 1 and has reached the cap.
      const known = onRoster + pasted.filter((other) => other === key).length;
      pasted.push(key);
      const who = `${displayName} — @${account.handle}`;
      if (known >= MAX_ENTRIES_PER_PERSON) return `${who} already has 2 entries (the cap: main + second deck).`;
      if (known > 0) return `${who} is ${onRoster > 0 ? 'on the roster' : 'in this same paste'} already.`;
    }
    // Reached without an account, or with one that is new to roster and paste: such a person may
    // still be there under a similar name.
    const entry = roster.active.find((other) => maybeSamePerson(other, named(row)));
    if (entry) return `${displayName} — looks like ${numberedName(roster, entry)}, already on the roster.`;
    const earlier = unflagged.find((other) => maybeSamePerson(named(other), named(row)));
    if (earlier) return `${displayName} — looks like ${earlier.displayName} in this same paste.`;
    // A flagged row never gets here, so a later one is compared with, and named after, a row that
    // Cancel would keep.
    unflagged.push(row);
    return null;
  });
}

/** Registers a pasted list; answers how many were added or put back. */
export async function registerBatch(
  { session, aliases }: Desk,
  rows: readonly NewEntry[],
  index: PartsIndex,
): Promise<number> {
  // Another laptop may have pasted the same list just now.
  const event = await session.newestEvent();
  // One flag for each row, in the same order: the filter below finds a row's flag by its position.
  const flags = flagBatch(event, aliases, rows);
  const chosen =
    flags.every((flag) => flag === null) || confirmFlagged(flags) ? rows : rows.filter((_, at) => !flags[at]);
  if (chosen.length === 0) return 0;

  const { players } = event;
  const roster = readRoster(event);
  // `players` is read before the loop, so two rows of one account see the same removed entries.
  // This makes the second row take the next one instead of the same again.
  const reused = new Set<string>();
  const fresh: NewEntry[] = [];
  for (const row of chosen) {
    const { account } = row;
    const removed = account && !roster.locked ? entriesOfAccount(players, account.handle, aliases).removed : [];
    const former = removed.find(({ id }) => !reused.has(id));
    if (former) {
      reused.add(former.id);
      session.undropPlayer(former.id);
      const siblings = siblingsOf(roster, former);
      // The entry still comes back, but with no decks: one player can't play the same part in two
      // decks at once.
      if (findReturnClashes(former, siblings, index).length > 0) session.setPlayerDecks(former.id, []);
    } else {
      fresh.push(
        account ? { ...row, account: { ...account, handle: rosterSpelling(players, account.handle, aliases) } } : row,
      );
    }
  }
  // New entries go in together after the loop, and not at all if every row was put back.
  const added = fresh.length > 0 ? await session.registerPlayers(fresh) : 0;
  return reused.size + added;
}

/**
 * OK counts all rows, Cancel those without a flag: one flag among 3 rows gives "ALL 3" and "only
 * the 2". With 12 flags, 10 are listed and "…and 2 more" follows.
 */
function confirmFlagged(flags: (string | null)[]): boolean {
  const messages = flags.filter((flag) => flag !== null);
  const more = messages.length - MAX_LISTED_FLAGS;
  return window.confirm(
    [
      'Possible duplicate people in this paste:',
      '',
      ...messages.slice(0, MAX_LISTED_FLAGS),
      ...(more > 0 ? [`…and ${more} more`] : []),
      '',
      `OK — add ALL ${flags.length} anyway.`,
      `Cancel — add only the ${flags.length - messages.length} unflagged.`,
    ].join('\n'),
  );
}

/** The parts that a removed entry's decks share with the decks the same player plays now. */
export function findReturnClashes(entry: PlayerEntry, siblings: readonly PlayerEntry[], index: PartsIndex) {
  const [own, others] = [decksOf([entry]), decksOf(siblings)];
  // A clash needs decks on both sides, so an entry without any, or a player with nothing else in
  // play, has none.
  if (own.length === 0 || others.length === 0) return [];
  return findDeckPartClashes(
    [...own, ...others].map(({ combos }) => combos),
    index,
  );
}
