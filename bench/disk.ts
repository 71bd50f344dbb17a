import { randomUUID } from 'node:crypto';
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDatabase } from '../services/backend/openDatabase';
import { tidyUp } from '../services/backend/tidyUp';
import type { BenchRow } from './benchRow';

/** What the live documents of an event day leave behind: one every few seconds, each in place of the one before. */
export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'korvanta-bench-'));
  const database = await openDatabase({ folder });
  const event = randomUUID();
  await database.query(
    `with org as (insert into organizations (name) values ('Bench') returning id)
     insert into tournaments (id, org_id, name) select $1, id, 'Cup' from org`,
    [event],
  );
  const before = megabytesIn(folder);
  for (let nr = 1; nr <= 2700; nr++) {
    // 115 KB of names and numbers, which are worth packing as little as random ones.
    const snapshot = Buffer.from(crypto.getRandomValues(new Uint8Array(57_500))).toString('hex');
    await database.query('update tournaments set snapshot = $2 where id = $1', [event, { snapshot }]);
    if (nr % 300 === 0) await tidyUp(database);
  }
  const after = megabytesIn(folder);
  await database.close();
  rmSync(folder, { recursive: true });
  return [
    {
      name: '2,700 live documents of 115 KB: the data folder grows',
      value: after - before,
      unit: 'MB',
      aim: 'by less than 100',
    },
  ];
}

function megabytesIn(folder: string): number {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  return files.reduce((sum, { parentPath, name }) => sum + statSync(join(parentPath, name)).size, 0) / 1e6;
}
