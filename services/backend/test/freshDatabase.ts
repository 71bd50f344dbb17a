import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { openDatabase, type Database } from '../openDatabase';
import { schemaScript } from '../sql/schemaScript';

const CACHE = fileURLToPath(new URL('../../../node_modules/.cache/korvanta/', import.meta.url));

/** An empty database with the whole schema, copied from one that is built once for each state of the SQL files. */
export async function freshDatabase(): Promise<Database> {
  return openDatabase({ copyOf: new Blob([await builtSchema()]) });
}

export async function builtSchema(): Promise<Buffer<ArrayBuffer>> {
  const hash = createHash('sha256').update(schemaScript()).digest('hex').slice(0, 16);
  const file = `${CACHE}schema-${hash}.tar`;
  if (!existsSync(file)) {
    const database = await openDatabase();
    const dump = Buffer.from(await (await database.dumpDataDir('none')).arrayBuffer());
    await database.close();
    mkdirSync(CACHE, { recursive: true });
    // Renamed when complete: test files run side by side.
    writeFileSync(`${file}.${process.pid}`, dump);
    renameSync(`${file}.${process.pid}`, file);
  }
  return readFileSync(file);
}
