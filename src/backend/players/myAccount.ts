import { deviceTexts } from '../../platform/pageStorage';
import { currentUserId } from '../client/backendClient';
import { callRpc, firstRow, isRow, listOf, readRpc, textOf } from '../client/request';
import { authClient } from '../signIn/authClient';
import { writeAuthCookie } from '../signIn/sessionCookieStore';
import { accountFromRow, type PlayerAccount } from './playerAccounts';

/* The account as this device last knew it: a player in the queue sees their check-in code before the hall's Wi-Fi
   answers. Kept for one user, and gone with them. */

const KNOWN_KEY = 'kvt_account';

function remember(userId: string | null, account: PlayerAccount | null) {
  // An answer may arrive after the player has signed out.
  if (userId && userId === currentUserId()) {
    deviceTexts.set(KNOWN_KEY, account && JSON.stringify({ userId, account }));
  }
}
authClient?.onUserChange(() => deviceTexts.set(KNOWN_KEY, null));

/** To look at until the answer is there; undefined when this device knows nothing of the user. */
export function peekMyPlayerAccount(): PlayerAccount | undefined {
  try {
    const known: unknown = JSON.parse(deviceTexts.get(KNOWN_KEY) ?? 'null');
    const isMine = isRow(known) && known.userId === currentUserId() && isRow(known.account);
    return isMine ? (known.account as PlayerAccount) : undefined;
  } catch {
    return undefined;
  }
}

/** The signed-in player's own account; null when there is none yet. */
export async function fetchMyPlayerAccount(): Promise<PlayerAccount | null> {
  const userId = currentUserId();
  if (!userId) return null;
  const row = firstRow(await readRpc('get_my_player_account'));
  const account = row && textOf(row.handle) ? accountFromRow(row) : null;
  if (account && !account.joinCode) account.joinCode = await fetchMyJoinCode().catch(() => null);
  remember(userId, account);
  if (account) writeAuthCookie(account.handle);
  return account;
}

const fetchMyJoinCode = async () => textOf(await readRpc('get_my_join_code'));

export type AccountChange = Omit<PlayerAccount, 'verified' | 'tags' | 'joinCode' | 'signatureBey'> & {
  /** Left out, the stored bey stays; null clears it. */
  signatureBey?: PlayerAccount['signatureBey'];
};

/** Makes or changes the player's profile. The server's refusals are sentences or parts of them. */
export async function saveMyPlayerAccount(change: AccountChange): Promise<PlayerAccount> {
  const userId = currentUserId();
  const reply = await callRpc('upsert_my_player_account', {
    p_handle: change.handle,
    p_display_name: change.displayName,
    p_tagline: change.tagline ?? '',
    p_avatar_url: change.avatarUrl ?? '',
    p_banner_url: change.bannerUrl ?? '',
    p_aura_color: change.auraColor ?? '',
    p_signature_combo: change.signatureCombo ?? '',
    ...(change.signatureBey !== undefined && { p_signature_bey: change.signatureBey ?? {} }),
  });
  const account = accountFromRow(firstRow(reply) ?? {});
  remember(userId, account);
  return account;
}

/** How often the player may still change their handle, and the handles that stay reserved for them. */
export type HandleQuota = { handle: string; cap: number; used: number; remaining: number; oldHandles: string[] };

export function parseHandleQuota(row: unknown): HandleQuota | null {
  if (!isRow(row) || typeof row.handle !== 'string') return null;
  const { handle, cap, used, remaining } = row;
  if (!isCount(cap) || !isCount(used) || !isCount(remaining)) return null;
  const oldHandles = listOf(row.old_handles).filter((old): old is string => typeof old === 'string');
  return { handle, cap, used, remaining, oldHandles };
}

const isCount = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** Null when it can't be read. */
export async function fetchMyHandleChanges(): Promise<HandleQuota | null> {
  return parseHandleQuota(await readRpc('my_handle_changes').catch(() => null));
}
