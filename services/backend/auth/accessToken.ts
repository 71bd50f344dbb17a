import { createHmac, timingSafeEqual } from 'node:crypto';
import { ApiError } from '../http/ApiError';
import type { Caller } from '../rest/runAs';

export const ACCESS_TOKEN_SECONDS = 3600;

type Claims = Caller & { exp?: number };

const base64url = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');
const signature = (text: string, secret: string) => createHmac('sha256', secret).update(text).digest();

export function signToken(claims: Record<string, unknown>, secret: string): string {
  const text = `${base64url({ alg: 'HS256', typ: 'JWT' })}.${base64url(claims)}`;
  return `${text}.${signature(text, secret).toString('base64url')}`;
}

/** What the token says, once its signature and age are checked. */
function readToken(token: string, secret: string, now = Date.now()): Caller {
  const [head, claims, signed, ...rest] = token.split('.');
  if (!head || !claims || !signed || rest.length) throw rejected();
  const given = Buffer.from(signed, 'base64url');
  const expected = signature(`${head}.${claims}`, secret);
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) throw rejected();
  const { role, sub, email, session_id, exp } = JSON.parse(Buffer.from(claims, 'base64url').toString()) as Claims;
  if (exp !== undefined && exp * 1000 <= now) throw new ApiError(401, 'PGRST303', 'JWT expired');
  // Any other role would be one of the database's own.
  if (role !== 'anon' && role !== 'authenticated') throw rejected();
  return { role, sub, email, session_id };
}

/** The key that every page carries: it names no user. */
export function makeAnonKey(secret: string): string {
  return signToken({ role: 'anon', iss: 'korvanta', iat: Math.floor(Date.now() / 1000) }, secret);
}

/** The caller of a request: signed in by its bearer token, else a visitor. */
export function callerOf(request: Request, secret: string): Caller {
  const bearer = /^Bearer\s+(.+)$/i.exec(request.headers.get('authorization') ?? '')?.[1];
  return bearer ? readToken(bearer, secret) : { role: 'anon' };
}

const rejected = () => new ApiError(401, 'PGRST301', 'The access token is not valid here.');
