import { FINISH_TYPES, type FinishCounts } from '../../engine/model/event';
import { anyNumber, fields, listOf, nullable, oneOf, optional, text, whole, type OutOf } from '../../engine/ops/format';
import { isRecord } from '../../shared/isRecord';
import { snapshotShape } from './judgeSnapshot';
import { orElse, readable, readAs } from './readable';

/*
 * Every message between a desk and its judges' phones: its name and its fields. Whatever transport carries them, each
 * receiver reads them through here, so that nothing unchecked gets any further. A field that can't be used reads as
 * absent: a desk must still be able to answer the write, or the phone would send it for ever.
 */

export type HubHash = string;

const id = text(1, 200);
const memberId = text(1, 64);
const hubHash = text(1, 64);
const hubHashes = readable(listOf(hubHash, 64));
const mark = readable(oneOf(1));
const yes = readable(oneOf(true));
const yesOrNo = readable(oneOf(true, false));
const side = oneOf('a', 'b');
const finishType = oneOf(...FINISH_TYPES);
const count = whole(0, 99);
const finishCounts = { spin: count, over: count, burst: count, xtreme: count, penalty: optional(count) };
const finishes = readable(fields(finishCounts satisfies Record<keyof FinishCounts, unknown>));

/** `nb`: sent by the app around the page, which may be asleep. */
const fromPhone = {
  judgeId: orElse(text(0, 80), ''),
  judgeName: orElse(text(0, 200), ''),
  tok: orElse(text(0, 200), ''),
  matchId: readable(id),
  nb: mark,
};

const boardOfNote = fields({
  n: whole(1, 5),
  a: readable(memberId),
  b: readable(memberId),
  winner: readable(side),
  pa: readable(count),
  pb: readable(count),
  finA: finishes,
  finB: finishes,
  /** The board's result is withdrawn. */
  clear: yes,
});

const PHONE_FORMATS = {
  hello: fields({ judgeId: orElse(text(0, 80), ''), hk: readable(hubHash) }),
  /** The whole score of a match, for desks that know no taps; for every desk the undo of a result, and a release. */
  score: fields({
    ...fromPhone,
    a: readable(whole()),
    b: readable(whole()),
    final: yesOrNo,
    finA: finishes,
    finB: finishes,
    cid: readable(id),
    reopen: yes,
    /** The confirmation that is undone. */
    uf: readable(id),
    release: yes,
  }),
  tap: fields({
    ...fromPhone,
    side: readable(side),
    pts: readable(whole()),
    finish: readable(finishType),
    penalty: yes,
    /** The board of a team match that the tap decides. */
    bn: readable(whole(1, 9)),
    /** The undo that cleared this board before. */
    ub: readable(id),
    undoOf: readable(id),
    tapId: readable(id),
  }),
  final2: fields({
    ...fromPhone,
    expectA: readable(whole()),
    expectB: readable(whole()),
    /** Taps of the match that the phone holds and no desk has answered. */
    pend: readable(listOf(text(0, 200), 512)),
    cid: readable(id),
  }),
  claim: fields({ ...fromPhone, re: yes }),
  deckCheck: fields({ ...fromPhone, playerId: readable(id), swapped: yesOrNo, cid: readable(id) }),
  teamNote: fields({
    ...fromPhone,
    lineup: readable(fields({ a: listOf(memberId, 6), b: listOf(memberId, 6) })),
    board: readable(boardOfNote),
    /** The two players of the next board. */
    nx: readable(fields({ n: whole(1, 9), a: memberId, b: memberId })),
    tn: mark,
    o: readable(whole(0)),
    cid: readable(id),
  }),
  live: fields({
    ...fromPhone,
    n: readable(whole(1, 9)),
    a: readable(memberId),
    b: readable(memberId),
    pa: readable(count),
    pb: readable(count),
    last: readable(fields({ side, ft: oneOf(...FINISH_TYPES, 'penalty') })),
    at: readable(anyNumber),
  }),
};

/** Why a confirmed result will not count. */
export const VOID_REASONS = ['round1', 'bracket', 'noswiss', 'nogroups', 'other'] as const;
export type VoidReason = (typeof VOID_REASONS)[number];

const fromHub = { hk: readable(hubHash), hks: hubHashes };
const listNumber = { sv: readable(text(1, 40)), sq: readable(whole(0)), tip: readable(anyNumber) };

const DESK_FORMATS = {
  matches: fields({ ...snapshotShape, ...fromHub, ...listNumber }),
  /** `ids`: matches for other desks to catch up with. `gone`: a round that was taken back. */
  tick: fields({ ...fromHub, ...listNumber, ids: readable(listOf(id, 32)), gone: readable(id) }),
  resync: fields(fromHub),
  /** `sb`: received, but it will not count. `rp`: the round was paired twice. Lists after `sq` hold the write. */
  ack: fields({ ...fromHub, ...listNumber, cid: id, sb: mark, rp: mark, vr: readable(oneOf(...VOID_REASONS)) }),
  scoreIs: fields({ ...fromHub, cid: id, a: orElse(whole(), 0), b: orElse(whole(), 0) }),
  denied: fields({ ...fromHub, cid: id, reason: readable(text(0, 40)) }),
  nohub: fields({ ...fromHub, cid: id }),
};

