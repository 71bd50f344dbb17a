/*
 * Checks where the backend says no: to requests that are too large or too costly, to repeated
 * sign-ins, and to writes when a share or the disk is used up. The sign-in brake, the daily share,
 * the JSON check and the caller's address are tested as plain functions, with clock and free space
 * passed in where they need them. The rest goes through a running backend and looks mostly at the
 * status. One backend is shared by the file and nothing is rolled back, so rows stay for the tests
 * after it; tests that need the hall's events open a hall of their own and close it.
 */
import type { IncomingMessage } from 'node:http';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createSignInBrake } from '../auth/signInBrake';
import { createDailyShare } from '../dailyShare';
import { checkJson } from '../http/bodyLimits';
import { callerAddress } from '../http/nodeBridge';
import { isDiskFull, writeOnlyWithRoom } from '../../fullDisk';
import { tidyUp } from '../tidyUp';
import { CUP, HARBOUR, INLAND, INLAND_CUP, openHall } from './hall';
import { testBackend, type Person, type TestBackend } from './testBackend';

/**
 * An id that is neither CUP nor INLAND_CUP, which end in 1 and 2. It is stored only as a deleted
 * event, so no row in tournaments has it.
 */
const GONE = 'b0000000-0000-0000-0000-000000000009';

/**
 * Starts without the rows of the hall, so ids such as CUP in a request below name nothing in this
 * database.
 */
let backend: TestBackend;
/**
 * Filled in by beforeAll, after the tables of cases have been built. Read it inside a test, not in
 * a table.
 */
let cleo: Person;
beforeAll(async () => {
  backend = await testBackend();
  cleo = await backend.signedUp('cleo');
});
afterAll(() => backend.close());

/**
 * Gives back the status and drops the answer's text. A path may carry a query string, which is
 * sent as it stands.
 */
const ask = async (path: string, body?: string, by?: Person) => {
  // Only a missing body makes this a GET; an empty text would still be posted.
  const method = body === undefined ? 'GET' : 'POST';
  // Without a person no authorization header is sent, and the backend sees a visitor.
  const headers: HeadersInit = by ? { authorization: `Bearer ${by.token}` } : {};
  return (await backend.fetch(`http://backend.test${path}`, { method, body, headers })).status;
};

