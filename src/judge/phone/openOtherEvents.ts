import { getRealtime, lastRealtimeBeat } from '../../backend/client/realtimeClient';
import { BACKEND_URL } from '../../config';
import { getNativeHttpRequest } from '../../platform/nativeHttp';
import { onWake } from '../../platform/onWake';
import { deviceKeys, deviceTexts } from '../../platform/pageStorage';
import { cloudChannelFactory } from '../channel/cloudChannel';
import { dualPathFactory } from '../channel/dualPathChannel';
import { judgeKeyForCode } from '../channel/judgeCode';
import { judgeChannelFactory } from '../channel/judgePaths';
import { rememberedLanCandidates } from '../channel/lanMemory';
import { lanPollFactory } from '../channel/lanPollChannel';
import type { JudgeTransportFactory } from '../channel/transport';
import { sendForOtherEvents } from './delivery/otherEvents';
import type { Judging } from './judging';
import { openJudgeMirror } from './link/judgeMirror';

/** Sends what waits for other events with what this phone and its page have, until the function that comes back is called. */
export function openOtherEvents(judging: Judging): () => void {
  return sendForOtherEvents(judging, {
    texts: deviceTexts,
    mirror: openJudgeMirror(),
    heartbeats: { lastOkAt: lastRealtimeBeat, subscribe: () => () => {} },
    onWake,
    storedKeys: deviceKeys,
    judgeKeyOf: judgeKeyForCode,
    transportOf,
  });
}

/** The app reaches each event's laptop by its own addresses; those of the open event stay as they are. */
function transportOf(code: string): JudgeTransportFactory {
  const cloud = BACKEND_URL ? cloudChannelFactory(async () => getRealtime()) : null;
  const request = getNativeHttpRequest();
  if (!request) return judgeChannelFactory(cloud) ?? dualPathFactory([]);
  const bases = rememberedLanCandidates(code).map((candidate) => `http://${candidate}`);
  const lan = bases.length > 0 ? lanPollFactory({ bases, request, isAside: true }) : null;
  return dualPathFactory([
    ...(lan ? [{ kind: 'lan', make: lan } as const] : []),
    ...(cloud ? [{ kind: 'cloud', make: cloud } as const] : []),
  ]);
}
