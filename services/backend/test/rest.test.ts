/*
 * Sends supabase-js queries, and a few raw requests, to the REST side of the backend and compares
 * rows, counts, statuses and error codes. The tables and procedures are made once with direct SQL,
 * while the shelf is emptied and filled again before each test, so writes do not leak from one
 * test to the next. Requests come from ana, who is signed up, or from a visitor; the difference
 * matters where rights are refused. backend.sql prepares data and looks at the result without
 * going through the interface under test.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { testBackend, type Person, type TestBackend } from './testBackend';

let backend: TestBackend;
let ana: Person;
let visitor: SupabaseClient;

beforeAll(async () => {
  backend = await testBackend();
  // The constraint has a name because one of the refusals below expects to find it in the message.
  await backend.sql(`
    create table shelf (id int primary key, name text not null, price numeric, sold boolean, more jsonb,
      constraint shelf_price_ck check (price >= 0))`);
  // The visitor gets no grant, so the same table serves for the refusal of somebody who is not
  // signed in.
  await backend.sql('grant all on shelf to authenticated');
  // Nobody is granted anything here; ana's refusal depends on it.
  await backend.sql(`create table secret (id int primary key)`);
  await backend.sql(`
    create function add_up(p_a int, p_b int default 10) returns int language sql as 'select p_a + p_b'`);
  // Returns a set, so its answer is a list that can be filtered and ordered like a table;
  // cheapest() returns a single record instead.
  await backend.sql(`
    create function cheap(p_below numeric) returns setof shelf language sql as 'select * from shelf where price < p_below'`);
  await backend.sql(`
    create function cheapest() returns shelf language sql as 'select * from shelf order by price limit 1'`);
  await backend.sql(`create function names(p_more text[]) returns setof text language sql as 'select unnest(p_more)'`);
  await backend.sql(`create function nothing() returns void language sql as ''`);
  // The caller chooses the error code, so one procedure can show both a plain refusal and a code
  // that carries its own HTTP status.
  await backend.sql(`
    create function refuse(p_code text) returns int language plpgsql as $$
    begin raise exception 'team_full: try later' using errcode = p_code, detail = 'More', hint = 'Wait'; end $$`);
  [ana, visitor] = [await backend.signedUp('ana'), backend.visitor()];
});
afterAll(() => backend.close());

// The rows are picked for their edges: a null price, a comma, a double quote, a percent sign, and
// an apostrophe with brackets. Expected ids and counts below rest on these five rows.
beforeEach(async () => {
  await backend.sql('truncate shelf');
  await backend.sql(`insert into shelf values
    (1, 'Ball', 3.5, true, '{"cut": {"size": 4}}'), (2, 'Flat, low', 2, false, null), (3, 'x"y', null, null, '{}'),
    (4, '100% Rush', 9, true, null), (5, 'O''Ring (red)', 7, false, null)`);
});

type Filter = (query: ReturnType<typeof all>) => PromiseLike<{ data: { id: number }[] | null; error: unknown }>;
/**
 * A function rather than a value, so that each case starts from a fresh query.
 */
const all = () => ana.from('shelf').select('id');

// Ids are compared in order, not as a set. In the case with a group, row 1 matches by id, row 5
// because 7 is above 5 and its name contains red, and row 2 by the quoted name; row 4 costs 9 but
// has no red in it. Not equal to 2 drops row 3, since comparing null gives neither true nor false.
// range(1, 2) counts from 0 and includes both ends, so it gives the second and third rows.
test.each<[name: string, filter: Filter, ids: number[]]>([
  ['equal, with a quote and brackets', (q) => q.eq('name', "O'Ring (red)"), [5]],
  ['not equal leaves out nulls', (q) => q.neq('price', 2), [1, 4, 5]],
  ['the same column twice', (q) => q.gt('id', 1).lte('id', 3), [2, 3]],
  ['pattern, in any letter case', (q) => q.ilike('name', '%RUSH'), [4]],
  ['a percent sign marked as plain', (q) => q.like('name', '100\\%%'), [4]],
  ['list, with a comma and a quote inside', (q) => q.in('name', ['Flat, low', 'x"y', 'Ball']), [1, 2, 3]],
  ['an empty list', (q) => q.in('id', []), []],
  ['null', (q) => q.is('price', null), [3]],
  ['not null', (q) => q.not('price', 'is', null), [1, 2, 4, 5]],
  [
    'either, with a group inside',
    (q) => q.or('id.eq.1,and(price.gt.5,name.ilike.%red%),name.in.("Flat, low",z)'),
    [1, 2, 5],
  ],
  ['inside a JSON column', (q) => q.eq('more->cut->>size', '4'), [1]],
  ['order, nulls last', (q) => q.order('price', { ascending: false, nullsFirst: false }), [4, 5, 1, 2, 3]],
  ['a page', (q) => q.order('id').range(1, 2), [2, 3]],
  ['what looks like SQL is a text', (q) => q.eq('name', "'; drop table shelf; --"), []],
])('filter: %s', async (_name, filter, ids) => {
  const { data, error } = await filter(all());
  // Checked before the rows, so that a refused query shows its error instead of failing on missing
  // data.
  expect(error).toBeNull();
  expect(data!.map(({ id }) => id)).toEqual(ids);
});

