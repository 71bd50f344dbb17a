import { createListeners } from '../../../shared/createListeners';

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

function isSame(a: MatchJudge | undefined, b: MatchJudge): boolean {
  return a?.name === b.name && a.syncing === b.syncing && Boolean(a.offline) === Boolean(b.offline);
}

/** What the judges' panel of a desk knows and other parts of that desk read. Nothing of it is stored. */
export function createJudgeRegistries() {
  let matchJudges: ReadonlyMap<string, MatchJudge> = new Map();
  let judgeNames: ReadonlyMap<string, string> = new Map();
  let serving = false;
  let hubStatusSource: (() => HubStatus) | null = null;
  let roundGoneHandler: ((roundId: string) => void) | null = null;
  const { notify, subscribe } = createListeners();

  return {
    /** An equal map changes nothing, so that screens which read it do not draw again. */
    setMatchJudges(next: ReadonlyMap<string, MatchJudge>) {
      const unchanged =
        next.size === matchJudges.size && [...next].every(([id, judge]) => isSame(matchJudges.get(id), judge));
      if (unchanged) return;
      matchJudges = next;
      notify();
    },
    getMatchJudges: () => matchJudges,
    subscribeMatchJudges: subscribe,

    setJudgeNames: (names: ReadonlyMap<string, string>) => void (judgeNames = names),
    judgeNameOf: (judgeId: string) => judgeNames.get(judgeId),

    setServingJudges: (isServing: boolean) => void (serving = isServing),
    isServingJudges: () => serving,

    setHubStatusSource: (source: (() => HubStatus) | null) => void (hubStatusSource = source),
    getHubStatus(): HubStatus | null {
      try {
        return hubStatusSource?.() ?? null;
      } catch {
        return null;
      }
    },

    setRoundGoneHandler: (handler: ((roundId: string) => void) | null) => void (roundGoneHandler = handler),
    /** Tells the judges' phones that a round no longer exists. */
    signalRoundGone(roundId: string) {
      try {
        roundGoneHandler?.(roundId);
      } catch {
        // The phones learn it from the next match list.
      }
    },
  };
}

export type JudgeRegistries = ReturnType<typeof createJudgeRegistries>;
