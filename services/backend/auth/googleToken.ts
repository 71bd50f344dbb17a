/*
 * Turns a Google ID token into the account it speaks for, or refuses it. The header picks one of
 * Google's public keys, the signature is checked with it, and only then are the claims read and
 * tested. The keys are fetched when first needed and kept for an hour in the reader.
 */
import { createPublicKey, verify, type JsonWebKey } from 'node:crypto';
import { ApiError } from '../http/ApiError';

const KEYS_URL = 'https://www.googleapis.com/oauth2/v3/certs';
const ISSUERS = ['accounts.google.com', 'https://accounts.google.com'];
const KEYS_LAST_MS = 3_600_000;

export type GoogleAccount = { sub: string; email: string };
export type ReadGoogleToken = (idToken: string) => Promise<GoogleAccount>;
export type GoogleKey = JsonWebKey & { kid: string };

/** Takes a token only when Google signed it, for this product, and it has not expired. */
export function createGoogleTokenReader(audience: string, fetchKeys = fetchGoogleKeys): ReadGoogleToken {
  // Holds the promise, not the result, so sign-ins that arrive during a fetch wait for the same
  // one.
  let keys: Promise<GoogleKey[]> | undefined;
  let fetchedAt = 0;

  return async (idToken) => {
    const [head = '', claims = '', signature = ''] = idToken.split('.');
    const { kid, alg } = readPart(head);
    if (alg !== 'RS256') throw refused();
    const key = (await currentKeys()).find((candidate) => candidate.kid === kid);
    // The signature covers the encoded text as it came; JSON written anew could differ from it.
    const signed = Buffer.from(`${head}.${claims}`);
    if (
      !key ||
      !verify('RSA-SHA256', signed, createPublicKey({ key, format: 'jwk' }), Buffer.from(signature, 'base64url'))
    ) {
      throw refused();
    }
    const { iss, aud, exp, sub, email, email_verified } = readPart(claims);
    // A missing expiry becomes NaN, and no comparison with NaN is true, so such a token is
    // refused.
    const valid = ISSUERS.includes(String(iss)) && aud === audience && Number(exp) * 1000 > Date.now();
    // The address must be verified, because accounts.signInWithGoogle hands over the account that
    // has it.
    if (!valid || typeof sub !== 'string' || typeof email !== 'string' || email_verified !== true) throw refused();
    return { sub, email };
  };

  async function currentKeys(): Promise<GoogleKey[]> {
    if (!keys || Date.now() - fetchedAt > KEYS_LAST_MS) {
      fetchedAt = Date.now();
      keys = fetchKeys();
    }
    return keys.catch(() => {
      // A failed fetch is forgotten, so the next sign-in tries again instead of meeting the same
      // failure for an hour.
      keys = undefined;
      throw new ApiError(503, 'google_unreachable', 'Google cannot be reached to check the sign-in. Try again.');
    });
  }
}

async function fetchGoogleKeys(): Promise<GoogleKey[]> {
  const reply = await fetch(KEYS_URL, { signal: AbortSignal.timeout(10_000) });
  if (!reply.ok) throw new Error(`Google's keys: status ${reply.status}`);
  return ((await reply.json()) as { keys: GoogleKey[] }).keys;
}

function readPart(part: string): Record<string, unknown> {
  try {
    return JSON.parse(Buffer.from(part, 'base64url').toString()) as Record<string, unknown>;
  } catch {
    throw refused();
  }
}

const refused = () => new ApiError(400, 'bad_id_token', 'Google’s sign-in was not accepted. Try again.');