test('columns come as they are asked for, and counts with or without rows', async () => {
  // Covers a renamed column, a cast that turns the number 3.5 into a text, and a JSON path. The
  // path's column is named after its last key, and its value stays the number 4.
  const asked = 'title:name, price::text, more->cut->size';
  expect((await ana.from('shelf').select(asked).eq('id', 1).maybeSingle()).data).toEqual({
    title: 'Ball',
    price: '3.5',
    size: 4,
  });
  // The count covers all 5 matching rows although the page holds 2, and status 206 says that the
  // answer is partial.
  const page = await ana.from('shelf').select('*', { count: 'exact' }).order('id').limit(2);
  expect([page.count, page.status, page.data!.length]).toEqual([5, 206, 2]);
  const head = await ana.from('shelf').select('id', { count: 'exact', head: true }).gt('id', 3);
  expect([head.count, head.data]).toEqual([2, null]);
});

test('rows are written, changed and removed, and come back when asked for', async () => {
  const shelf = () => ana.from('shelf');
  expect(await shelf().insert({ id: 6, name: 'Needle' })).toMatchObject({ data: null, error: null, status: 201 });
  // The rows have different keys: the one without more gets a null column, while the null inside
  // the other's JSON is kept. The request goes out when it is awaited, so select can still be
  // added below.
  const many = shelf().insert([
    { id: 7, name: 'Point' },
    { id: 8, name: 'Taper', more: { a: null } },
  ]);
  expect((await many.select('id, more')).data).toEqual([
    { id: 7, more: null },
    { id: 8, more: { a: null } },
  ]);
  const again = { id: 6, name: 'Needle 2' };
  // Row 6 is there already, so nothing is written and nothing comes back.
  expect((await shelf().upsert(again, { ignoreDuplicates: true, onConflict: 'id' }).select()).data).toEqual([]);
  // Without ignoreDuplicates the same row overwrites the old one, matched by the primary key.
  expect((await shelf().upsert(again).select('name').single()).data).toEqual({ name: 'Needle 2' });
  expect((await shelf().update({ sold: true }).gte('id', 6).select('id')).data).toHaveLength(3);
  expect((await shelf().update({ sold: true }).eq('id', 99).select()).data).toEqual([]);
  expect((await shelf().delete().gte('id', 7)).status).toBe(204);
  // Five rows from the start plus row 6; rows 7 and 8 were deleted just above.
  expect((await shelf().select('id', { count: 'exact', head: true })).count).toBe(6);
});

test('a write that must hit one row and hits more leaves everything as it was', async () => {
  // Rows 1 and 2 match, but single() accepts exactly one. The error alone would not do: the update
  // has to be undone as well, which the direct look at the table shows.
  const { error } = await ana.from('shelf').update({ price: 0 }).lt('id', 3).select().single();
  expect(error).toMatchObject({ code: 'PGRST116' });
  expect(await backend.sql('select from shelf where price = 0')).toHaveLength(0);
});

test('procedures answer values, records, lists and nothing; arguments with a default may be missing', async () => {
  // The missing p_b takes its default, 1 + 10 = 11, while an explicit null is passed on and makes
  // the sum null. Below 8 are rows 1, 2 and 5, and the filter on id leaves 2 and 5. The cheapest
  // is row 2, as nulls sort last in ascending order.
  const answers = await Promise.all([
    ana.rpc('add_up', { p_a: 1 }),
    ana.rpc('add_up', { p_a: 1, p_b: null }),
    ana.rpc('cheapest'),
    ana.rpc('cheap', { p_below: 8 }).select('id').gt('id', 1).order('id'),
    ana.rpc('cheap', { p_below: 3 }).single(),
    ana.rpc('names', { p_more: ['a', 'b,c'] }),
    ana.rpc('nothing'),
  ]);
  const flat = { id: 2, name: 'Flat, low', price: 2, sold: false, more: null };
  expect(answers.map(({ data }) => data as unknown)).toEqual([
    11,
    null,
    flat,
    [{ id: 2 }, { id: 5 }],
    flat,
    ['a', 'b,c'],
    null,
  ]);
  expect(answers.every(({ error }) => error === null)).toBe(true);
});

type Call = () => PromiseLike<{ status: number; error: unknown }>;

