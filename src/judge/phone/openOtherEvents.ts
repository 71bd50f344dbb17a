import { getNativeHttpRequest } from '../../platform/nativeHttp';
import { deviceKeys } from '../../platform/pageStorage';
import { dualPathFactory } from '../channel/dualPathChannel';
import { judgeKeyForCode } from '../channel/judgeCode';
import { judgeChannelFactory } from '../channel/judgePaths';
import { rememberedLanCandidates } from '../channel/lanMemory';
import { lanPollFactory } from '../channel/lanPollChannel';
import type { JudgeTransportFactory } from '../channel/transport';
import { sendForOtherEvents } from './delivery/otherEvents';
import type { Judging } from './judging';
import { cloudWay, phoneWorld } from './openJudging';

/** Sends what waits for other events with what this phone and its page have, until the function that comes back is called. */
export function openOtherEvents(judging: Judging): () => void {
  return sendForOtherEvents(judging, {
    ...phoneWorld(),
    storedKeys: deviceKeys,
    judgeKeyOf: judgeKeyForCode,
    transportOf,
  });
}

/** The app reaches each event's laptop by its own addresses; those of the open event stay as they are. */
function transportOf(code: string): JudgeTransportFactory {
  const cloud = cloudWay();
  const request = getNativeHttpRequest();
  if (!request) return judgeChannelFactory(cloud) ?? dualPathFactory([]);
  const bases = rememberedLanCandidates(code).map((candidate) => `http://${candidate}`);
  const lan = bases.length > 0 ? lanPollFactory({ bases, request, isAside: true }) : null;
  return dualPathFactory([
    ...(lan ? [{ kind: 'lan', make: lan } as const] : []),
    ...(cloud ? [{ kind: 'cloud', make: cloud } as const] : []),
  ]);
}
