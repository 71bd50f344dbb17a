/** What the two workers use of a service worker's global scope; the page's own types don't know it. */
type LifeEvent = { waitUntil: (work: Promise<unknown>) => void };
type WorkerEvents = {
  install: LifeEvent;
  activate: LifeEvent;
  message: LifeEvent & { data: unknown };
  fetch: LifeEvent & { request: Request; respondWith: (reply: Promise<Response>) => void };
};

export type WorkerScope = {
  location: Location;
  registration: { unregister: () => Promise<boolean> };
  clients: { claim: () => Promise<void> };
  skipWaiting: () => Promise<void>;
  addEventListener: <E extends keyof WorkerEvents>(name: E, listener: (event: WorkerEvents[E]) => void) => void;
};
