import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import { judgeCodeForEvent, judgeJoinLink } from '../../channel/judgeLink';
import { isLocalhostName } from '../../channel/lanAddress';
import { lanLinkSuffix, parseLanInfo, sameLanInfo, type LanInfo } from '../../channel/lanCandidates';

const REFRESH_MS = 30_000;

/** "app": phones scan the QR in the app and have both ways. "wifi": in a browser, over the hall's Wi-Fi alone. */
export type QrMode = 'app' | 'wifi';

type JoinLinkWorld = Partial<Timers> & {
  eventId: string;
  judgeKey: string;
  /** Where this page came from. */
  origin: string;
  /** The page itself came from the laptop in the hall. */
  isHallPage: boolean;
  /** The hub beside this page, when the page came from elsewhere: "localhost:7890". */
  hubHost: string | null;
  isPageVisible: () => boolean;
  fetch: typeof globalThis.fetch;
  onChange: () => void;
};

/** The link in the judges' QR code, and the laptop's addresses in the hall that it may lead to. */
export function createJoinLink(world: JoinLinkWorld) {
  const { eventId, judgeKey, origin, isHallPage, hubHost, onChange } = world;
  const alarms = createAlarms<'refresh'>(resolveTimers(world));
  const isChoice = !isHallPage && hubHost !== null;
  const infoBase = isHallPage ? origin : hubHost && `http://${hubHost}`;
  let info: LanInfo | null = null;
  let addressIndex = 0;
  let mode: QrMode = 'app';

  async function refresh() {
    if (!infoBase) return;
    try {
      const reply = await world.fetch(`${infoBase}/lan-info`, { cache: 'no-store' });
      const found = reply.ok ? parseLanInfo(await reply.json()) : null;
      if (!found?.ips.length || !found.port || sameLanInfo(found, info)) return;
      info = found;
      if (addressIndex >= found.ips.length) addressIndex = 0;
      onChange();
    } catch {
      // Asked again soon. What is known stays.
    }
  }

  function keepFresh() {
    alarms.set('refresh', REFRESH_MS, () => {
      if (world.isPageVisible()) void refresh();
      keepFresh();
    });
  }

  return {
    refresh: () => void refresh(),
    /** The addresses matter only while somebody looks at them. */
    watch(isWatched: boolean) {
      alarms.cancel('refresh');
      if (!isWatched || !infoBase) return;
      void refresh();
      keepFresh();
    },
    chooseAddress(index: number) {
      addressIndex = index;
      onChange();
    },
    chooseMode(chosen: QrMode) {
      mode = chosen;
      if (chosen === 'wifi' && !info) void refresh();
      onChange();
    },
    read() {
      const address = info && `${info.ips[addressIndex] ?? info.ips[0]}:${info.port}`;
      const leadsToHall = address !== null && (!isChoice || mode === 'wifi');
      const suffix = isChoice && !leadsToHall ? lanLinkSuffix(info) : '';
      const from = leadsToHall ? `http://${address}` : origin;
      return {
        code: judgeCodeForEvent(eventId),
        url: judgeJoinLink(from, judgeCodeForEvent(eventId), judgeKey, suffix),
        /** The QR can lead to the internet or into the hall; the organizer chooses. */
        isChoice,
        mode,
        /** "192.168.1.20:7890" */
        address,
        /** Phones that came over the internet learn the laptop's addresses in the hall, too. */
        namesHall: suffix !== '',
        /** The link leads nowhere but to this laptop itself. */
        isOnlyHere: isLocalhostName(new URL(from).host),
        /** The hub on this laptop is too old for the app. */
        isOldHub: info !== null && !info.lp,
        addresses: leadsToHall ? (info?.ips ?? []) : [],
        addressIndex,
      };
    },
    close: () => alarms.cancelAll(),
  };
}

export type JoinLink = ReturnType<ReturnType<typeof createJoinLink>['read']>;
