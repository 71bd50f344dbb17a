/*
 * Checks that a form whose answers got lost changes the deck it already made and adds no second
 * one. The mocked requests play the server: readRpc hands out copies of one shared array, and
 * callRpc writes to it.
 */
import { expect, test, vi } from 'vitest';
import { callRpc, OFFLINE, readRpc, type Row } from '../client/request';
import { createDeckSaver } from './playerDecks';

vi.mock('../client/backendClient', () => ({ currentUserId: () => 'mia' }));
vi.mock('../signIn/authClient', () => ({ authClient: null }));
vi.mock('../client/request', async (original) => ({
  ...(await original<object>()),
  readRpc: vi.fn(),
  callRpc: vi.fn(),
}));

test('a new deck whose answer was lost is sent again: one deck a form, as it was entered last', async () => {
  const decks: Row[] = [];
  let isLost = true;
  vi.mocked(readRpc).mockImplementation(async () => structuredClone(decks));
  vi.mocked(callRpc).mockImplementation(async (_, { p_id, p_name, p_combos } = {}) => {
    const [{ blade, bit }] = p_combos as [Row];
    // Trims the name and swaps the order of the parts, so the saver must recognise its deck
    // despite both.
    const deck = { id: p_id ?? `deck ${decks.length + 1}`, name: String(p_name).trim(), combos: [{ bit, blade }] };
    decks.splice(p_id ? decks.findIndex(({ id }) => id === p_id) : decks.length, 1, deck);
    // Thrown after the deck is stored: the server has it, but the form never learns its id.
    if (isLost) throw new Error(OFFLINE);
    return deck;
  });
  const deck = { id: null, name: 'Main ', combos: [{ blade: 'Dran Sword', bit: 'Flat' }], isPublic: false };

  const form = createDeckSaver();
  await expect(form.save(deck)).rejects.toThrow(OFFLINE);
  await expect(form.save({ ...deck, name: 'Attack' })).rejects.toThrow(OFFLINE);
  expect(decks).toMatchObject([{ id: 'deck 1', name: 'Attack' }]);

  // Left for another form, with the same deck in it.
  isLost = false;
  // A new saver has no earlier list to compare with, so it makes deck 2 although deck 1 has the
  // same content.
  await createDeckSaver().save({ ...deck, name: 'Attack' });
  await form.save(deck);
  expect(decks).toMatchObject([
    { id: 'deck 1', name: 'Main' },
    { id: 'deck 2', name: 'Attack' },
  ]);
});
