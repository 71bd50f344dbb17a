import { setTimeout as sleep } from 'node:timers/promises';
import { createTraffic } from '../traffic/createTraffic';
import { createTurns, takeTurnAndRest } from '../traffic/turns';
import { callerOf } from './auth/accessToken';
import { createBroadcastRoute } from './realtime/broadcastRoute';
import { createChannels } from './realtime/channels';
import { createSockets } from './realtime/sockets';
import { answerPreflight, answerRefusal, withCrossOrigin } from './http/answers';
import { withinLimits } from './http/bodyLimits';
import { ApiError } from './http/ApiError';
import { CALLER_ADDRESS } from './http/nodeBridge';
import { isBackendPath } from './paths';

const REALTIME = '/realtime/v1/';
/** A desk sends 500 ops at a time, with half of that. */
const LARGE_BYTES = 500_000;
/** Whoever sends one after the other would keep this thread busy with taking them in, and every tap waiting. */
const LARGE_BYTES_A_MS = 20_000;
const READS = ['GET', 'HEAD'];
const TABLE = /^\/rest\/v1\/(?!rpc\/)/;
/** Anybody may fill these with many megabytes. */
const LONG_TABLES = /^\/rest\/v1\/(op_log|players)$/;

/**
 * The backend's face to the hall: it carries the channels itself, and hands on to the database what is neither too
 * large nor too deep, each caller in turn.
 */
export function createFront(
  askDatabase: (request: Request) => Promise<Response>,
  secret: string,
  traffic = createTraffic(),
) {
  const channels = createChannels();
  const sockets = createSockets(channels, traffic);
  const broadcast = createBroadcastRoute(channels);
  // Most of a turn is the way to the database and back.
  const takeTurn = createTurns({ atOnce: 8 });
  // A large one takes the database a tenth of a second, too: the small ones pass by.
  const takeTurnForLarge = createTurns({ atOnce: 2, ofAddress: 1 });
  // Each check takes the database a tenth of a second. A whole hall may come from one address, players and laptops.
  const takeTurnForPassword = createTurns({ atOnce: 1, waitingEach: 250 });

  async function ask(request: Request, url: URL): Promise<Response> {
    const caller = callerOf(request, secret);
    const isWrite = !READS.includes(request.method);
    // A visitor writes to no table. Told so before the body is taken in, they cannot fill the memory with it.
    if (caller.role === 'anon' && isWrite && TABLE.test(url.pathname))
      throw new ApiError(401, '42501', 'not signed in');
    const asked = await withinLimits(request, url.pathname);
    // Google's answer may take long, and the database has nothing to do meanwhile.
    if (asksGoogle(url)) return askDatabase(asked);
    const askNow = () => {
      if (request.signal.aborted) throw new ApiError(499, 'gone', 'Nobody waits for the answer any more.');
      return askDatabase(asked);
    };
    const address = addressOf(request);
    if (isWrite && checksPassword(url)) return takeTurnForPassword({ address, person: '' }, askNow, request.signal);
    // By device: all laptops of an organizer use one account.
    const visitor = { address, person: caller.session_id ?? '' };
    const bytes = isWrite ? Number(asked.headers.get('content-length')) : 0;
    // How long an answer gets shows too late.
    const isLarge = bytes > LARGE_BYTES || (!isWrite && LONG_TABLES.test(url.pathname));
    if (!isLarge) return takeTurn(visitor, askNow);
    return takeTurnAndRest(takeTurnForLarge, visitor, askNow, () => sleep(bytes / LARGE_BYTES_A_MS));
  }

  function speak(request: Request, url: URL): Promise<Response> {
    const visitor = { address: addressOf(request), person: '' };
    return traffic.hear(visitor, request.headers.get('content-length'), async (speaker) => {
      const asked = await withinLimits(request, url.pathname);
      return withCrossOrigin(await broadcast(asked, url, url.pathname.slice(REALTIME.length), speaker));
    });
  }

  return {
    takes: isBackendPath,
    upgrade: sockets.upgrade,
    close: sockets.close,

    async handle(request: Request): Promise<Response> {
      if (request.method === 'OPTIONS') return answerPreflight(request);
      try {
        const url = new URL(request.url);
        return await (url.pathname.startsWith(REALTIME) ? speak : ask)(request, url);
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        return withCrossOrigin(answerRefusal(error));
      }
    },
  };
}

const addressOf = (request: Request) => request.headers.get(CALLER_ADDRESS) ?? '';

/** Sign-up, sign-in, and a new password. */
const checksPassword = (url: URL) => /^\/auth\/v1\/(signup|user)$/.test(url.pathname) || grantOf(url) === 'password';

const asksGoogle = (url: URL) => url.pathname === '/auth/google' || grantOf(url) === 'id_token';

/** At any other address that word means nothing, and would let a request pass by those that wait. */
const grantOf = ({ pathname, searchParams }: URL) =>
  pathname === '/auth/v1/token' ? searchParams.get('grant_type') : null;
