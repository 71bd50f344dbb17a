import { ApiError } from '../http/ApiError';

const TOKEN_URL = 'https://oauth2.googleapis.com/token';

export type GoogleClient = { id: string; secret: string };

/** Google's pop-up gives a code, which only who knows the client's secret can turn into an ID token. */
export async function exchangeGoogleCode({ id, secret }: GoogleClient, code: string): Promise<string> {
  const body = new URLSearchParams({
    code,
    client_id: id,
    client_secret: secret,
    redirect_uri: 'postmessage',
    grant_type: 'authorization_code',
  });
  const reply = await fetch(TOKEN_URL, { method: 'POST', body, signal: AbortSignal.timeout(10_000) }).catch(() => null);
  const answer = (await reply?.json().catch(() => null)) as { id_token?: unknown } | null | undefined;
  if (reply?.ok && typeof answer?.id_token === 'string') return answer.id_token;
  throw new ApiError(502, 'google_refused', 'Google did not accept the sign-in. Try again.');
}
