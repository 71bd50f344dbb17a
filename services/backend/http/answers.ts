import type { ApiError } from './ApiError';

// The page may lie on another address than its backend. Nothing here goes by cookies, so any page may ask.
const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': 'content-range, x-supabase-api-version',
  'access-control-allow-methods': 'GET, HEAD, POST, PATCH, PUT, DELETE, OPTIONS',
  'access-control-allow-private-network': 'true',
  'access-control-max-age': '7200',
};

export function withCrossOrigin(response: Response): Response {
  for (const [name, value] of Object.entries(CROSS_ORIGIN)) response.headers.set(name, value);
  return response;
}

export function answerPreflight(request: Request): Response {
  const headers = { 'access-control-allow-headers': request.headers.get('access-control-request-headers') ?? '*' };
  return withCrossOrigin(new Response(null, { status: 204, headers }));
}

export function answerRefusal({ status, code, message, details, hint }: ApiError): Response {
  // Uploads, functions and Google's pop-up look for the sentence under "error". The client reads the code of a refused
  // sign-in only in answers that name this version.
  return Response.json(
    { code, message, details, hint, error: message },
    { status, headers: { 'x-supabase-api-version': '2024-01-01' } },
  );
}
