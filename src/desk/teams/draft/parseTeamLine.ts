/*
 * Turns one typed line into a new team, or into the first reason why it cannot be one. The line is
 * split at semicolons, the logo is taken off the end, and what remains is counted and read as
 * members.
 */
import { cutText } from '../../../shared/cutText';
import type { NewTeam } from '../../store/actions/team/teamRoster';
import { LOGO_TOO_LONG, MAX_LOGO_LENGTH, MAX_NAME_LENGTH } from './teamDraft';

/** What "Team; *Captain; Player 2; Player 3; Reserve; logo-url" means, or why it is no team. */
export function parseTeamLine(line: string, size: number): { team: NewTeam } | { error: string } {
  const [name = '', ...fields] = line.split(';').map((field) => field.trim());
  if (!name) return { error: 'no team name' };
  if (name.length > MAX_NAME_LENGTH) return { error: `team name is longer than ${MAX_NAME_LENGTH} characters` };

  // Taken off before the names are counted, or the address would pass for a player.
  const logoUrl = /^https?:\/\//i.test(fields.at(-1) ?? '') ? fields.pop() : undefined;
  if (logoUrl && logoUrl.length > MAX_LOGO_LENGTH) return { error: LOGO_TOO_LONG };

  // Empty fields vanish, so "Red;; Ana" reads like "Red; Ana". A lone "*" stays and is refused
  // below as an empty name.
  const names = fields.filter(Boolean);
  if (names.length > size) {
    return { error: `${names.length} names — at most ${size} (${size - 1} players + 1 reserve)` };
  }
  const stars = names.flatMap((field, index) => (field.startsWith('*') ? [index] : []));
  if (stars.length > 1) return { error: 'more than one ★ captain (*)' };
  const members = names.map(readMember);
  if (members.some((member) => !member.name)) return { error: 'an empty player name' };
  if (names.length < size - 1) {
    return { error: `only ${names.length} player${names.length === 1 ? '' : 's'} — a team needs ${size - 1}` };
  }
  // Only a full line has a reserve: with size 4, four names give row 3 and three names give -1.
  const reserve = names.length === size ? size - 1 : -1;
  return { team: { name, ...(logoUrl && { logoUrl }), members, captain: stars[0] ?? 0, reserve } };
}

/** "*Ana @storm.ana": a captain with a handle. */
function readMember(field: string): { name: string; handle?: string } {
  const text = field.replace(/^\*/, '').trim();
  // Split off before the name is cut, so a long name cannot cost the player the handle.
  const handle = /@([\w.-]+)$/.exec(text);
  const name = cutText((handle ? text.slice(0, handle.index) : text).trim(), MAX_NAME_LENGTH);
  return { name, ...(handle && { handle: handle[1]! }) };
}

/** How a line is written, for a roster of this many rows. */
export function teamLineFormat(size: number): string {
  // The captain is the first player, so size 4 adds Player 2 and Player 3.
  const players = Array.from({ length: size - 2 }, (_, index) => `Player ${index + 2}`);
  return ['Team', '*Captain', ...players, 'Reserve', 'logo-url'].join('; ');
}
