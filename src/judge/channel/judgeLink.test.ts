/*
 * Checks the ties between an event, its desks and its phones: the code worked out from the event
 * id, the key a laptop stores, and the link that carries both. Tables pin single inputs to
 * results, while the key tests pass in their own storage or take the browser's away. A link is
 * also built and read back, so that writer and reader can't drift apart.
 */
import { expect, test, vi } from 'vitest';
import { memoryTexts } from '../../../tests/kit/memoryTexts';
import {
  classifyJudgeLink,
  hubHash,
  judgeCodeForEvent,
  judgeJoinLink,
  judgeKeyForCode,
  judgeKeyForEvent,
  keyFromJudgeLink,
  lanLinkSuffix,
  parseLanCandidate,
  parseLanList,
  saveJudgeKey,
} from './judgeLink';

// Each symbol takes five of the hash's low 30 bits. The empty id hashes to 0x811c9dc5, whose
// groups 0, 17, 25, 7, 14 and 5 pick "0HS7E5". Desks work codes out on their own, so a changed
// result would part them from phones holding the earlier code.
test.each([
  ['abc', 'D4F-T8B'],
  ['', '0HS-7E5'],
])('the event %j has the code %s', (eventId, code) => expect(judgeCodeForEvent(eventId)).toBe(code));

test('a laptop keeps its key, and has none where it cannot keep it', () => {
  const texts = memoryTexts();
  const key = judgeKeyForEvent('e1', texts);
  expect(key).toMatch(/^[0-9a-f]{32}$/);
  expect(judgeKeyForEvent('e1', texts)).toBe(key);
  expect(judgeKeyForEvent('e1', { get: () => null, set: () => false })).toBe('');
  expect(hubHash(key)).toMatch(/^[0-9a-f]{8}$/);
  expect(hubHash('')).toBeUndefined();
});

test('where the browser stores nothing, the key of a scanned link lasts as long as the page', () => {
  vi.stubGlobal('localStorage', null);
  // Both spellings normalize to one storage place, so the key is found under either.
  expect(saveJudgeKey('d4f-t8b', 'ab12')).toBe(false);
  expect(judgeKeyForCode('D4FT8B')).toBe('ab12');
});

test.each([
  ['192.168.001.20:07890', '192.168.1.20:7890'],
  ['172.31.255.255:65535', '172.31.255.255:65535'],
  ['172.31.255.255:65536', null],
  ['172.15.0.1:7890', null],
  ['127.0.0.1:7890', null],
  ['192.168.1.300:7890', null],
  ['10.0.0.1:7', null],
  ['10.0.0.1', null],
])('an address in the hall, %s: %s', (text, candidate) => expect(parseLanCandidate(text)).toBe(candidate));

/**
 * The public address and the repeated one drop out, and the link carries at most three of the
 * remaining four.
 */
const laptop = { ips: ['10.0.0.1', '8.8.8.8', '10.0.0.1', '10.0.0.2', '10.0.0.3', '10.0.0.4'], port: 7890, lp: true };

test('the link says where the laptop is, and a phone reads the same back', () => {
  const link = judgeJoinLink('https://console.example', 'D4F-T8B', 'ab12', lanLinkSuffix(laptop));
  const lan = ['10.0.0.1:7890', '10.0.0.2:7890', '10.0.0.3:7890'];
  expect(classifyJudgeLink(` ${link} `, { nativeHttp: true, onLan: false })).toEqual({
    kind: 'app-lan',
    code: 'D4FT8B',
    lan,
  });
  expect(keyFromJudgeLink(link)).toBe('ab12');
  expect(parseLanList(null)).toEqual([]);
  expect(lanLinkSuffix({ ...laptop, lp: false })).toBe('');
});

const inApp = { nativeHttp: true, onLan: false };

// Only the listed fields are compared, so rows may leave out `code`. An http link without a port
// gets 80, as `URL` leaves the default port empty.
test.each([
  { text: 'https://x.example/?judge=D4FT8B&k=1', on: inApp, kind: 'app-cloud', forget: true },
  { text: 'https://x.example/?judge=D4FT8B&lan=8.8.8.8:7890', on: inApp, kind: 'app-cloud', forget: true },
  {
    text: 'https://x.example/?judge=D4FT8B&lan=10.0.0.1:7890',
    on: { nativeHttp: false, onLan: false },
    kind: 'app-cloud',
    forget: false,
  },
  { text: 'http://192.168.1.20/?judge=D4FT8B&k=1', on: inApp, kind: 'kit-probe', host: '192.168.1.20:80', token: '1' },
  { text: 'http://192.168.1.20/?judge=D4FT8B', on: { nativeHttp: true, onLan: true }, kind: 'other' },
  { text: 'http://evil.example/?judge=D4FT8B', on: inApp, kind: 'other' },
  { text: 'd4f-t8b', on: inApp, kind: 'other' },
])('the link $text is "$kind"', ({ text, on, ...result }) => expect(classifyJudgeLink(text, on)).toMatchObject(result));
