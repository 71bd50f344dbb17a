/*
 * Registers players on a simulated desk and reads the roster back as one line of numbers and
 * names. The real session and alias code run beneath, so the tests show what an organizer would
 * see: which number an entry gets, who is put back instead of added, and what is asked first.
 * `confirm` answers OK unless a test says otherwise.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { buildPartsIndex } from '../../../gear/partsIndex';
import type { NewEntry } from '../../store/actions/eventOperations';
import { createAccountAliases } from './accountAliases';
import { readRoster } from '../../../engine/roster/readRoster';
import { addRosterEntries, addSecondDeck, flagBatch, registerBatch } from './registerEntries';

/**
 * The lookup finds nothing, so accounts match here by their handles alone, whatever the capitals
 * or a leading @.
 */
const aliases = createAccountAliases(async () => null);
const index = buildPartsIndex([]);
const confirm = vi.fn((_question: string) => true);
let laptop: Desk;

beforeEach(async () => {
  // The code under test calls `window.confirm`, so a `window` with the mock must be there before
  // anything is registered.
  vi.stubGlobal('window', { confirm });
  confirm.mockReset().mockReturnValue(true);
  laptop = createHall().createDesk('desk', new Map(), null);
  await laptop.start();
  laptop.session.create('Friday Cup', defaultTournamentConfig({}));
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * Reads `laptop.session` at each call, so a step gets the session as it is then.
 */
const desk = () => ({ session: laptop.session, aliases });
const entries = () => readRoster(laptop.session.tournament!).entries;
/** "1 Ana, 2 Ben out" */
const roster = () =>
  entries()
    .map(({ id, displayName, droppedRound }) => {
      const number = readRoster(laptop.session.tournament!).numbers.get(id);
      return `${number} ${displayName}${droppedRound === 0 ? ' out' : ''}`;
    })
    .join(', ');
const drop = (name: string) => laptop.session.dropPlayer(entries().find((entry) => entry.displayName === name)!.id);
/**
 * Named after its blade: tests tell decks apart by name, and two made with the same letter share
 * their parts.
 */
const deck = (blade: string) => ({ name: blade, combos: [{ system: 'BX', blade }] });
const ana = { handle: 'ana' };

test('two decks are two entries of one person; a third is asked about', () => {
  expect(addRosterEntries(desk(), { name: 'Ana', count: 2, decks: [deck('A'), deck('B')] })).toBe(true);
  expect(roster()).toBe('1 Ana (1), 2 Ana (2)');
  const [first, second] = entries();
  expect(first!.personKey).toBeTruthy();
  expect(first!.personKey).toBe(second!.personKey);
  expect([first, second].map((entry) => entry!.decks![0]!.name)).toEqual(['A', 'B']);

  // Two active entries and one more make 3, over the cap of 2, so the organizer is asked; a
  // refusal must leave the roster as it was.
  confirm.mockReturnValue(false);
  expect(addRosterEntries(desk(), { name: 'Ana', count: 1 })).toBe(false);
  expect(confirm).toHaveBeenCalledWith('Ana would have 3 decks — the cap is 2 (main + second). Add anyway?');
  expect(entries()).toHaveLength(2);
});

test('whoever comes back keeps the desk number that stands on the deck case', () => {
  addRosterEntries(desk(), { name: 'Ana', count: 1, account: ana });
  addRosterEntries(desk(), { name: 'Ben', count: 1 });
  drop('Ana');
  // Neither the new name nor the spelling of the handle hides the account: its removed entry
  // returns as number 1, renamed and with the new deck, instead of a new number 3.
  addRosterEntries(desk(), { name: 'Ana V.', count: 1, account: { handle: '@ANA' }, decks: [deck('C')] });
  expect(roster()).toBe('1 Ana V., 2 Ben');
  expect(entries()[0]!.decks![0]!.name).toBe('C');
});

test('a second deck takes the number that is free', () => {
  addRosterEntries(desk(), { name: 'Ana', count: 1, account: ana });
  expect(addSecondDeck(desk(), entries()[0]!, ana, deck('B'))).toBe('Ana');
  expect(roster()).toBe('1 Ana (1), 2 Ana (2)');
  // Now only "(2)" plays, so the next deck must become "(1)" and go to the removed entry, not to a
  // third one.
  drop('Ana (1)');
  addSecondDeck(desk(), entries()[1]!, ana, deck('C'));
  expect(roster()).toBe('1 Ana (1), 2 Ana (2)');
});

const rows = (...list: string[]) =>
  list.map((text): NewEntry => {
    const [displayName = '', handle] = text.split('@');
    return { displayName, ...(handle && { account: { handle } }) };
  });

test('a pasted list: why the organizer should look again', () => {
  addRosterEntries(desk(), { name: 'Léa', count: 1 });
  addRosterEntries(desk(), { name: 'Ana', count: 1, account: ana });
  // Each row meets the roster and the rows before it. The second Ana counts 1 on the roster and 1
  // pasted, which is the cap; "Cem@other" passes although a Cem came before, since the accounts
  // differ.
  const list = rows('Lea', 'Marco', 'Marko', 'Ana@ana', 'Ana@Ana', 'Cem@cem', 'Cem Su@cem', 'Cem@other', 'Dia');
  expect(flagBatch(laptop.session.tournament!, aliases, list)).toEqual([
    'Lea — looks like #1 Léa, already on the roster.',
    null,
    'Marko — looks like Marco in this same paste.',
    'Ana — @ana is on the roster already.',
    'Ana — @Ana already has 2 entries (the cap: main + second deck).',
    null,
    'Cem Su — @cem is in this same paste already.',
    null,
    null,
  ]);
});

test('OK adds all of a list, Cancel those nobody doubts', async () => {
  confirm.mockReturnValue(false);
  // Only Marko is doubted, for Marco's sake, so Cancel leaves 2 of the 3.
  expect(await registerBatch(desk(), rows('Marco', 'Marko', 'Dia'), index)).toBe(2);
  expect(confirm.mock.lastCall![0]).toContain('OK — add ALL 3 anyway.\nCancel — add only the 2 unflagged.');
  confirm.mockReturnValue(true);
  // Dia is on the roster by now and is flagged, yet OK adds her a second time.
  expect(await registerBatch(desk(), rows('Dia', 'Eva'), index)).toBe(2);
  expect(roster()).toBe('1 Marco, 2 Dia, 3 Dia, 4 Eva');

  // Eva is on the roster, so all 12 rows are flagged: 10 are listed and 2 counted.
  const many = Array.from({ length: 12 }, () => 'Eva');
  await registerBatch(desk(), rows(...many), index);
  expect(confirm.mock.lastCall![0]).toContain('\n…and 2 more\n');
});

test('a pasted account gets its removed entry back, without a deck whose parts it plays already', async () => {
  addRosterEntries(desk(), { name: 'Ana', count: 2, account: ana, decks: [deck('A'), deck('A')] });
  drop('Ana (2)');
  // Ana is flagged, as "Ana (1)" still plays, and the default OK lets her through. One entry put
  // back and one added make 2; the returning one loses deck A, which "Ana (1)" has in play.
  expect(await registerBatch(desk(), rows('Ana@ANA', 'Ben'), index)).toBe(2);
  expect(roster()).toBe('1 Ana (1), 2 Ana (2), 3 Ben');
  expect(entries()[1]!.decks ?? []).toEqual([]);
});
