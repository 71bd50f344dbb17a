/*
 * Asks Postgres's system catalogs what the public schema offers and turns the answer into maps by
 * name. `readCatalog` runs one query for tables and views and one for functions, whose rows pass
 * through `procedureFrom` to part what a function takes from what it returns. Functions are kept
 * in lists because Postgres allows several under one name. The result is a snapshot: later changes
 * to the schema do not show in it.
 */
import type { Database } from '../openDatabase';

/** Column name → type, as Postgres writes it. */
export type Columns = Map<string, string>;

/**
 * Views are in here too; their `primaryKey` is empty. Key columns stand in the order of the table,
 * not of the index.
 */
export type Table = { name: string; columns: Columns; primaryKey: string[] };

export type Argument = { name: string; type: string; optional: boolean };

export type Procedure = {
  name: string;
  arguments: Argument[];
  /**
   * 'set' covers both `returns setof` and `returns table`, even if only one row comes.
   */
  returns: 'nothing' | 'value' | 'set';
  /** Null when the answer, or each of its rows, is a plain value. */
  columns: Columns | null;
};

/** What can be asked for: names in requests are looked up here and never reach SQL themselves. */
export type Catalog = { tables: Map<string, Table>; procedures: Map<string, Procedure[]> };

/**
 * Positive `attnum` leaves out system columns, and dropped columns must be skipped because
 * Postgres keeps their entries.
 */
const TABLES = `
  select c.relname as name,
    (select json_agg(json_build_array(a.attname, format_type(a.atttypid, a.atttypmod)) order by a.attnum)
     from pg_attribute a where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    coalesce((select json_agg(a.attname order by a.attnum)
     from pg_index i join pg_attribute a on a.attrelid = c.oid and a.attnum = any (i.indkey)
     where i.indrelid = c.oid and i.indisprimary), '[]') as primary_key
  from pg_class c
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v')`;

// What an extension brought along is no procedure of ours.
const PROCEDURES = `
  select p.proname as name, p.proretset as is_set, p.prorettype = 'void'::regtype as is_void,
    p.pronargdefaults as default_count,
    (select coalesce(json_agg(json_build_array(coalesce(p.proargnames[at::int], ''), format_type(type, null),
        coalesce(p.proargmodes[at::int], 'i')) order by at), '[]')
     from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[])) with ordinality as t (type, at)) as arguments,
    (select json_agg(json_build_array(a.attname, format_type(a.atttypid, a.atttypmod)) order by a.attnum)
     from pg_type t join pg_attribute a on a.attrelid = t.typrelid and a.attnum > 0 and not a.attisdropped
     where t.oid = p.prorettype and t.typtype = 'c') as columns
  from pg_proc p
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype
    and not exists (select from pg_depend d where d.objid = p.oid and d.deptype = 'e')`;

type TableRow = { name: string; columns: [string, string][]; primary_key: string[] };
type ProcedureRow = {
  name: string;
  is_set: boolean;
  is_void: boolean;
  default_count: number;
  arguments: [name: string, type: string, mode: string][];
  columns: [string, string][] | null;
};

export async function readCatalog(database: Database): Promise<Catalog> {
  const tables = await database.query<TableRow>(TABLES);
  const procedures = await database.query<ProcedureRow>(PROCEDURES);
  const byName = new Map<string, Procedure[]>();
  // A second function of the same name is appended rather than replacing the first.
  for (const row of procedures.rows) byName.set(row.name, [...(byName.get(row.name) ?? []), procedureFrom(row)]);
  return {
    tables: new Map(
      tables.rows.map((row) => [
        row.name,
        { name: row.name, columns: new Map(row.columns), primaryKey: row.primary_key },
      ]),
    ),
    procedures: byName,
  };
}

function procedureFrom(row: ProcedureRow): Procedure {
  // Modes are Postgres's letters: i for in, b for inout, v for variadic, t for a column of
  // `returns table`. Pure out arguments, o, cannot be given by a caller and are dropped.
  const taken = row.arguments.filter(([, , mode]) => mode === 'i' || mode === 'b' || mode === 'v');
  const columnsOfReturnsTable = row.arguments.filter(([, , mode]) => mode === 't');
  // `returns table` lists its columns among the arguments, while a function returning a table's
  // row type has them on that type. With neither, the columns stay null.
  const columns = columnsOfReturnsTable.length
    ? columnsOfReturnsTable.map(([name, type]): [string, string] => [name, type])
    : row.columns;
  // With three arguments taken and a `default_count` of 1, only position 2, the last, is optional.
  return {
    name: row.name,
    // Postgres lets only the last arguments have defaults.
    arguments: taken.map(([name, type], at) => ({ name, type, optional: at >= taken.length - row.default_count })),
    returns: row.is_void ? 'nothing' : row.is_set ? 'set' : 'value',
    columns: columns && new Map(columns),
  };
}
