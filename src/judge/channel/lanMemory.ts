/*
 * Keeps laptop addresses by judge code in device storage, and the list of the one open event in
 * module state. Loading takes the addresses from the page's query, or else from storage, and makes
 * them current. Once an address has answered, a refresh writes the new list to both places and
 * puts that address first. Lists pass through parseLanList before they are stored or made current,
 * and again when read back.
 */
import { deviceTexts } from '../../platform/pageStorage';
import { isRecord } from '../../shared/isRecord';
import { normalizeJudgeCode } from './judgeCode';
import { parseLanCandidate, parseLanList } from './lanCandidates';

/* Where in the hall the laptops of the last events are: the app remembers it, for days without internet. */

const PLACE = 'kvt_judge_lan';
const LIFE_MS = 7 * 24 * 60 * 60 * 1000;
const MAX_CODES = 4;
const DEFAULT_PORT = 7890;

type Entry = { c: string[]; at: number };

/**
 * Storage that can't be read counts as empty, and a broken or expired entry is dropped alone. The
 * writers start from this list, so what is dropped here also leaves storage with the next write.
 */
function readCodes(now: number): [code: string, entry: Entry][] {
  try {
    const stored: unknown = JSON.parse(deviceTexts.get(PLACE) ?? 'null');
    if (!isRecord(stored) || stored.v !== 1 || !isRecord(stored.codes)) return [];
    return Object.entries(stored.codes).flatMap(([code, entry]): [string, Entry][] => {
      if (!isRecord(entry) || !Array.isArray(entry.c) || typeof entry.at !== 'number') return [];
      const candidates = parseLanList(entry.c.join());
      return candidates.length > 0 && now - entry.at <= LIFE_MS ? [[code, { c: candidates, at: entry.at }]] : [];
    });
  } catch {
    return [];
  }
}

const writeCodes = (codes: [string, Entry][]) =>
  void deviceTexts.set(PLACE, JSON.stringify({ v: 1, codes: Object.fromEntries(codes) }));

export function rememberLanCandidates(code: string, list: readonly string[], now = Date.now()): void {
  const key = normalizeJudgeCode(code);
  const candidates = parseLanList(list.join());
  if (!key || candidates.length === 0) return;
  const others = readCodes(now).filter(([other]) => other !== key);
  const all: [string, Entry][] = [[key, { c: candidates, at: now }], ...others];
  // Newest first, then cut to four. The sort is stable, so the new entry, put in front, stays
  // ahead of others with the same time.
  writeCodes(all.sort(([, a], [, b]) => b.at - a.at).slice(0, MAX_CODES));
}

export function rememberedLanCandidates(code: string, now = Date.now()): string[] {
  return readCodes(now).find(([key]) => key === normalizeJudgeCode(code))?.[1].c ?? [];
}

export function forgetLanCandidates(code: string): void {
  writeCodes(readCodes(Date.now()).filter(([key]) => key !== normalizeJudgeCode(code)));
}

/* The laptop of the event that this page judges. `preferred`: the address that answered last. */

let current: { code: string; list: string[]; preferred: string | null } | null = null;

export const currentLanCode = () => current?.code ?? null;

/** The one that answered last comes first. */
export function currentLanCandidates(): string[] {
  if (!current) return [];
  const { list, preferred } = current;
  return preferred ? [preferred, ...list.filter((one) => one !== preferred)] : list;
}

export function setCurrentLanCandidates(code: string, candidates: readonly string[]): void {
  const list = parseLanList(candidates.join());
  // The preferred address survives a new list only for the same code, and only if that list still
  // holds it.
  const before = current?.code === code ? current.preferred : null;
  const preferred = before && list.includes(before) ? before : null;
  current = code && list.length > 0 ? { code, list, preferred } : null;
}

export function preferLanCandidate(candidate: string): void {
  if (current?.list.includes(candidate)) current.preferred = candidate;
}

/** What the page's own address says, or else what is remembered. */
export function loadLanCandidates(code: string, query = location.search): string[] {
  const listed = parseLanList(new URLSearchParams(query).get('lan'));
  // An empty list is not stored, so a page address without laptops leaves the remembered ones in
  // place for the next line.
  rememberLanCandidates(code, listed);
  setCurrentLanCandidates(code, listed.length > 0 ? listed : rememberedLanCandidates(code));
  return currentLanCandidates();
}

/** The laptop's other addresses, for the day its first one changes. */
export function lanCandidatesFromInfo(winner: string, ips: readonly string[]): string[] {
  const port = winner.split(':')[1] ?? DEFAULT_PORT;
  return parseLanList([winner, ...ips.map((ip) => `${ip}:${port}`)].join());
}

export function refreshLanCandidates(code: string, winner: string, list: readonly string[]): void {
  // An answer that arrives after the page has moved to another event must not replace that event's
  // list.
  if (current?.code !== code || !parseLanCandidate(winner)) return;
  const candidates = parseLanList([winner, ...list].join());
  rememberLanCandidates(code, candidates);
  setCurrentLanCandidates(code, candidates);
  // The winner passed the check above and was put first, so the list has a first entry, and it is
  // the winner in plain form.
  preferLanCandidate(candidates[0]!);
}
