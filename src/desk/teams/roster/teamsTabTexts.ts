/*
 * Makes the search test and the wording for a list of teams from the event passed in; nothing here
 * changes the event. The two questions count matches through the engine and only return text, so
 * asking and acting are left to the caller.
 */
import type { EventState } from '../../../engine/model/event';
import { findTeam, hasKnockout } from '../../../engine/model/findInEvent';
import { openRoundRobinMatches, walkoverLosses } from '../../../engine/team/openRoundRobinMatches';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';
import { entryName } from '../official/officialRoster';

/** By name, by desk number ("t12" and "12"), by any player's name or handle. */
export function matchesSearch(t: EventState, id: string, regNo: ReadonlyMap<string, number>, search: string): boolean {
  const text = search.trim().toLowerCase();
  if (!text || entryName(t, id).toLowerCase().includes(text)) return true;
  // The whole number must match: `t12` and `12` find desk number 12, `1` does not.
  if (String(regNo.get(id)) === text.replace(/^t/, '')) return true;
  const members = findTeam(t, id)?.members ?? [];
  // The line break keeps a search from matching the end of a name joined to the start of a handle.
  return members.some(({ name, handle = '' }) => `${name}\n${handle}`.toLowerCase().includes(text));
}

const EXAMPLE = ['Storm', '*Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay'];

/**
 * A size of 3 gives the first five items, `Storm; *Ana; Ben; Cem; Dia`; above 4 all seven are
 * used.
 */
export const exampleLine = (size: number) => EXAMPLE.slice(0, size > 4 ? 7 : 5).join('; ');

/** Null when there is nothing to ask: nothing changes but the team's place. */
export function reinstateQuestion(t: EventState, id: string, isCrowned: boolean): string | null {
  const losses = walkoverLosses(t, id);
  if (losses === 0) return null;
  const count = `${losses} walkover loss${losses === 1 ? '' : 'es'}`;
  const question = `Reinstate ${entryName(t, id)}?\n\n`;
  // A final round robin gets a text that promises no replays; `isCrowned` picks the reason when
  // both hold.
  if (isCrowned || hasKnockout(t)) {
    const why = isCrowned ? 'The event is complete' : 'The knockout has started';
    return `${question}${why}, so the round robin is final: their ${count} stay as they are.`;
  }
  const [become, matches] = losses === 1 ? ['becomes', 'a match'] : ['become', 'matches'];
  return `${question}Their ${count} ${become} ${matches} to play again (the walkovers they won stay).`;
}

export function walkoverQuestion(t: EventState, id: string): string {
  const name = entryName(t, id);
  const left = openRoundRobinMatches(t, id);
  // An event without a format takes the board count for the forfeit score from the 3v3 preset.
  const { boards } = t.format ?? TEAM_FORMAT_3V3;
  // Singular only for exactly 1, so 0 reads as `0 matches`.
  const [es, isWin] = left === 1 ? ['', 'is a win'] : ['es', 'are wins'];
  return `Give the opponents of ${name} walkovers instead?\n\n${name} was withdrawn on a desk that was not reloaded, so their opponents get ${boards}–0 forfeits (the old rule). With walkovers, the ${left} match${es} they have left ${isWin} for the opponent with no boards, like every other drop. Forfeits already recorded stay.`;
}
