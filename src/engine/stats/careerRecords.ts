/*
 * Reduces an event to what accounts keep from it: one career row per account and one record per
 * match between two accounts. careerRows builds a row for each entry and lets mergeRows join those
 * whose canonical handles agree. matchRecords works per match and keeps the entries apart, so each
 * side brings its own decks.
 */
import { canonHandle } from '../../shared/canonHandle';
import { placeMap } from '../bracket/finalPlaces';
import { playerEventSummary } from '../bracket/playerEventSummary';
import { playerFinishCounts } from '../bracket/playerHistory';
import { birdKingId, kingSlayerId } from '../bracket/swissKingId';
import { FINISH_TYPES, GHOST_ID, type EntryDeck, type EventState, type Stage } from '../model/event';
import { matchResult } from '../standings/matchResult';
import type { FinishNumbers } from './statsModel';

/**
 * Defines the boolean fields of CareerRow and also drives the merge, so a title added here is
 * merged without further code.
 */
const TITLES = ['isChampion', 'isRunnerUp', 'madeCut', 'swissKing', 'kingSlayer', 'birdKing'] as const;

/** What an event adds to the career of one account. */
export type CareerRow = {
  handle: string;
  placement: number | null;
  wins: number;
  losses: number;
} & Record<(typeof TITLES)[number], boolean> &
  FinishNumbers;

/** In roster order. Of two entries of one account the better place counts, with its wins and losses. */
export function careerRows(event: EventState): CareerRow[] {
  const places = placeMap(event);
  const kingSlayer = kingSlayerId(event);
  const birdKing = birdKingId(event);
  const rows = new Map<string, CareerRow>();
  for (const { id, accountHandle } of event.players) {
    // The summary is computed only for entries with an account. The ghost, and an entry for which
    // there is no summary, add no row.
    const summary = id === GHOST_ID || !accountHandle ? null : playerEventSummary(event, id);
    if (!accountHandle || !summary) continue;
    // The place from placeMap goes first, and the summary fills in where that has none. The
    // champion and runner-up flags follow from the result.
    const placement = places.get(id) ?? summary.placement;
    const row: CareerRow = {
      handle: accountHandle,
      placement,
      wins: summary.wins,
      losses: summary.losses,
      isChampion: placement === 1,
      isRunnerUp: placement === 2,
      madeCut: summary.madeTopCut,
      swissKing: summary.swissKing,
      kingSlayer: id === kingSlayer,
      birdKing: id === birdKing,
      ...playerFinishCounts(event, id),
    };
    // The canonical form is only the key, so handles written differently still meet; the row keeps
    // the handle as first written.
    const person = canonHandle(accountHandle);
    const known = rows.get(person);
    // Replacing the value of an existing key keeps its position, and with it the roster order.
    rows.set(person, known ? mergeRows(known, row) : row);
  }
  return [...rows.values()];
}

/**
 * Place, wins and losses move together: place 5 with 3-2 and place 2 with 4-1 give place 2 with
 * 4-1, not 7-3. Equal places keep the earlier entry.
 */
function mergeRows(known: CareerRow, other: CareerRow): CareerRow {
  // An entry without a place ranks as 99, behind one that finished 98th or better.
  const placeOf = ({ placement }: CareerRow) => placement ?? 99;
  const { placement, wins, losses } = placeOf(other) < placeOf(known) ? other : known;
  const merged = { ...known, placement, wins, losses };
  // A title of either entry stands, so one account can be both champion and runner-up.
  for (const title of TITLES) merged[title] ||= other[title];
  for (const type of FINISH_TYPES) merged[type] += other[type];
  return merged;
}

/** A match between two accounts. Of a draw, side A stands as the winner. */
export type MatchRecord = {
  matchId: string;
  winnerHandle: string;
  loserHandle: string;
  isDraw: boolean;
  stage: Stage;
  /**
   * Left out when the entry has no decks, never an empty list.
   */
  winnerDeck?: EntryDeck[];
  loserDeck?: EntryDeck[];
};

export function matchRecords(event: EventState): MatchRecord[] {
  // Holds neither guests nor the ghost, so a match with either finds no account below and leaves
  // no record.
  const accounts = new Map(
    event.players.flatMap(({ id, accountHandle, decks }) =>
      accountHandle && id !== GHOST_ID ? [[id, { handle: accountHandle, decks }] as const] : [],
    ),
  );
  const accountOf = (id: string | null) => (id === null ? undefined : accounts.get(id));
  return event.rounds.flatMap(({ stage, matches }) =>
    matches.flatMap((match): MatchRecord[] => {
      if (match.status !== 'final' || match.isBye || match.wo) return [];
      const { aId, bId, winnerId, loserId, isDraw } = matchResult(match, event.config.scoring);
      // A draw has no winner to look up, so the sides take these roles in their fixed order;
      // isDraw tells readers not to count it as a win.
      const winner = accountOf(isDraw ? aId : winnerId);
      const loser = accountOf(isDraw ? bId : loserId);
      if (!winner || !loser) return [];
      return [
        {
          matchId: match.id,
          winnerHandle: winner.handle,
          loserHandle: loser.handle,
          isDraw,
          stage,
          ...(winner.decks?.length && { winnerDeck: winner.decks }),
          ...(loser.decks?.length && { loserDeck: loser.decks }),
        },
      ];
    }),
  );
}
