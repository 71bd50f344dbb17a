import { useEffect, useRef, useState, useSyncExternalStore, type ReactNode } from 'react';
import type { CatalogPart } from '../../../backend/partCatalog';
import { resolveHandles, type AccountSummary } from '../../../backend/playerAccounts';
import { listPlayerLoadout } from '../../../backend/playerDecks';
import { checkinPlayerByCode, type EventRegistration } from '../../../backend/registrations';
import type { EntryDeck } from '../../../engine/model/event';
import { maybeSamePerson } from '../../../engine/roster/maybeSamePerson';
import { newDeck } from '../../../gear/checkEntryDecks';
import type { PartsIndex } from '../../../gear/partsIndex';
import { QrScanner } from '../../../kit/QrScanner';
import { resolveTimers } from '../../../shared/timers';
import type { TournamentSession } from '../../store/deskStore';
import type { NewEntry } from '../../store/actions/eventOperations';
import { createAccountAliases, entriesOfAccount } from './accountAliases';
import { AddPlayerRow } from './AddPlayerRow';
import { BulkAddDialog } from './BulkAddDialog';
import { createExpectedPlayers } from './expectedPlayers';
import { ExpectedList } from './ExpectedList';
import { inTime } from '../../../shared/inTime';
import { PreregStatusCard } from './PreregStatusCard';
import { numberedName, readRoster } from '../../../engine/roster/readRoster';
import { addRosterEntries, addSecondDeck, registerBatch } from './registerEntries';
import { isCheckinCode } from './typedNames';
import { VerifyCard, type CheckedPlayer } from './VerifyCard';

type AddPlayersProps = {
  session: TournamentSession;
  catalog: readonly CatalogPart[];
  index: PartsIndex;
  /** Stands at the end: the way to the start review. */
  children: ReactNode;
};