// Most refused rows lie just past a limit, and some have a neighbour just within it. Twenty
// conditions inside or= pass, and the same twenty with name=eq.Cup beside them are 21. Likewise
// 2000 names pass, but a 0 and 2000 names are 2001 entries. The last list of names has 20 texts of
// 24,000 characters at two bytes each, about 960,000 bytes, so it stays below the size that is
// refused for my_team. When a limit is changed, both neighbours have to move with it.
test.each<{ path: string; body?: string; signedIn?: true; status: number; because: string }>([
  { path: '/rest/v1/op_log', body: '[', status: 401, because: 'a visitor writes to no table: it is not even read' },
  {
    path: '/rest/v1/op_log',
    body: `"${'x'.repeat(8_000_001)}"`,
    signedIn: true,
    status: 413,
    because: 'no event is that large',
  },
  { path: '/rest/v1/rpc/my_team', body: `"${'x'.repeat(1_000_001)}"`, status: 413, because: 'other calls are small' },
  {
    path: '/auth/v1/token?grant_type=password',
    body: `"${'x'.repeat(16_001)}"`,
    status: 413,
    because: 'so is a sign-in',
  },
  { path: '/rest/v1/rpc/my_team', body: '['.repeat(51), status: 400, because: 'it is too deep' },
  { path: '/rest/v1/rpc/my_team', body: `[${'0,'.repeat(100_001)}0]`, status: 413, because: 'it has too many values' },
  {
    path: '/rest/v1/rpc/search_player_accounts',
    body: JSON.stringify({ p_query: 'x'.repeat(201) }),
    status: 400,
    because: 'nobody has such a name',
  },
  {
    path: '/rest/v1/rpc/search_player_accounts',
    body: JSON.stringify({ p_query: ['x'.repeat(201)] }),
    status: 400,
    because: 'a list is a text, too',
  },
  {
    path: '/rest/v1/rpc/award_org_points_sb',
    body: JSON.stringify({ p_org: HARBOUR, p_tournament_id: CUP, p_awards: Array(2001).fill({ points: 1 }) }),
    status: 400,
    because: 'no event has so many players',
  },
  ...[
    { p_names: Array(2000).fill('Ana'), status: 200, because: 'so many may be pasted' },
    {
      p_names: [0, ...Array<string>(2000).fill('Ana')],
      status: 400,
      because: 'the first one says nothing of the rest',
    },
    { p_names: [Array(2001).fill('Ana')], status: 400, because: 'lists within a list are one' },
    { p_names: `{${Array(2001).fill('Ana').join()}}`, status: 400, because: 'so is one that is written as text' },
    { p_names: Array(20).fill('\u0301\u0323'.repeat(12_000)), status: 200, because: 'one long line spoils no list' },
  ].map(({ p_names, ...row }) => ({
    path: '/rest/v1/rpc/resolve_player_accounts',
    body: JSON.stringify({ p_names }),
    signedIn: true as const,
    ...row,
  })),
  ...[
    { asks: 'id=eq.b0000000-0000-0000-0000-000000000001', status: 200, because: 'one event is read whole' },
    { asks: 'name=eq.Cup', status: 400, because: 'thirty whole events at once end the database' },
    { asks: 'select=id&snapshot=is.null', status: 200, because: 'whether there is a snapshot is quickly seen' },
    { asks: 'select=id&snapshot->>name=eq.Cup', status: 400, because: 'each snapshot would be unpacked' },
    { asks: 'select=id&order=snapshot', status: 400, because: 'so it would here' },
    { asks: `select=id&order=${'name,'.repeat(20)}name`, status: 400, because: 'no page sorts by 21 columns' },
    { asks: 'select=id&name=ilike.%25cup%25', status: 200, because: 'a name is short' },
    {
      asks: 'select=id&name=ilike.%25cup%25&name=not.like.a%25',
      status: 400,
      because: 'one look at each row is enough',
    },
    { asks: `select=id&name=like.${'x'.repeat(101)}`, status: 400, because: 'nobody types as much' },
    { asks: 'select=id&format=like.%25cup%25', status: 400, because: 'other texts are long' },
    { asks: 'select=id,id', status: 400, because: 'one answer is enough' },
    {
      asks: `select=id&or=(${'id.is.null,'.repeat(19)}id.is.null)`,
      status: 200,
      because: 'no page has more conditions',
    },
    { asks: `select=id&name=eq.Cup&or=(${'id.is.null,'.repeat(19)}id.is.null)`, status: 400, because: 'these are 21' },
  ].map(({ asks, ...row }) => ({ path: `/rest/v1/tournaments?${asks}`, signedIn: true as const, ...row })),
])(
  '$path answers $status: $because',
  async ({ path, body, signedIn, status }) => {
    // For rows without signedIn this passes undefined, so the request goes out as a visitor's.
    expect(await ask(path, body, signedIn && cleo)).toBe(status);
  },
  20_000,
);

// The texts are built to confuse a scanner that doesn't follow quotes and escapes. The first holds
// 120 opening brackets and braces and then a quote. The second has a backslash right before a
// quote, so both are escaped in the JSON. The third ends in a backslash, so the closing quote
// follows an escaped backslash and must still end the text.
test.each([`${'[,{'.repeat(60)}"[[`, `${'x'.repeat(5000)}\\"[[,`, `${'x'.repeat(5000)}\\`])(
  'what stands in a text is no level and no value, what follows it is',
  (text) => {
    // Three values in all: the list, the text and the 1 behind it.
    const body = Buffer.from(JSON.stringify([text, 1]));
    // Passes only if the brackets and commas within the text count for nothing.
    expect(() => checkJson(body, 3)).not.toThrow();
    // Fails if the scanner misses the end of the text, because the 1 would then go uncounted.
    expect(() => checkJson(body, 2)).toThrow('more than 2 values');
  },
);

