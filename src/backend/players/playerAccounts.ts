/*
 * Looks up player accounts on the server and turns its rows into typed objects. Search tries a
 * check-in code first and then falls back to names, while the two resolve functions translate
 * whole lists in one call. The row converters fill a missing handle or display name with empty
 * text and leave other missing texts null.
 */
import { canonHandle } from '../../shared/canonHandle';
import { getBackend } from '../client/backendClient';
import { isRpcMissing } from '../client/backendErrors';
import { firstRow, isRow, listOf, readRpc, rowsOf, textOf, type Row } from '../client/request';

export type AccountSummary = {
  handle: string;
  displayName: string;
  avatarUrl: string | null;
  auraColor: string | null;
};

export type PlayerAccount = AccountSummary & {
  tagline: string | null;
  bannerUrl: string | null;
  signatureCombo: string | null;
  signatureBey: Record<string, string> | null;
  verified: boolean;
  tags: string[];
  joinCode: string | null;
};

export function summaryFromRow(row: Row): AccountSummary {
  return {
    handle: textOf(row.handle) ?? '',
    displayName: textOf(row.display_name) ?? '',
    avatarUrl: textOf(row.avatar_url),
    auraColor: textOf(row.aura_color),
  };
}

export function accountFromRow(row: Row): PlayerAccount {
  return {
    ...summaryFromRow(row),
    tagline: textOf(row.tagline),
    bannerUrl: textOf(row.banner_url),
    signatureCombo: textOf(row.signature_combo),
    signatureBey: isRow(row.signature_bey) ? (row.signature_bey as Record<string, string>) : null,
    verified: Boolean(row.verified),
    tags: listOf(row.tags),
    joinCode: textOf(row.join_code),
  };
}

/**
 * Four letters or digits in either case, with or without "kvt" and spaces or hyphens before them:
 * "7QX2", "kvt7qx2" and "KVT - 7QX2" match. So does a plain name like "Nova", which is why a code
 * that finds nobody must go on to the search.
 */
const JOIN_CODE = /^(?:kvt[\s-]*)?[a-z0-9]{4}$/i;

/** By check-in code when the text looks like one, else by name and handle. */
export async function searchPlayerAccounts(query: string): Promise<AccountSummary[]> {
  const text = query.trim();
  if (!text) return [];
  if (JOIN_CODE.test(text)) {
    // A failed code lookup counts as nobody found, so the search below still runs; a failure of
    // that search does reach the caller.
    const found = firstRow(await readRpc('find_player_by_code', { p_code: text }).catch(() => null));
    if (found && textOf(found.handle)) return [summaryFromRow(found)];
  }
  return rowsOf(await readRpc('search_player_accounts', { p_query: text })).map(summaryFromRow);
}

export type ResolvedHandle = { handle: string; avatarUrl: string | null; auraColor: string | null };

/**
 * The current handles of old or new ones, keyed by the canonical form of what was asked. Null means that the lookup
 * failed; a handle that is absent from the map has no account.
 */
export async function resolveHandles(
  handles: string[],
  { missingOk = false } = {},
): Promise<Map<string, ResolvedHandle> | null> {
  // Spellings with the same canonical form are asked once, and empty ones are dropped. If nothing
  // is left, the answer is an empty map, not null.
  const asked = [...new Set(handles.map(canonHandle).filter(Boolean))];
  if (asked.length === 0) return new Map();
  try {
    if (!(await getBackend())) return null;
    const rows = rowsOf(await readRpc('resolve_handles', { p_handles: asked }));
    return new Map(
      rows
        .filter((row) => textOf(row.handle))
        .map((row) => [canonHandle(textOf(row.input) ?? ''), summaryFromRow(row)]),
    );
  } catch (error) {
    // With missingOk, a server that lacks the procedure gives an empty map, which reads as "no
    // accounts"; other errors still give null.
    return missingOk && isRpcMissing(error) ? new Map() : null;
  }
}

/**
 * A row without an account stays in the list with a null handle, whereas resolveHandles leaves it
 * out.
 */
export type ResolvedAccount = {
  input: string;
  handle: string | null;
  displayName: string | null;
  avatarUrl: string | null;
  auraColor: string | null;
};

/** Which account each name of a pasted list stands for. */
export async function resolvePlayerAccounts(names: string[]): Promise<ResolvedAccount[]> {
  if (names.length === 0) return [];
  return rowsOf(await readRpc('resolve_player_accounts', { p_names: names })).map((row) => ({
    input: textOf(row.input) ?? '',
    handle: textOf(row.handle),
    displayName: textOf(row.display_name),
    avatarUrl: textOf(row.avatar_url),
    auraColor: textOf(row.aura_color),
  }));
}
