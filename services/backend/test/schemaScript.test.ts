/*
 * Runs the whole schema script on databases that another version has left behind, and checks what
 * is there afterwards. Before each test a fresh database is opened and its inventory kept in
 * `asNew`; a test then changes the database, applies `schemaScript` and compares a new inventory
 * with the kept one. `otherFiles` makes the other version out of today's files, so it follows them
 * when they change. Rows are not part of the inventory and are queried separately.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Database } from '../openDatabase';
import { NEWER_DATA, schemaScript, sqlFiles } from '../sql/schemaScript';
import { freshDatabase } from './freshDatabase';

let database: Database;
let asNew: string;
beforeEach(async () => {
  database = await freshDatabase();
  // Has to be taken before the test touches anything, as it is the measure for all that follows.
  asNew = await inventory();
});
afterEach(() => database.close());

/** Today's files as another version may have them: a function stands elsewhere, in another form, and there are more. */
function otherFiles() {
  // Cuts out the function from its first line to the closing $$. Neither the arguments nor the
  // body may contain a dollar sign, or nothing matches and the destructuring of null throws.
  const [moved] = /^create or replace function app\.round1\([^$]+\$\$[^$]+\$\$;/m.exec(fileOf('shared.sql'))!;
  return [
    ...sqlFiles().map(({ name, sql }) => {
      if (name === 'shared.sql') return { name, sql: sql.replace(moved, '') };
      // One more argument makes it a different function to Postgres, so today's `create or
      // replace` would not overwrite it but leave both side by side.
      if (name === 'rights.sql') return { name, sql: `${moved.replace('p_before', 'p_seq bigint, p_before')}\n${sql}` };
      return { name, sql };
    }),
    {
      name: 'functions/gone.sql',
      sql: `create function gone(p_old int) returns int language sql as 'select 1';
        create function app.gone() returns trigger language plpgsql as 'begin return null; end';
        create trigger gone after insert on op_log for each row execute function app.gone();
        create policy gone on op_log for delete to anon using (true);`,
    },
  ];
}

const fileOf = (name: string) => sqlFiles().find((file) => file.name === name)!.sql;

test('another version’s functions, policies and triggers go when this one comes back, and rows stay', async () => {
  // What was never ours, beside what was.
  await database.exec(`insert into organizations (name) values ('North');
    create schema other;
    create function other.gone() returns int language sql as 'select 1'`);
  await database.exec(schemaScript(otherFiles()));
  // Without this check the test could pass although the other files had changed nothing.
  expect(await inventory()).not.toBe(asNew);
  await database.exec(schemaScript());
  expect(await inventory()).toBe(asNew);
  // The schema `other` is outside the inventory's functions, so its survival is asked for here,
  // together with the row.
  expect((await database.query('select name, other.gone() from organizations')).rows).toEqual([
    { name: 'North', gone: 1 },
  ]);
});

test('versions that applied each file by itself take a function along; the next start brings it back', async () => {
  // Only rights.sql is marked as changed, while round1 stands in shared.sql: one differing hash
  // must bring back functions of other files too. The round1 with a uuid must also go, or the
  // inventory would have a line too many.
  await database.exec(`drop function app.round1 cascade;
    create function app.round1(p_tournament uuid) returns boolean language sql as 'select true';
    update app.schema_files set hash = 'of this file alone' where name = 'rights.sql'`);
  await database.exec(schemaScript());
  expect(await inventory()).toBe(asNew);
});

test('data of a newer version is refused and stays as it is', async () => {
  // The missing get_my_org is the probe: a script that first restored functions and only then
  // refused would bring it back.
  await database.exec(`insert into app.schema_files values ('migrations/9999_later.sql', '');
    update app.schema_files set hash = 'newer' where name not like 'migrations/%';
    drop function get_my_org()`);
  // Taken anew, since `asNew` still has get_my_org.
  const before = await inventory();
  await expect(database.exec(schemaScript())).rejects.toThrow(NEWER_DATA);
  expect(await inventory()).toBe(before);
});

/** Everything that files of the schema make, a line each. */
async function inventory() {
  // concat_ws leaves out nulls, so a function without grants of its own still gets a line. The md5
  // shows a change in the body, and the sorting makes two texts comparable.
  const { rows } = await database.query<{ line: string }>(`
    with ours as (select oid from pg_namespace where nspname in ('app', 'public'))
    select concat_ws(' ', 'function', oid::regprocedure, proacl, md5(pg_get_functiondef(oid))) as line
      from pg_proc where pronamespace in (select oid from ours)
    union all select 'policy ' || policy from pg_policies policy
    union all select pg_get_triggerdef(oid) from pg_trigger where not tgisinternal
    union all select concat_ws(' ', 'table', oid::regclass, relrowsecurity, relacl)
      from pg_class where relnamespace in (select oid from ours)
    union all select concat_ws(' ', 'column', attrelid::regclass, attname, attacl) from pg_attribute
      where attacl is not null
    order by line`);
  return rows.map(({ line }) => line).join('\n');
}
