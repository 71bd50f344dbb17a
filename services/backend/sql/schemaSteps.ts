import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export type SchemaStep = { name: string; sql: string };

const HERE = fileURLToPath(new URL('.', import.meta.url));

/**
 * The whole schema as statements to run in order, each on its own and in a transaction: a fresh database becomes
 * complete, an older one is brought up to date, a current one is left alone. `app.schema_files` remembers what was
 * applied.
 */
export function schemaSteps(): SchemaStep[] {
  const migrations = list('migrations');
  const functions = list('functions');
  return [
    { name: 'schema_files', sql: REMEMBER },
    // Before the files, so that a procedure that moved into another one comes back with it.
    { name: 'deleted files', sql: dropDeletedProcedures(functions) },
    ...migrations.map((file) => step(file, read(file), 'for good')),
    // A new table is closed until rights.sql has seen it, so a new migration counts as a change of that file.
    step('rights.sql', read('rights.sql'), 'until changed', migrations.join()),
    ...[
      'shared.sql',
      'guards.sql',
      'teams.sql',
      'official_teams.sql',
      'results.sql',
      ...functions,
      'parts_catalog.sql',
    ].map((file) => step(file, read(file), 'until changed')),
  ];
}

/** The same as one script, for a hosted Postgres. */
export function schemaScript(): string {
  return schemaSteps()
    .map(({ name, sql }) => `-- ${name}\n${sql}\n`)
    .join('\n');
}

const REMEMBER = `create schema if not exists app;
create table if not exists app.schema_files (name text primary key, hash text not null);`;

function step(name: string, text: string, lasts: 'for good' | 'until changed', dependsOn = ''): SchemaStep {
  const hash = createHash('sha256')
    .update(text + dependsOn)
    .digest('hex');
  const applied = lasts === 'for good' ? `name = '${name}'` : `name = '${name}' and hash = '${hash}'`;
  return {
    name,
    sql: `do $step$ begin
if exists (select from app.schema_files where ${applied}) then return; end if;
-- Functions name each other, whichever comes first.
set local check_function_bodies = off;
execute $file$
${lasts === 'for good' ? '' : dropOldForms(text)}${text.trimEnd()}
$file$;
insert into app.schema_files values ('${name}', '${hash}') on conflict (name) do update set hash = excluded.hash;
end $step$;`,
  };
}

/**
 * What the text defines goes first in its old form, since arguments and results may have changed. Policies and triggers
 * that use a function go with it: they stand in the same text.
 */
function dropOldForms(text: string): string {
  const names = [...text.matchAll(/^create or replace function (?:(\w+)\.)?(\w+)/gm)].map(
    ([, schema = 'public', name]) => `${schema}.${name}`,
  );
  if (names.length === 0) return '';
  return dropFunctions(`pronamespace::regnamespace || '.' || proname in ('${names.join("', '")}')`);
}

/** A procedure whose file is gone could still be called, as it was. The file's name is the procedure's. */
function dropDeletedProcedures(functions: string[]): string {
  const deleted = `name like 'functions/%' and name not in ('${functions.join("', '")}')`;
  const fileOf = `case pronamespace::regnamespace::text when 'public' then '' when 'app' then 'app.' end || proname`;
  return `${dropFunctions(`'functions/' || ${fileOf} || '.sql' in (select name from app.schema_files where ${deleted})`)}
delete from app.schema_files where ${deleted};`;
}

function dropFunctions(which: string): string {
  return `do $drop$
declare v_old regprocedure;
begin
  for v_old in select oid from pg_proc where ${which} loop
    execute 'drop function ' || v_old || ' cascade';
  end loop;
end $drop$;
`;
}

function list(folder: string): string[] {
  return readdirSync(HERE + folder)
    .filter((file) => file.endsWith('.sql'))
    .sort()
    .map((file) => `${folder}/${file}`);
}

function read(file: string): string {
  return readFileSync(HERE + file, 'utf8');
}
