import { makeSure } from '../../backend/client/request';
import { fetchMyPlayerAccount, saveMyPlayerAccount, type AccountChange } from '../../backend/players/myAccount';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import type { DeckCombo } from '../../engine/model/event';
import { normalizeCombo, slotValue } from '../../gear/comboSlots';
import type { IntegratedSets } from '../../gear/partsIndex';
import { handleOf } from './handleRules';

/** What the editor's fields hold; an empty text stands for none. */
export type ProfileDraft = {
  handle: string;
  displayName: string;
  tagline: string;
  avatarUrl: string;
  bannerUrl: string;
  auraColor: string;
  signatureCombo: string;
  signatureBey: DeckCombo | null;
};

const TEXT_FIELDS = [
  'handle',
  'displayName',
  'tagline',
  'avatarUrl',
  'bannerUrl',
  'auraColor',
  'signatureCombo',
] as const;

export const draftOf = (account: PlayerAccount | null): ProfileDraft => ({
  handle: account?.handle ?? '',
  displayName: account?.displayName ?? '',
  tagline: account?.tagline ?? '',
  avatarUrl: account?.avatarUrl ?? '',
  bannerUrl: account?.bannerUrl ?? '',
  auraColor: account?.auraColor || 'gold',
  signatureCombo: account?.signatureCombo ?? '',
  signatureBey: account?.signatureBey ?? null,
});

const BLADE_SLOTS = ['blade', 'mainBlade', 'overBlade', 'metalBlade'];
const NO_BLADE = 'Your signature bey needs a Blade — pick one first (on a CX bey, the Main Blade).';

/** The bey as it is stored: only what its slots show, and null when they show nothing. */
export function signatureToSave(bey: DeckCombo | null, integrated: IntegratedSets | null): DeckCombo | null {
  const saved = normalizeCombo(bey ?? {}, integrated);
  if (Object.keys(saved).every((key) => key === 'system')) return null;
  if (!BLADE_SLOTS.some((slot) => slotValue(saved, slot))) throw new Error(NO_BLADE);
  return saved;
}

/**
 * Saves what was typed over the account that the form was filled from. The account is read again first: another device
 * may have made a profile meanwhile, which then is `found` and nothing is written, or changed fields that were left
 * alone here, which stay as it saved them. One with the handle that was typed is this form's own: its answer got lost.
 */
export async function saveProfile(
  change: AccountChange,
  filledFrom: PlayerAccount | null,
): Promise<{ saved: PlayerAccount } | { found: PlayerAccount }> {
  const current = await fetchMyPlayerAccount();
  const sent = { ...change, handle: handleOf(change.handle) };
  if (current && !filledFrom && current.handle !== sent.handle) return { found: current };
  const [before, now] = [draftOf(filledFrom), draftOf(current)];
  for (const field of TEXT_FIELDS) if (current && sent[field] === before[field]) sent[field] = now[field];
  return { saved: await makeSure(() => saveMyPlayerAccount(sent)) };
}
