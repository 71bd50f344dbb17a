/*
 * Checks which stored orders each patch sets, forgets or leaves alone. The rows share one format
 * that holds an order under every key in kept, and the whole patch is compared, so a key forgotten
 * by mistake fails just like one that was missed.
 */
import { expect, test } from 'vitest';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';
import { clearedGroupOrder, cutTieOrderPatch, groupTieOrderPatch, overallTieOrderPatch } from './tieOrder';

/**
 * '10:6:0' is here because it starts with the same digit as group 1: matching without the colon
 * would wrongly forget it. The keys with "o" belong to ties between groups.
 */
const kept = ['1:6:2', '1:5:0', '10:6:0', '0:5:0', 'B', '1', 'o18:4', 'o18:7', 'o17:4'];
const format = { ...TEAM_FORMAT_3V3, tieOrder: Object.fromEntries(kept.map((key) => [key, ['x', 'y']])) };
const row = { w: 1, l: 1, boardDiff: 0, pointDiff: 0, rank: 1, why: '', qualifies: false };
/**
 * The only tie this group has now is '1:6:2', which makes '1:5:0' stale.
 */
const group = { group: 1, rows: [{ ...row, teamId: 'x', tieKey: '1:6:2' }] };

test.each([
  {
    patch: groupTieOrderPatch(format, group, '1:6:2', ['y', 'x']),
    is: { '1:6:2': ['y', 'x'], '1:5:0': null },
    because: 'a result came in since 1:5:0, and 10 is another group',
  },
  {
    patch: clearedGroupOrder(format, 1),
    is: { '1:6:2': null, '1:5:0': null, B: null, 1: null },
    because: 'older events ordered the whole group, by number or letter',
  },
  { patch: clearedGroupOrder(format, 3), is: null, because: 'nothing is ordered there' },
  {
    patch: overallTieOrderPatch(format, 'o18:4', ['y', 'x']),
    is: { 'o18:4': ['y', 'x'], 'o17:4': null },
    because: 'the other tie of today stays ordered',
  },
  {
    patch: cutTieOrderPatch(format, 'o18:4', ['y', 'x']),
    is: { 'o18:4': ['y', 'x'], 'o18:7': null, 'o17:4': null },
    because: 'only the cut matters to a knockout',
  },
])('$is: $because', ({ patch, is }) => expect(patch).toEqual(is));
