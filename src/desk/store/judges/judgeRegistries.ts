/** What the desk's judge panel knows and other parts of the desk read. Nothing of it is stored. */

export type MatchJudge = {
  name: string;
  /** The judge's phone still has writes for this match that the desk has not acknowledged. */
  syncing: boolean;
  offline?: boolean;
};

export type HubStatus = {
  /** This desk serves judges. */
  meServing: boolean;
  otherServing: boolean;
  otherServingHubs: number;
  oldConsoles: number;
  oldFinalConsoles: number;
  oldJudges: number;
  /** For each hub that fell silent: the minutes since it was last heard. */
  silentHubs: number[];
};

let matchJudges: ReadonlyMap<string, MatchJudge> = new Map();
let judgeNames: ReadonlyMap<string, string> = new Map();
let serving = false;
let hubStatusSource: (() => HubStatus) | null = null;
let roundGoneHandler: ((roundId: string) => void) | null = null;
const matchJudgeListeners = new Set<() => void>();

function isSame(a: MatchJudge | undefined, b: MatchJudge): boolean {
  return a?.name === b.name && a.syncing === b.syncing && Boolean(a.offline) === Boolean(b.offline);
}

/** An equal map changes nothing, so that screens which read it do not draw again. */
export function setMatchJudges(next: ReadonlyMap<string, MatchJudge>) {
  const unchanged =
    next.size === matchJudges.size && [...next].every(([id, judge]) => isSame(matchJudges.get(id), judge));
  if (unchanged) return;
  matchJudges = next;
  for (const listener of matchJudgeListeners) listener();
}

export const getMatchJudges = () => matchJudges;

export function subscribeMatchJudges(listener: () => void) {
  matchJudgeListeners.add(listener);
  return () => void matchJudgeListeners.delete(listener);
}

export const setJudgeNames = (names: ReadonlyMap<string, string>) => void (judgeNames = names);
export const judgeNameOf = (judgeId: string) => judgeNames.get(judgeId);

export const setServingJudges = (isServing: boolean) => void (serving = isServing);
export const isServingJudges = () => serving;

export const setHubStatusSource = (source: (() => HubStatus) | null) => void (hubStatusSource = source);
export function getHubStatus(): HubStatus | null {
  try {
    return hubStatusSource?.() ?? null;
  } catch {
    return null;
  }
}

export const setRoundGoneHandler = (handler: ((roundId: string) => void) | null) => void (roundGoneHandler = handler);

/** Tells the judges' phones that a round no longer exists. */
export function signalRoundGone(roundId: string) {
  try {
    roundGoneHandler?.(roundId);
  } catch {
    // The phones learn it from the next match list.
  }
}
