/*
 * Checks the wording of teamMatchNotes, one match per row. The shorthand result is turned into an
 * event by teamEventWhere, the first match of its first round is taken, and the texts of its notes
 * are joined with " · " and compared as one string. This pins the order of the notes too, but not
 * their tones.
 */
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../../tests/kit/teamEventWhere';
import { TEAM_FORMATS } from '../../../engine/team/teamFormatPreset';
import { teamMatchNotes } from './teamMatchNotes';

const teams = { red: 'ron rio ria', blue: 'ben bea bo' };
/**
 * The same format twice, differing in countTo: after 3-1 the first reports board 5 as skipped, the
 * second as missing.
 */
const clinch = TEAM_FORMATS[5];
const played = { ...TEAM_FORMATS[5], countTo: 'played' } as const;

test.each([
  { swiss: 'red v blue', table: 3, says: 'table 3 · No judge yet' },
  { swiss: 'red 1:0 blue', judge: 'Kim', says: '📱 Judge: Kim · live' },
  { swiss: 'red 3-1 blue', format: clinch, says: 'final · ended at 3 — board 5 skipped' },
  { swiss: 'red 3-0 blue', format: clinch, says: 'final · ended at 3 — boards 4–5 skipped' },
  { swiss: 'red 3-1 blue', format: played, says: 'final · board 5 missing' },
  { swiss: 'red 1-0 blue', says: 'final · invalid — re-enter' },
  { knockout: 'red 3-0 blue', says: 'final · invalid — re-enter' },
  { knockout: 'red v blue', format: { finalBo: 5 } as const, says: 'No judge yet · best of 5' },
  { swiss: 'red wo blue', judge: 'Kim', says: 'walkover · blue withdrew — the win, no boards' },
  { swiss: 'red bye', says: 'bye — straight through' },
])('$swiss $knockout: $says', ({ swiss, knockout, format, table, judge, says }) => {
  const event = teamEventWhere({
    teams,
    format,
    swiss: swiss ? [swiss] : [],
    knockout: knockout ? [`winners 1: ${knockout}`] : [],
  });
  // Set on a copy, and null when the row names no table, so a table number appears in the text
  // only where the row asks for it.
  const match = { ...event.rounds[0]!.matches[0]!, tableNo: table ?? null };
  const notes = teamMatchNotes(event, match, knockout ? 'knockout' : 'swiss', judge);
  expect(notes.map(({ text }) => text).join(' · ')).toBe(says);
});
