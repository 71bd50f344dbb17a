/*
 * Checks the wording of the sign-out question when offline, with and without events on the device.
 */
import { expect, test, vi } from 'vitest';
import type { AuthApi } from '../../../backend/signIn/useAuth';
import { signOutOfDesk } from './signOutOfDesk';

test('without a network, a player’s phone is asked too, but not told about results on a laptop', async () => {
  // Offline, even an empty unsent list leads to the question, so both calls reach `confirm`.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const confirm = vi.fn((_question: string) => true);
  vi.stubGlobal('confirm', confirm);
  const signOut = vi.fn(async () => {});
  // The same names serve as unsent and as local events; an empty list stands for the phone.
  const leave = (names: string[]) => {
    const localEvents = names.map((name) => ({ id: name, name }));
    return signOutOfDesk({ sendUnsent: async () => names, localEvents }, { signOut } as Partial<AuthApi> as AuthApi);
  };
  await leave([]);
  await leave(['Cup']);
  const [onPhone, onLaptop] = confirm.mock.calls.map(([question]) => question);
  expect(onPhone).not.toContain('laptop');
  expect(onLaptop).toMatch(/“Cup” has been sent yet. Every result stays safe on this laptop/);
  expect(signOut).toHaveBeenCalledTimes(2);
});