// The same database code 42501 becomes 403 for a user and 401 for a visitor. PT409 sets status 409
// by its last three digits, while P0001 stays at 400.
test.each<[what: string, call: Call, status: number, error: object]>([
  ['an unknown table', () => ana.from('nowhere').select(), 404, { code: 'PGRST205' }],
  ['an unknown column', () => ana.from('shelf').select('colour'), 400, { code: '42703', message: /shelf\.colour/ }],
  ['an unknown filter column', () => all().eq('colour', 1), 400, { code: '42703' }],
  [
    'an unknown column in a row',
    () => ana.from('shelf').insert({ hue: 1 }),
    400,
    { code: 'PGRST204', message: /'hue'/ },
  ],
  [
    'an unknown procedure',
    () => ana.rpc('nowhere'),
    404,
    { code: 'PGRST202', message: /could not find the function/i },
  ],
  ['an unknown argument', () => ana.rpc('add_up', { p_a: 1, p_c: 2 }), 404, { code: 'PGRST202', message: /p_a, p_c/ }],
  ['a missing argument', () => ana.rpc('add_up', { p_b: 1 }), 404, { code: 'PGRST202' }],
  ['what extensions brought', () => ana.rpc('gen_salt', { type: 'bf' }), 404, { code: 'PGRST202' }],
  ['a number that is none', () => all().eq('id', 'one'), 400, { code: '22P02' }],
  ['an operator that is none', () => all().filter('id', 'near', 1), 400, { code: 'PGRST100' }],
  ['a double', () => ana.from('shelf').insert({ id: 1, name: 'a' }), 409, { code: '23505' }],
  [
    'a broken check',
    () => ana.from('shelf').insert({ id: 9, name: 'a', price: -1 }),
    400,
    { message: /shelf_price_ck/ },
  ],
  ['no right, as a user', () => ana.from('secret').select(), 403, { code: '42501' }],
  ['no right, as a visitor', () => visitor.from('shelf').select(), 401, { code: '42501' }],
  [
    'a refusal',
    () => ana.rpc('refuse', { p_code: 'P0001' }),
    400,
    { message: 'team_full: try later', details: 'More' },
  ],
  ['a refusal with a status', () => ana.rpc('refuse', { p_code: 'PT409' }), 409, { code: 'PT409', hint: 'Wait' }],
])('%s is refused with a code', async (_what, call, status, error) => {
  const reply = await call();
  // toMatchObject would compare a regular expression as an object, so patterns are turned into
  // string matchers first.
  const expected = Object.entries(error).map(([key, value]) => [
    key,
    value instanceof RegExp ? expect.stringMatching(value) : value,
  ]);
  expect(reply).toMatchObject({ status, error: Object.fromEntries(expected) });
});

// These go out as raw requests because the path and body must arrive exactly as written, broken or
// oversized.
test.each([
  ['broken JSON', 'rest/v1/shelf', '{"id":', 400, 'PGRST102'],
  ['a list as arguments', 'rest/v1/rpc/add_up', '[1]', 400, 'PGRST102'],
  ['a body over the limit', 'rest/v1/shelf', `[{"name":"${'x'.repeat(16_000_000)}"}]`, 413, 'body_too_large'],
  ['a broken address', 'c/%E0%A4%A', undefined, 400, 'bad_address'],
  [
    'a statement too deep for the database',
    `rest/v1/shelf?select=a:more${'->a'.repeat(3000)}`,
    undefined,
    400,
    '54001',
  ],
])('%s is refused, never a crash', async (_what, path, body, status, code) => {
  // fetch does not allow a body on GET, so the cases with a body are posted.
  const method = body === undefined ? 'GET' : 'POST';
  const headers = { authorization: `Bearer ${ana.token}` };
  const reply = await backend.fetch(`http://backend.test/${path}`, { method, body, headers });
  expect([reply.status, ((await reply.json()) as { code: string }).code]).toEqual([status, code]);
});

test('an event’s ops go in 500 at a time and come back whole, beyond a thousand', async () => {
  const [org] = await backend.sql<{ id: string }>(`insert into organizations (name) values ('North') returning id`);
  // Makes ana staff of the new organization before she adds a tournament to it through the
  // interface.
  await backend.sql('insert into org_staff (org_id, user_id) values ($1, $2)', [org!.id, ana.userId]);
  const event = crypto.randomUUID();
  await ana.from('tournaments').insert({ id: event, org_id: org!.id, name: 'Cup' });
  const ops = Array.from({ length: 1500 }, (_, at) => ({
    op_id: `op-${at}`,
    tournament_id: event,
    device_id: 'd',
    lamport: at,
    type: 'TAP',
    payload: { absent: null, flag: false, text: 'é”\\' },
  }));
  // Steps of 250 with batches of 500 make neighbours overlap: ops 0 to 499, then 250 to 749, and
  // so on. Ops from 250 on are therefore sent twice, and the count of 1500 below shows that
  // repeats were ignored.
  for (let at = 0; at < ops.length; at += 250) {
    const batch = ops.slice(at, at + 500);
    const { error } = await ana.from('op_log').upsert(batch, { onConflict: 'op_id', ignoreDuplicates: true });
    expect(error).toBeNull();
  }
  const { data, count } = await ana.from('op_log').select('op_id, payload, seq', { count: 'exact' }).order('seq');
  expect([data!.length, count]).toEqual([1500, 1500]);
  // seq follows the order of sending, so index 7 is op-7. Its payload must keep the null, the
  // false, and the quote and backslash.
  expect(data![7]).toMatchObject({ op_id: 'op-7', payload: ops[7]!.payload });
});
