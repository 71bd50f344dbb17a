/*
 * Decides who wins each award and whether that could still change. `pickAwards` runs one function
 * per award in catalogue order; each narrows its candidates with `pickBest` and collects in
 * `Doubts` the players whose unrecorded or untyped points could alter the result. `awardResult`
 * turns that verdict into plain data, with one entry per person, and marks it provisional when
 * there is a doubt. `sourcesOf` then uses the doubted players to find the sources that concern
 * them. Only eligible players can win, but rivals can also cast doubt.
 */
import { compareTexts } from '../../shared/compareTexts';
import type { FinishType } from '../model/event';
import { AWARD_ORDER, type AwardKey } from './awardCatalog';
import type { AwardReason, AwardResult, StatLine, StatsSource } from './statsModel';
import type { StatsTally, TalliedPlayer, TalliedSource } from './statsTally';

const AWARD_SOURCES_MAX = 5;

type Line = AwardResult['line'];
/** Positive when the first player is better. */
type Comparator = (a: TalliedPlayer, b: TalliedPlayer) => number;
type Best = { best: number; top: TalliedPlayer[]; win: TalliedPlayer[] };
type Verdict = Best & Pick<AwardResult, 'basis'> & { line: Line; doubts: Doubts; teamId?: string };

const byPoints: Comparator = (a, b) => a.all.points - b.all.points;

const byAverage =
  (line: Line): Comparator =>
  (a, b) =>
    comparePerBattle(a[line], b[line], (scored) => scored.typed);

const byFinishRate =
  (type: FinishType): Comparator =>
  (a, b) =>
    comparePerBattle(a.all, b.all, (scored) => scored.fin[type]);

/** Compares two fractions without dividing; no battles count as 0 for each. */
function comparePerBattle(a: StatLine, b: StatLine, valueOf: (line: StatLine) => number): number {
  // Multiplied crosswise to stay exact: 7 points in 3 battles beat 9 in 4, as 7 × 4 = 28 and 9 × 3
  // = 27. A battle count of 0 becomes 1, because multiplying by 0 would make that player level
  // with everybody.
  return valueOf(a) * (b.battles || 1) - valueOf(b) * (a.battles || 1);
}

/** `top` shares the best value; `win` is still level after the tiebreakers. Direction −1 looks for the lowest. */
function pickBest(
  candidates: readonly TalliedPlayer[],
  valueOf: (player: TalliedPlayer) => number,
  direction: 1 | -1,
  tiebreakers: readonly Comparator[],
): Best | null {
  if (candidates.length === 0) return null;
  const values = candidates.map(valueOf);
  const best = values.reduce((a, b) => ((b - a) * direction > 0 ? b : a));
  const top = candidates.filter((player) => valueOf(player) === best);
  let win = top;
  // Each tiebreaker sees only the players whom the earlier ones left level, so their order
  // matters. The leader compares equal to itself, so `win` cannot become empty.
  for (const compare of tiebreakers) {
    const leader = win.reduce((a, b) => (compare(b, a) > 0 ? b : a));
    win = win.filter((player) => compare(player, leader) === 0);
  }
  return { best, top, win: [...win].sort((a, b) => compareTexts(a.key, b.key)) };
}

/** Why a winner may still change, and whose unknown points could do it. */
class Doubts {
  readonly byPlayer = new Map<TalliedPlayer, Set<AwardReason>>();

  add(player: TalliedPlayer, ...reasons: AwardReason[]) {
    if (reasons.length === 0) return;
    const known = this.byPlayer.get(player) ?? new Set();
    this.byPlayer.set(player, known);
    for (const reason of reasons) known.add(reason);
  }

  reasons(): AwardReason[] {
    return [...new Set([...this.byPlayer.values()].flatMap((reasons) => [...reasons]))].sort(compareTexts);
  }
}

