import { expect, test } from 'vitest';
import { schemaSteps } from '../sql/schemaSteps';
import { freshDatabase } from './freshDatabase';

test('files that changed are applied again: tables keep their rows, policies, triggers and procedures are all back', async () => {
  const database = await freshDatabase();
  const inventory = async () =>
    (
      await database.query(`select
        (select json_agg(tablename || ' ' || policyname order by tablename, policyname) from pg_policies) as policies,
        (select json_agg(tgrelid::regclass || ' ' || tgname order by tgrelid, tgname) from pg_trigger where not tgisinternal) as triggers,
        (select count(*)::int from pg_proc where pronamespace in ('app'::regnamespace, 'public'::regnamespace)) as functions,
        (select json_agg(name) from organizations) as rows`)
    ).rows[0];
  // A function whose arguments have changed since.
  await database.exec(`insert into organizations (name) values ('North');
    drop function get_my_org();
    create function get_my_org(p_old int) returns int language sql as 'select 1'`);
  const before = await inventory();
  await database.exec(`update app.schema_files set hash = 'older' where name not like 'migrations/%'`);
  for (const { sql } of schemaSteps()) await database.exec(sql);
  expect(await inventory()).toEqual(before);
  await database.close();
});
