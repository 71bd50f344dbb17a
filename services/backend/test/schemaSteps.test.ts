/*
 * Applies the schema one step at a time, each step belonging to one file, and demands that the
 * database ends up with the same inventory as a fresh one. The first test marks a single file as
 * older before its step and compares after each; the second makes all files but the migrations
 * older at once, adds leftovers, and compares at the end. Each test opens and closes a database of
 * its own and hands it to `inventory`.
 */
import { expect, test } from 'vitest';
import type { Database } from '../openDatabase';
import { schemaSteps } from '../sql/schemaSteps';
import { freshDatabase } from './freshDatabase';

test('each file that changes leaves the functions, policies, triggers and grants of all others alone', async () => {
  const database = await freshDatabase();
  const before = await inventory(database);
  for (const { name, sql } of schemaSteps()) {
    if (name.startsWith('migrations/')) continue;
    // Makes the stored hash differ so that the step has a change to apply; with a matching one the
    // comparison could pass without anything having run.
    await database.query(`update app.schema_files set hash = 'older' where name = $1`, [name]);
    await database.exec(sql);
    // Compared after each step, with the file's name as the message, so a failure points at the
    // file that took something along.
    expect(await inventory(database), name).toBe(before);
  }
  await database.close();
});

test('an older server is brought up to date and keeps its rows', async () => {
  const database = await freshDatabase();
  const before = await inventory(database);
  // A function whose arguments have changed since, one that has moved to another file, and two that are gone; beside
  // them one that was never ours.
  await database.exec(`insert into organizations (name) values ('North');
    drop function get_my_org();
    create function get_my_org(p_old int) returns int language sql as 'select 1';
    create function app.gone() returns int language sql as 'select 1';
    create function gone(p_old int) returns int language sql as 'select 1';
    create schema other;
    create function other.gone() returns int language sql as 'select 1';
    update app.schema_files set hash = 'older' where name not like 'migrations/%';
    insert into app.schema_files values
      ('functions/app.lock_event.sql', ''), ('functions/app.gone.sql', ''), ('functions/gone.sql', '')`);
  // app.lock_event is on record under a file of its own but lives on elsewhere. Dropping whatever
  // a vanished file once made would lose it, and the next comparison would fail.
  for (const { sql } of schemaSteps()) await database.exec(sql);
  // Also fails if get_my_org(int) stays: to Postgres it is another function than the one without
  // arguments, and it would have a line of its own.
  expect(await inventory(database)).toBe(before);
  expect((await database.query('select name, other.gone() from organizations')).rows).toEqual([
    { name: 'North', gone: 1 },
  ]);
  await database.close();
});

/** Everything that a change of a file could take along, a line each. */
async function inventory(database: Database) {
  // regprocedure prints the argument types, so functions of the same name stay apart. A policy is
  // turned into text as a whole row, so a change in any of its fields shows. Columns appear only
  // if they have grants of their own.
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
