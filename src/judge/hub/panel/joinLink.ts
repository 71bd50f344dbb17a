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
};

/**
 * The link in the judges' QR code, and the laptop's addresses in the hall that it may lead to. What the organizer chose
 * stands as long as the event is open.
 */
export function createJoinLink(world: JoinLinkWorld) {
  const { eventId, judgeKey, origin, isHallPage, hubHost } = world;
  const alarms = createAlarms<'refresh'>(resolveTimers(world));
  const isChoice = !isHallPage && hubHost !== null;
  const infoBase = isHallPage ? origin : hubHost && `http://${hubHost}`;
  let info: LanInfo | null = null;
  /** May be away for a moment, with the Wi-Fi that it belongs to. */
  let chosenIp: string | undefined;
  let mode: QrMode = 'app';
  let view: JoinLinkView | null = null;
  let listener: (() => void) | null = null;

  function changed() {
    view = null;
    listener?.();
  }

  async function refresh() {
    if (!infoBase) return;
    try {
      const reply = await world.fetch(`${infoBase}/lan-info`, { cache: 'no-store' });
      const found = reply.ok ? parseLanInfo(await reply.json()) : null;
      if (!found?.port || sameLanInfo(found, info)) return;
      info = found;
      changed();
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

  function makeView() {
    const ips = info?.ips ?? [];
    const addressIndex = Math.max(0, ips.indexOf(chosenIp ?? ''));
    const address = ips.length > 0 ? `${ips[addressIndex]}:${info!.port}` : null;
    const isForHall = !isChoice || mode === 'wifi';
    const leadsToHall = address !== null && isForHall;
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
      /** The laptop says that it has no address in the hall, and the link leads nowhere else. */
      isOnNoWifi: info !== null && address === null && isForHall && (isChoice || isLocalhostName(new URL(origin).host)),
      /** The hub on this laptop is too old for the app. */
      isOldHub: info !== null && !info.lp,
      addresses: leadsToHall ? ips : [],
      addressIndex,
    };
  }
  type JoinLinkView = ReturnType<typeof makeView>;

  return {
    refresh: () => void refresh(),
    /** The addresses matter only while somebody looks at them: until the function that comes back is called. */
    watch(onChange: () => void) {
      listener = onChange;
      if (infoBase) {
        void refresh();
        keepFresh();
      }
      return () => {
        listener = null;
        alarms.cancelAll();
      };
    },
    chooseAddress(index: number) {
      chosenIp = info?.ips[index];
      changed();
    },
    chooseMode(chosen: QrMode) {
      mode = chosen;
      if (chosen === 'wifi' && !info) void refresh();
      changed();
    },
    read: () => (view ??= makeView()),
  };
}

export type JoinLink = ReturnType<typeof createJoinLink>;
