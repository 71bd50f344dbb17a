/*
 * Sends the sides of a freshly paired round their opponent and table, from the device that paired
 * it. `check` finds such rounds in the op log and hands those neither told nor under way to
 * `notify`, which syncs, builds the items from the current event and sends them. A failed try sets
 * a timer that leads back to `check`. Told rounds are kept in local storage and so outlast a
 * restart, while `inFlight` and `retries` live in memory.
 */
import type { NotifyRoundItem } from '../../../backend/events/roundNotices';
import { historyRoundLabel } from '../../../engine/bracket/roundLabels';
import type { EventState, Match, Round } from '../../../engine/model/event';
import { findEntry, firstSwissRound, isWinnersRoundOne } from '../../../engine/model/findInEvent';
import type { Op } from '../../../engine/ops/op';
import type { EventActor } from '../log/eventActor';

export const NOTICE_WINDOW_MS = 1_200_000;
/**
 * One wait for each retry, so a round gets five tries at most: at about 0, 4, 12, 28 and 60
 * seconds.
 */
export const NOTICE_RETRY_WAITS_MS = [4000, 8000, 16_000, 32_000];
const MAX_ITEMS = 256;
const MAX_HANDLES = 6;
const STORAGE_KEY = 'kvt_pair_notified';
const MAX_ROUNDS = 80;
const MAX_EVENTS = 10;

/**
 * Event id to the ids of its told rounds, the latest last.
 */
type NotifiedRounds = Record<string, string[]>;

/** What the notice calls the round. */
export function roundNoticeLabel(event: EventState, round: Round): string {
  const { stage, bracket, roundNumber } = round;
  if (stage === 'swiss') return `Round ${roundNumber}`;
  if (bracket === 'losers') return `Losers Round ${roundNumber}`;
  return bracket === 'bronze' ? '3rd Place' : historyRoundLabel(event, round);
}

/** One notice for each side that has accounts: whom it meets, and where. */
export function notifyRoundItems(event: EventState, round: Round): NotifyRoundItem[] {
  const isTeam = event.format !== undefined;
  const nameOf = (id: string | null) => (id && findEntry(event, id)?.displayName) || null;
  const handlesOf = (id: string): string[] => {
    if (!isTeam) return findEntry(event, id)?.accountHandle ? [findEntry(event, id)!.accountHandle!] : [];
    // `hasOwn` keeps an id such as “constructor” from finding something on the object's prototype.
    const members = (event.teams && Object.hasOwn(event.teams, id) && event.teams[id]?.members) || [];
    const handles = members.flatMap((member) => member.handle?.trim() || []);
    // Doubles go before the cut, so they don't use up places among the six.
    return [...new Set(handles)].slice(0, MAX_HANDLES);
  };
  const itemsOf = (match: Match): NotifyRoundItem[] => {
    if (match.wo) return [];
    const bye = match.isBye || !match.playerBId;
    // Only a solo match with an opponent and a table number above 0 names a table; 0 or none
    // becomes null.
    const table = !isTeam && !bye && match.tableNo && match.tableNo > 0 ? match.tableNo : null;
    // Side A always gets an item, side B only when there is one. Sides without handles are dropped
    // afterwards, so one side may be told while the other isn't.
    const items = [{ h: handlesOf(match.playerAId), vs: bye ? null : nameOf(match.playerBId), table, bye }];
    if (!bye) items.push({ h: handlesOf(match.playerBId!), vs: nameOf(match.playerAId), table, bye: false });
    return items.filter((item) => item.h.length > 0);
  };
  return round.matches.flatMap(itemsOf).slice(0, MAX_ITEMS);
}

/** A round that was paired without network, or that came back, may be told when it has been played. */
function stillToPlay(round: Round): Round {
  const isOpen = ({ status }: Match) => status !== 'final';
  // Byes stay as long as some match is open, even if they are final themselves. Once all matches
  // are final the list is empty, byes included, and no notice goes out.
  const matches = round.matches.some(isOpen) ? round.matches.filter((match) => match.isBye || isOpen(match)) : [];
  return { ...round, matches };
}

/** Standing rounds that this device paired a short while ago. A round 1 that was brought back is none. */
function roundsPairedHere(event: EventState, ops: Op[], deviceId: string, now: number): Round[] {
  // The distance in time counts both ways, so an op stamped slightly ahead of this clock still
  // qualifies. An unreadable time gives NaN, which fails the comparison.
  const ids = ops
    .filter((op) => op.type === 'PAIR_ROUND' && op.deviceId === deviceId)
    .filter((op) => Math.abs(now - Date.parse(op.wallClock)) <= NOTICE_WINDOW_MS)
    .map((op) => op.payload.roundId);
  // Spots a first round that isn't the first of its stage in the list: with round 2 listed before
  // round 1, round 1 was brought back.
  const isBroughtBack = (round: Round) =>
    (round === firstSwissRound(event) || isWinnersRoundOne(round)) &&
    round !== event.rounds.find(({ stage }) => stage === round.stage);
  return event.rounds.filter((round) => ids.includes(round.id) && !isBroughtBack(round));
}

