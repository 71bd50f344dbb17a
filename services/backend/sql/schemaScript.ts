import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export type SqlFile = { name: string; sql: string };

/** The data has migrations that this version doesn't know. */
export const NEWER_DATA = 'This data belongs to a newer Korvanta: update this one first (git pull).';

const HERE = fileURLToPath(new URL('.', import.meta.url));

/**
 * The whole schema as one statement, which takes place whole or not at all: a fresh database becomes complete, an older
 * one is brought up to date, a current one is left alone, and that of a newer version is refused.
 *
 * A migration runs once. All other files belong together: when one of them isn't what was applied last, by this version
 * or another, what they had made goes, and all are applied anew. `app.schema_files` remembers what was applied.
 */
export function schemaScript(files = sqlFiles()): string {
  const migrations = files.filter(isMigration);
  const others = files.filter((file) => !isMigration(file));
  // The same for all of them. An older version, which may have run in between, remembers another one for each.
  const hash = createHash('sha256').update(JSON.stringify(files)).digest('hex');
  return `do $schema$
declare v_drop text;
begin
create schema if not exists app;
create table if not exists app.schema_files (name text primary key, hash text not null);
if exists (select from app.schema_files where name like 'migrations/%' and name not in (${listed(migrations)})) then
  raise exception '${NEWER_DATA}';
end if;
-- Functions name each other, whichever comes first.
set local check_function_bodies = off;
${migrations
  .map(
    (file) => `if not exists (select from app.schema_files where name = '${file.name}') then
${apply(file)}
insert into app.schema_files values ('${file.name}', '');
end if;`,
  )
  .join('\n')}
if (select count(*) = ${others.length} and bool_and(hash = '${hash}') from app.schema_files
  where name not like 'migrations/%')
then
  return;
end if;
for v_drop in
  select format('drop policy if exists %I on %I.%I', policyname, schemaname, tablename)
  from pg_policies where schemaname = 'public'
  union all
  select format('drop function %s cascade', oid::regprocedure)
  from pg_proc
  where pronamespace = 'app'::regnamespace and proname <> all ('{${functionsIn(migrations).join()}}')
    or pronamespace = 'public'::regnamespace
      and 'functions/' || proname || '.sql' in (select name from app.schema_files)
loop
  execute v_drop;
end loop;
${others.map(apply).join('\n')}
delete from app.schema_files where name not like 'migrations/%';
insert into app.schema_files select name, '${hash}' from unnest(array[${listed(others)}]) name;
end $schema$;
`;
}

export function sqlFiles(): SqlFile[] {
  return [
    ...list('migrations'),
    'rights.sql',
    'shared.sql',
    'guards.sql',
    'teams.sql',
    'official_teams.sql',
    'results.sql',
    ...list('functions'),
    'parts_catalog.sql',
  ].map((name) => ({ name, sql: readFileSync(HERE + name, 'utf8') }));
}

const isMigration = ({ name }: SqlFile) => name.startsWith('migrations/');

const listed = (files: SqlFile[]) => files.map(({ name }) => `'${name}'`).join(', ');

const apply = ({ name, sql }: SqlFile) => `-- ${name}\nexecute $file$\n${sql.trimEnd()}\n$file$;`;

/** What a migration has made stays. */
const functionsIn = (files: SqlFile[]) =>
  files.flatMap(({ sql }) =>
    [...sql.matchAll(/^create (?:or replace )?function app\.(\w+)/gm)].map(([, name]) => name),
  );

function list(folder: string): string[] {
  return readdirSync(HERE + folder)
    .filter((file) => file.endsWith('.sql'))
    .sort()
    .map((file) => `${folder}/${file}`);
}
