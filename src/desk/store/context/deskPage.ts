/** What the desk reads of the browser around it; tests hand in their own. */
export type DeskPage = {
  isOnline: () => boolean;
  isVisible: () => boolean;
  /** Calls on becoming visible, going online or offline, and on each heartbeat of the realtime connection. */
  subscribe: (listener: (signal: 'visible' | 'hidden' | 'online' | 'offline' | 'heartbeat') => void) => () => void;
};
