import { BACKEND_ANON_KEY, BACKEND_URL } from '../config';
import { bridge, isAndroidApp } from './nativeBridge';

/** Who judges which match, for the app, which then sends the taps itself. */
export type ShadeScoring = {
  topic: string;
  judgeId: string;
  judgeName: string;
  tok: string;
  matchId: string;
  aName: string;
  bName: string;
  eventName: string;
  firstTo: number;
  aScore: number;
  bScore: number;
  pSpin: number;
  pOver: number;
  pBurst: number;
  pXtreme: number;
};

/**
 * Scoring from the notification shade, while the phone films the match. `lanBase`: the hub in the hall, when there is
 * one; else the taps go to the backend. False: not in this app, or it may not show notifications.
 */
export async function startShadeScoring(match: ShadeScoring, lanBase: string | null): Promise<boolean> {
  if (!isAndroidApp()) return false;
  const target = lanBase ? { broadcastUrl: `${lanBase}/broadcast` } : { url: BACKEND_URL, apikey: BACKEND_ANON_KEY };
  try {
    return (await bridge.kvtScore.start({ ...match, ...target })).started === true;
  } catch {
    return false;
  }
}

export function stopShadeScoring(): void {
  if (isAndroidApp()) bridge.kvtScore.stop().catch(() => {});
}
