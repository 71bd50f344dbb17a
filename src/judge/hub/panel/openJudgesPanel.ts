import { getBackend, hasBackend, subscribeRealtimeHeartbeat } from '../../../backend/client/backendClient';
import { IMAGE_BASE_URL } from '../../../config';
import type { TournamentSession } from '../../../desk/store/deskStore';
import { deskOfPage } from '../../../desk/store/useTournament';
import { onWake } from '../../../platform/onWake';
import { deviceTexts, tabTexts } from '../../../platform/pageStorage';
import { cloudChannelFactory, watchHeartbeats } from '../../channel/cloudChannel';
import { judgeChannelFactory } from '../../channel/judgePaths';
import { hubHostSetting, lanSocketUrl } from '../../channel/lanAddress';
import { createJoinLink } from './joinLink';
import { startJudgesPanel } from './startJudgesPanel';

/** Of the page's one connection: an event that opens later knows how it stands. */
const heartbeats = watchHeartbeats(subscribeRealtimeHeartbeat);
// The tab keeps the hub that the address names: by the time an event opens, the page may have been elsewhere.
hubHostSetting();

/** The judges' panel of this page's open event, with the ways that this page has to the phones. */
export function openJudgesPanel(opened: TournamentSession) {
  const cloud = hasBackend ? cloudChannelFactory(getBackend) : null;
  const panel = startJudgesPanel(opened, {
    store: deskOfPage().store,
    transport: judgeChannelFactory(cloud),
    heartbeats,
    device: deviceTexts,
    tab: tabTexts,
    imageBase: IMAGE_BASE_URL,
  });
  const joinLink = createJoinLink({
    eventId: opened.tournament.id,
    judgeKey: panel.judgeKey,
    origin: location.origin,
    isHallPage: lanSocketUrl() !== null,
    hubHost: hubHostSetting(),
    isPageVisible: () => document.visibilityState === 'visible',
    fetch: (...request) => fetch(...request),
  });
  const stopWaking = onWake(panel.wake);
  window.addEventListener('pagehide', panel.flush);
  return {
    ...panel,
    joinLink,
    close() {
      stopWaking();
      window.removeEventListener('pagehide', panel.flush);
      panel.close();
    },
  };
}

export type OpenJudgesPanel = ReturnType<typeof openJudgesPanel>;