// The clock stands still at 0, so no wait can run out and no attempt can grow old during the test.
test('a hall that mistypes comes in at once; no name of their own helps who guesses at others', () => {
  const brake = createSignInBrake(() => 0);
  const waits = new Set<number>();
  const players = Array.from({ length: 200 }, (_, nr) => `player ${nr}`);
  // Asks for the wait before the attempt begins, and notes each different answer. An attempt
  // counts as wrong until wasRight is called on it.
  const signIn = (name: string) => {
    waits.add(brake.waitMs('hall', name));
    return brake.begin('hall', name);
  };
  // 160 slips from one address, two for each of 80 players, before anybody gets in.
  for (let slips = 0; slips < 2; slips++) for (const name of players.slice(0, 80)) signIn(name);
  for (const name of players) signIn(name).wasRight();
  // A set with 0 as its only member means that none of the 360 attempts had to wait.
  expect([...waits]).toEqual([0]);
  // Each guess is at another name, so no single name collects enough wrong passwords to slow it
  // down. What adds up is the address.
  for (let guess = 0; guess < 300; guess++) {
    expect(brake.waitMs('hall', `victim ${guess}`)).toBe(0);
    brake.begin('hall', `victim ${guess}`);
    // A right password for mallory after each guess must not wipe out the guesses at others. If it
    // did, the wait below would stay at 0.
    brake.begin('hall', 'mallory').wasRight();
  }
  // The wait shows after the 300th guess, and it holds for a name that was never tried.
  expect(brake.waitMs('hall', 'victim')).toBe(1000);
});

test('ten wrong passwords for one name slow down the next ones from there, for an hour', () => {
  let now = 0;
  const brake = createSignInBrake(() => now);
  // The wait is read before each attempt, so the tenth still begins at once and the eleventh is
  // the first to wait.
  for (let tries = 0; tries < 10; tries++) {
    expect(brake.waitMs('phone', 'ana')).toBe(0);
    brake.begin('phone', 'ana');
  }
  // The count belongs to address and name together: the same phone may try ben, and another desk
  // may try ana.
  expect([brake.waitMs('phone', 'ana'), brake.waitMs('phone', 'ben'), brake.waitMs('desk', 'ana')]).toEqual([
    1000, 0, 0,
  ]);
  // With these, 30 attempts have gone wrong at time 0, and the wait has grown from one second to a
  // minute.
  for (let tries = 0; tries < 20; tries++) brake.begin('phone', 'ana');
  expect(brake.waitMs('phone', 'ana')).toBe(60_000);
  // The wait runs from the last attempt: 60,000 less the 45,000 that have passed leaves 15,000.
  now = 45_000;
  expect(brake.waitMs('phone', 'ana')).toBe(15_000);
  now = 60_000;
  // The minute is over. A wrong password now would start a new wait; the right one doesn't.
  brake.begin('phone', 'ana').wasRight();
  expect(brake.waitMs('phone', 'ana')).toBe(0);
  // One hour after the wrong attempts. One more wrong password brings no wait, so the 30 no longer
  // count.
  now = 3_600_000;
  brake.begin('phone', 'ana');
  expect(brake.waitMs('phone', 'ana')).toBe(0);
});

test.each([
  { from: '::ffff:10.0.0.7', names: '1.2.3.4', proxies: '', caller: '10.0.0.7', because: 'nobody is trusted' },
  { from: '10.0.0.7', names: '1.2.3.4', proxies: '127.0.0.1', caller: '10.0.0.7', because: 'it is not the proxy' },
  {
    from: '10.0.0.9',
    names: '1.2.3.4, 10.0.0.7',
    proxies: '::1, 10.0.0.9',
    caller: '10.0.0.7',
    because: 'it was told last',
  },
  { from: '::1', names: '::ffff:10.0.0.7', proxies: '::1', caller: '10.0.0.7', because: 'it is no IPv6 address' },
  { from: '::1', names: '10.0.0.7:5012', proxies: '::1', caller: '10.0.0.7', because: 'each connection has a port' },
  { from: '::1', names: '[2001:db8::7]:5012', proxies: '::1', caller: '2001:db8:0:0', because: 'so it has here' },
  { from: '::1', names: '10.0.0.7', proxies: '127.0.0.1', caller: '10.0.0.7', because: 'both are this laptop' },
  { from: '127.0.0.1', names: undefined, proxies: '127.0.0.1', caller: '127.0.0.1', because: 'it names nobody' },
  {
    from: '2001:db8::7:1:2:3:4',
    names: '',
    proxies: '',
    caller: '2001:db8:0:7',
    because: 'the rest anybody can choose',
  },
])('from $from, which names $names, a guess counts against $caller: $because', ({ from, names, proxies, caller }) => {
  const request = { socket: { remoteAddress: from }, headers: { 'x-forwarded-for': names } };
  expect(callerAddress(request as unknown as IncomingMessage, proxies)).toBe(caller);
});

