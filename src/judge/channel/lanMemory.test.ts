/*
 * Runs the laptop address memory against an in-memory localStorage that is new for each test: how
 * many events and days it keeps, and in which order the open event's addresses come back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  currentLanCandidates,
  loadLanCandidates,
  refreshLanCandidates,
  rememberedLanCandidates,
  rememberLanCandidates,
} from './lanMemory';

const DAY = 24 * 60 * 60 * 1000;

beforeEach(() => {
  const texts = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, value: string) => texts.set(key, value),
  });
});
afterEach(() => vi.unstubAllGlobals());

test('a phone remembers the laptops of its last four events for a week', () => {
  ['AAAAAA', 'BBBBBB', 'CCCCCC', 'DDDDDD', 'EEEEEE'].forEach((code, day) =>
    rememberLanCandidates(code, [`10.0.0.${day + 1}:7890`, 'somewhere'], day * DAY),
  );
  // Five days old is still within the week: the fifth code pushed this one out, as the oldest.
  expect(rememberedLanCandidates('AAAAAA', 5 * DAY)).toEqual([]);
  // The code is normalized for the lookup, and 'somewhere' was dropped as no address.
  expect(rememberedLanCandidates('bbb-bbb', 5 * DAY)).toEqual(['10.0.0.2:7890']);
  // Stored on day 1, so eight days old by now.
  expect(rememberedLanCandidates('BBBBBB', 9 * DAY)).toEqual([]);
});

test('the address that answered comes first, and brings the laptop’s others', () => {
  loadLanCandidates('AAAAAA', '?lan=10.0.0.1:7890,10.0.0.2:7890');
  refreshLanCandidates('AAAAAA', '10.0.0.2:7890', ['10.0.0.3:7890']);
  expect(currentLanCandidates()).toEqual(['10.0.0.2:7890', '10.0.0.3:7890']);
  expect(loadLanCandidates('AAAAAA', '')).toEqual(['10.0.0.2:7890', '10.0.0.3:7890']);
  expect(loadLanCandidates('BBBBBB', '')).toEqual([]);
});
