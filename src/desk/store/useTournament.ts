import { useLayoutEffect, useSyncExternalStore } from 'react';
import { hasBackend, subscribeRealtimeHeartbeat } from '../../backend/client/backendClient';
import { indexedDbStorage, memoryStorage } from '../../platform/deviceStorage';
import { newUuid } from '../../platform/newUuid';
import { deviceTexts, tabTexts } from '../../platform/pageStorage';
import { readDeviceId } from '../../platform/readDeviceId';
import { setUnsavedWork } from '../../platform/unsavedWork';
import { resolveTimers } from '../../shared/timers';
import { createDeskAccount } from './context/deskAccount';
import { deskCloud } from './context/deskCloud';
import type { DeskPage } from './context/deskPage';
import { createDeskStore, type DeskStore, type DeskSession } from './deskStore';
import { createDeviceStore } from './device/deviceStore';

const browserPage: DeskPage = {
  isOnline: () => navigator.onLine,
  isVisible: () => document.visibilityState !== 'hidden',
  subscribe(listener) {
    const online = () => listener('online');
    const offline = () => listener('offline');
    const visibility = () => listener(browserPage.isVisible() ? 'visible' : 'hidden');
    window.addEventListener('online', online);
    window.addEventListener('offline', offline);
    document.addEventListener('visibilitychange', visibility);
    const stopHeartbeat = subscribeRealtimeHeartbeat(() => listener('heartbeat'));
    return () => {
      window.removeEventListener('online', online);
      window.removeEventListener('offline', offline);
      document.removeEventListener('visibilitychange', visibility);
      stopHeartbeat();
    };
  },
};

async function persistStorage(): Promise<boolean | null> {
  if (!navigator.storage?.persist) return null;
  return (await navigator.storage.persisted()) || navigator.storage.persist();
}

function createPageStore() {
  const time = resolveTimers();
  const otherTabs = typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel('korvanta-events');
  const device = createDeviceStore({
    // Firefox throws at the mere mention of it where site storage is blocked; used, it fails and the red bar says so.
    storage: 'indexedDB' in globalThis ? indexedDbStorage() : memoryStorage(),
    pageId: newUuid(),
    onForeignOps: (id, ops) => store.takeForeignOps(id, ops),
    onStored: (id) => otherTabs?.postMessage(id),
    persist: persistStorage,
  });
  const account = createDeskAccount({ time, page: browserPage, local: deviceTexts, cloud: deskCloud, hasBackend });
  const store: DeskStore = createDeskStore({
    time,
    clock: Date.now,
    random: Math.random,
    newId: newUuid,
    deviceId: readDeviceId(),
    page: browserPage,
    local: deviceTexts,
    tab: tabTexts,
    cloud: deskCloud,
    device,
    account,
  });
  device.subscribeHealth(() => setUnsavedWork(device.getHealth().failing !== null));
  if (otherTabs) otherTabs.onmessage = ({ data }) => void store.readAgain(String(data));
  // The last moments in which a page may still write: a laptop that is closed says no goodbye.
  const flush = () => void device.flush();
  window.addEventListener('pagehide', flush);
  document.addEventListener('freeze', flush);
  browserPage.subscribe((signal) => signal === 'hidden' && flush());
  void store.start();
  return { store, account, device };
}

let page: ReturnType<typeof createPageStore> | null = null;

/** The desk of this page, made when the console first asks for it. */
export function deskOfPage() {
  page ??= createPageStore();
  return page;
}

/** The open event and everything that can be done with it. */
export function useTournament(userId: string | null): DeskSession {
  const { store, account } = deskOfPage();
  // Before anything is painted: the event that is open here may be another account's.
  useLayoutEffect(() => {
    account.setUser(userId);
    // Signing out takes the console away.
    return () => account.setUser(null);
  }, [account, userId]);
  return useSyncExternalStore(store.subscribe, store.getState);
}
