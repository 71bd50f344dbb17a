/*
 * Collects the battle points of a 1v1 event per entry. Each match that counts goes through addSide
 * twice, which splits the points of that side by its finishes, adds them to the player and the
 * event, and records what no finish explains as a source. The nested functions share one tally,
 * created at the start of the call.
 */
import { GHOST_ID, type EventState, type Match, type PlayerEntry, type Round, type Side } from '../model/event';
import { registrationNumbers } from '../roster/registrationNumbers';
import { matchFinishCounts, matchResult } from '../standings/matchResult';
import { splitBattlePoints } from './splitBattlePoints';
import { statsPersonKeys } from './statsPersonKeys';
import { statsRoundLabel } from './statsRoundLabel';
import { addEventPoints, addPlayer, addUnit, emptyTally, type StatsTally } from './statsTally';

export function accumulateSoloStats(event: EventState): StatsTally {
  const tally = emptyTally(false);
  const entries = new Map<string, PlayerEntry>();
  // Of entries with the same id the first one stands.
  for (const entry of event.players) if (entry.id !== GHOST_ID && !entries.has(entry.id)) entries.set(entry.id, entry);
  const numbers = registrationNumbers(event.players);
  const people = statsPersonKeys(entries, numbers);
  const numberOf = (id: string) => numbers.get(id) ?? null;

  // Creates the player at the first match that counts, so an entry without such a match does not
  // appear in the tally at all.
  const playerOf = (entry: PlayerEntry) => {
    const key = `e:${entry.id}`;
    const known = tally.players.get(key);
    if (known) return known;
    const { id, displayName, accountHandle } = entry;
    const identity = { key, human: people.get(id) ?? `h:${id}`, name: displayName, entryId: id, seed: numberOf(id) };
    const player = addPlayer(tally, { ...identity, ...(accountHandle && { handle: accountHandle }) });
    player.eligible = true;
    return player;
  };

  const addSide = (round: Round, match: Match, side: Side, entry: PlayerEntry, points: number) => {
    const finishes = matchFinishCounts(match, side, entry.id);
    // A negative score counts as 0.
    const split = splitBattlePoints(Math.max(0, points), finishes, event.config.scoring.finishPoints);
    const knockout = round.stage === 'knockout';
    const player = playerOf(entry);
    addUnit(tally, player, split, knockout);
    addEventPoints(tally, split);
    // When finishes and penalties explain the whole score, there is nothing to point to.
    if (split.untyped === 0) return;
    tally.sources.push({
      matchId: match.id,
      round: statsRoundLabel(event, round),
      a: numberOf(match.playerAId),
      b: match.playerBId === null ? null : numberOf(match.playerBId),
      side,
      kind: 'untyped',
      points: split.untyped,
      playerKey: player.key,
      teamIds: [],
      knockout,
    });
  };

  for (const round of event.rounds) {
    for (const match of round.matches) {
      if (match.status !== 'final' || match.isBye || match.wo) continue;
      // Set before the sides are looked at, so a match skipped below still marks the event as more
      // than a knockout.
      if (round.stage !== 'knockout') tally.hasEarlierMatches = true;
      // The ghost is not in entries, so a match against it drops out below like one without a side
      // B.
      const a = entries.get(match.playerAId);
      const b = match.playerBId === null ? undefined : entries.get(match.playerBId);
      // A person's two entries played nobody.
      if (!a || !b || people.get(a.id) === people.get(b.id)) continue;
      const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
      addSide(round, match, 'a', a, aGamePoints);
      addSide(round, match, 'b', b, bGamePoints);
    }
  }
  return tally;
}
