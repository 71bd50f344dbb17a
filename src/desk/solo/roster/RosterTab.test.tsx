/*
 * Runs the roster tab on a simulated laptop with an in-memory cloud: check-in by code, name and
 * handle, answers that come late, input that must not get lost, and laptops that change the same
 * event. Before a test, a new hall is made, an event is created on its first desk and the tab is
 * rendered. The tests then type and press through small helpers and read the roster from the
 * session, not from the page. The cloud stubs read isLinked and decksPlayed when they are called,
 * so a test can change these first. Further desks of the same hall act as other laptops and pass
 * on their changes by syncing.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useSyncExternalStore } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import {
  checkinPlayerByCode,
  type CodeCheckinLookup,
  type EventRegistration,
} from '../../../backend/events/registrations';
import { listPlayerLoadout } from '../../../backend/players/playerDecks';
import type { EntryDeck } from '../../../engine/model/event';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { RosterTab } from './RosterTab';

// The real module is spread first and the lookup put over it, so its other exports keep working.
vi.mock('../../../backend/events/registrations', async (original) => ({
  ...(await original<object>()),
  checkinPlayerByCode: vi.fn(),
}));
// This module is replaced whole, so an import of anything but these two functions from it would
// fail.
vi.mock('../../../backend/players/playerDecks', () => ({
  listPlayerLoadout: vi.fn(),
  listPlayerDecks: async () => [],
}));
// A button takes the place of the camera and reports a fixed code, so the path of a scan runs
// without a video picture.
vi.mock('../../../kit/codes/QrScanner', () => ({
  QrScanner: ({ onResult }: { onResult: (text: string) => void }) => (
    <button type="button" onClick={() => onResult('kvt-7k2m')}>
      camera
    </button>
  ),
}));

/**
 * Three beys that share no part: the third has blade C, ratchet rC and bit bC, the value that the
 * first test looks for.
 */
const deck: EntryDeck = {
  name: 'Main',
  combos: ['A', 'B', 'C'].map((name) => ({ system: 'BX', blade: name, ratchet: `r${name}`, bit: `b${name}` })),
};
/**
 * The display name is the handle in capitals, which is why "ana" appears on the roster as "ANA".
 */
const account = (handle: string) => ({ handle, displayName: handle.toUpperCase(), avatarUrl: null, auraColor: null });
const checkin = vi.fn(async () => {});
const searchAccounts = vi.fn(async (text: string) => (text.startsWith('@') ? [account(text.slice(1))] : []));
let hall: ReturnType<typeof createHall>;
let laptop: Desk;
let isLinked: boolean;
let decksPlayed: number;

/**
 * Draws the tab anew whenever the store of the laptop changes. The key mounts a fresh tab for
 * another event, and the event must exist before the first render, because its id is read without
 * a check.
 */
function Screen() {
  const session = useSyncExternalStore(laptop.store.subscribe, () => laptop.session);
  return (
    <RosterTab key={session.tournament!.id} session={session} onPrepareRounds={() => {}} onBracketStarted={() => {}} />
  );
}

// The order counts: the flags are reset before the cloud is asked, and the event is created before
// Screen reads its id. The last settle runs within act, so the answers to the first requests are
// on the page when a test begins.
beforeEach(async () => {
  // Whatever one test left in the session storage would otherwise reach the next one.
  sessionStorage.clear();
  isLinked = true;
  decksPlayed = 1;
  // Forgets the earlier calls but keeps the implementation.
  checkin.mockClear();
  const { cloud } = createMemoryCloud(() => 1);
  hall = createHall({
    cloud: {
      ...cloud,
      // Read at the time of the call, so changing isLinked or decksPlayed takes effect at the next
      // lookup.
      findBoardPostStrict: async () =>
        isLinked ? { id: 'post', status: 'upcoming', decksPlayed, accepting: true } : null,
      fetchBoardPostFormat: async () => ({
        teamSize: null,
        eventFormat: 'swiss',
        tournamentId: null,
        status: 'upcoming',
      }),
      linkBoardPost: async () => {
        isLinked = true;
        return 'ok';
      },
      updateBoardPost: async () => {},
      // Two cases of one declared deck: ana names it and brings its parts, quinn gives the count
      // alone. The rows hold just some of the fields, hence the cast.
      listEventRegistrations: async () =>
        [
          { ...account('ana'), deckCount: 1, decks: ['Main'], decksFull: [deck] },
          { ...account('quinn'), deckCount: 1, decks: [], decksFull: [] },
        ] as unknown as EventRegistration[],
      fetchPreregDeskStatus: async () => null,
      checkinRegistrant: checkin,
      createOrgPlayer: async (_org, _name, id) => id ?? 'player',
      searchOrgPlayers: async () => [],
      searchPlayerAccounts: searchAccounts,
    },
  });
  laptop = hall.createDesk('desk');
  await laptop.start();
  laptop.session.create('Friday Cup', defaultTournamentConfig({}));
  await hall.pass(2000);
  render(<Screen />);
  await act(() => hall.settle());
});

