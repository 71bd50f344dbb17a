import { getNativeHttpRequest, type SendNativeHttp } from '../../platform/nativeHttp';
import { deviceTexts } from '../../platform/pageStorage';
import { dualPathFactory } from './dualPathChannel';
import { hubHostSetting, isAppLanMode, lanSocketUrl } from './lanAddress';
import { parseLanInfo, type LanInfo } from './lanCandidates';
import {
  currentLanCandidates,
  currentLanCode,
  lanCandidatesFromInfo,
  preferLanCandidate,
  refreshLanCandidates,
} from './lanMemory';
import { lanPollFactory, liveLanBase } from './lanPollChannel';
import { lanSocketFactory } from './lanSocketChannel';
import type { JudgeTransportFactory } from './transport';

/* Which ways the judges' channel takes from this page: decided once, when a hub or a link starts. */

/** Both ways run unless the address once said `dual=0`. */
function dualPathsOn(): boolean {
  const asked = new URLSearchParams(location.search).get('dual');
  if (asked === '0' || asked === '1') deviceTexts.set('kvt_dual', asked);
  return deviceTexts.get('kvt_dual') !== '0';
}

/** `lan`: the socket of the hall's hub. A desk that found the hub on its own laptop always keeps the cloud too. */
export function judgePathPlan(): { lan: string | null; cloud: boolean } {
  const lan = lanSocketUrl();
  if (lan) return { lan, cloud: dualPathsOn() };
  const host = hubHostSetting();
  return { lan: host && `ws://${host}`, cloud: true };
}

/** Null when there is no way at all. */
export function judgeChannelFactory(cloud: JudgeTransportFactory | null): JudgeTransportFactory | null {
  const plan = judgePathPlan();
  if (!plan.lan) return cloud;
  const lan = lanChannelFactory(plan.lan);
  if (!cloud || !plan.cloud) return lan;
  return dualPathFactory([
    { kind: 'lan', make: lan },
    { kind: 'cloud', make: cloud },
  ]);
}

function lanChannelFactory(socketUrl: string): JudgeTransportFactory {
  const request = getNativeHttpRequest();
  if (!request) return lanSocketFactory(socketUrl);
  const host = socketUrl.replace(/^ws:\/\/|\/+$/g, '');
  return (channelName, options) => {
    const candidates = [...new Set([...currentLanCandidates(), host])];
    const make = lanPollFactory({
      bases: candidates.map((candidate) => `http://${candidate}`),
      request,
      onWin: (base) => void learnFrom(request, base.replace(/^http:\/\//, '')),
    });
    return make(channelName, options);
  };
}

/** The laptop's addresses change with its Wi-Fi: the one that answered names the others. */
async function learnFrom(request: SendNativeHttp, winner: string): Promise<void> {
  const code = currentLanCode();
  if (!code || !currentLanCandidates().includes(winner)) return;
  preferLanCandidate(winner);
  const info = await fetchLanInfo(request, `http://${winner}`);
  if (info) refreshLanCandidates(code, winner, lanCandidatesFromInfo(winner, info.ips));
}

export async function fetchLanInfo(request: SendNativeHttp, base: string): Promise<LanInfo | null> {
  const url = `${base.replace(/\/+$/, '')}/lan-info`;
  const reply = await request({ url, method: 'GET', connectTimeoutMs: 3000, readTimeoutMs: 4000 }).catch(() => null);
  return reply?.status === 200 ? parseLanInfo(reply.data) : null;
}

/** Where the app around the page posts a judge's writes in the hall. */
export function lanHttpBase(): string | null {
  return isAppLanMode() ? liveLanBase() : (lanSocketUrl()?.replace(/^ws:/, 'http:') ?? null);
}
