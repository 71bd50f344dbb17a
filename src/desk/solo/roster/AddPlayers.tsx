/*
 * Brings together the ways of adding players: typed names, scanned codes, the expected list, links
 * to org players and a pasted list. The finder looks a person up and publishes who was found; the
 * card shown for that person then calls addChecked, which writes the entries. Links and pasted
 * lists reach the roster without that card. The finder, the entry count and the registration share
 * one set of aliases, so they judge alike which entries belong to an account. Closing a card or
 * finishing a link raises `turn`, which brings the focus back to the name field.
 */
import { useEffect, useState, useSyncExternalStore, type ReactNode } from 'react';
import type { CatalogPart } from '../../../backend/players/partCatalog';
import { resolveHandles } from '../../../backend/players/playerAccounts';
import type { EntryDeck } from '../../../engine/model/event';
import { maybeSamePerson } from '../../../engine/roster/maybeSamePerson';
import { numberedName, readRoster } from '../../../engine/roster/readRoster';
import type { PartsIndex } from '../../../gear/partsIndex';
import { QrScanner } from '../../../kit/codes/QrScanner';
import { resolveTimers } from '../../../shared/timers';
import type { NewEntry } from '../../store/actions/eventOperations';
import type { TournamentSession } from '../../store/deskStore';
import { createAccountAliases, entriesOfAccount } from './accountAliases';
import { AddPlayerRow } from './AddPlayerRow';
import { BulkAddDialog } from './BulkAddDialog';
import { ExpectedList } from './ExpectedList';
import { createExpectedPlayers } from './expectedPlayers';
import { createPlayerFinder, type CheckedPlayer } from './playerFinder';
import { PreregStatusCard } from './PreregStatusCard';
import { addRosterEntries, addSecondDeck, registerBatch } from './registerEntries';
import { VerifyCard } from './VerifyCard';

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
  const event = session.tournament;
  const roster = readRoster(event);

  // Created once per mount, as are the finder and the expected list, because they keep what they
  // have learned between renders. A new set of aliases in each render would forget it.
  const [aliases] = useState(() => createAccountAliases(resolveHandles));
  const expected = useExpectedPlayers(session);
  const [finder] = useState(() => createPlayerFinder(session, aliases, expected));
  // The finder outlives the render that made it, so it is handed each new session; otherwise it
  // would only know the first one.
  useEffect(() => finder.follow(session), [finder, session]);
  const { found, status } = useSyncExternalStore(finder.subscribe, finder.getState);
  const [isScanning, setIsScanning] = useState(false);
  // Where nobody is on the roster yet, the first name can be typed at once.
  const [turn, setTurn] = useState(roster.entries.length === 0 ? 1 : 0);

  const entriesOf = (handle: string) => entriesOfAccount(event.players, handle, aliases);

  // An account with one active entry gets a second deck; anybody else gets one or two new entries.
  // A player without a handle has no account to compare, and so takes the second way.
  function addChecked({ player, rsvped, entryCount = 1 }: CheckedPlayer, decks: EntryDeck[]) {
    const desk = { session, aliases };
    const { handle, displayName, avatarUrl, auraColor } = player;
    const account = handle ? { handle, avatarUrl, auraColor } : undefined;
    const [first] = entriesOf(handle).active;
    const who = `${displayName}${handle && ` (@${handle})`}`;
    // Decks entered in the card outweigh the count that was asked for. With none, `entryCount`
    // stands; with two the count is 2; with one it is 1, even if two entries were requested.
    const count = decks.length === 0 ? entryCount : decks.length === 2 ? 2 : 1;
    if (first && account) {
      const [deck, ...more] = decks;
      // One entry exists already, so exactly one further deck is accepted: none or two lead to the
      // message. Returning before finish() skips the move to the next player, and the decks can be
      // corrected in the card.
      if (!deck || more.length > 0) {
        finder.say(
          'They already have 1 entry — keep ONLY the additional deck in the card (remove the one they already entered).',
        );
        return;
      }
      const name = addSecondDeck(desk, first, account, deck);
      finish(`${name} (@${handle}) second deck added ✓`);
    } else if (addRosterEntries(desk, { name: displayName, count, account, decks })) {
      const done = decks.length > 0 ? `${who} verified + on the roster ✓` : `${displayName} is on the roster ✓`;
      finish(done + (count === 2 ? ' · 2 decks' : ''));
    } else {
      finish(`${displayName} wasn't added (deck cap declined).`);
      return;
    }
    // Reached only when an entry was made, since both returns above skip it. Somebody who was
    // typed or scanned is checked in too, if the expected list holds the same account.
    if (rsvped || expected.state.rows.some(finder.isSameAccount(handle))) void checkIn(handle);
  }

  /** Back to the name field, for the next player. */
  function finish(text: string) {
    finder.finish(text);
    // The value itself means nothing beyond being above 0: its change is what makes the row take
    // the focus, after a declined player as well.
    setTurn((last) => last + 1);
  }

  /** Best effort: the player is on the roster either way. */
  async function checkIn(handle: string) {
    try {
      await session.checkinExpected(aliases.accountKey(handle));
      // Marked only after the server has accepted, so a failed call leaves the row as it was.
      expected.markCheckedIn(finder.isSameAccount(handle));
    } catch {
      // The next list shows what the server knows.
    }
  }

  // Answers false when the organizer cancels or no entry was made. The row clears itself only on
  // true, so the typed name stays for another try. Only active entries are compared for a
  // likeness.
  function link({ id, name }: { id: string; name: string }, count: 1 | 2) {
    const lookalikes = roster.active.filter((entry) => maybeSamePerson(entry, { displayName: name }));
    const names = lookalikes.map((entry) => numberedName(roster, entry)).join(', ');
    const question = `Looks like ${names} — same person?\n\nOK adds “${name}” anyway as a separate entry. Cancel adds nobody.`;
    if (lookalikes.length > 0 && !window.confirm(question)) return false;
    if (!addRosterEntries({ session, aliases }, { name, count, orgPlayerId: id })) return false;
    finish(`${name} is on the roster ✓`);
    return true;
  }

  async function addBatch(rows: NewEntry[]) {
    const handles = rows.flatMap(({ account }) => (account ? [account.handle] : []));
    // Has to finish before registerBatch, which is given the same aliases. Rows of plain names
    // have no handle and add nothing to learn.
    await finder.learnAliases(handles, { fresh: true });
    // A failure is passed on to the caller; the bulk dialog answers it by keeping the pasted list.
    const added = await registerBatch({ session, aliases }, rows, index);
    // The others should have them before they add the same list.
    void session.sync();
    // The sync is not awaited, so the dialog can close as soon as the entries are made.
    return added;
  }

  const { status: prereg, busy, error, rows, newCount } = expected.state;
  return (
    <>
      {prereg && <PreregStatusCard status={prereg} busy={busy} err={error} onToggle={expected.setLock} />}
      <AddPlayerRow
        turn={turn}
        session={session}
        expected={rows}
        entryCountOf={(handle) => entriesOf(handle).active.length}
        onWalkIn={finder.openWalkIn}
        onAccount={(...asked) => void finder.openAccount(...asked)}
        onLink={link}
        onCode={(code) => void finder.openScanned(code)}
        onScan={() => {
          // Begins an empty request first, so that a look-up still under way is no longer the
          // newest and can't add its player while the camera is open.
          finder.begin('');
          setIsScanning(true);
        }}
        onLookUp={finder.begin}
        onStatus={finder.say}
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
            onResult={(text) => {
              setIsScanning(false);
              void finder.openScanned(text);
            }}
            onClose={() => setIsScanning(false)}
          />
        </div>
      )}
      {found && (
        <VerifyCard
          key={found.request}
          {...found}
          roster={roster}
          entries={entriesOf(found.player.handle).active}
          catalog={catalog}
          index={index}
          isAdmin={isAdmin}
          onAdd={(decks) => addChecked(found, decks)}
          onClose={() => finish('')}
        />
      )}
      {cloudEnabled && (
        <ExpectedList
          rows={rows}
          newCount={newCount}
          entriesOf={entriesOf}
          onVerify={(row) => void finder.openExpected(row)}
          onRefresh={expected.refresh}
        />
      )}
      <BulkAddDialog eventId={event.id} findsAccounts={cloudEnabled} onRegisterBatch={addBatch} />
      {children}
    </>
  );
}

/** Runs while the roster of a cloud event is open and nobody has played yet. */
function useExpectedPlayers(session: TournamentSession) {
  const { cloudEnabled, boardPost } = session;
  // The callback is asked anew each time, so the list can tell whether this tab is visible at that
  // moment.
  const [expected] = useState(() =>
    createExpectedPlayers(session, resolveTimers(), () => document.visibilityState !== 'hidden'),
  );
  useEffect(() => {
    if (!cloudEnabled) return;
    const stop = expected.start();
    window.addEventListener('focus', expected.lookAgain);
    document.addEventListener('visibilitychange', expected.lookAgain);
    // Runs on leaving and also before a restart, when the id of the post changes. Ending the old
    // run and removing its listeners together keeps a restart from doubling them.
    return () => {
      stop();
      window.removeEventListener('focus', expected.lookAgain);
      document.removeEventListener('visibilitychange', expected.lookAgain);
    };
    // An event that was just made from its post is linked only after this tab has opened.
  }, [cloudEnabled, expected, boardPost?.id]);
  // Subscribing here renders the caller again when the list changes; `state` is the snapshot of
  // that render, next to the functions.
  return { ...expected, state: useSyncExternalStore(expected.subscribe, expected.getState) };
}
