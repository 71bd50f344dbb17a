/*
 * Flattens the statistics of a team event into one row per award and winner, and relates these
 * rows to player accounts. Each row carries the handle from the roster in canonical form, which is
 * the key into the looked-up accounts. From there a row can be worded for the desk, or compared
 * with awards stored on profiles to find those without a matching row.
 */
import type { ResolvedHandle } from '../../../backend/players/playerAccounts';
import type { TeamAwardOnProfile } from '../../../backend/players/playerAwards';
import type { EventState } from '../../../engine/model/event';
import type { AwardKey } from '../../../engine/stats/awardCatalog';
import { eventStats } from '../../../engine/stats/eventStats';
import { canonHandle } from '../../../shared/canonHandle';

/** An award and one of its winners. */
export type AwardRow = {
  award: AwardKey;
  name: string;
  /** As the roster has it; empty without one. */
  typed: string;
  value: number;
  provisional: boolean;
};

/** The accounts behind typed handles; undefined while they are looked up, null when that failed. */
export type Accounts = ReadonlyMap<string, ResolvedHandle> | null | undefined;

/**
 * An award shared by two winners gives two rows with the same key and value, and one without
 * winners gives none.
 */
export function awardRows(event: EventState, championId: string): AwardRow[] {
  const { awards, players } = eventStats(event, { championId });
  const byKey = new Map(players.map((player) => [player.key, player]));
  return awards.flatMap(({ key: award, winners, value, provisional }) =>
    winners.map((winner) => {
      // Winners are only keys. One that is missing among the players still gets a row, named "?"
      // and with no handle.
      const { name = '?', handle = '' } = byKey.get(winner) ?? {};
      return { award, name, typed: canonHandle(handle), value, provisional };
    }),
  );
}

/**
 * Null covers an empty handle, accounts that aren't there yet and a handle without an account. A
 * caller that has to tell these apart must test for them first, as handleText does.
 */
export const accountOf = ({ typed }: AwardRow, accounts: Accounts) => (typed && accounts?.get(typed)?.handle) || null;

/**
 * Both handles are made canonical, so "Old_Ron" equals "old_ron". Value and provisional state are
 * not compared: a changed score still counts as the same award.
 */
export const isSameAward = (stored: TeamAwardOnProfile, handle: string | null, award: string) =>
  handle !== null && stored.award === award && canonHandle(stored.handle) === canonHandle(handle);

/** Awards on profiles of players who have not won them, or not any more. */
export const staleAwards = (stored: TeamAwardOnProfile[], rows: AwardRow[], accounts: Accounts) =>
  accounts ? stored.filter((one) => !rows.some((row) => isSameAward(one, accountOf(row, accounts), row.award))) : [];

/** What the roster's handle stands for today. */
export function handleText(row: AwardRow, accounts: Accounts): string {
  const { typed } = row;
  if (!typed) return 'no @handle on the roster — add it in Teams';
  if (accounts === undefined) return `@${typed} …`;
  if (accounts === null) return `@${typed} — couldn't check (offline?) — reopen this tab to retry`;
  // The accounts are a map from here on and the handle isn't empty, so null now means that no
  // account was found.
  const current = accountOf(row, accounts);
  if (!current) return `@${typed} — no Korvanta account`;
  return `@${typed}${canonHandle(current) === typed ? '' : ` → @${current}`} ✓`;
}

/**
 * Takes the handle without its @, which is added here. A reason not listed is shown as it is, and
 * null becomes "Not saved (error).".
 */
export function awardFailureText(reason: string | null, handle: string): string {
  switch (reason) {
    case 'no_account':
      return `@${handle} is not a Korvanta account.`;
    case 'older_rules':
      return 'A newer console already stored these awards — reload this tab.';
    case 'offline':
      return 'Offline — try again when connected.';
    default:
      return `Not saved (${reason ?? 'error'}).`;
  }
}
