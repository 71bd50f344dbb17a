import { expect, test, vi } from 'vitest';
import { callRpc, OFFLINE, readRpc, type Row } from '../client/request';
import { upsertDeck } from './playerDecks';

vi.mock('../client/backendClient', () => ({ currentUserId: () => 'mia' }));
vi.mock('../signIn/authClient', () => ({ authClient: null }));
vi.mock('../client/request', async (original) => ({
  ...(await original<object>()),
  readRpc: vi.fn(),
  callRpc: vi.fn(),
}));

test('a new deck whose answer was lost is sent again: one deck, as it was entered last', async () => {
  const decks: Row[] = [];
  vi.mocked(readRpc).mockImplementation(async () => decks);
  vi.mocked(callRpc).mockImplementation(async (_, { p_id, p_name, p_combos } = {}) => {
    const [{ blade, bit }] = p_combos as [Row];
    const deck = { id: p_id ?? `deck ${decks.length + 1}`, name: p_name, combos: [{ bit, blade }] };
    decks.splice(p_id ? decks.findIndex(({ id }) => id === p_id) : decks.length, 1, deck);
    if (decks.length === 1 && !p_id) throw new Error(OFFLINE);
    return deck;
  });
  const deck = { id: null, name: 'Main', combos: [{ blade: 'Dran Sword', bit: 'Flat' }], isPublic: false };
  await expect(upsertDeck(deck)).rejects.toThrow(OFFLINE);
  await upsertDeck({ ...deck, name: 'Attack' });
  expect(decks).toMatchObject([{ id: 'deck 1', name: 'Attack' }]);
  await upsertDeck(deck);
  expect(decks).toHaveLength(2);
});