/** The awards of an event so far, in their fixed order. */
export function pickAwards(tally: StatsTally): AwardResult[] {
  const players = [...tally.players.values()];
  const eligible = players.filter((player) => player.eligible);
  /** Whoever may still reach a winner. */
  const examined = players.filter((player) => player.eligible || player.rival);

  const verdictOn: Record<AwardKey, () => Verdict | null> = {
    league_mvp: () => mostPoints('all', [byAverage('all')]),
    finals_mvp: finalsMvp,
    rookie,
    stamina_king: () => mostOfFinish('spin'),
    overlord: () => mostOfFinish('over'),
    burst_god: () => mostOfFinish('burst'),
    xtreme_champion: () => mostOfFinish('xtreme'),
  };
  return AWARD_ORDER.flatMap((key) => {
    const verdict = verdictOn[key]();
    return verdict ? [awardResult(key, verdict, tally.sources)] : [];
  });

  function mostPoints(line: Line, tiebreakers: Comparator[]): Verdict | null {
    const picked = pickBest(eligible, (player) => player[line].points, 1, tiebreakers);
    if (!picked || picked.best <= 0) return null;
    const { best, top, win } = picked;
    const doubts = new Doubts();
    for (const player of examined) {
      const hidden = (line === 'ko' ? player.koMissing : player.missing).maxPts;
      // A sole winner's hidden points would only widen the lead, but among several winners they
      // could break the tie. Anyone else must be able to reach the best: if that is 30, a player
      // with 24 points and 6 hidden counts, since drawing level is enough.
      const couldWin = win.includes(player) ? win.length > 1 : player[line].points + hidden >= best;
      if (hidden > 0 && couldWin) doubts.add(player, 'missing');
    }
    // Untyped points are already in the totals but not in the average, so they matter only when a
    // tie on points went to the tiebreaker.
    if (top.length > 1) for (const player of top) if (player[line].untyped > 0) doubts.add(player, 'tie_untyped');
    return { ...picked, line, doubts };
  }

  function finalsMvp(): Verdict | null {
    // In an event that is nothing but a knockout, the league MVP says the same.
    if (!tally.hasKnockoutUnits || !tally.hasEarlierMatches) return null;
    const verdict = mostPoints('ko', [byAverage('ko'), byPoints]);
    // A single top scorer needed no tiebreaker, so the points of the whole event had no say.
    if (!verdict || verdict.top.length < 2) return verdict;
    // With a constant value all top scorers stay level and only the average narrows them. This
    // gives back the players who were left before `byPoints` was applied.
    const level = pickBest(verdict.top, () => 0, 1, [byAverage('ko')])?.win ?? [];
    const { win, doubts } = verdict;
    // Level on points and average in the knockout: the points of the whole event decided, and some may be missing.
    for (const player of level.length > 1 ? level : []) {
      const hidden = player.missing.maxPts;
      const couldWin = win.includes(player)
        ? win.length > 1
        : player.all.points + hidden >= (win[0]?.all.points ?? Infinity);
      if (hidden > 0 && couldWin) doubts.add(player, 'tie_missing');
    }
    return verdict;
  }

  /** Of the champion's regular members, the one who scored least: the team carried a newcomer to the title. */
  function rookie(): Verdict | null {
    const champion = tally.rookie;
    if (!champion || champion.withBoards === 0) return null;
    const { teamId, withBoards, total, played, slots } = champion;
    // A regular played in at least half of the matches that have boards: of 5, playing 3 is enough
    // (6 ≥ 5) and 2 is not (4 < 5).
    const regulars = eligible.filter(
      (player) => player.teamId === teamId && 2 * (played.get(player.key) ?? 0) >= withBoards,
    );
    // `pickBest` applies its direction to the value only; tiebreakers still favour a positive
    // result. The arguments are swapped so that the lower average wins.
    const lowerAverage: Comparator = (a, b) => byAverage('all')(b, a);
    const picked = pickBest(regulars, (player) => player.all.points, -1, [lowerAverage]);
    if (!picked) return null;
    const doubts = new Doubts();
    // A board side credited to nobody may hide points of a winner, so each winner is in doubt.
    // Only then does the verdict carry the team id, by which `sourcesOf` finds the team's boards.
    if (slots > 0) for (const player of picked.win) doubts.add(player, 'missing');
    if (picked.top.length > 1) {
      for (const player of picked.top) if (player.all.untyped > 0) doubts.add(player, 'tie_untyped');
    }
    const basis = { counted: withBoards, total };
    return { ...picked, line: 'all', doubts, basis, ...(slots > 0 && { teamId }) };
  }

  function mostOfFinish(type: FinishType): Verdict | null {
    const picked = pickBest(eligible, (player) => player.all.finPts[type], 1, [byFinishRate(type), byPoints]);
    if (!picked || picked.best <= 0) return null;
    const { best, top, win } = picked;
    const doubts = new Doubts();
    for (const player of examined) {
      const untyped = player.all.cap[type];
      const missing = player.missing.maxType[type];
      // Both unknowns are taken at their most: 12 points of this finish, 4 that untyped points
      // could hide and 6 on missing boards reach 22, which casts doubt on a best of 22 or less.
      const couldWin = win.includes(player) ? win.length > 1 : player.all.finPts[type] + untyped + missing >= best;
      if (!couldWin) continue;
      if (untyped > 0) doubts.add(player, 'untyped');
      if (missing > 0) doubts.add(player, 'missing');
    }
    // A tie goes to the finish rate and then to total points. Untyped points can shift the rate,
    // and missing boards can shift both.
    for (const player of top.length > 1 ? top : []) {
      if (player.all.untyped > 0) doubts.add(player, 'tie_untyped');
      if (player.missing.slots > 0) doubts.add(player, 'tie_missing');
    }
    return { ...picked, line: 'all', doubts };
  }
}

