import { FINISH_TYPES } from '../../../engine/model/event';
import { anyNumber, fields, listOf, mapOf, oneOf, text, whole, type OutOf } from '../../../engine/ops/format';
import { jsonEqual } from '../../../shared/jsonEqual';
import { goodOnes, readable, readAs } from '../../channel/readable';

/*
 * What a judge's phone keeps of one team match: the captains' hidden lineups, the board being played, and the boards
 * that were confirmed here. The formats put every field in one place, so that equal records are written alike.
 */

const boardNo = whole(1, 9);
const points = whole(0, 99);
const yes = readable(oneOf(1));
/** In board order; empty where the player of a board is missing. */
const order = readable(listOf(text(0, 64), 9));
const battle = fields({ side: oneOf('a', 'b'), ft: oneOf(...FINISH_TYPES, 'penalty') });
const battles = goodOnes(battle, 99);
const boardInPlay = fields({ n: boardNo, taps: battles });

const sentBoard = fields({
  tapId: text(1, 200),
  /** The winner. */
  side: oneOf('a', 'b'),
  a: text(0, 64),
  b: text(0, 64),
  pa: readable(points),
  pb: readable(points),
  /** Given to a side without a battle. */
  noBattles: readable(oneOf(true)),
  taps: battles,
  at: anyNumber,
});

const MOST_LOST = 5;

const teamRecord = fields({
  la: order,
  lb: order,
  started: yes,
  /** The last extra board of a best-of-5 final whose players are picked. */
  go: readable(boardNo),
  cur: readable(boardInPlay),
  /** The board undone last, and the undo's id. */
  ub: readable(fields({ n: boardNo, id: text(1, 200) })),
  sent: readable(mapOf(sentBoard)),
  /** The next board that the desk was told of. */
  nxKey: readable(text(0, 300)),
  luSent: yes,
  /** The judge ended a decided match early. */
  end: yes,
  /** Boards in progress that gave way to another copy's. */
  lostCur: readable(listOf(boardInPlay, MOST_LOST)),
});

export type TeamRecord = OutOf<typeof teamRecord>;
export type Battle = OutOf<typeof battle>;
export type SentBoard = OutOf<typeof sentBoard>;
type BoardInPlay = OutOf<typeof boardInPlay>;

export const readTeamRecord = (value: unknown): TeamRecord | null => readAs(teamRecord, value);

/**
 * Two copies of a record went on from the same base. Each keeps what it changed; where both did, this phone's own stays,
 * and the battles that both counted after the base come one after the other.
 */
export function mergeTeamRecords(base: TeamRecord, theirs: TeamRecord, mine: TeamRecord): TeamRecord {
  const lost = [...(mine.lostCur ?? [])];
  const lose = (board: BoardInPlay) => {
    if (!lost.some((known) => jsonEqual(known, board))) lost.push(board);
  };
  theirs.lostCur?.forEach(lose);
  const sent = mergeSent(base.sent, theirs.sent, mine.sent);
  const { board: cur, given } = mergeBoards(base.cur, theirs.cur, mine.cur);
  if (given) lose(given);
  const keys = ['la', 'lb', 'started', 'go', 'ub', 'nxKey', 'luSent', 'end'] as const;
  const rest = keys.map((key) => [key, (jsonEqual(mine[key], base[key]) ? theirs : mine)[key]]);
  return readTeamRecord({
    ...Object.fromEntries(rest),
    cur,
    sent,
    ...(lost.length > 0 && { lostCur: lost.slice(-MOST_LOST) }),
  })!;
}

function mergeSent(base: TeamRecord['sent'] = {}, theirs: TeamRecord['sent'], mine: TeamRecord['sent']) {
  if (!theirs && !mine) return undefined;
  const numbers = Object.keys({ ...base, ...theirs, ...mine });
  const merged = numbers.map((n) => [n, jsonEqual(mine?.[n], base[n]) ? theirs?.[n] : mine?.[n]] as const);
  return Object.fromEntries(merged.filter(([, board]) => board !== undefined));
}

type Merged = { board: BoardInPlay | undefined; given?: BoardInPlay };

function mergeBoards(base?: BoardInPlay, theirs?: BoardInPlay, mine?: BoardInPlay): Merged {
  if (jsonEqual(mine, base)) return { board: theirs };
  if (jsonEqual(theirs, base) || jsonEqual(theirs, mine)) return { board: mine };
  const isWithin = (start: Battle[], taps: Battle[]) => jsonEqual(start, taps.slice(0, start.length));
  if (theirs && mine && theirs.n === mine.n) {
    if (isWithin(theirs.taps, mine.taps)) return { board: mine };
    if (isWithin(mine.taps, theirs.taps)) return { board: theirs };
    const start = base?.n === theirs.n ? base.taps : [];
    if (isWithin(start, theirs.taps) && isWithin(start, mine.taps)) {
      return { board: { n: mine.n, taps: [...theirs.taps, ...mine.taps.slice(start.length)] } };
    }
  }
  return { board: mine, ...(theirs?.taps.length && { given: theirs }) };
}
