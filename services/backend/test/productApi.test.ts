/*
 * Asks one test backend for pictures, receipts, public documents, shared links and a new
 * organizer, by plain requests and through signed-in clients. The tests share the database that
 * beforeAll fills: the community North with its post Cup, Ana on the staff and Ben not. What one
 * test leaves behind the next ones see, so their order counts. Cup ends up 16 days old with its
 * receipt purged, and posts added in between are deleted before the public lists are read.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createFront } from '../createFront';
import { LOGIN_DOMAIN, testBackend, type Person, type TestBackend } from './testBackend';

const SITES = { live: 'https://live.test', community: '' };

let backend: TestBackend;
let ana: Person;
let ben: Person;
let org: string;
let post: string;

beforeAll(async () => {
  backend = await testBackend({ sites: SITES });
  [ana, ben] = [await backend.signedUp('ana'), await backend.signedUp('ben')];
  // Nothing reads from staff, yet PostgreSQL carries out a WITH part that writes all the same, so
  // Ana does join the staff.
  const made = await backend.sql<{ org: string; post: string }>(
    `with org as (insert into organizations (name, slug, verified) values ('North', 'north', true) returning id),
       staff as (insert into org_staff (org_id, user_id) select id, $1 from org)
     insert into community_events (org_id, title, event_date) select id, 'Cup', current_date from org
     returning org_id as org, id as post`,
    [ana.userId],
  );
  ({ org, post } = made[0]!);
});
afterAll(() => backend.close());

/**
 * latin1 keeps 0x89 a single byte; as UTF-8 it would become two and break the PNG signature.
 */
const PNG = Buffer.from('\x89PNG\r\n\x1a\n and so on', 'latin1');
const GIF = Buffer.from('GIF89a and so on');
const SVG = Buffer.from('<svg onload="alert(1)"/>');

async function ask(path: string, person: Person | null = null, body?: Uint8Array<ArrayBuffer>): Promise<Response> {
  // The GIF and the SVG go out as image/png too, so the answers show that the server judges the
  // bytes and not this header.
  const headers: Record<string, string> = { 'content-type': 'image/png' };
  if (person) headers.authorization = `Bearer ${person.token}`;
  return backend.fetch(`http://backend.test${path}`, { method: body ? 'POST' : 'GET', headers, body });
}

test('a picture gets a name and a type that the server chose, and everybody sees it', async () => {
  const { url } = (await (await ask('/img?folder=logos', ben, PNG)).json()) as { url: string };
  expect(url).toMatch(/^\/images\/logos\/[0-9a-f-]{36}\.png$/);
  const shown = await ask(url);
  expect(shown.headers.get('content-type')).toBe('image/png');
  expect(shown.headers.get('access-control-allow-origin')).toBe('*');
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(PNG);
});

// The calls are functions because org and post are not set yet when the table is built. The big
// picture is 18 bytes over 5,000,000. The slashes before keys.json are encoded, so the URL is not
// shortened before the server sees it.
test.each([
  ['nobody signed in', () => ask('/img?folder=logos', null, PNG), 401],
  ['a script that calls itself a picture', () => ask('/img?folder=logos', ben, SVG), 415],
  ['a profile photo that moves', () => ask('/img?folder=avatars', ben, GIF), 415],
  ['another folder', () => ask('/img?folder=../keys', ben, PNG), 400],
  ['a poster for a foreign organization', () => ask(`/img?folder=posters/${org}`, ben, PNG), 403],
  ['more than 5 MB', () => ask('/img?folder=logos', ben, Buffer.concat([PNG, Buffer.alloc(5_000_000)])), 413],
  ['a file that is no picture of ours', () => ask('/images/logos/..%2F..%2Fkeys.json'), 404],
  ['a receipt without an event', () => ask(`/receipt?event=${org}`, ben, PNG), 409],
  ['a receipt that is no picture', () => ask(`/receipt?event=${post}`, ben, SVG), 415],
])('%s is refused', async (_what, call, status) => {
  const reply = await call();
  expect([reply.status, typeof ((await reply.json()) as { error: string }).error]).toEqual([status, 'string']);
});

// The first server's database rejects any use, so a preflight that reached for it would fail.
test.each([
  ['the hall’s server, without its database', createFront(() => Promise.reject(new Error('asked it')), '').handle],
  ['a hosted one, which has no front', (request: Request) => backend.backend.handle(request)],
])('%s: a preflight is answered before its body ends', async (_server, handle) => {
  const headers = { 'access-control-request-headers': 'authorization,x-client-info' };
  // The stream gives no bytes and never closes, so a handler that waited for the body would hang.
  // Request takes a stream as its body only with duplex set to half.
  const endless = { body: new ReadableStream(), duplex: 'half' } as const;
  const reply = await handle(new Request('http://backend.test/img', { method: 'OPTIONS', headers, ...endless }));
  expect(reply.status).toBe(204);
  expect(Object.fromEntries(reply.headers)).toMatchObject({
    'access-control-allow-origin': '*',
    'access-control-allow-headers': 'authorization,x-client-info',
    'access-control-allow-methods': expect.stringContaining('PATCH'),
  });
});

test('the staff add posters', async () => {
  expect((await ask(`/img?folder=posters/${org}`, ana, GIF)).status).toBe(200);
});

