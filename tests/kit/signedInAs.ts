import { vi } from 'vitest';
import type { Person } from '../../services/backend/test/testBackend';

/** The page's backend calls go out as this person. The test file must mock `backendClient` and `authClient` with these. */
export const signedIn: { client: Person | null } = { client: null };

export const mockedBackendClient = () => ({
  hasBackend: true,
  REQUEST_TIMEOUT_MS: 60_000,
  getBackend: vi.fn(async () => signedIn.client),
  currentAccessToken: async () => signedIn.client?.token ?? null,
  currentUserId: () => signedIn.client?.userId ?? null,
  subscribeRealtimeHeartbeat: () => vi.fn(),
});

export const mockedAuthClient = () => ({
  authClient: {
    getSession: () => signedIn.client && { user: { id: signedIn.client.userId } },
    onUserChange: () => () => {},
  },
});
