/*
 * Works out the season points an event gives to accounts and compares them with what a ledger
 * already holds. `pointsAwards` attaches a handle to the points of each entry; `diffPointsAwards`
 * adds up ledger and awards by canonical handle, so each account gets one line with its points
 * before and after.
 */
import { canonHandle } from '../../shared/canonHandle';
import { compareTexts } from '../../shared/compareTexts';
import { championshipPointsByEntry, type ChampionshipPoints } from '../bracket/championshipPointsByEntry';
import type { EventState } from '../model/event';

/** Season points of one entry, for its account. */
export type PointsAward = { playerId: string; handle: string; points: number };

export function pointsAwards(event: EventState, scheme: ChampionshipPoints): PointsAward[] {
  const handles = new Map(event.players.map(({ id, accountHandle }) => [id, accountHandle]));
  return championshipPointsByEntry(event, scheme).flatMap(({ playerId, points }) => {
    const handle = handles.get(playerId);
    // An entry without an account handle gets no award.
    return handle ? [{ playerId, handle, points }] : [];
  });
}

type PointsDiffLine = { handle: string; before: number; after: number; notMember: boolean };

export type PointsDiff = {
  lines: PointsDiffLine[];
  beforeTotal: number;
  afterTotal: number;
  beforePlayers: number;
  afterPlayers: number;
};

/** What a recalculation would change. With `members`, only they are paid. */
export function diffPointsAwards(
  ledger: readonly { handle: string | null; points: number }[],
  awards: readonly PointsAward[],
  members: ReadonlySet<string> | null,
): PointsDiff {
  const byHandle = new Map<string, PointsDiffLine>();
  const lineOf = (name: string): PointsDiffLine => {
    // Spellings with the same canonical handle share a line. `members` is checked against that
    // form, so the set must hold canonical handles.
    const handle = canonHandle(name);
    const line = byHandle.get(handle) ?? { handle, before: 0, after: 0, notMember: false };
    byHandle.set(handle, line);
    return line;
  };
  for (const { handle, points } of ledger) if (handle) lineOf(handle).before += points;
  for (const { handle, points } of awards) {
    const line = lineOf(handle);
    // A non-member's line stays in the result, flagged and with nothing added: 10 points before
    // and an award of 15 show as 10 to 0.
    if (members && !members.has(line.handle)) line.notMember = true;
    else line.after += points;
  }
  const lines = [...byHandle.values()].sort(
    (a, b) => b.after - a.after || b.before - a.before || compareTexts(a.handle, b.handle),
  );
  // Players are counted by non-zero sums, so entries that cancel out to 0 do not count.
  return {
    lines,
    beforeTotal: lines.reduce((sum, line) => sum + line.before, 0),
    afterTotal: lines.reduce((sum, line) => sum + line.after, 0),
    beforePlayers: lines.filter((line) => line.before !== 0).length,
    afterPlayers: lines.filter((line) => line.after !== 0).length,
  };
}