function awardResult(key: AwardKey, verdict: Verdict, sources: readonly TalliedSource[]): AwardResult {
  const { win, best, line, doubts, basis, teamId } = verdict;
  const reasons = doubts.reasons();
  return {
    key,
    winners: onePerPerson(win).map((player) => player.key),
    value: best,
    line,
    provisional: reasons.length > 0,
    reasons,
    sources: reasons.length > 0 ? sourcesOf(doubts, line, teamId, sources) : [],
    ...(basis && { basis }),
  };
}

function onePerPerson(winners: readonly TalliedPlayer[]): TalliedPlayer[] {
  const seedOf = (player: TalliedPlayer) => player.seed ?? Infinity;
  // Of two entries of one person the lower seed stays, and having no seed counts as the highest.
  // With equal seeds the earlier entry in the list stays, so a person is neither listed twice nor
  // dropped altogether.
  return winners.filter((player, index) =>
    winners.every((other, otherIndex) => {
      if (other === player || other.human !== player.human) return true;
      return seedOf(player) === seedOf(other) ? index < otherIndex : seedOf(player) < seedOf(other);
    }),
  );
}

function sourcesOf(
  doubts: Doubts,
  line: Line,
  awardTeamId: string | undefined,
  sources: readonly TalliedSource[],
): StatsSource[] {
  const players = new Set<string | undefined>();
  const teams = new Set<string | undefined>();
  /** Teams whose boards count for this award wherever they were played. */
  const anywhere = new Set<string | undefined>(awardTeamId === undefined ? [] : [awardTeamId]);
  for (const [player, reasons] of doubts.byPlayer) {
    players.add(player.key);
    // Without missing slots only the player's own sources matter, not those of the whole team.
    if (player.missing.slots === 0) continue;
    teams.add(player.teamId);
    if (reasons.has('tie_missing')) anywhere.add(player.teamId);
  }
  return sources
    .filter(({ knockout, playerKey, teamIds }) => {
      // Must come before the knockout test, or a finals tie decided by whole-event points would
      // lose its sources from earlier matches.
      if (teamIds.some((id) => anywhere.has(id))) return true;
      if (line === 'ko' && !knockout) return false;
      return (playerKey !== undefined && players.has(playerKey)) || teamIds.some((id) => teams.has(id));
    })
    .slice(0, AWARD_SOURCES_MAX)
    .map(publicSource);
}

/**
 * Takes out the fields that serve only to match sources to awards, so they do not reach the
 * published statistics.
 */
export function publicSource({ playerKey: _player, teamIds: _teams, knockout: _knockout, ...source }: TalliedSource) {
  return source satisfies StatsSource;
}