test('a hall may sign up at once from one address: one is served, 250 wait', async () => {
  // What a sign-in with Google says there lets no sign-up pass by.
  const signUp = (nr: number) => ask(`/auth/v1/signup${nr % 2 ? '?grant_type=id_token' : ''}`, '{}');
  // All are started before any is awaited, which is what fills the queue: 1 served and 250 waiting
  // leave 1 of the 252 to be refused.
  const answers = await Promise.all(Array.from({ length: 252 }, (_, nr) => signUp(nr)));
  // Counts only the refusals. An empty object is no proper sign-up, so what the others answer
  // doesn't matter here.
  expect(answers.filter((status) => status === 429)).toHaveLength(1);
});

test('wrong passwords sent all at once are no way around it', async () => {
  // Checking ten passwords may take longer than the first wait.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  const wrong = JSON.stringify({ email: 'nobody@players.test', password: 'a guess' });
  const tries = Array.from({ length: 14 }, () => ask('/auth/v1/token?grant_type=password', wrong));
  // The ten attempts that are let through also fail, but with another status, so they aren't
  // counted.
  const refusals = (await Promise.all(tries)).filter((status) => status === 429);
  // Restored before the check, so that a failing check doesn't leave the clock frozen for the
  // tests below.
  clock.mockRestore();
  // 14 less the 10 that may be tried without a wait. An attempt has to count from its start: if it
  // counted only once its password was checked, all 14 would slip through together.
  expect(refusals).toHaveLength(4);
});

test('pictures stop at a person’s share of the day, and before the disk is full', async () => {
  let free = 2e9;
  // A share of 100 for each name. The free space is asked for through a function, so changing the
  // variable takes effect on the next use.
  const use = createDailyShare(100, () => free);
  await use('ana', 90);
  // 90 and 20 would be 110, over the share of 100.
  await expect(use('ana', 20)).rejects.toThrow('enough for today');
  // The same 20 pass for ben, whose share is untouched.
  await use('ben', 20);
  free = 9e8;
  // One byte is far within the share, so only the disk can be the reason.
  await expect(use('cem', 1)).rejects.toThrow('no room for that');
});

test('a new password ends the other sessions, and an ended session can no longer set one', async () => {
  const email = 'ana@players.test';
  // Two clients, so that one account has two sessions.
  const [phone, laptop] = [backend.visitor(), backend.visitor()];
  await phone.auth.signUp({ email, password: 'first one' });
  await laptop.auth.signInWithPassword({ email, password: 'first one' });
  expect((await laptop.auth.updateUser({ password: 'second one' })).error).toBeNull();
  // Checked before the refresh below, so the phone is turned away with the session it already
  // holds.
  expect((await phone.auth.updateUser({ password: 'of a thief' })).error?.name).toBe('AuthSessionMissingError');
  expect((await phone.auth.refreshSession()).error).not.toBeNull();
  // The session that set the password is the one that lives on.
  expect((await laptop.auth.refreshSession()).error).toBeNull();
});

test('a text is measured when it is written; longer ones from before stay usable', async () => {
  const ana = await backend.signedUp('eva');
  // With the trigger off, a name of 300 characters can be stored, as if it dated from before the
  // limit.
  await backend.sql('alter table player_accounts disable trigger limit_texts');
  await backend.sql(
    `insert into player_accounts (user_id, handle, display_name, join_code) values ($1, 'eva', repeat('x', 300), 'KVT-0001')`,
    [ana.userId],
  );
  await backend.sql('alter table player_accounts enable trigger limit_texts');
  // Touches another column of the same row. This would fail if the trigger measured the whole row
  // instead of what is written.
  await backend.sql(`update player_accounts set tagline = 'hi' where handle = 'eva'`);
  // The row inserted above is needed here as well: without any row there would be nothing to
  // measure and no error.
  await expect(backend.sql(`update player_accounts set display_name = repeat('y', 300)`)).rejects.toThrow('120');
});

