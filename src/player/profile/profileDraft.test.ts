/*
 * Pins down how a profile form is turned into a save, with the backend replaced by mocks. The
 * first tests cover the signature: trimmed to its slots, null when empty, refused without a blade.
 * The others cover saveProfile, whose second argument is the account the form started from, or
 * null for a new profile, and which is checked against what the backend holds now.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fetchMyPlayerAccount, saveMyPlayerAccount } from '../../backend/players/myAccount';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import type { DeckCombo } from '../../engine/model/event';
import { draftOf, saveProfile, signatureToSave } from './profileDraft';

// Vitest lifts this call above the imports, so profileDraft gets the mocked functions too.
vi.mock('../../backend/players/myAccount', () => ({ fetchMyPlayerAccount: vi.fn(), saveMyPlayerAccount: vi.fn() }));
// Also drops the answers set up by the test before, so none is carried over.
beforeEach(() => vi.resetAllMocks());

const mia = { handle: 'mia', displayName: 'Mia' } as PlayerAccount;
/**
 * Gives the form as draftOf fills it for mia, with the changes on top and without the signature,
 * which saveProfile is not given here.
 */
const typed = (change: object) => {
  const { signatureBey: _, ...texts } = { ...draftOf(mia), ...change };
  return texts;
};

// The system is worked out from the parts. An over blade makes it CX6, where the plain blade has
// no slot and is dropped, and a blade of blanks counts as empty.
test.each<{ bey: DeckCombo | null; saved: DeckCombo | null }>([
  { bey: { blade: 'Dran Sword', ratchet: '3-60' }, saved: { system: 'BX', blade: 'Dran Sword', ratchet: '3-60' } },
  { bey: { overBlade: 'Break', blade: 'Dran Sword' }, saved: { system: 'CX6', overBlade: 'Break' } },
  { bey: { system: 'CX', blade: ' ' }, saved: null },
  { bey: null, saved: null },
])('a signature is saved as its slots show it: $bey', ({ bey, saved }) => {
  expect(signatureToSave(bey, null)).toEqual(saved);
});

test('a signature without any blade is refused', () => {
  expect(() => signatureToSave({ lockChip: 'Dran', bit: 'Flat' }, null)).toThrow('needs a Blade');
});

test('a profile made on another device is found, not written over', async () => {
  vi.mocked(fetchMyPlayerAccount).mockResolvedValue(mia);
  expect(await saveProfile(typed({ handle: 'other' }), null)).toEqual({ found: mia });
  expect(saveMyPlayerAccount).not.toHaveBeenCalled();
});

test('a new profile whose answers get lost is this form’s own, and saved again', async () => {
  vi.mocked(fetchMyPlayerAccount).mockResolvedValue(mia);
  // Only the first save fails. The account read back has the handle that " Mia" comes down to, so
  // the result is saved and not found.
  vi.mocked(saveMyPlayerAccount).mockRejectedValueOnce(new Error('offline')).mockResolvedValue(mia);
  expect(await saveProfile(typed({ handle: ' Mia' }), null)).toEqual({ saved: mia });
});

test('nothing is written while the profile can not be read', async () => {
  vi.mocked(fetchMyPlayerAccount).mockRejectedValue(new Error('offline'));
  await expect(saveProfile(typed({}), mia)).rejects.toThrow('offline');
  expect(saveMyPlayerAccount).not.toHaveBeenCalled();
});

test.each([
  {
    typed: {},
    sent: { handle: 'mia_new', avatarUrl: '/new.jpg' },
    because: 'what was left alone stays as the other saved it',
  },
  {
    typed: { handle: 'mia_three', avatarUrl: '/own.jpg' },
    sent: { handle: 'mia_three', avatarUrl: '/own.jpg' },
    because: 'it was changed here too',
  },
])('another device saved meanwhile, and this one sends $sent: $because', async ({ typed: change, sent }) => {
  // Three versions meet here: mia as the form first saw it, the stored one changed elsewhere, and
  // the typed one. A field that still equals the first takes the stored value.
  vi.mocked(fetchMyPlayerAccount).mockResolvedValue({ ...mia, handle: 'mia_new', avatarUrl: '/new.jpg' });
  await saveProfile(typed(change), mia);
  expect(saveMyPlayerAccount).toHaveBeenCalledWith(expect.objectContaining(sent));
});
