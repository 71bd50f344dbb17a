/*
 * Follows a text from the page it was read on to one of three outcomes: join, leave for another
 * page, or refuse. Results are read back through the key and address memories as well, so each
 * test gets its own storage and location.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setNativeHttpRequest } from '../../platform/nativeHttp';
import { judgeKeyForCode } from './judgeLink';
import { rememberedLanCandidates } from './lanMemory';
import { resolveJudgeLink } from './resolveJudgeLink';

beforeEach(() => {
  const texts = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, value: string) => texts.set(key, value),
  });
});
afterEach(() => vi.unstubAllGlobals());

const KIT_LINK = 'http://192.168.1.20:7890/?judge=D4FT8B&k=key';

// "ab-c" is bad because it normalizes to fewer than four characters. The same laptop link
// navigates from an https page and joins on the laptop's own page; the key stays empty on
// navigation, which returns before saving one.
test.each([
  { page: 'https://x.example/', text: 'https://y.example/?judge=d4f-t8b&k=key', go: 'join', key: 'key' },
  { page: 'https://x.example/', text: ' d4f t8b ', go: 'join', key: '' },
  { page: 'https://x.example/', text: 'ab-c', go: 'bad', key: '' },
  { page: 'https://x.example/', text: KIT_LINK, go: 'nav', key: '' },
  { page: 'http://192.168.1.20:7890/', text: KIT_LINK, go: 'join', key: 'key' },
])('on $page, "$text" leads to "$go"', async ({ page, text, go, key }) => {
  vi.stubGlobal('location', new URL(page));
  expect((await resolveJudgeLink(text)).go).toBe(go);
  expect(judgeKeyForCode('D4FT8B')).toBe(key);
});

test('the app asks the laptop in the hall how it can be reached', async () => {
  vi.stubGlobal('location', new URL('https://x.example/'));
  // The request reads this variable when it is called, so the later assignment changes the second
  // reply.
  let answer: unknown = { ips: ['192.168.1.20', '10.0.0.5'], port: 7890, lp: 1 };
  setNativeHttpRequest(async () => ({ status: 200, data: answer }));
  expect(await resolveJudgeLink(KIT_LINK)).toEqual({ go: 'join', code: 'D4FT8B' });
  expect(rememberedLanCandidates('D4FT8B')).toEqual(['192.168.1.20:7890', '10.0.0.5:7890']);
  answer = 'no hub';
  expect(await resolveJudgeLink(KIT_LINK)).toEqual({ go: 'nav', url: KIT_LINK });
});
