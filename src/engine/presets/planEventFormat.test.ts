/*
 * Checks which kind, configuration and ops a format choice leads to, for 1v1 events and for teams
 * of 3 and 5. The plan cases go through the `plan` helper, which chains `formatChoiceToPlan` and
 * `planEventFormat` on the default configuration. The ops are also run through `checkPayload`, so
 * a plan can't drift from what the log accepts. The last table tests the accepted-count suffix on
 * its own.
 */
import { expect, test } from 'vitest';
import type { EventConfig } from '../model/event';
import { checkPayload } from '../ops/formats';
import { acceptedCountSuffix } from './acceptedCountSuffix';
import { FORMAT_KEYS } from './formatChoices';
import { formatChoiceToPlan, planEventFormat, type FormatPlanInput } from './planEventFormat';
import { defaultTournamentConfig } from './soloDefaults';

/**
 * A fixed id lets the round-robin ops be compared whole.
 */
const newDrawId = () => 'abcd1234';
/**
 * `more` is spread last, so a case can override what the choice gave. The choice must be a format
 * key, because the null for other texts is asserted away.
 */
const plan = (choice: string, teamSize: number | null, more: Partial<FormatPlanInput> = {}) =>
  planEventFormat({ ...formatChoiceToPlan(choice, teamSize, defaultTournamentConfig())!, ...more }, newDrawId);

// `swiss_only` gets topCut 0 although 16 is asked for, since the size matters only with a
// knockout. The unsupported case keeps the topCut of 4 from the default configuration.
test.each<{ choice: string; size: number | null; more?: Partial<FormatPlanInput>; kind: string; config: object }>([
  { choice: 'swiss', size: null, more: { koSize: 16 }, kind: 'legacy-solo', config: { topCut: 16, autoTopCut: false } },
  { choice: 'swiss_only', size: null, more: { koSize: 16 }, kind: 'legacy-solo', config: { topCut: 0 } },
  { choice: 'double', size: null, kind: 'legacy-bracket', config: { bracketOnly: true, topCut: 0, placements: 4 } },
  { choice: 'groups', size: null, more: { koSize: 4 }, kind: 'phases', config: { topCut: 4, placements: 3 } },
  { choice: 'single', size: 3, kind: 'legacy-team-ko', config: { topCut: 8, scoring: { firstTo: 2 } } },
  { choice: 'groups', size: 5, kind: 'legacy-team-groups', config: { topCut: 8, scoring: { firstTo: 3 } } },
  { choice: 'double', size: 5, kind: 'unsupported', config: { topCut: 4 } },
])('$choice for teams of $size is planned as $kind', ({ choice, size, more, kind, config }) => {
  // A partial match: keys that a case leaves out are not checked.
  expect(plan(choice, size, more)).toMatchObject({ kind, config });
});

// The order of the types counts as well. Size 5 has one op more than size 3, the clinch rule,
// which `teamRuleOps` adds where the preset counts to the clinch.
test.each([
  { size: 5, types: ['SET_FORMAT', 'SET_RANK_RULE', 'SET_CLINCH_RULE', 'UPDATE_CONFIG', 'SET_PHASES'] },
  { size: 3, types: ['SET_FORMAT', 'SET_RANK_RULE', 'UPDATE_CONFIG', 'SET_PHASES'] },
  { size: null, types: [] },
])('the ops of a Swiss for teams of $size: $types', ({ size, types }) => {
  expect(plan('swiss', size).ops.map((op) => op.type)).toEqual(types);
});

test('the log takes every op of every plan', () => {
  const ops = [null, 3, 5].flatMap((size) => FORMAT_KEYS.flatMap((choice) => plan(choice, size).ops));
  // Without this, an empty list would skip the loop and the test would pass having checked
  // nothing.
  expect(ops.length).toBeGreaterThan(0);
  for (const op of ops) expect(checkPayload(op.type, op.payload), op.type).not.toBeNull();
});

// 2.9 is rounded down to 2, and 20 and 0 brackets are pulled to the limits 16 and 1. `groups_only`
// has no knockout, so its patch has no `advance` even when asked for one.
test.each([
  { asked: { brackets: 20, advance: 2.9 }, choice: 'groups', patch: { brackets: 16, advance: 2 } },
  { asked: { brackets: 0, advance: 2 }, choice: 'groups_only', patch: { brackets: 1 } },
])('a round robin asked for $asked gets $patch', ({ asked, choice, patch }) => {
  const first = { first: 'rr', ko: choice === 'groups', drawId: 'abcd1234' };
  expect(plan(choice, null, asked).ops).toEqual([{ type: 'SET_PHASES', payload: { patch: { ...first, ...patch } } }]);
});

test('a straight bracket that becomes a team event says that it no longer is one', () => {
  const base: EventConfig = { ...defaultTournamentConfig(), bracketOnly: true };
  // An explicit false is needed here; the default configuration has no such key, so nothing is
  // written for it below.
  expect(plan('groups', 3, { base }).config.bracketOnly).toBe(false);
  expect(plan('groups', 3).config).not.toHaveProperty('bracketOnly');
});

// 6 players for 5 places are shown as 5/5, `needed` is the total where there is no size, and
// without a player count nothing is added.
test.each([
  { notice: { players: 2, size: 3, needed: 4 }, text: ' (2/3 accepted + reserve)' },
  { notice: { players: 6, size: 5 }, text: ' (5/5 accepted)' },
  { notice: { players: 1, needed: 5 }, text: ' (1/5 accepted)' },
  { notice: { size: 3 }, text: '' },
])('the notice $notice ends "$text"', ({ notice, text }) => expect(acceptedCountSuffix(notice)).toBe(text));