type Messages<Formats> = { [Event in keyof Formats]: OutOf<Formats[Event]> };
export type PhoneMessages = Messages<typeof PHONE_FORMATS>;
export type DeskMessages = Messages<typeof DESK_FORMATS>;
export type PhoneEvent = keyof PhoneMessages;
export type DeskEvent = keyof DeskMessages;
/** What a judge does: everything but the phone's greeting. */
export type PhoneWriteEvent = Exclude<PhoneEvent, 'hello'>;
/** What a judge says of a match; who it is the phone adds. */
export type Saying<Event extends PhoneWriteEvent> = Omit<PhoneMessages[Event], keyof typeof fromPhone> &
  Required<Pick<PhoneMessages[Event], 'matchId'>>;
export type Speaker = Pick<PhoneMessages[PhoneWriteEvent], 'judgeId' | 'judgeName' | 'tok'>;

export const PHONE_EVENTS = Object.keys(PHONE_FORMATS) as PhoneEvent[];
export const DESK_EVENTS = Object.keys(DESK_FORMATS) as DeskEvent[];

/** Null for what is no such message at all. */
export function readPhoneMessage<Event extends PhoneEvent>(
  event: Event,
  payload: unknown,
): PhoneMessages[Event] | null {
  return readAs(PHONE_FORMATS[event], payload) as PhoneMessages[Event] | null;
}

export function readDeskMessage<Event extends DeskEvent>(event: Event, payload: unknown): DeskMessages[Event] | null {
  return readAs(DESK_FORMATS[event], payload) as DeskMessages[Event] | null;
}

/** The kinds of write ids; a final whole score has none. */
export type WriteKind = '' | 'dc' | 'n' | 'u' | 'r' | 't' | 'f';

export const makeWriteId = (judgeId: string, linkId: string, kind: WriteKind, n: number) =>
  `${judgeId}:${linkId}:${kind}${n}`;

/** Tells one run of a phone's link or of a desk's hub from the next. */
export const makeRunId = (random: () => number) =>
  Array.from({ length: 6 }, () => Math.floor(random() * 36).toString(36)).join('');

/** A tap with a longer id is answered and not counted. */
export const TAP_ID_MAX = 64;

/** One write as it travels, ready to be sent by whoever can: the page, or the app around it. */
export type JudgeWire = { id: string; topic: string; event: PhoneWriteEvent; payload: Record<string, unknown> };

/** What the backend and the hall's hub take from those who have no channel open. */
export const restBroadcastBody = (wires: readonly JudgeWire[]) => ({
  messages: wires.map(({ topic, event, payload }) => ({ topic, event, payload, private: false })),
});

/* Presence: who is on the channel. */

export type PresenceState = Record<string, unknown[]>;

export const DESK_KEY = 'organizer';

const presenceMeta = fields({
  judgeId: readable(text(1, 80)),
  judgeName: readable(text(0, 200)),
  /** Null: at no match. */
  matchId: readable(nullable(id)),
  at: readable(anyNumber),
  hk: readable(hubHash),
  /** Desks: hubs whose phones this desk has taken over. */
  hks: hubHashes,
  /** Desks that know void answers; desks that send finals waiting for a new pick. */
  sb: mark,
  fb: mark,
  /** Phones that show such finals. */
  j5: mark,
  /** The phone's own desk is on the channel. */
  own: yes,
  /** Writes have waited for an answer for a while; `pm`: in these matches. */
  syncing: yes,
  pm: readable(listOf(id, 200)),
});
export type PresenceMeta = OutOf<typeof presenceMeta>;

type WhoAndWhere = Required<Pick<PresenceMeta, 'judgeId' | 'judgeName' | 'matchId' | 'at'>>;
export type OrganizerPresence = WhoAndWhere & Pick<PresenceMeta, 'sb' | 'fb' | 'hk' | 'hks'>;
export type JudgePresence = WhoAndWhere & Pick<PresenceMeta, 'j5' | 'hk' | 'own' | 'syncing' | 'pm'>;

export type PresentJudge = Pick<JudgePresence, 'judgeId' | 'judgeName' | 'matchId' | 'hk' | 'own' | 'syncing' | 'pm'> &
  Partial<Pick<JudgePresence, 'at'>>;

/** What is published under one presence key, checked. */
export function presenceMetas(state: PresenceState, key: string): PresenceMeta[] {
  const metas = Object.hasOwn(state, key) ? state[key] : [];
  return (Array.isArray(metas) ? metas : []).flatMap((meta) => readAs(presenceMeta, meta) ?? []);
}

/** Without times the last one counts. */
export function newestMeta(metas: readonly PresenceMeta[]): PresenceMeta | undefined {
  return metas.reduce<PresenceMeta | undefined>(
    (newest, meta) => ((meta.at ?? -1) >= (newest?.at ?? -1) ? meta : newest),
    undefined,
  );
}

/** The desks are among them, as one "organizer". */
export function presentJudges(state: PresenceState): PresentJudge[] {
  if (!isRecord(state)) return [];
  return Object.keys(state).flatMap((key) => {
    const meta = newestMeta(presenceMetas(state, key));
    if (!meta?.judgeId) return [];
    const { judgeId, judgeName, matchId = null, at, hk, own, syncing, pm } = meta;
    return { judgeId, judgeName: judgeName || 'Judge', matchId, at, hk, own, syncing, pm };
  });
}
