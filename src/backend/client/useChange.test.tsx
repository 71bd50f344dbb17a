/*
 * Runs one change through useChange on top of a real useRead, against a small in-memory server
 * that can go out of reach. The press helper sets the server up, lets the first read finish, makes
 * the change and hands back both the hook's result and what change answered. The table then
 * crosses three things: whether the server took the change, what came back, and whether it can be
 * read afterwards.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useRead } from '../../kit/hooks/useRead';
import { useChange } from './useChange';

// Importers of the request module get this one constant here, so the errors thrown below use the
// same text.
vi.mock('./request', () => ({ OFFLINE: 'offline' }));

/**
 * Shared by read and the tests, so press resets it before rendering.
 */
const server = { likes: false, isReached: true };
const read = async () => {
  if (!server.isReached) throw new Error('offline');
  return server.likes;
};

/** `taken`: the server does it; `answer` is what comes back. */
async function press({ taken, answer, isReached }: { taken: boolean; answer: string | null; isReached: boolean }) {
  Object.assign(server, { likes: false, isReached: true });
  const { result } = renderHook(() => {
    const shown = useRead(read);
    return { read: shown, ...useChange(shown) };
  });
  // Lets the first read finish. With no data yet, a success that can't be read again would have
  // nothing to apply shown to.
  await act(async () => {});
  let isDone = false;
  await act(async () => {
    const work = async () => {
      Object.assign(server, { likes: taken, isReached });
      if (answer !== null) throw new Error(answer);
    };
    isDone = await result.current.change(work, { of: 'deck', isDone: (likes) => likes, shown: () => true });
  });
  return { result, isDone };
}

const says = (text: string): unknown => expect.stringContaining(text);

test.each([
  { taken: true, answer: null, isReached: true, shows: true, refusal: null, because: 'all went well' },
  { taken: true, answer: null, isReached: false, shows: true, refusal: null, because: 'only the reading failed' },
  { taken: true, answer: 'offline', isReached: true, shows: true, refusal: null, because: 'the server has it' },
  { taken: false, answer: 'offline', isReached: true, shows: false, refusal: says('try again'), because: 'it has not' },
  { taken: false, answer: 'Full.', isReached: true, shows: false, refusal: says('Full.'), because: 'it said no' },
  { taken: true, answer: 'offline', isReached: false, shows: false, refusal: says('try again'), because: 'who knows' },
])('taken $taken, answer $answer, then reached $isReached: $because', async ({ shows, refusal, ...given }) => {
  // What change answered and what the screen shows have to agree, hence the same expected value
  // twice.
  const { result, isDone } = await press(given);
  expect([isDone, result.current.data, result.current.refusal?.text ?? null]).toEqual([shows, shows, refusal]);
  expect(result.current.busy).toBeNull();
});

test('a sentence goes as soon as it can be read that it was done after all', async () => {
  const { result } = await press({ taken: true, answer: 'offline', isReached: false });
  // Up to here the refusal stands, because the read after the lost answer failed too. The reload
  // brings true, isDone accepts it, and the hook drops the sentence.
  server.isReached = true;
  await act(async () => {
    await result.current.read.reload();
  });
  expect([result.current.data, result.current.refusal]).toEqual([true, null]);
});