/**
 * Clicks and then lets the hall come to rest, so that a test can read the result on the next line.
 * A test that needs an answer to stay open between two clicks uses fireEvent directly.
 */
const press = async (name: string | RegExp) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await act(() => hall.settle());
};
/**
 * Sets the whole text in one go and doesn't move the focus to the field.
 */
const type = (name: string) => fireEvent.change(screen.getByLabelText('Player name'), { target: { value: name } });
/**
 * Pairs of the name and the name of the first deck, which is undefined for an entry without decks.
 */
const roster = () => laptop.session.tournament!.players.map((player) => [player.displayName, player.decks?.[0]?.name]);

// Both ways lead to the same code, one through the scanner button and one through the name field,
// and must end in the same roster, check-in and message.
test.each(['scanned', 'typed'])(
  'a %s code brings the declared decks; the player is entered and checked in',
  async (way) => {
    const found: CodeCheckinLookup = {
      ...account('ana'),
      registered: true,
      checkedIn: false,
      decks: [deck],
      deckSource: 'rsvp',
      decksPlayed: 1,
    };
    vi.mocked(checkinPlayerByCode).mockResolvedValue(found);
    if (way === 'scanned') {
      await press(/Scan check-in/);
      await press('camera');
    } else {
      type('kvt-7k2m');
      await press('Add new');
    }
    // The second half of a double press that opened the card.
    fireEvent.click(screen.getAllByRole('button', { name: 'Clear this part' }).at(-1)!, { detail: 2 });
    // The value is still there, so the click with a detail of 2 cleared nothing.
    expect(screen.getByLabelText('Bit — deck 1 bey 3')).toHaveProperty('value', 'bC');
    await press('✓ Parts match — add to roster');
    expect(roster()).toEqual([['ANA', 'Main']]);
    // "post" is the id that findBoardPostStrict answers with while the event is linked.
    expect(checkin).toHaveBeenCalledWith('post', 'ana');
    expect(screen.getByText('ANA (@ana) verified + on the roster ✓')).toBeTruthy();
    // Another laptop may be registering too.
    expect(screen.getByTitle(/^Confirming this number is final/)).toBeTruthy();
  },
);

// The lookup answers with no decks at all. The player must still get onto the roster and be
// checked in, with undefined where the name of the deck would be.
test('who pre-registered without a deck can play without one', async () => {
  const found = {
    ...account('ana'),
    registered: true,
    checkedIn: false,
    decks: null,
    deckSource: 'none',
    decksPlayed: 1,
  };
  vi.mocked(checkinPlayerByCode).mockResolvedValue(found as CodeCheckinLookup);
  type('kvt-7k2m');
  await press('Add new');
  await press('Add without a deck');
  expect(roster()).toEqual([['ANA', undefined]]);
  expect(checkin).toHaveBeenCalledWith('post', 'ana');
});

/**
 * Shares no part with the first deck, so the two could be played side by side without a clash.
 */
const second: EntryDeck = { name: 'Spare', combos: [{ system: 'BX', blade: 'D', ratchet: 'rD', bit: 'bD' }] };

// The typed "Ana" fits the pre-registration of ana, whose declared deck is "Main". The account
// search may answer or fail; the result has to be the same.
test.each([
  { network: 'up', answer: async () => [account('ana')] },
  { network: 'down', answer: () => Promise.reject(new Error('Failed to fetch')) },
])('a typed name brings the deck that was chosen for the event, with the network $network', async ({ answer }) => {
  // The loadout holds two decks, and the one named in the RSVP is the one that must be entered.
  vi.mocked(listPlayerLoadout).mockResolvedValue([deck, second]);
  // Holds for one call; after that the search answers as defined at the top again.
  searchAccounts.mockImplementationOnce(answer);
  type('Ana');
  await press('Add new');
  expect(screen.getByText('RSVP decks')).toBeTruthy();
  await press('✓ Parts match — add to roster');
  expect(roster()).toEqual([['ANA', 'Main']]);
  expect(checkin).toHaveBeenCalledWith('post', 'ana');
});

