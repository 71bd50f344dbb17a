import { buildTimeMs, isDeviceClockBehind } from '../../../platform/deviceClock';
import { deviceKeys, deviceTexts, type PageTexts } from '../../../platform/pageStorage';
import { createListeners } from '../../../shared/createListeners';
import { isRecord } from '../../../shared/isRecord';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { nextMirrorStamp, openJudgeMirror, type JudgeMirror } from '../link/judgeMirror';
import { mergeTeamRecords, readTeamRecord, type TeamRecord } from './teamRecord';

const PREFIX = 'kvt_team_j:';
const SCAN_CAP_MS = 5000;
const LIFE_MS = 30 * 24 * 60 * 60 * 1000;

/** `stamp`: rises with every copy that is written, and tells the newer one. */
type Copy = { stamp: number; record: TeamRecord };
const NOTHING: Copy = { stamp: 0, record: {} };

type Device = {
  texts: PageTexts;
  /** The keys of all its texts; null when they can't be read. */
  storedKeys: () => string[] | null;
  mirror: JudgeMirror | null;
};
export type TeamRecords = ReturnType<typeof createTeamRecords>;

/**
 * The records of all team matches that this phone scores, each kept twice: in local storage and in the judge's mirror,
 * which is read once. A copy in the mirror that turns out to be newer is joined with what the judge has done meanwhile.
 */
export function createTeamRecords({ texts, storedKeys, mirror, ...given }: Device & Partial<Timers>) {
  const { now, setTimer, clearTimer } = resolveTimers(given);
  /** By storage key: the newest copy that this page knows. */
  const copies = new Map<string, Copy>();
  /** What local storage held before the mirror had been read. */
  const bases = new Map<string, Copy>();
  /** Each copy that was written since. */
  const written = new Set<string>();
  const { notify, subscribe } = createListeners();
  let isScanned = false;
  let scanning: Promise<void> | null = null;

  function save(key: string, record: TeamRecord) {
    const stamp = nextMirrorStamp(copies.get(key)?.stamp, now());
    const buildTime = buildTimeMs();
    const text = JSON.stringify({ ...record, _mc: stamp, ...(buildTime > 0 && { _mb: buildTime }) });
    copies.set(key, { stamp, record });
    if (!isScanned) written.add(`${key} ${stamp}`);
    texts.set(key, text);
    mirror?.put(key, stamp, text);
    notify();
  }

  function take(key: string, found: Copy) {
    const base = bases.get(key);
    const current = copies.get(key);
    if (!base || !current) {
      if (found.stamp > (current?.stamp ?? -1)) copies.set(key, found);
    } else if (found.stamp > base.stamp && !written.has(`${key} ${found.stamp}`)) {
      copies.set(key, { ...current, stamp: Math.max(current.stamp, found.stamp) });
      save(key, mergeTeamRecords(base.record, found.record, current.record));
    }
  }

  async function readMirror() {
    const found = mirror ? await mirror.withPrefix(PREFIX) : [];
    for (const { k, c, v } of found ?? []) {
      const stored = parse(v);
      if (stored) take(k, { ...stored, stamp: c });
    }
    isScanned = true;
    if (found) prune(new Map(found.map(({ k, v, at }) => [k, { text: v, at }])));
    bases.clear();
    written.clear();
  }

  /** Records of last month's matches. A phone whose clock was wrong, or that was put away for a while, loses none. */
  function prune(mirrored: ReadonlyMap<string, { text: string | null; at: number }>) {
    const local = storedKeys()?.filter((key) => key.startsWith(PREFIX));
    if (!local) return;
    const ages = [...new Set([...local, ...mirrored.keys()])].map((key) => {
      const copy = mirrored.get(key);
      const about = [timesOf(texts.get(key)), timesOf(copy?.text ?? null)];
      return {
        key,
        time: Math.max(copy?.at ?? 0, ...about.map(({ time }) => time)),
        buildTime: Math.max(...about.map(({ buildTime }) => buildTime)),
      };
    });
    const newest = Math.max(...ages.map(({ time }) => time));
    const old = ages.filter(({ key, time, buildTime }) => {
      const isUsed = bases.has(key) || [...written].some((one) => one.startsWith(`${key} `));
      return !isUsed && !isDeviceClockBehind(time, buildTime) && Math.min(now(), newest) - time > LIFE_MS;
    });
    for (const { key } of old) {
      texts.set(key, null);
      copies.delete(key);
    }
    void mirror?.remove(old.flatMap(({ key }) => (mirrored.has(key) ? [key] : [])));
  }

  return {
    /** Reads the mirror, once for all matches; whoever waits does so for at most five seconds. */
    ready(): Promise<void> {
      scanning ??= new Promise((resolve) => {
        const cap = setTimer(resolve, SCAN_CAP_MS);
        void readMirror().then(() => {
          clearTimer(cap);
          resolve();
        });
      });
      return scanning;
    },
    /** Before the first `get` of a match. */
    open(matchId: string) {
      const key = PREFIX + matchId;
      const stored = parse(texts.get(key)) ?? NOTHING;
      if (!isScanned && !bases.has(key)) bases.set(key, stored);
      const known = copies.get(key);
      if (!known || stored.stamp > known.stamp) copies.set(key, stored);
      else if (known.stamp > stored.stamp) texts.set(key, JSON.stringify({ ...known.record, _mc: known.stamp }));
    },
    get: (matchId: string): TeamRecord => (copies.get(PREFIX + matchId) ?? NOTHING).record,
    /** Stored at once, twice. */
    update(matchId: string, change: (record: TeamRecord) => TeamRecord) {
      const key = PREFIX + matchId;
      save(key, change((copies.get(key) ?? NOTHING).record));
    },
    subscribe,
  };
}

function parse(text: string | null): Copy | null {
  const stored = parseJson(text);
  const record = readTeamRecord(stored);
  return record && { stamp: Number((stored as { _mc?: unknown })._mc) || 0, record };
}

function timesOf(text: string | null): { time: number; buildTime: number } {
  const stored = parseJson(text);
  const { _mc, _mb, sent } = isRecord(stored) ? stored : {};
  const confirmed = isRecord(sent) ? Object.values(sent).map((board) => (isRecord(board) ? board.at : 0)) : [];
  return { time: Math.max(0, ...[_mc, ...confirmed].map((time) => Number(time) || 0)), buildTime: Number(_mb) || 0 };
}

function parseJson(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

let ofThisPage: TeamRecords | null = null;
export const teamRecords = () =>
  (ofThisPage ??= createTeamRecords({ texts: deviceTexts, storedKeys: deviceKeys, mirror: openJudgeMirror() }));
