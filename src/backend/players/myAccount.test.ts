/*
 * Checks for whom the remembered account can be seen and what a profile save sends. Storage, the
 * signed-in user, the auth client and the server calls are replaced, and the tests play sign-in
 * and sign-out through one shared object.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { callRpc, readRpc } from '../client/request';
import { fetchMyPlayerAccount, peekMyPlayerAccount, saveMyPlayerAccount } from './myAccount';

/**
 * Hoisted because the mocks use it while the imports above load: the account module hands over its
 * sign-out listener at that moment, before an ordinary const would be initialised.
 */
const phone = vi.hoisted(() => ({ user: 'mia' as string | null, signOut: () => {} }));
vi.mock('../../platform/pageStorage', async () => ({
  deviceTexts: (await import('../../../tests/kit/memoryTexts')).memoryTexts(),
}));
vi.mock('../client/backendClient', () => ({ currentUserId: () => phone.user }));
vi.mock('../signIn/authClient', () => ({
  authClient: { onUserChange: (listener: () => void) => void (phone.signOut = listener) },
}));
// The row helpers stay real, so only the two calls to the server are faked.
vi.mock('../client/request', async (original) => ({
  ...(await original<object>()),
  readRpc: vi.fn(),
  callRpc: vi.fn(),
}));

const row = { handle: 'mia', display_name: 'Mia', join_code: 'KVT-7QF2' };
beforeEach(() => void (phone.user = 'mia'));

test('the account is there at once the next time, for nobody else, and gone after sign-out', async () => {
  vi.mocked(readRpc).mockResolvedValue([row]);
  await fetchMyPlayerAccount();
  expect(peekMyPlayerAccount()).toMatchObject({ handle: 'mia', joinCode: 'KVT-7QF2' });
  phone.user = 'leo';
  expect(peekMyPlayerAccount()).toBeUndefined();
  phone.user = 'mia';
  // Mia is signed in again before the listener runs, so the undefined that follows shows that the
  // stored account was removed and not merely hidden from another user.
  phone.signOut();
  expect(peekMyPlayerAccount()).toBeUndefined();
});

test('an answer that comes after the sign-out is not kept', async () => {
  vi.mocked(readRpc).mockImplementation(async () => {
    // The sign-out happens while the read is under way: the fetch began for 'mia', but the user is
    // null when the answer is to be stored.
    phone.user = null;
    return row;
  });
  await fetchMyPlayerAccount();
  phone.user = 'mia';
  expect(peekMyPlayerAccount()).toBeUndefined();
});

test.each([
  { signatureBey: undefined, sent: undefined, because: 'the stored bey stays' },
  { signatureBey: null, sent: {}, because: 'it is cleared' },
])('a signature bey of $signatureBey is sent as $sent: $because', async ({ signatureBey, sent }) => {
  vi.mocked(callRpc).mockResolvedValue(row);
  const texts = { tagline: null, avatarUrl: null, bannerUrl: null, auraColor: null, signatureCombo: null };
  await saveMyPlayerAccount({ handle: 'mia', displayName: 'Mia', ...texts, signatureBey });
  const [, args] = vi.mocked(callRpc).mock.lastCall!;
  expect(args?.p_signature_bey).toEqual(sent);
  expect(args?.p_tagline).toBe('');
});
