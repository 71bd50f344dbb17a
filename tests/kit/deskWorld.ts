import { createDeskAccount } from '../../src/desk/store/context/deskAccount';
import { deskCloud, type DeskCloud } from '../../src/desk/store/context/deskCloud';
import type { DeskPage } from '../../src/desk/store/context/deskPage';
import { createDeskStore, type TournamentSession } from '../../src/desk/store/deskStore';
import { createDeviceStore } from '../../src/desk/store/device/deviceStore';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { memoryStorage, type DeviceStorage } from '../../src/platform/deviceStorage';
import type { PageTexts } from '../../src/platform/pageStorage';
import { memoryTexts } from './memoryTexts';
import { createTestClock } from './testClock';

type Signal = Parameters<Parameters<DeskPage['subscribe']>[0]>[0];

/** Calls that answer with a failure where others throw. */
const FAILURE_ANSWERS: Partial<Record<keyof DeskCloud, unknown>> = {
  firstBoardPostId: null,
  resolveHandles: null,
  recordPlayerAwards: 'error',
  notifyRound: 'error',
  callTopTeamsRpc: { kind: 'error', message: 'offline' },
};

type HallOptions = {
  seed?: string;
  cloud?: DeskCloud;
  /** Hands over what is under way between the laptops and others in the hall; how much that was. */
  deliver?: () => number;
};

/** One hall: laptops that share a clock and a backend, each with its own network and its own disk. */
export function createHall({ seed = 'hall', cloud = deskCloud, deliver = () => 0 }: HallOptions = {}) {
  let underWay = 0;
  const settle = async () => {
    for (let quiet = 0; quiet < 3; quiet = underWay > 0 || deliver() > 0 ? 0 : quiet + 1) {
      await new Promise<void>((resolve) => void setImmediate(resolve));
    }
  };
  const { time, pass } = createTestClock(settle);
  const random = seededRandom(seed);
  /** Each tab of each laptop, and how it hears that another one has stored something. */
  const tabs: { disk: Map<string, unknown>; hear: (id: string) => void }[] = [];
  const storages = new Map<Map<string, unknown>, DeviceStorage>();
  const texts = new Map<Map<string, unknown>, PageTexts>();
  let ids = 0;
  /** Ids that sort by chance, as real ones do, and are the same in every run. */
  const newId = () =>
    `${Math.floor(random() * 2 ** 32)
      .toString(16)
      .padStart(8, '0')}-0000-4000-8000-${(++ids).toString(16).padStart(12, '0')}`;

  function createDesk(
    name: string,
    disk = new Map<string, unknown>(),
    userId: string | null = 'organizer',
    tabTexts = memoryTexts(),
  ) {
    let minutesWrong = 0;
    let reads = 0;
    const network = { online: true, losesAnswers: false, isSilent: false };
    const listeners = new Set<(signal: Signal) => void>();
    let isDead = false;

    const through = async (call: () => unknown) => {
      if (network.isSilent) return new Promise(() => {});
      underWay += 1;
      try {
        if (!network.online || isDead) throw new TypeError('Failed to fetch');
        const answer = await call();
        if (!network.online || network.losesAnswers || isDead) throw new TypeError('Failed to fetch');
        return answer;
      } finally {
        underWay -= 1;
      }
    };
    const wired = Object.fromEntries(
      Object.entries(cloud).map(([key, value]) => {
        if (typeof value !== 'function') return [key, value];
        const call = value as (...args: unknown[]) => unknown;
        const isGentle = key in FAILURE_ANSWERS;
        return [
          key,
          (...args: unknown[]) =>
            through(() => call(...args)).catch((error: unknown) => {
              if (isGentle) return FAILURE_ANSWERS[key as keyof DeskCloud];
              throw error;
            }),
        ];
      }),
    ) as unknown as DeskCloud;

    const page: DeskPage = {
      isOnline: () => network.online,
      isVisible: () => true,
      subscribe: (listener) => {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
    };
    const local = texts.get(disk) ?? memoryTexts();
    texts.set(disk, local);
    const memory = storages.get(disk) ?? memoryStorage(disk);
    storages.set(disk, memory);
    const faults = { full: false };
    let answers: Promise<void> | null = null;
    const storage: DeviceStorage = {
      read: (keys) => storage.transact((transaction) => Promise.all(keys.map((key) => transaction.get(key)))),
      transact: async (work) => {
        await answers;
        if (isDead) return new Promise(() => {});
        if (faults.full) throw new DOMException('disk full', 'QuotaExceededError');
        underWay += 1;
        try {
          return await memory.transact(work);
        } finally {
          underWay -= 1;
        }
      },
    };
    const device = createDeviceStore({
      ...time,
      storage,
      pageId: newId(),
      onForeignOps: (id, ops) => store.takeForeignOps(id, ops),
      onStored: (id) => {
        for (const other of tabs) if (other.disk === disk && other !== tab) other.hear(id);
      },
    });
    const tab = { disk, hear: (id: string) => void store.readAgain(id) };
    tabs.push(tab);
    const account = createDeskAccount({ time, page, local, cloud: wired, hasBackend: true });
    const context = {
      time,
      // Nobody presses twice in one millisecond.
      clock: () => time.now() + minutesWrong * 60_000 + ++reads,
      random,
      newId,
      deviceId: `${name}-device`,
      page,
      local,
      tab: tabTexts,
      cloud: wired,
      device,
      account,
    };
    const store = createDeskStore(context);

    return {
      name,
      disk,
      store,
      account,
      device,
      faults,
      /** Typed for a desk with an open event, as nearly every test has it. */
      get session() {
        return store.getState() as TournamentSession;
      },
      async start() {
        account.setUser(userId);
        await store.start();
        await settle();
      },
      async setOnline(online: boolean) {
        network.online = online;
        for (const listener of listeners) listener(online ? 'online' : 'offline');
        await settle();
      },
      loseAnswers: (loses: boolean) => void (network.losesAnswers = loses),
      /** Storage answers nothing until the function that comes back is called. */
      holdStorage() {
        let release = () => {};
        answers = new Promise((resolve) => (release = resolve));
        return release;
      },
      /** The laptop's clock is set by hand; what waits on it goes on as before. */
      setClockWrong: (minutes: number) => void (minutesWrong = minutes),
      /** Calls that go out meanwhile never end, neither well nor badly. */
      keepSilent: (isSilent: boolean) => void (network.isSilent = isSilent),
      /** The process ends in the middle of whatever it was doing. Its disk stays. */
      kill() {
        isDead = true;
        return disk;
      },
    };
  }

  return { createDesk, pass, settle, time, random };
}

export type Desk = ReturnType<ReturnType<typeof createHall>['createDesk']>;
