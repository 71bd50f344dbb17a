import type { PageTexts } from '../../../platform/pageStorage';
import type { Timers } from '../../../shared/timers';
import type { DeskAccount } from './deskAccount';
import type { DeskCloud } from './deskCloud';
import type { DeskPage } from './deskPage';
import type { DeviceStore } from '../device/deviceStore';
import { createJudgeRegistries, type JudgeRegistries } from '../judges/judgeRegistries';
import { createLiveNow, type LiveNow } from '../judges/liveNow';
import { createRaceOverrides, type RaceOverrides } from '../judges/raceOverrides';

/** What a desk needs of the world around it. */
export type DeskWorld = {
  /** Paces: it never goes back. */
  time: Timers;
  /** Stamps: the laptop's clock as it is right now, also after it was set right. */
  clock: () => number;
  random: () => number;
  newId: () => string;
  deviceId: string;
  page: DeskPage;
  /** Small texts that outlive the page: switches, caches, what was already sent. */
  local: PageTexts;
  /** The same for as long as this tab is there. */
  tab: PageTexts;
  cloud: DeskCloud;
  device: DeviceStore;
  account: DeskAccount;
};

/** What every open event of a desk shares: the world, and what the judges' panel knows. */
export type DeskContext = DeskWorld & { judges: JudgeRegistries; races: RaceOverrides; liveNow: LiveNow };

export const createDeskContext = (world: DeskWorld): DeskContext => ({
  ...world,
  judges: createJudgeRegistries(),
  races: createRaceOverrides(),
  liveNow: createLiveNow(world),
});