/** Every way onto the roster before the first round. */
export function AddPlayers({ session, catalog, index, children }: AddPlayersProps) {
  const { cloudEnabled, isAdmin } = session;
  const event = session.tournament!;
  const roster = readRoster(event);
  const newest = useRef(session);
  useEffect(() => {
    newest.current = session;
  });

  const [aliases] = useState(() => createAccountAliases(resolveHandles));
  const expected = useExpectedPlayers(session);
  const [card, setCard] = useState<(CheckedPlayer & { request: number }) | null>(null);
  const [status, setStatus] = useState('');
  const [isScanning, setIsScanning] = useState(false);
  const [turn, setTurn] = useState(0);
  /** Whoever is asked for last is shown: a late answer about somebody else opens nothing. */
  const request = useRef(0);

  const entriesOf = (handle: string, { players } = event) => entriesOfAccount(players, handle, aliases);
  const isSameAccount = (handle: string) => (row: EventRegistration) =>
    Boolean(handle) && aliases.accountKey(row.handle) === aliases.accountKey(handle);

  const learnAliases = async (handles: string[], options: { fresh: boolean }) => {
    const lookup = cloudEnabled && aliases.ensure(handles, event.players, options);
    if (lookup) await inTime(lookup, undefined);
  };

  function begin(text: string) {
    request.current += 1;
    setCard(null);
    setStatus(text);
    const mine = request.current;
    return () => mine === request.current;
  }

  function show(checked: CheckedPlayer) {
    const { active } = entriesOf(checked.player.handle, newest.current.tournament!);
    const played = new Set(active.flatMap(({ decks = [] }) => decks.map((d) => d.name)));
    const filled = checked.decks.filter(({ combos }) => combos?.length > 0);
    setStatus('');
    setCard({
      ...checked,
      decks: filled.filter(({ name }) => !played.has(name)),
      deckSource: filled.length > 0 ? checked.deckSource : 'none',
      request: request.current,
    });
  }

  function openWalkIn(displayName: string) {
    begin('');
    const player = { handle: '', displayName, avatarUrl: null, auraColor: null };
    show({ player, decks: [newDeck()], deckSource: 'none', rsvped: false });
  }

  async function openAccount(player: AccountSummary) {
    const isNewest = begin(`Opening @${player.handle}…`);
    const [decks] = await Promise.all([
      inTime<EntryDeck[]>(listPlayerLoadout(player.handle), []),
      learnAliases([player.handle], { fresh: true }),
    ]);
    if (isNewest()) show({ player, decks, deckSource: 'loadout', rsvped: false });
  }

  async function openExpected(row: EventRegistration) {
    const isNewest = begin(`Opening @${row.handle}…`);
    await learnAliases([row.handle], { fresh: false });
    if (!isNewest()) return;
    const { handle, displayName, avatarUrl, auraColor, decksFull } = row;
    const player = { handle, displayName: displayName || handle, avatarUrl, auraColor };
    show({ player, decks: decksFull, deckSource: 'rsvp', rsvped: true });
  }

  async function openScanned(text: string) {
    setIsScanning(false);
    const code = text.trim();
    if (!isCheckinCode(code)) {
      begin("That's not a check-in QR — ask the player to open their code on the hub.");
      return;
    }
    const isNewest = begin(`Looking up ${code}…`);
    const resolved = inTime(aliases.resolveRoster(event.players), undefined);
    const found = await checkinPlayerByCode(event.id, code).catch(async () => {
      const [account] = await session.searchAccounts(code).catch(() => []);
      return account ? { ...account, registered: false, decks: null, deckSource: 'none' as const } : null;
    });
    if (!found) {
      if (isNewest()) setStatus(`No player found for "${code}" — ask them to check their code on the hub.`);
      return;
    }
    const { registered, decks, deckSource, ...player } = found;
    if (registered) expected.markCheckedIn(isSameAccount(player.handle));
    if (entriesOf(player.handle).active.length === 0) await resolved;
    if (isNewest()) show({ player, decks: decks ?? [], deckSource, rsvped: registered });
  }

  function addChecked({ player, rsvped }: CheckedPlayer, decks: EntryDeck[]) {
    const desk = { session: newest.current, aliases };
    const { handle, displayName, avatarUrl, auraColor } = player;
    const account = handle ? { handle, avatarUrl, auraColor } : undefined;
    const [first] = entriesOf(handle).active;
    const who = `${displayName}${handle && ` (@${handle})`}`;
    if (first && account) {
      const [deck, ...more] = decks;
      if (!deck || more.length > 0) {
        setStatus(
          'They already have 1 entry — keep ONLY the additional deck in the card (remove the one they already entered).',
        );
        return;
      }
      const name = addSecondDeck(desk, first, account, deck);
      finish(`${name} (@${handle}) second deck added ✓`);
    } else if (addRosterEntries(desk, { name: displayName, count: decks.length === 2 ? 2 : 1, account, decks })) {
      finish(`${who} verified + on the roster ✓${decks.length === 2 ? ' · 2 decks' : ''}`);
    } else {
      finish(`${displayName} wasn't added (deck cap declined).`);
      return;
    }
    if (rsvped || expected.state.rows.some(isSameAccount(handle))) void checkIn(handle);
  }

  /** Back to the name field, empty again and ready for the next player. */
  function finish(text: string) {
    begin(text);
    setTurn((last) => last + 1);
  }

  /** Best effort: the player is on the roster either way. */
  async function checkIn(handle: string) {
    try {
      await session.checkinExpected(aliases.accountKey(handle));
      expected.markCheckedIn(isSameAccount(handle));
    } catch {
      // The next list shows what the server knows.
    }
  }

  function link({ id, name }: { id: string; name: string }, count: 1 | 2) {
    const lookalikes = roster.active.filter((entry) => maybeSamePerson(entry, { displayName: name }));
    const names = lookalikes.map((entry) => numberedName(roster, entry)).join(', ');
    const question = `Looks like ${names} — same person?\n\nOK adds “${name}” anyway as a separate entry. Cancel adds nobody.`;
    if (lookalikes.length > 0 && !window.confirm(question)) return;
    if (addRosterEntries({ session, aliases }, { name, count, orgPlayerId: id })) finish(`${name} is on the roster ✓`);
  }

  async function addBatch(rows: NewEntry[]) {
    const handles = rows.flatMap(({ account }) => (account ? [account.handle] : []));
    await learnAliases(handles, { fresh: true });
    return registerBatch({ session: newest.current, aliases }, rows, index);
  }

  const { status: prereg, busy, error, rows, newCount } = expected.state;
  return (
    <>
      {prereg && <PreregStatusCard status={prereg} busy={busy} err={error} onToggle={expected.setLock} />}
      <AddPlayerRow
        key={turn}
        isNext={turn > 0 || roster.entries.length === 0}
        session={session}
        entryCountOf={(handle) => entriesOf(handle).active.length}
        onWalkIn={openWalkIn}
        onAccount={(account) => void openAccount(account)}
        onLink={link}
        onScan={() => {
          begin('');
          setIsScanning(true);
        }}
        onLookUp={begin}
        onStatus={setStatus}
      >
        <output
          style={{
            display: status ? 'block' : 'none',
            color: status.includes('✓') ? 'var(--win)' : 'var(--text-2)',
            fontWeight: 600,
            overflowWrap: 'anywhere',
          }}
        >
          {status}
        </output>
      </AddPlayerRow>
      {isScanning && (
        <div style={{ width: 'min(360px, 100%)' }}>
          <QrScanner
            caption="Point at the player's check-in QR (their hub shows it)."
            closeLabel="Cancel"
            onResult={(text) => void openScanned(text)}
            onClose={() => setIsScanning(false)}
          />
        </div>
      )}
      {card && (
        <VerifyCard
          key={card.request}
          {...card}
          roster={roster}
          entries={entriesOf(card.player.handle).active}
          catalog={catalog}
          index={index}
          isAdmin={isAdmin}
          onAdd={(decks) => addChecked(card, decks)}
          onClose={() => finish('')}
        />
      )}
      {cloudEnabled && (
        <ExpectedList
          rows={rows}
          newCount={newCount}
          entriesOf={entriesOf}
          onVerify={(row) => void openExpected(row)}
          onRefresh={expected.refresh}
        />
      )}
      <BulkAddDialog findsAccounts={cloudEnabled} onRegisterBatch={addBatch} />
      {children}
    </>
  );
}

/** Runs while the roster of a cloud event is open and nobody has played yet. */
function useExpectedPlayers(session: TournamentSession) {
  const { cloudEnabled } = session;
  const [expected] = useState(() =>
    createExpectedPlayers(session, resolveTimers(), () => document.visibilityState !== 'hidden'),
  );
  useEffect(() => {
    if (!cloudEnabled) return;
    const stop = expected.start();
    window.addEventListener('focus', expected.lookAgain);
    document.addEventListener('visibilitychange', expected.lookAgain);
    return () => {
      stop();
      window.removeEventListener('focus', expected.lookAgain);
      document.removeEventListener('visibilitychange', expected.lookAgain);
    };
  }, [cloudEnabled, expected]);
  return { ...expected, state: useSyncExternalStore(expected.subscribe, expected.getState) };
}