test('what was replaced leaves no room behind: live documents, decks', async () => {
  await backend.sql(`with org as (insert into organizations (name) values ('North') returning id)
    insert into tournaments (id, org_id, name) select gen_random_uuid(), id, 'Cup' from org`);
  await backend.sql(`insert into decks (user_id, name, combos) values ($1, 'Deck', '[]')`, [cleo.userId]);
  // Random bytes, because the database compresses long values and a repeated letter would take
  // hardly any room. One call of getRandomValues fills at most 65,536 bytes, so larger documents
  // would need several.
  const random = (bytes: number) => Buffer.from(crypto.getRandomValues(new Uint8Array(bytes))).toString('base64');
  // The total includes indexes and the separate storage where long values are kept, which is where
  // the old documents pile up.
  const sizeOf = async (table: string) =>
    (await backend.sql<{ size: number }>('select pg_total_relation_size($1)::int as size', [table]))[0]!.size;
  const sizes: number[][] = [];
  for (let hour = 0; hour < 3; hour++) {
    for (let times = 0; times < 20; times++) {
      // An update writes a new version and leaves the old one dead on the disk. Each document is
      // about 80,000 characters in base64, so 20 rewrites leave some 1.6 MB.
      await backend.sql('update tournaments set snapshot = $1', [{ random: random(60_000) }]);
      await backend.sql('update decks set combos = $1', [JSON.stringify([random(8000)])]);
    }
    await tidyUp(backend.database);
    sizes.push([await sizeOf('tournaments'), await sizeOf('decks')]);
  }
  // The first round is left out, since the tables still grow to their working size in it. If
  // nothing were reused, the third size would be about one and a half times the second, well over
  // the 10 percent allowed.
  for (const table of [0, 1]) expect(sizes[2]![table]).toBeLessThan(1.1 * sizes[1]![table]!);
});

test('thousands of rounds that were taken back come in at once: they take about as long as other entries', async () => {
  const hall = await openHall();
  const op = { tournament_id: CUP, device_id: 'd', lamport: 1 };
  const round = { ...op, type: 'PAIR_ROUND', payload: { roundId: 'r', roundNumber: 1 } };
  const takenBack = { ...op, op_id: 'last', type: 'UNPAIR_ROUND', payload: { roundId: 'r' }, lamport: 2 };
  // Stored first, with a higher lamport than the pairings, so each of them arrives already taken
  // back.
  await hall.people.hal.from('op_log').insert(takenBack);
  const timeOf = async (entry: object) => {
    // Every entry gets its own op_id, or the insert would fail on a duplicate. All pairings share
    // the roundId r.
    const entries = Array.from({ length: 4000 }, () => ({ ...entry, op_id: crypto.randomUUID() }));
    const began = performance.now();
    expect((await hall.people.hal.from('op_log').insert(entries)).status).toBe(201);
    return performance.now() - began;
  };
  // The same payload under another type gives the usual time on this machine, so the test compares
  // two times and needs no fixed number of seconds.
  const usual = await timeOf({ ...round, type: 'NOTE' });
  // If each pairing went through all the others, 4000 of them would mean up to 16 million looks.
  // The factor of 10 leaves room for chance.
  expect(await timeOf(round)).toBeLessThan(10 * usual);
  await hall.backend.close();
});

