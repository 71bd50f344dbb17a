import { checkinPlayerByCode, type EventRegistration } from '../../../backend/events/registrations';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import { listPlayerLoadout } from '../../../backend/players/playerDecks';
import { PLAYERS_PLACE } from '../../../config';
import type { EntryDeck } from '../../../engine/model/event';
import { baseName } from '../../../engine/roster/readRoster';
import { newDeck } from '../../../gear/checkEntryDecks';
import { tabTexts } from '../../../platform/pageStorage';
import { createListeners } from '../../../shared/createListeners';
import { inTime } from '../../../shared/inTime';
import type { TournamentSession } from '../../store/deskStore';
import { entriesOfAccount, type AccountAliases } from './accountAliases';
import type { ExpectedPlayers } from './expectedPlayers';
import { isCheckinCode } from './typedNames';

/** A player at the desk whose decks are being checked. */
export type CheckedPlayer = {
  /** Without a handle: a walk-in without an account. */
  player: AccountSummary;
  decks: EntryDeck[];
  deckSource: 'rsvp' | 'loadout' | 'none';
  /** Pre-registered for this event. */
  rsvped: boolean;
  /** How many entries a walk-in was announced with; once decks are checked, their number counts. */
  entryCount?: 1 | 2;
};

type FinderState = {
  /** Who stands at the desk, and the request that found them. */
  found: (CheckedPlayer & { request: number }) | null;
  /** What is being looked up, or how the last player was dealt with. */
  status: string;
};

const filledDecks = (decks: readonly EntryDeck[]) => decks.filter(({ combos }) => combos?.length > 0);

const openCardKey = (eventId: string) => `kvt_open_card:${eventId}`;

/** Who stood at the desk when the roster was locked. */
export const readOpenCard = (eventId: string) => tabTexts.get(openCardKey(eventId));
export const forgetOpenCard = (eventId: string) => tabTexts.set(openCardKey(eventId), null);

