import {
  FINISH_TYPES,
  PENALTY_POINTS,
  type FinishCounts,
  type Match,
  type ScoringRules,
  type Side,
} from '../model/event';

type FinishPoints = ScoringRules['finishPoints'];

export function explainedPoints(finishes: FinishCounts | null | undefined, finishPoints: FinishPoints): number {
  if (!finishes) return 0;
  const penalties = (finishes.penalty ?? 0) * PENALTY_POINTS;
  return FINISH_TYPES.reduce((points, type) => points + finishes[type] * finishPoints[type], penalties);
}

/** The points that no recorded finish accounts for. */
export function untypedPoints(
  match: Pick<Match, 'finishesA' | 'finishesB'>,
  pointsA: number,
  pointsB: number,
  finishPoints: FinishPoints,
): number {
  return (
    Math.max(0, pointsA - explainedPoints(match.finishesA, finishPoints)) +
    Math.max(0, pointsB - explainedPoints(match.finishesB, finishPoints))
  );
}

/** What a tap may be worth. A finish configured otherwise can only be entered by correcting the score. */
export function isValidFinishPoints(points: unknown): boolean {
  return Number.isInteger(points) && (points as number) >= 1 && (points as number) <= 10;
}

export function unattributedPointsNote(points: number): string {
  return points === 1
    ? "1 point wasn't tapped as a finish — it won't count toward career stats."
    : `${points} points weren't tapped as finishes — they won't count toward career stats.`;
}

export function firstToWinner(a: number, b: number, firstTo: number): Side | null {
  if (a === b || Math.max(a, b) < firstTo) return null;
  return a > b ? 'a' : 'b';
}

/** A side's penalties as a phone knows them: the desk's count and its own taps under way, never fewer than it gave. */
export function penaltyCount({
  hub = 0,
  pending,
  session,
}: {
  hub?: number;
  pending: number;
  session: number;
}): number {
  return Math.max(0, hub + pending, session);
}