test('an account that nobody knows has a share of the disk; a verified organizer is never held back', async () => {
  // An object, so that the function handed to the backend reads the value that was set last.
  const disk = { free: 2e9 };
  const hall = await openHall({ freeBytes: () => disk.free });
  await hall.backend.sql('insert into deleted_tournaments (id, org_id, name) values ($1, $2, $3)', [
    GONE,
    INLAND,
    'Old',
  ]);
  // The event follows from who pushes, unless one is named, as for the deleted event. Sending a
  // known op_id again is no error.
  const push = (who: 'hal' | 'ida', op_id: string, size = 7e6, tournament_id = who === 'hal' ? CUP : INLAND_CUP) => {
    const op = { op_id, tournament_id, device_id: 'd', lamport: 1, type: 'NOTE', payload: { text: 'x'.repeat(size) } };
    return hall.people[who].from('op_log').upsert(op, { onConflict: 'op_id', ignoreDuplicates: true });
  };
  const publish = (who: 'hal' | 'ida', size: number) =>
    hall.people[who]
      .from('tournaments')
      .update({ snapshot: 'x'.repeat(size) })
      .eq('id', who === 'hal' ? CUP : INLAND_CUP);

  // The list of awards is empty, so a refusal is about the call itself and not about its size.
  const award = (who: 'hal' | 'ida') => {
    const [p_org, p_tournament_id] = who === 'hal' ? [HARBOUR, CUP] : [INLAND, INLAND_CUP];
    return hall.people[who].rpc('award_org_points_sb', { p_org, p_tournament_id, p_awards: [] });
  };

  const phone = (who: 'hal' | 'ida') => hall.people[who].rpc('register_push_device', { p_token: 'x'.repeat(2500) });

  // The order matters, as ida's use adds up. Two pushes of 7 MB make 14, and a third would pass 20
  // MB. Sending a again adds nothing. With d and h the texts come to 19,998,100 bytes, so the
  // phone's 2500 no longer fit. The live document of 1.9 MB still passes, so it isn't taken from
  // that share. On a full disk, hal's requests go through, and ops of a deleted event get a 400
  // instead of 507.
  const steps: [what: string, free: number, ask: () => PromiseLike<{ status: number }>, status: number][] = [
    ['ops of 7 MB', 2e9, () => push('ida', 'a'), 201],
    ['as many more', 2e9, () => push('ida', 'b'), 201],
    ['more than 20 MB in one day', 2e9, () => push('ida', 'c'), 429],
    ['what is here already', 2e9, () => push('ida', 'a'), 201],
    ['a little, up to the limit', 2e9, () => push('ida', 'd', 100), 201],
    ['what is left for that day', 2e9, () => push('ida', 'h', 5.998e6), 201],
    ['a phone', 2e9, () => phone('ida'), 429],
    ['a live document', 2e9, () => publish('ida', 1.9e6), 204],
    ['a larger one', 2e9, () => publish('ida', 2e6), 413],
    ['a little on a full disk', 9e8, () => push('ida', 'e', 100), 507],
    ['what is here already, on a full disk', 9e8, () => push('ida', 'a'), 201],
    [
      'one for all events at once',
      2e9,
      () => hall.people.ida.from('tournaments').update({ snapshot: 1 }).eq('org_id', INLAND),
      400,
    ],
    ['a live document on a full disk', 9e8, () => publish('ida', 100), 507],
    ['an event’s points on a full disk', 9e8, () => award('ida'), 507],
    ['a verified organizer’s', 9e8, () => award('hal'), 204],
    ['a phone on a full disk', 9e8, () => phone('ida'), 507],
    ['a verified organizer’s phone', 9e8, () => phone('hal'), 200],
    ['ops of a deleted event', 9e8, () => push('ida', 'f', 100, GONE), 400],
    ['a verified organizer’s ops on a full disk', 9e8, () => push('hal', 'g'), 201],
    ['a verified organizer’s large document', 9e8, () => publish('hal', 3e6), 204],
  ];
  for (const [what, free, ask, status] of steps) {
    // Set before the request is made: ask is a function for this reason, and each step is awaited
    // before the next changes the disk.
    disk.free = free;
    // The description is compared along with the status, so a failure names its step.
    expect([what, (await ask()).status]).toEqual([what, status]);
  }
  await hall.backend.close();
});

test('on a full disk everybody can read, and who writes hears why it fails', async () => {
  const { backend, people } = await openHall();
  const push = () =>
    people.hal
      .from('op_log')
      .insert({ op_id: 'a', tournament_id: CUP, device_id: 'd', lamport: 1, type: 'NOTE', payload: {} });
  await writeOnlyWithRoom(backend.database, true);
  // 53100 is the code PostgreSQL itself uses for a full disk.
  expect(await push()).toMatchObject({
    status: 507,
    error: { code: '53100', message: expect.stringContaining('full') },
  });
  // Reading through a function is a POST as well, and it must not be mistaken for a write.
  expect(await people.hal.rpc('org_dashboard', { p_org: HARBOUR })).toMatchObject({ status: 200 });
  await writeOnlyWithRoom(backend.database, false);
  // The same op_id goes in with a plain insert, which shows that the refused attempt left no row.
  expect((await push()).status).toBe(201);
  await backend.close();
});

test('a drive that doesn’t say how much room it has isn’t taken for a full one', () => {
  // When the free space can't be found out, the answer is false, so writing goes on.
  expect(isDiskFull('/no/such/drive')).toBe(false);
});
