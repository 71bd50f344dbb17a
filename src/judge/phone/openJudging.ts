import { getRealtime, lastRealtimeBeat } from '../../backend/client/realtimeClient';
import { BACKEND_URL } from '../../config';
import { onWake } from '../../platform/onWake';
import { deviceTexts } from '../../platform/pageStorage';
import { cloudChannelFactory } from '../channel/cloudChannel';
import { dualPathFactory } from '../channel/dualPathChannel';
import { judgeKeyForCode } from '../channel/judgeLink';
import { judgeChannelFactory } from '../channel/judgePaths';
import { ensureJudgeId } from '../channel/judgeSession';
import { loadLanCandidates } from '../channel/lanMemory';
import { startJudging, type Judging } from './judging';
import { openJudgeMirror } from './link/judgeMirror';

/** The way over the internet, where the page has a backend. */
export const cloudWay = () => (BACKEND_URL ? cloudChannelFactory(async () => getRealtime()) : null);

/** What every link to a desk uses of this phone. */
export const phoneWorld = () => ({
  texts: deviceTexts,
  mirror: openJudgeMirror(),
  heartbeats: { lastOkAt: lastRealtimeBeat, subscribe: () => () => {} },
  onWake,
});

/** Judging with what this phone and its page have: storage, network, and the ways to the desk. */
export function openJudging(code: string, name: string): Judging {
  loadLanCandidates(code);
  // Without any way nothing arrives, and nothing that is scored gets lost.
  const transport = judgeChannelFactory(cloudWay()) ?? dualPathFactory([]);
  const judge = { id: ensureJudgeId(), name, token: judgeKeyForCode(code) };
  return startJudging(code, judge, { ...phoneWorld(), transport });
}
