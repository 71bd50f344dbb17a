import { projectedCut } from '../../../engine/bracket/knockoutEntrants';
import type { EventState, Match, PlayerEntry, Round } from '../../../engine/model/event';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { cutStandings } from '../../../engine/standings/rankStandings';

export type CallSheetSeat = {
  entry?: PlayerEntry;
  /** The desk number, by which the deck cases stand in the rack. */
  number?: number;
  seed?: number;
  record?: string;
};

/** `anchor` is the case that the organizer takes out first; without an opponent the pair is a bye. */
export type CallSheetPair = { matchId: string; label: string; anchor: CallSheetSeat; opponent: CallSheetSeat | null };

/** The pairs of a round in the order of the deck cases. */
export function callSheetPairs(event: EventState, round: Round): CallSheetPair[] {
  const numbers = registrationNumbers(event.players);
  const entries = new Map(event.players.map((player) => [player.id, player]));
  const standings = cutStandings(event);
  const records = new Map(standings.map((row) => [row.playerId, `${row.standing.wins}-${row.standing.losses}`]));
  const seeded = new Set([...projectedCut(event), ...standings.map((row) => row.playerId)]);
  const seeds = new Map([...seeded].map((id, index) => [id, index + 1]));

  const seatOf = (id: string | null): CallSheetSeat => {
    const key = id ?? '';
    return { entry: entries.get(key), number: numbers.get(key), seed: seeds.get(key), record: records.get(key) };
  };
  const caseOf = (seat: CallSheetSeat) => seat.number ?? Infinity;
  const seated = round.matches.map(({ id, playerAId, playerBId, isBye }: Match) => {
    const [a, b] = [seatOf(playerAId), seatOf(playerBId)];
    if (isBye) return { matchId: id, anchor: a, opponent: null };
    return caseOf(b) < caseOf(a) ? { matchId: id, anchor: b, opponent: a } : { matchId: id, anchor: a, opponent: b };
  });
  return seated
    .sort((x, y) => compareCases(caseOf(x.anchor), caseOf(y.anchor)))
    .map((pair, index) => ({ ...pair, label: `Pair ${index + 1}` }));
}

/** Infinity minus Infinity is no number. */
const compareCases = (a: number, b: number) => (a === b ? 0 : a - b);

/** By desk number ("87", "#87") or by a part of the name. */
export function findPairs(pairs: readonly CallSheetPair[], search: string): readonly CallSheetPair[] {
  const text = search.trim().toLowerCase();
  if (text === '') return pairs;
  const digits = /^#?(\d+)$/.exec(text)?.[1];
  const isFound = (seat: CallSheetSeat | null) =>
    digits === undefined
      ? (seat?.entry?.displayName ?? '').toLowerCase().includes(text)
      : seat?.number === Number(digits);
  return pairs.filter(({ anchor, opponent }) => isFound(anchor) || isFound(opponent));
}
