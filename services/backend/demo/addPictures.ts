/*
 * Gives a picture to rows that were made in the running transaction and have none yet. For each
 * table it selects those rows, draws a PNG for each with drawBey, writes it under the images
 * folder and stores its `/images/` path in the row. The file is on disk before the row points to
 * it.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import type { Transaction } from '@electric-sql/pglite';
import { drawBey } from './drawBey';

/** What gets a picture, its colour, and where such pictures lie. */
const PICTURES = [
  { table: 'player_accounts', id: 'user_id', column: 'avatar_url', color: 'aura_color', size: [128, 128] },
  { table: 'organizations', id: 'id', column: 'logo_url', color: 'accent_color', size: [160, 160] },
  { table: 'teams', id: 'id', column: 'logo_url', color: 'null', size: [128, 128] },
  { table: 'community_events', id: 'id', column: 'poster_url', color: 'null', size: [240, 320] },
] as const;
const COLORS = ['#3fa7ff', '#ff5c5c', '#f5b524', '#4cd07d', '#b07cff', '#ff9f43', '#2ed9c3', '#ff6fb5'];

/**
 * Only community_events is missing from the map and falls through to a folder for each
 * organization.
 */
const folderOf = (table: string, orgId: string | null) =>
  ({ player_accounts: 'avatars', organizations: 'logos', teams: 'teams' })[table] ?? `posters/${orgId}`;

/** Draws a picture for everybody and everything that this transaction has made, and for nobody else. */
export async function addPictures(tx: Transaction, imagesFolder: string): Promise<void> {
  // These names go straight into the SQL, so they must stay constants. A 'null' there becomes the
  // SQL null, which gives tables without such a column the same three result fields.
  for (const { table, id, column, color, size } of PICTURES) {
    const org = table === 'community_events' ? 'org_id' : 'null';
    // In Postgres now() stands still for a whole transaction, so it equals a created_at that was
    // filled by now() in this one. Ordering by id settles which row gets which number, and with it
    // the shape.
    const { rows } = await tx.query<{ id: string; color: string | null; org: string | null }>(
      `select ${id} as id, ${color} as color, ${org} as org from ${table}
       where created_at = now() and ${column} is null order by 1`,
    );
    for (const [nr, row] of rows.entries()) {
      // As in every call, the thread must show that it is alive.
      await setImmediate();
      const key = `${folderOf(table, row.org)}/${randomUUID()}.png`;
      const path = join(imagesFolder, key);
      // Without a hex colour of its own, the tenth row (nr 9) takes COLORS[9 % 8], the second one.
      const drawn = row.color?.startsWith('#') ? row.color : COLORS[nr % COLORS.length]!;
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, drawBey({ width: size[0], height: size[1], color: drawn, nr }));
      await tx.query(`update ${table} set ${column} = $1 where ${id} = $2`, [`/images/${key}`, row.id]);
    }
  }
}