test.each(['KVT-7K2M', '@cem'])('%s of a walk-in brings as many decks as the event plays', async (typed) => {
  const decks = [deck, second];
  const found = {
    ...account('cem'),
    registered: false,
    checkedIn: false,
    decks,
    deckSource: 'loadout',
    decksPlayed: 1,
  };
  vi.mocked(checkinPlayerByCode).mockResolvedValue(found as CodeCheckinLookup);
  vi.mocked(listPlayerLoadout).mockResolvedValue(decks);
  type(typed);
  await press('Add new');
  await press('✓ Parts match — add to roster');
  expect(roster()).toEqual([['CEM', 'Main']]);
});

// The code lookup and the account search both fail as they would without a network. The message
// has to say that the lookup didn't work, since nothing is known about the code itself.
test('a code that nobody could look up is not called wrong', async () => {
  const offline = () => Promise.reject(new Error('Failed to fetch'));
  vi.mocked(checkinPlayerByCode).mockImplementationOnce(offline);
  searchAccounts.mockImplementationOnce(offline);
  type('KVT-7K2M');
  await press('Add new');
  expect(screen.getByText(/^Couldn't look up "KVT-7K2M"/)).toBeTruthy();
});

test('where nobody answers, a code soon gives way to the name, and a late answer still opens the card', async () => {
  // Just the two timeout functions are faked, so promises go on as usual while the test moves the
  // clock by hand.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Does nothing until the mock below puts the resolve function of its promise here; from then on
  // the test decides when the lookup is answered.
  let answer = (_found: CodeCheckinLookup) => {};
  vi.mocked(checkinPlayerByCode).mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  type('KVT-7K2M');
  await press('Add new');
  // The promise is still open after these five seconds, so the message that follows comes from the
  // waiting time and not from an error.
  await act(() => vi.advanceTimersByTimeAsync(5000));
  vi.useRealTimers();
  expect(screen.getByText(/^Couldn't look up "KVT-7K2M"/)).toBeTruthy();

  const unread = { registered: false, checkedIn: false, decks: null, deckSource: 'none', decksPlayed: null } as const;
  // The answer arrives after the message was shown and must still open the card.
  answer({ ...account('cem'), ...unread });
  await act(() => hall.settle());
  expect(screen.getByRole('region', { name: 'Verify CEM' })).toBeTruthy();
});

// The event plays two decks and the loadout has two, but quinn signed up with one. The smaller
// number has to win, or a second entry would appear.
test('who signed up with one deck and named none is entered once, also where two are played', async () => {
  // Set before the new event is created, so that lookups made for that event already see it.
  decksPlayed = 2;
  // The new event has another id, and with it the key in Screen mounts a new tab.
  await act(async () => void laptop.session.create('Sunday Cup', defaultTournamentConfig({})));
  await act(() => hall.settle());
  vi.mocked(listPlayerLoadout).mockResolvedValue([deck, second]);
  type('@quinn');
  await press('Add new');
  await press('✓ Parts match — add to roster');
  expect(roster()).toEqual([['QUINN', 'Main']]);
});

// The two Bens share an account and get "Deck 1/2" and "Deck 2/2". The two Anas have accounts of
// their own and must stay unmarked.
test('two decks of one player are marked, two players of one name are not', () => {
  // The space after the second Ana makes it a separate key; without it the object would hold one
  // Ana.
  const entries = { 'Ben (1)': 'ben', 'Ben (2)': 'ben', Ana: 'ana', 'Ana ': 'ana_too' };
  act(() => {
    for (const [name, handle] of Object.entries(entries)) {
      laptop.session.registerPlayer(name, undefined, account(handle));
    }
  });
  const marks = screen.getAllByTitle(/^This player entered more than one deck/);
  expect(marks.map((mark) => mark.textContent)).toEqual(['Deck 1/2', 'Deck 2/2']);
});

// The post isn't linked at first, so the lookup gives null. Preparing the event calls
// linkBoardPost, which sets the flag, and the registrations must then appear without a press on
// refresh.
test('who pre-registered stands there as soon as the event was made from its post', async () => {
  isLinked = false;
  await act(() => laptop.session.prepareCommunityEvent('post', 'Saturday Cup'));
  await act(() => hall.settle());
  expect(screen.getByRole('button', { name: 'Verify decks → ANA' })).toBeTruthy();
});

test('a late answer about somebody else opens nothing, and who was given up is named', async () => {
  // Keeps the resolve function per handle, so the test can answer in another order than the one in
  // which it asked.
  const answers = new Map<string, (decks: EntryDeck[]) => void>();
  vi.mocked(listPlayerLoadout).mockImplementation(
    (handle) => new Promise((resolve) => void answers.set(handle, resolve)),
  );
  const open = async (handle: string) => {
    type(`@${handle}`);
    await press('Add new');
  };
  await open('slow');
  await open('fast');
  // The later request is answered first and the earlier one after it. The card must stay with
  // FAST, and SLOW is named as not added.
  answers.get('fast')!([deck]);
  await act(() => hall.settle());
  answers.get('slow')!([deck]);
  await act(() => hall.settle());
  expect(screen.getByRole('region', { name: 'Verify FAST' })).toBeTruthy();
  expect(screen.queryByRole('region', { name: 'Verify SLOW' })).toBeNull();
  expect(screen.getByText("SLOW wasn't added: their card was still open.")).toBeTruthy();

  // The next name is being typed already: its keys must not press the buttons of the card that opens.
  await open('late');
  const field = screen.getByLabelText('Player name');
  // Changing the value doesn't focus the field, so the focus is set here to show that the opening
  // card doesn't take it away.
  field.focus();
  type('Noor of');
  answers.get('late')!([deck]);
  await act(() => hall.settle());
  expect(screen.getByRole('region', { name: 'Verify LATE' })).toBeTruthy();
  expect(document.activeElement).toBe(field);

  // The same with the field of the bulk list: it has the focus when the answer comes and must
  // still have it afterwards.
  await open('later');
  await press(/Bulk add/);
  answers.get('later')!([deck]);
  await act(() => hall.settle());
  expect(screen.getByRole('region', { name: 'Verify LATER' })).toBeTruthy();
  expect(document.activeElement).toBe(screen.getByRole('textbox', { name: 'Bulk add players' }));
});

test('a handle that is found late does not take the place of the player who is being checked', async () => {
  // Wraps resolve together with its account, so that the answer can be given later without an
  // argument.
  let answer = () => {};
  searchAccounts.mockImplementationOnce(() => new Promise((resolve) => (answer = () => resolve([account('slow')]))));
  type('@slow');
  // Clicked without the press helper: nothing settles between the two clicks, and the second one
  // comes while the search is under way.
  fireEvent.click(screen.getByRole('button', { name: 'Add new' }));
  fireEvent.click(screen.getByRole('button', { name: 'Verify decks → ANA' }));
  await screen.findByRole('region', { name: 'Verify ANA' });
  answer();
  await act(() => hall.settle());
  expect(screen.getByRole('region', { name: 'Verify ANA' })).toBeTruthy();
});

// One account for the name opens its card. Two, dia and diaz, give a message that several match,
// although one of them equals the typed name.
test('a name and Enter at once: who has an account is not entered as a stranger', async () => {
  vi.mocked(listPlayerLoadout).mockResolvedValue([]);
  searchAccounts.mockResolvedValueOnce([account('cem')]);
  type('Cem');
  await press('Add new');
  expect(screen.getByRole('region', { name: 'Verify CEM' })).toBeTruthy();

  searchAccounts.mockResolvedValueOnce([account('dia'), account('diaz')]);
  type('Dia');
  await press('Add new');
  expect(screen.getByText(/^Several accounts match that name/)).toBeTruthy();
});

// The search finds no account for these plain names, so a card without one opens. Typing the next
// name gives up the open card, and the page must say whose it was.
test('a name whose card is still open does not go without a word when the next one is typed', async () => {
  type('Eva');
  await press('Add new');
  type('Finn');
  await press('Add new');
  expect(screen.getByText("Eva wasn't added: their card was still open.")).toBeTruthy();
  await press('Add without a deck');
  expect(roster()).toEqual([['Finn', undefined]]);
  type('Gus');
  await press('Add new');
  // Finn's card was closed by adding him, so Gus replaces nobody and the earlier message must be
  // gone.
  expect(screen.queryByText(/wasn't added/)).toBeNull();
  // A look at the standings.
  cleanup();
  // Gus's card was open when the tab unmounted. The new tab has no card for him, so it has to tell
  // that he wasn't added.
  render(<Screen />);
  expect(screen.getByText("Gus wasn't added: their card was still open.")).toBeTruthy();
});

// Text in the name field and in the bulk list must outlast the way to the review and back.
test('back from the start review the desk stands as it was left', async () => {
  await act(async () => {
    // Enters the players through the session, which skips the cards that aren't the subject here.
    await laptop.session.registerPlayers(['Ana', 'Ben'].map((displayName) => ({ displayName })));
  });
  await press(/Bulk add/);
  fireEvent.change(screen.getByPlaceholderText(/storm_ana/), { target: { value: 'Cem' } });
  type('Di');
  await press('Review & start →');
  await press(/^(Cancel|← Back|Back)/);
  expect(screen.getByLabelText('Player name')).toHaveProperty('value', 'Di');
  expect(screen.getByPlaceholderText(/storm_ana/)).toHaveProperty('value', 'Cem');
});

// Two things are covered: the pasted text survives an unmount, and adding the list compares it
// with the newest event and not with the roster on this page.
test('a pasted list outlasts a look at another tab, and spares whom another laptop has just added', async () => {
  // Answering no means here that a name which is already on the roster isn't entered a second
  // time.
  const confirm = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', confirm);
  await press(/Bulk add/);
  fireEvent.change(screen.getByPlaceholderText(/storm_ana/), { target: { value: 'Cem\nDia' } });
  cleanup();
  render(<Screen />);
  await press('Preview matches');

  const other = hall.createDesk('other');
  await other.start();
  await other.session.openCloud(laptop.session.tournament!.id);
  other.session.registerPlayer('Cem');
  await other.session.sync();
  // Cem is in the cloud but hasn't reached this laptop, so the preview can't know of him yet and
  // offers to add 2 players.
  expect(roster()).toEqual([]);
  // The tab is unmounted right after the click, before anything settles. The work must be finished
  // by the session even though its page is gone.
  fireEvent.click(screen.getByRole('button', { name: 'Add 2 players' }));
  cleanup();
  await act(() => hall.settle());
  expect(confirm.mock.lastCall![0]).toContain('Cem — looks like #1 Cem, already on the roster.');
  expect(roster().map(([name]) => name)).toEqual(['Cem', 'Dia']);
  // Whoever adds the same list there a moment later is asked, too.
  await other.session.sync();
  // The other laptop ends with the same two players: Dia came over and Cem wasn't doubled.
  expect(other.session.tournament!.players).toHaveLength(2);
  render(<Screen />);
  expect(screen.getByRole('button', { name: /Bulk add/ })).toBeTruthy();
});

// Dispatches a cancelable beforeunload event: its result is false once a listener has prevented
// the default.
test('a pasted list and corrected parts ask before the page goes', async () => {
  // False: somebody wants to stay.
  const mayGo = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await press('Verify decks → ANA');
  // An opened card without a correction holds nobody back; the changed bit below does, until the
  // card is closed.
  expect(mayGo()).toBe(true);
  const bit = screen.getByLabelText('Bit — deck 1 bey 3');
  fireEvent.change(bit, { target: { value: 'Ball' } });
  fireEvent.blur(bit);
  expect(mayGo()).toBe(false);
  await press('✗ Don’t add');
  expect(mayGo()).toBe(true);

  await press(/Bulk add/);
  fireEvent.change(screen.getByPlaceholderText(/storm_ana/), { target: { value: 'Cem' } });
  expect(mayGo()).toBe(false);
});

// Two laptops start the same bracket, and this one comes second while a pasted list and a card are
// still open. It must be told about all three matters, and none of its leftovers may get onto the
// roster.
test('whose bracket start comes second reads that another one counts, and who is not on the roster', async () => {
  // Says yes to every question, so the start isn't held up by one.
  vi.stubGlobal('confirm', () => true);
  await act(
    async () => void laptop.session.create('Straight Cup', defaultTournamentConfig({ bracketOnly: true, topCut: 0 })),
  );
  await act(async () => {
    await laptop.session.registerPlayers(['Ana', 'Ben', 'Cem', 'Dia'].map((displayName) => ({ displayName })));
  });
  await act(() => hall.pass(5000));
  const other = hall.createDesk('other');
  await other.start();
  await other.session.openCloud(laptop.session.tournament!.id);
  // Leaves two things unfinished on purpose: Yan in the bulk list and Zed on a card.
  await press(/Bulk add/);
  fireEvent.change(screen.getByPlaceholderText(/storm_ana/), { target: { value: 'Yan' } });
  type('Zed');
  await press('Add new');
  await press('Review & start →');
  // The other laptop starts while this one is in the review, so the press on the start button
  // below comes too late.
  await other.session.bracket.start(other.session.tournament!.players.map(({ id }) => id));
  await hall.pass(2000);
  await press('Start the bracket →');
  await act(() => hall.pass(10_000));
  const alerts = screen.getAllByRole('alert').map((alert) => alert.textContent);
  // The order is part of the expectation: the start first, then the card, then the list.
  expect(alerts).toEqual([
    expect.stringMatching(/^The bracket has already started/),
    expect.stringMatching(/^Zed wasn't added: the event started while their card was open/),
    expect.stringMatching(/^The pasted list wasn't added on this laptop: the event started first/),
  ]);
  // Their head comes into view.
  expect(document.activeElement?.textContent).toBe('Roster · 4 (locked)');
});

// Follows one player through a refused drop, a confirmed one, a return, and a second drop and
// return with walkovers. The name comes from the first match, so the test doesn't depend on how
// the players were drawn.
test('who is dropped keeps a win that another laptop has just confirmed, and the question names the judge of an open match', async () => {
  // Refuses at first, so the question can be read while the player stays in the event.
  const confirm = vi.fn((_question?: string) => false);
  vi.stubGlobal('confirm', confirm);
  await act(async () => {
    await laptop.session.registerPlayers(['Ana', 'Ben', 'Cem'].map((displayName) => ({ displayName })));
    // With three players in a round robin, each has two matches, which is the number the first
    // question must name.
    await laptop.session.soloPhases.setRoundRobin(true);
    await laptop.session.pairRound();
    await hall.pass(5000);
  });
  const other = hall.createDesk('other');
  await other.start();
  await other.session.openCloud(laptop.session.tournament!.id);
  const [match] = laptop.session.tournament!.rounds[0]!.matches;
  const name = laptop.session.tournament!.players.find(({ id }) => id === match!.playerAId)!.displayName;
  // Enters a judge in the registry of this laptop, the first place where the drop question looks
  // for a name.
  const judges = new Map([[match!.id, { name: 'Kai', syncing: false }]]);
  act(() => laptop.session.judges.setMatchJudges(judges));
  await press(`Drop: ${name}`);
  // The s flag lets the dot match line breaks too, as the warning follows after a blank line.
  expect(confirm.mock.lastCall![0]).toMatch(/Their 2 round-robin matches .*\n\n⚠ Kai has #\d/s);

  // The result is entered on the other laptop and synced from there, while this page still shows
  // the match as open.
  void other.session.enterResult(match!.id, 4, 1);
  await other.session.sync();
  confirm.mockReturnValue(true);
  await press(`Drop: ${name}`);
  // One match is left to play, and the question ends with its own sentence: the finished match no
  // longer brings a line about the judge.
  expect(confirm.mock.lastCall![0]).toMatch(/Their 1 round-robin match .*difference\.$/s);
  // The win must stay as it was entered, with 4 points and no walkover mark, although the player
  // was dropped right after it.
  expect(laptop.session.tournament!.rounds[0]!.matches[0]).toMatchObject({ status: 'final', pointsA: 4 });
  expect(laptop.session.tournament!.rounds[0]!.matches[0]!.wo).toBeUndefined();

  // Dropped by mistake: what they still had to play is open again.
  await press(`Re-add ${name}`);
  // No walkover was paired yet: there is nothing to ask.
  expect(confirm.mock.lastCall![0]).toMatch(/^Drop/);
  // Turns undefined into null, so that both ways of not being dropped compare as equal.
  expect(laptop.session.tournament!.players.map(({ droppedRound }) => droppedRound ?? null)).toEqual([
    null,
    null,
    null,
  ]);
  expect(screen.queryByText('Dropped')).toBeNull();

  await press(`Drop: ${name}`);
  await act(async () => {
    // Pairs round after round until a walkover appears. The expectation also ends the loop: a
    // pairing that is refused returns something and fails the test.
    while (!laptop.session.tournament!.rounds.some(({ matches }) => matches.some(({ wo }) => wo))) {
      expect(await laptop.session.pairRound({ force: true })).toBeUndefined();
    }
  });
  await press(`Re-add ${name}`);
  // This time there are walkovers to take back, so the return has to ask first and say that they
  // are to be played again.
  expect(confirm.mock.lastCall![0]).toMatch(/^Re-add .*play again\.$/s);
});
