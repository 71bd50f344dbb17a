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

/** Judging with what this phone and its page have: storage, network, and the ways to the desk. */
export function openJudging(code: string, name: string): Judging {
  loadLanCandidates(code);
  const cloud = BACKEND_URL ? cloudChannelFactory(async () => getRealtime()) : null;
  return startJudging(
    code,
    { id: ensureJudgeId(), name, token: judgeKeyForCode(code) },
    {
      // Without any way nothing arrives, and nothing that is scored gets lost.
      transport: judgeChannelFactory(cloud) ?? dualPathFactory([]),
      texts: deviceTexts,
      mirror: openJudgeMirror(),
      heartbeats: { lastOkAt: lastRealtimeBeat, subscribe: () => () => {} },
      onWake,
    },
  );
}
