import { callerOf } from './auth/accessToken';
import { createBroadcastRoute } from './realtime/broadcastRoute';
import { createChannels } from './realtime/channels';
import { createSockets } from './realtime/sockets';
import { answerRefusal, withCrossOrigin } from './http/answers';
import { withinLimits } from './http/bodyLimits';
import { ApiError } from './http/ApiError';
import { isBackendPath } from './paths';

const REALTIME = '/realtime/v1/';
const READS = ['GET', 'HEAD', 'OPTIONS'];
const TABLE = /^\/rest\/v1\/(?!rpc\/)/;

/**
 * The backend's face to the hall: it carries the channels itself, and hands on to the database what is neither too
 * large nor too deep.
 */
export function createFront(askDatabase: (request: Request) => Promise<Response>, secret: string) {
  const channels = createChannels();
  const sockets = createSockets(channels);
  const broadcast = createBroadcastRoute(channels);
  return {
    takes: isBackendPath,
    upgrade: sockets.upgrade,
    close: sockets.close,

    async handle(request: Request): Promise<Response> {
      try {
        const url = new URL(request.url);
        if (TABLE.test(url.pathname) && !READS.includes(request.method)) needSignIn(request, secret);
        const asked = await withinLimits(request, url.pathname);
        if (!url.pathname.startsWith(REALTIME) || request.method === 'OPTIONS') return await askDatabase(asked);
        return withCrossOrigin(await broadcast(asked, url, url.pathname.slice(REALTIME.length)));
      } catch (error) {
        if (!(error instanceof ApiError)) throw error;
        return withCrossOrigin(answerRefusal(error));
      }
    },
  };
}

/** A visitor writes to no table. Told so before the body is taken in, they cannot fill the memory with it. */
function needSignIn(request: Request, secret: string) {
  if (callerOf(request, secret).role === 'anon') throw new ApiError(401, '42501', 'not signed in');
}