/** Finds whoever stands at the desk, by a typed name, an account, a pre-registration or a scanned code. */
export function createPlayerFinder(
  session: TournamentSession,
  aliases: AccountAliases,
  expected: Pick<ExpectedPlayers, 'find' | 'markCheckedIn'>,
) {
  const { notify, subscribe } = createListeners();
  const cardKey = openCardKey(session.tournament.id);
  let state: FinderState = { found: null, status: '' };
  /** Whoever is asked for last is shown: a late answer about somebody else opens nothing. */
  let request = 0;
  /** Who stood at the desk when somebody else was asked for: a name that was typed never goes without a word. */
  let left = tabTexts.get(cardKey) ?? '';
  /** Whose card is open or about to open. */
  let atDesk = '';

  function set(change: Partial<FinderState>) {
    state = { ...state, ...change };
    // Another tab of the event, or a reload, ends all this.
    tabTexts.set(cardKey, atDesk || null);
    notify();
  }

  /** Says it once, unless the player is on the roster or back at the desk. */
  function leftText(...back: AccountSummary[]) {
    const name = left;
    left = '';
    const isDealtWith = [...back, ...roster()].some(({ displayName }) => baseName(displayName) === name);
    return name && !isDealtWith ? `${name} wasn't added: their card was still open.` : '';
  }

  const roster = () => session.tournament.players;
  const activeEntries = (handle: string) => entriesOfAccount(roster(), handle, aliases).active;
  const isSameAccount = (handle: string) => (row: EventRegistration) =>
    Boolean(handle) && aliases.accountKey(row.handle) === aliases.accountKey(handle);

  async function learnAliases(handles: string[], options: { fresh: boolean }) {
    if (session.cloudEnabled) await aliases.ensure(handles, roster(), options);
  }

  /** The answer tells whether nobody else was asked for since. */
  function begin(status: string, name = '') {
    request += 1;
    left = atDesk || left;
    atDesk = name;
    set({ found: null, status });
    const mine = request;
    return () => mine === request;
  }

  function show(checked: CheckedPlayer, decksPlayed: number | null = null) {
    const entries = activeEntries(checked.player.handle);
    const played = new Set(entries.flatMap(({ decks = [] }) => decks.map((deck) => deck.name)));
    const open = filledDecks(checked.decks).filter(({ name }) => !played.has(name));
    // Whoever chose no decks for this event brings as many of their usual ones as it plays.
    const places = Math.max(0, (decksPlayed ?? 2) - entries.length);
    const decks = checked.deckSource === 'loadout' ? open.slice(0, places) : open;
    const deckSource = decks.length > 0 ? checked.deckSource : 'none';
    const status = leftText(checked.player);
    atDesk = checked.player.displayName;
    set({ status, found: { ...checked, decks, deckSource, request } });
  }

  state.status = leftText();

  return {
    getState: () => state,
    subscribe,
    /** Players come and go while somebody is looked up. */
    follow(newest: TournamentSession) {
      session = newest;
    },
    begin,
    /** The player at the desk is dealt with. */
    finish(status: string) {
      atDesk = '';
      begin(status);
    },
    say: (status: string) => set({ status }),
    isSameAccount,
    learnAliases,

    openWalkIn(displayName: string, entryCount: 1 | 2) {
      begin('');
      const player = { handle: '', displayName, avatarUrl: null, auraColor: null };
      show({ player, decks: [newDeck()], deckSource: 'none', rsvped: false, entryCount });
    },

    async openAccount(player: AccountSummary, entryCount: 1 | 2) {
      const isNewest = begin(`Opening @${player.handle}…`, player.displayName);
      const loadout = inTime<EntryDeck[]>(listPlayerLoadout(player.handle), []);
      const [row] = await Promise.all([
        expected.find(isSameAccount(player.handle)),
        learnAliases([player.handle], { fresh: true }),
      ]);
      const chosen = filledDecks(row?.decksFull ?? []);
      const decks = chosen.length > 0 ? chosen : await loadout;
      const deckSource = chosen.length > 0 ? 'rsvp' : 'loadout';
      if (!isNewest()) return;
      const decksPlayed = Math.min(row?.deckCount ?? 2, session.boardPost?.decksPlayed ?? 2);
      show({ player, decks, deckSource, rsvped: row !== undefined, entryCount }, decksPlayed);
    },

    async openExpected(row: EventRegistration) {
      const isNewest = begin(`Opening @${row.handle}…`, row.displayName || row.handle);
      await learnAliases([row.handle], { fresh: false });
      if (!isNewest()) return;
      const { handle, displayName, avatarUrl, auraColor, decksFull } = row;
      const player = { handle, displayName: displayName || handle, avatarUrl, auraColor };
      show({ player, decks: decksFull, deckSource: 'rsvp', rsvped: true });
    },

    async openScanned(text: string) {
      const code = text.trim();
      if (!isCheckinCode(code)) {
        begin(`That's not a check-in QR — ask the player to open their code ${PLAYERS_PLACE}.`);
        return;
      }
      const isNewest = begin(`Looking up ${code}…`);
      const resolved = aliases.resolveRoster(roster());
      const unreachable = `Couldn't look up "${code}" without a connection — type the player's name instead.`;
      let missing = `No player found for "${code}" — ask them to check their code ${PLAYERS_PLACE}.`;
      const answer = checkinPlayerByCode(session.tournament.id, code).catch(async () => {
        const [account] = await session.searchAccounts(code).catch(() => {
          missing = unreachable;
          return [];
        });
        const unread = { registered: false, decks: null, deckSource: 'none' as const, decksPlayed: null };
        return account ? { ...account, ...unread } : null;
      });
      // The Wi-Fi may take minutes to fail. Until somebody else is asked for, a late answer still opens the card.
      const answered = answer.then(() => true);
      if (!(await inTime(answered, false)) && isNewest()) set({ status: unreachable });
      const found = await answer;
      if (!found) {
        if (isNewest()) set({ status: missing });
        return;
      }
      const { registered, decks, deckSource, decksPlayed, ...player } = found;
      if (registered) expected.markCheckedIn(isSameAccount(player.handle));
      if (activeEntries(player.handle).length === 0) await resolved;
      if (isNewest()) show({ player, decks: decks ?? [], deckSource, rsvped: registered }, decksPlayed);
    },
  };
}
