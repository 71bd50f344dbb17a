import { createHash, randomBytes } from 'node:crypto';
import { ApiError } from '../http/ApiError';
import type { Database } from '../openDatabase';
import type { Caller } from '../rest/runAs';
import { ACCESS_TOKEN_SECONDS, signToken } from './accessToken';
import type { User } from './accounts';

const hash = (token: string) => createHash('sha256').update(token).digest('hex');

export function createSessions(database: Database, secret: string, findUser: (id: string) => Promise<User | null>) {
  return {
    async start(user: User) {
      const { rows } = await database.query<{ id: string }>(
        'insert into auth.sessions (user_id) values ($1) returning id',
        [user.id],
      );
      await database.query('update auth.users set last_sign_in_at = now() where id = $1', [user.id]);
      return answer(user, rows[0]!.id, await newRefreshToken(rows[0]!.id));
    },

    /**
     * A refresh token is good once, with two exceptions: two tabs may refresh at the same moment, and an answer may get
     * lost in bad Wi-Fi. So a used token stays good for ten seconds, and until a later one was used. On a full disk the
     * database only reads, and everybody keeps the token they have.
     */
    async renew(token: string) {
      const { rows } = await database.query<{ session_id: string; user_id: string; only_reads: boolean }>(
        `select session_id, user_id, current_setting('transaction_read_only')::boolean as only_reads
         from auth.refresh_tokens given join auth.sessions session on session.id = given.session_id
         where given.token_hash = $1 and (
           given.used_at is null or given.used_at > now() - interval '10 seconds' or not exists (
             select from auth.refresh_tokens later
             where later.session_id = given.session_id and later.used_at > given.used_at))`,
        [hash(token)],
      );
      const user = rows[0] && (await findUser(rows[0].user_id));
      if (!user) throw new ApiError(400, 'refresh_token_not_found', 'This session has ended. Sign in again.');
      const { session_id, only_reads } = rows[0]!;
      if (only_reads) return answer(user, session_id, token);
      await database.query(
        `with outdated as (
           delete from auth.refresh_tokens
           where session_id = $2 and token_hash <> $1 and used_at < now() - interval '10 seconds'
         )
         update auth.refresh_tokens set used_at = coalesce(used_at, now()) where token_hash = $1`,
        [hash(token), session_id],
      );
      return answer(user, session_id, await newRefreshToken(session_id));
    },

    /** An access token lives on for an hour after its session has ended: it must not take the account over. */
    async needOpen({ sub, session_id }: Caller) {
      const { rows } = await database.query('select from auth.sessions where id = $1 and user_id = $2', [
        session_id,
        sub,
      ]);
      if (rows.length === 0) throw new ApiError(403, 'session_not_found', 'This session has ended. Sign in again.');
    },

    async end({ sub, session_id }: Caller, scope: string) {
      await database.query(
        `delete from auth.sessions
         where user_id = $1 and case $3 when 'local' then id = $2 when 'others' then id <> $2 else true end`,
        [sub, session_id, scope],
      );
    },
  };

  async function newRefreshToken(sessionId: string): Promise<string> {
    const token = randomBytes(32).toString('base64url');
    await database.query('insert into auth.refresh_tokens (token_hash, session_id) values ($1, $2)', [
      hash(token),
      sessionId,
    ]);
    return token;
  }

  function answer(user: User, sessionId: string, refreshToken: string) {
    const now = Math.floor(Date.now() / 1000);
    const expiresAt = now + ACCESS_TOKEN_SECONDS;
    const claims = { sub: user.id, role: user.role, aud: user.aud, email: user.email, session_id: sessionId };
    return {
      access_token: signToken({ ...claims, iat: now, exp: expiresAt }, secret),
      token_type: 'bearer',
      expires_in: ACCESS_TOKEN_SECONDS,
      expires_at: expiresAt,
      refresh_token: refreshToken,
      user,
    };
  }
}
