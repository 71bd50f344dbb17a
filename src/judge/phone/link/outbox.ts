import { isDeviceClockBehind } from '../../../platform/deviceClock';
import { isRecord } from '../../../shared/isRecord';
import { normalizeJudgeCode } from '../../channel/judgeCode';
import type { PhoneMessages, PhoneWriteEvent } from '../../channel/messages';
import type { MirrorRecord } from './judgeMirror';

/* The rules of a phone's outbox: what counts as stored, which copy is the newer one, and what is sent first. */

const LISTS = ['score', 'dc', 'tap', 'f2'] as const;
type List = (typeof LISTS)[number];

/** What waits for an answer: claims and live points are only said. */
export type StoredEvent = Exclude<PhoneWriteEvent, 'claim' | 'live'>;

/** In which list each kind of write waits, and which field holds its id. */
export const PLACES: { [Event in StoredEvent]: { list: List; idField: keyof PhoneMessages[Event] } } = {
  score: { list: 'score', idField: 'cid' },
  tap: { list: 'tap', idField: 'tapId' },
  final2: { list: 'f2', idField: 'cid' },
  deckCheck: { list: 'dc', idField: 'cid' },
  teamNote: { list: 'dc', idField: 'cid' },
};

type FieldsOf<Event extends StoredEvent> = Event extends unknown ? keyof PhoneMessages[Event] : never;
/** A write as it waits, without the judge's key. `was`: what only this phone has to know of it. */
export type JudgeWrite = Partial<Record<FieldsOf<StoredEvent> | 'was', unknown>>;
export type Pending = { list: List; write: JudgeWrite };
/** By write id. */
export type PendingWrites = ReadonlyMap<string, Pending>;

/** `ord`: all ids in the order in which they are sent again; `mc`: the stamp of the copy in the mirror. */
export type OutboxRecord = { at: number; mc?: number; mb?: number; ord?: unknown } & Partial<
  Record<List, [id: string, write: JudgeWrite][]>
>;

export const OUTBOX_LIFE_DAYS = 7;

export const OUTBOX_PREFIX = 'kvt_judge_ob:';
/** The key under which a judge's writes for an event are stored. */
export const outboxKey = (code: string, judgeId: string) => `${OUTBOX_PREFIX}${normalizeJudgeCode(code)}:${judgeId}`;

export function parseOutbox(text: string | null): OutboxRecord | null {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    if (!isRecord(stored) || typeof stored.at !== 'number') return null;
    return LISTS.every((list) => stored[list] === undefined || isPairList(stored[list])) ? (stored as never) : null;
  } catch {
    return null;
  }
}

function isPairList(value: unknown): boolean {
  return (
    Array.isArray(value) &&
    value.every((pair) => Array.isArray(pair) && typeof pair[0] === 'string' && isRecord(pair[1]))
  );
}

/** A record that a wrong clock wrote has no age. */
export function isOutboxCurrent({ at, mb }: OutboxRecord, now: number): boolean {
  return isDeviceClockBehind(at, mb) || now - at < OUTBOX_LIFE_DAYS * 24 * 60 * 60 * 1000;
}

export function writesOf(record: OutboxRecord): Map<string, Pending> {
  return new Map(LISTS.flatMap((list) => (record[list] ?? []).map(([id, write]) => [id, { list, write }] as const)));
}

export function makeOutbox(writes: PendingWrites, order: string[], about: { at: number; mc?: number; mb?: number }) {
  const pairs = (wanted: List) =>
    [...writes].flatMap(([id, { list, write }]) => (list === wanted ? [[id, write] as [string, JudgeWrite]] : []));
  return { ...about, ord: order, ...Object.fromEntries(LISTS.map((list) => [list, pairs(list)])) } as OutboxRecord;
}

/**
 * What is stored next: this page's writes, and those that another tab still has waiting there. `settled`: this page
 * knows that they are answered.
 */
export function withOtherTabs(
  mine: PendingWrites,
  settled: ReadonlySet<string>,
  stored: OutboxRecord | null,
): Map<string, Pending> {
  const others = stored ? [...writesOf(stored)].filter(([id]) => !mine.has(id) && !settled.has(id)) : [];
  return new Map([...others, ...mine]);
}

/** Whether the mirror's copy is newer than the one in local storage. */
export function mirrorWins(local: OutboxRecord | null, mirror: MirrorRecord): boolean {
  if (!local) return true;
  if (typeof local.mc === 'number') return mirror.c > local.mc;
  return (parseOutbox(mirror.v)?.at ?? mirror.at) > local.at;
}

const countOf = (id: string) => Number(/\d+$/.exec(id)?.[0] ?? 0);

export const highestCount = (ids: Iterable<string>) => [...ids].reduce((most, id) => Math.max(most, countOf(id)), 0);

/** What an earlier page left goes first, as it was ordered then; this page's own writes follow as they were made. */
export function resendOrder(ids: Iterable<string>, ownPrefix: string, savedOrder: readonly string[]): string[] {
  const places = new Map(savedOrder.map((id, place) => [id, place] as const).reverse());
  const rank = (id: string) => [id.startsWith(ownPrefix) ? 1 : 0, places.get(id) ?? Infinity, countOf(id)] as const;
  return [...ids]
    .map((id) => ({ id, rank: rank(id) }))
    .sort((a, b) => {
      const differs = a.rank.findIndex((value, key) => value !== b.rank[key]);
      return differs < 0 ? 0 : a.rank[differs]! - b.rank[differs]!;
    })
    .map(({ id }) => id);
}

export function eventOf({ list, write }: Pending): StoredEvent {
  if (list === 'dc') return write.tn ? 'teamNote' : 'deckCheck';
  return list === 'f2' ? 'final2' : list;
}
