import type { ScoringRules } from '../model/event';

/** What new events start from. */
export const DEFAULT_SCORING: ScoringRules = {
  finishPoints: { spin: 1, over: 2, burst: 2, xtreme: 3 },
  firstTo: 4,
  winPoints: 1,
  drawPoints: 0.5,
  lossPoints: 0,
  byePoints: 1,
  byeAsGhost: true,
};