/** Only the desk that paired a round tells its players: opponent and table, once. */
export function createRoundNotifier(actor: EventActor) {
  const { context, log, sync } = actor;
  /** Rounds whose notice is on its way or waits for its next try. */
  const inFlight = new Set<string>();
  // Failed tries for each round. An entry here also tells `notify` that the sync before the first
  // try is done.
  const retries = new Map<string, number>();
  // Once true it stays so for the life of this notifier.
  let isSilenced = false;

  function readNotified(): NotifiedRounds {
    try {
      // Broken text counts as nothing told. Only the outer shape is checked here, so readers test
      // each list with `Array.isArray`.
      const stored: unknown = JSON.parse(context.local.get(STORAGE_KEY) ?? '{}');
      return typeof stored === 'object' && stored !== null ? (stored as NotifiedRounds) : {};
    } catch {
      return {};
    }
  }

  function remember(roundId: string) {
    const all = readNotified();
    const rounds = Array.isArray(all[actor.id]) ? all[actor.id]! : [];
    // Puts the round last and keeps the newest 80.
    all[actor.id] = [...rounds.filter((id) => id !== roundId), roundId].slice(-MAX_ROUNDS);
    const others = Object.keys(all).filter((id) => id !== actor.id);
    // The `+ 1` is this event, which is never dropped. With 12 others, 12 + 1 - 10 = 3 go,
    // starting from the front of the stored object.
    for (const id of others.slice(0, Math.max(0, others.length + 1 - MAX_EVENTS))) delete all[id];
    context.local.set(STORAGE_KEY, JSON.stringify(all));
  }

  /**
   * Which rounds of the event were told. A team round that was taken back is forgotten: it comes again under its old id,
   * and maybe with other opponents.
   */
  function notifiedRounds({ id, rounds }: EventState): string[] {
    const isStanding = (roundId: string) => rounds.some((round) => round.id === roundId);
    // A round taken back loses its retry count too, so on its return it starts afresh with a sync
    // and all its tries.
    for (const roundId of inFlight) {
      if (isStanding(roundId)) continue;
      inFlight.delete(roundId);
      retries.delete(roundId);
    }
    const all = readNotified();
    const known = Array.isArray(all[id]) ? all[id] : [];
    const standing = known.filter(isStanding);
    if (standing.length < known.length) context.local.set(STORAGE_KEY, JSON.stringify({ ...all, [id]: standing }));
    return standing;
  }

  async function notify(paired: Round) {
    const { id } = paired;
    // With nobody to tell, the round is settled without a sync or a call.
    if (notifyRoundItems(log.getEvent(), stillToPlay(paired)).length === 0) return remember(id);
    // Must come before the first await, or a `check` during the sync would send the same round
    // twice. The id stays here even after `remember`, until the round is taken back.
    inFlight.add(id);
    if (!retries.has(id)) await sync.syncNow();
    // Tables may have been given out meanwhile, or the round taken back.
    const event = log.getEvent();
    const round = event.rounds.find((other) => other.id === id);
    if (!round) return void inFlight.delete(id);
    const { cloud, time } = context;
    const items = notifyRoundItems(event, stillToPlay(round));
    if (items.length === 0) return remember(id);
    const status = await cloud
      .notifyRound(event.id, id, round.roundNumber, roundNoticeLabel(event, round), items)
      .catch(() => 'error');
    // Both answers stop all further notices from this notifier. Only `not_linked` also settles the
    // round; after `unavailable` a new notifier may still try it within the time window.
    if (status === 'unavailable' || status === 'not_linked') {
      isSilenced = true;
      if (status === 'not_linked') remember(id);
      return;
    }
    const tries = retries.get(id) ?? 0;
    const wait = NOTICE_RETRY_WAITS_MS[tries];
    // Any other answer, such as `sent`, settles the round, and so does running out of waits: the
    // fifth failure finds no entry at index 4.
    if ((status !== 'error' && status !== 'not_paired') || wait === undefined) return remember(id);
    retries.set(id, tries + 1);
    // The server lacks the pairing, so another sync is started and has the wait to get through.
    if (status === 'not_paired') void sync.sync();
    // Goes through `check` and not straight to `notify`, so the rights, the time window and the
    // round itself are tested again.
    time.setTimer(() => {
      inFlight.delete(id);
      check();
    }, wait);
  }

  function check() {
    if (isSilenced || !actor.maySpeakForEvent()) return;
    const event = log.getEvent();
    const notified = notifiedRounds(event);
    for (const round of roundsPairedHere(event, log.getRecord().ops, context.deviceId, context.clock())) {
      if (!notified.includes(round.id) && !inFlight.has(round.id)) void notify(round);
    }
  }

  return { check };
}
