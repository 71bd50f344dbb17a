import { deviceTexts, type PageTexts } from '../../platform/pageStorage';
import { newUuid } from '../../platform/newUuid';
import { fnv1a } from '../../shared/fnv1a';
import { parseUrl } from '../../shared/parseUrl';
import { normalizeJudgeCode, shownJudgeCode } from './judgeCode';
import { parseLanCandidate, parseLanList } from './lanCandidates';
import type { HubHash } from './messages';

/*
 * What ties the desks and phones of one event together: its code, which people read and type, and the key of each
 * laptop, which only the link in the QR code carries. Codes are the same on every desk; keys never are.
 */

export { judgeKeyForCode, normalizeJudgeCode, saveJudgeKey } from './judgeCode';
export { lanLinkSuffix, parseLanCandidate, parseLanList, sameLanInfo, type LanInfo } from './lanCandidates';

/** Without I, L, O and U, which people misread. */
const CODE_SYMBOLS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';

export function judgeCodeForEvent(eventId: string): string {
  const hash = fnv1a(eventId);
  const symbols = [25, 20, 15, 10, 5, 0].map((bits) => CODE_SYMBOLS[(hash >>> bits) & 31]).join('');
  return shownJudgeCode(symbols);
}

export const judgeChannelName = (code: string) => `kvt-judge:${code}`;

export const newJudgeKey = () => newUuid().replaceAll('-', '');

/** This laptop's key for the event. Empty when the browser stores nothing: then no phone can write here. */
export function judgeKeyForEvent(eventId: string, texts: PageTexts = deviceTexts): string {
  const place = `kvt_judge_tok:${eventId}`;
  const stored = texts.get(place);
  if (stored) return stored;
  const key = newJudgeKey();
  return texts.set(place, key) && texts.get(place) === key ? key : '';
}

/** Names a desk on the channel without giving its key away. */
export function hubHash(key: string | null | undefined): HubHash | undefined {
  return key ? fnv1a(key).toString(16).padStart(8, '0') : undefined;
}

const tapsMark = (code: string) => `kvt_judge_v2:${normalizeJudgeCode(code)}`;

/** This phone's desk takes taps, claims and confirmations; older ones know only whole scores. */
export function markV2Hub(code: string, hash: HubHash, texts: PageTexts = deviceTexts): void {
  texts.set(tapsMark(code), hash);
}

export function isKnownV2Hub(code: string, hash: HubHash | undefined, texts: PageTexts = deviceTexts): boolean {
  return Boolean(hash) && texts.get(tapsMark(code)) === hash;
}

/** What the judge QR code holds. `suffix`: see `lanLinkSuffix`. */
export function judgeJoinLink(origin: string, code: string, key: string, suffix = ''): string {
  return `${origin}/?judge=${encodeURIComponent(normalizeJudgeCode(code))}&k=${encodeURIComponent(key)}${suffix}`;
}

export const keyFromJudgeLink = (text: string): string => parseUrl(text)?.searchParams.get('k') ?? '';

export type JudgeLinkClass =
  | { kind: 'app-lan'; code: string; lan: string[] }
  /** `forget`: the laptop no longer says where it is in the hall. */
  | { kind: 'app-cloud'; code: string; forget: boolean }
  /** The link leads to the hub itself: the app asks it how it can be reached. */
  | { kind: 'kit-probe'; host: string; code: string; token: string }
  | { kind: 'other' };

/** `nativeHttp`: the app can reach plain http addresses. `onLan`: this page itself came from the hall's laptop. */
export function classifyJudgeLink(text: string, on: { nativeHttp: boolean; onLan: boolean }): JudgeLinkClass {
  const url = parseUrl(text);
  const code = url?.searchParams.get('judge');
  if (!url || !code) return { kind: 'other' };
  if (url.protocol === 'https:') {
    const lan = parseLanList(url.searchParams.get('lan'));
    if (lan.length === 0) return { kind: 'app-cloud', code, forget: true };
    return on.nativeHttp ? { kind: 'app-lan', code, lan } : { kind: 'app-cloud', code, forget: false };
  }
  const host = url.protocol === 'http:' ? parseLanCandidate(`${url.hostname}:${url.port || 80}`) : null;
  if (!host || !on.nativeHttp || on.onLan) return { kind: 'other' };
  return { kind: 'kit-probe', host, code, token: url.searchParams.get('k') ?? '' };
}
