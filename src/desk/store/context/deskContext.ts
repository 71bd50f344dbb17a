import type { Timers } from '../../../shared/timers';
import type { DeskAccount } from './deskAccount';
import type { DeskCloud } from './deskCloud';
import type { DeskPage } from './deskPage';
import type { DeviceStore } from '../device/deviceStore';

/** The world that every open event of a desk shares. */
export type DeskContext = {
  time: Timers;
  random: () => number;
  newId: () => string;
  deviceId: string;
  page: DeskPage;
  /** Small texts that outlive the page: switches, caches, what was already sent. */
  local: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
  cloud: DeskCloud;
  device: DeviceStore;
  account: DeskAccount;
};