test('a receipt is seen by its uploader and the staff, and goes 15 days after the event', async () => {
  const cara = await backend.signedUp('cara');
  const { key } = (await (await ask(`/receipt?event=${post}`, ben, PNG)).json()) as { key: string };
  // Those who may not look get 404, the same answer as for a receipt that is gone, so the status
  // does not tell them that it exists.
  const seenBy = async () =>
    Promise.all([ben, ana, cara, null].map(async (person) => (await ask(`/receipt/${post}/${key}`, person)).status));
  expect(await seenBy()).toEqual([200, 200, 404, 404]);
  const shown = await ask(`/receipt/${post}/${key}`, ben);
  expect(shown.headers.get('cache-control')).toBe('private, no-store');

  // Sets the age of every event and receipt from today, so a second call does not add to the
  // first. At 15 days the receipt stays, at 16 it goes.
  const age = (days: number) =>
    backend.sql(
      `with post as (update community_events set event_date = current_date - $1::int)
      update receipts set created_at = now() - make_interval(days => $1::int)`,
      [days],
    );
  await age(15);
  await backend.backend.purgeReceipts();
  expect(await seenBy()).toEqual([200, 200, 404, 404]);
  await age(16);
  await backend.backend.purgeReceipts();
  expect(await seenBy()).toEqual([404, 404, 404, 404]);
});

test('receipts of a post without a date stay until it was played or is completed', async () => {
  // All the receipts are 40 days old, so the post alone decides. Closed 15 days ago keeps its
  // receipt, 16 days loses it, and a completed post loses it without any closing time. A null in
  // closed makes the interval null and prereg_closed_at with it. The title becomes the key, so the
  // expected list names the posts.
  await backend.sql(
    `with post (title, closed, status) as (
        values ('to come', null, 'upcoming'), ('played lately', 15, 'live'), ('played', 16, 'live'), ('over', null, 'completed')),
      made as (
        insert into community_events (org_id, title, status, prereg_closed_at)
        select $1, title, status, now() - make_interval(days => closed) from post returning id, title)
    insert into receipts (key, event_id, user_id, type, created_at)
    select title, id, $2, 'image/png', now() - interval '40 days' from made`,
    [org, ben.userId],
  );
  await backend.backend.purgeReceipts();
  expect(await backend.sql('select key from receipts order by key')).toEqual([
    { key: 'played lately' },
    { key: 'to come' },
  ]);
  // The next test expects Cup to be the one event in the public list.
  await backend.sql(`delete from community_events where event_date is null`);
});

test('public documents need nobody signed in; what does not exist is not found', async () => {
  const read = async (path: string) => {
    const reply = await ask(path);
    return reply.ok ? ((await reply.json()) as unknown) : reply.status;
  };
  expect(await read('/events')).toMatchObject([{ title: 'Cup', org_name: 'North' }]);
  expect(await read('/organizations?q=nor')).toMatchObject([{ slug: 'north' }]);
  expect(await read('/c/north')).toMatchObject({ org: { name: 'North' } });
  expect(await read('/leaderboard?metric=burst&v=2')).toEqual({ metric: 'burst', rows: [] });
  for (const path of ['/communities', '/recent', '/qualifiers', '/rivalries']) {
    expect(await read(path)).toMatchObject({ rows: expect.any(Array) as unknown });
  }
  expect(await read('/players?q=zz')).toEqual([]);
  expect([await read('/c/nowhere'), await read('/p/nobody%20here')]).toEqual([404, 404]);
  expect(await read('/auth/google')).toEqual({ ready: false });
});

test('shared links lead to the sites that show them, else to this page', async () => {
  const led = async (path: string) => (await ask(path)).headers.get('location');
  expect([await led('/e/a b'), await led('/u/ana')]).toEqual(['https://live.test/?t=a%20b', '/']);
});

test('an administrator makes an organizer, who signs in by username', async () => {
  const admin = await backend.signedUp('root');
  await backend.sql(`insert into profiles (user_id, role) values ($1, 'admin')`, [admin.userId]);
  const make = async (person: Person, change = {}) => {
    const body = { username: ' South_1', password: 'let it rip', orgName: ' South ', ...change };
    const { data, error } = await person.functions.invoke<object>('admin-create-org', { body });
    // invoke reports an error status through error, with the Response as its context. Reading the
    // text from there lets a refusal be compared as simply as a success.
    return error ? ((await (error.context as Response).json()) as { error: string }).error : data;
  };
  expect(await make(ana)).toBe('not authorized');
  expect(await make(admin, { username: 'a' })).toContain('3 to 20');
  expect(await make(admin, { password: '12345' })).toContain('6 characters');
  // Names are trimmed and the username is put in lower case: ' South_1' becomes south_1. Sending
  // the same again then meets the taken name.
  expect(await make(admin)).toEqual({ username: 'south_1', orgName: 'South' });
  expect(await make(admin)).toBe('This username is taken.');

  const south = backend.visitor();
  const signedIn = await south.auth.signInWithPassword({ email: `south_1@${LOGIN_DOMAIN}`, password: 'let it rip' });
  expect(signedIn.error).toBeNull();
  // North is stored as well, but this read, which has no filter, gives the organizer only South.
  expect((await south.from('organizations').select('name, slug, verified')).data).toEqual([
    { name: 'South', slug: 'south', verified: true },
  ]);
});
