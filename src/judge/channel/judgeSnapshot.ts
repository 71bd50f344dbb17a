import { fields, listOf, mapOf, oneOf, text, whole, type OutOf } from '../../engine/ops/format';
import { goodOnes, orElse, readable } from './readable';

/*
 * The desk's picture of the event as a judge's phone needs it. The types come from the formats that phones read lists
 * with. An optional field is written only when it carries a value: a flag when set, a count above 0, a list that isn't
 * empty; board points alone are written whenever recorded.
 */

export const SNAPSHOT_VERSION = 2;

const id = text(1, 200);
const name = text(0, 200);
const score = whole(0, 999);
const mark = readable(oneOf(1));
const bey = mapOf(text(0, 60));
const deck = listOf(bey, 3);

const deckCheck = fields({
  side: readable(oneOf('a', 'b')),
  playerId: id,
  entryLabel: name,
  deckName: name,
  /** The beys of all its decks: an entry may have two. */
  combos: listOf(bey, 6),
  otherLabel: readable(name),
  otherDeckName: readable(name),
  /** The beys are withheld: they show once a judge holds the match. */
  cw: mark,
});
export type JudgeDeckCheck = OutOf<typeof deckCheck>;

const roster = fields({
  /** `d`: the member's deck, while a judge holds the match. */
  m: goodOnes(fields({ mid: text(1, 64), name, d: readable(deck) }), 12),
  cap: readable(text(1, 64)),
  res: readable(text(1, 64)),
});
export type JudgeRoster = OutOf<typeof roster>;

const boardOnRecord = fields({
  n: whole(1, 9),
  a: text(0, 64),
  b: text(0, 64),
  pa: readable(score),
  pb: readable(score),
  w: readable(oneOf('a', 'b')),
});
export type BoardOnRecord = OutOf<typeof boardOnRecord>;

const match = fields({
  id,
  aName: orElse(name, '—'),
  bName: orElse(name, '—'),
  /** Numbers on the desk's roster. */
  aNo: readable(whole()),
  bNo: readable(whole()),
  aScore: score,
  bScore: score,
  firstTo: whole(1, 999),
  stage: orElse(oneOf('swiss', 'knockout'), 'swiss'),
  done: orElse(oneOf(true, false), false),
  judgedBy: readable(name),
  judgedById: readable(id),
  /** The last 12 taps of the match, undone ones too. */
  recentTaps: readable(listOf(text(0, 200), 64)),

  // 1v1
  deckChecks: readable(listOf(deckCheck, 2)),
  /** Older desks ask for one at a time. */
  deckCheck: readable(deckCheck),
  /** Points that no recorded finish explains. */
  una: readable(score),
  penA: readable(score),
  penB: readable(score),

  // Team events
  /** As `imageUrl` reads them. */
  aLogo: readable(text(1, 300)),
  bLogo: readable(text(1, 300)),
  tb: mark,
  toWin: readable(whole(1, 9)),
  boards: readable(whole(1, 9)),
  /** Players in a lineup, when they are fewer than the boards. */
  ls: readable(whole(1, 9)),
  /** The match ends as soon as it is decided. */
  ck: mark,
  g: readable(whole(0)),
  tableNo: readable(whole()),
  ra: readable(roster),
  rb: readable(roster),
  bd: readable(listOf(boardOnRecord, 9)),
  /** The lineup is on record. */
  lu: mark,
  /** The live boards are shown in the hall: changes with each time they were switched on. */
  nw: readable(whole()),
});
export type JudgeMatch = OutOf<typeof match>;

/** A hall has no more open matches than this: what lies beyond is no list of ours. */
const MAX_MATCHES = 1000;

const finishPoints = fields({ spin: score, over: score, burst: score, xtreme: score });

export const snapshotShape = {
  tournamentName: orElse(name, ''),
  finishPoints: orElse(finishPoints, { spin: 1, over: 2, burst: 2, xtreme: 3 }),
  matches: goodOnes(match, MAX_MATCHES),
  v: readable(whole()),
  /** Finals that wait for the captains to pick again: judge pages that don't know them leave them alone. */
  mx: readable(goodOnes(match, MAX_MATCHES)),
  /** The champion is crowned. */
  over: mark,
};

export const snapshotFormat = fields(snapshotShape);
export type JudgeSnapshot = OutOf<typeof snapshotFormat>;

/** Every match a judge may open. */
export const allMatches = ({ matches, mx = [] }: JudgeSnapshot): JudgeMatch[] =>
  mx.length > 0 ? [...matches, ...mx] : matches;
