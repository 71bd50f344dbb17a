/*
 * Stores uploaded pictures under random names below one folder and serves them back by those
 * names. An upload passes its checks in a fixed order (sign-in, folder, size, picture type, daily
 * share) and reaches the disk only after the last. The name it gets has the form that the pattern
 * for reading accepts, so the two have to change together.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { createDailyShare, type FreeBytes } from '../dailyShare';
import { ApiError } from '../http/ApiError';
import { readBody } from '../http/readBody';
import type { Database } from '../openDatabase';
import { runAs, type Caller } from '../rest/runAs';
import { CONTENT_TYPES, imageType, type ImageType } from './imageType';

const MAX_BYTES = 5_000_000;
const MAX_BYTES_A_DAY = 100_000_000;
const FOLDERS = ['avatars', 'banners', 'teams', 'logos', 'sponsors'];
const PHOTO_FOLDERS = ['avatars', 'banners'];
/**
 * No capturing group in here: KEY reads the file type from its group 1, and a group inside the id
 * would take that number.
 */
const UUID = '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}';
const POSTERS = new RegExp(`^posters/(${UUID})$`);
/** What this server named itself; nothing else is ever looked for on the disk. */
const KEY = new RegExp(`^(?:${FOLDERS.join('|')}|posters/${UUID})/${UUID}\\.(jpg|png|webp|gif)$`);

/** Public pictures: anybody signed in adds one, everybody sees it. */
export function createImages(database: Database, folder: string, freeBytes: FreeBytes) {
  const takeShare = createDailyShare(MAX_BYTES_A_DAY, freeBytes);
  return {
    async add(request: Request, url: URL, caller: Caller): Promise<Response> {
      if (!caller.sub) throw new ApiError(401, 'not_signed_in', 'not signed in');
      const place = url.searchParams.get('folder') ?? '';
      await needFolder(place, caller);
      const bytes = await readBody(request, MAX_BYTES);
      const type = imageType(bytes);
      // Avatars and banners take JPEG and PNG only: a WebP passes as a logo but gets 415 as an
      // avatar.
      if (!type || (PHOTO_FOLDERS.includes(place) && type !== 'jpg' && type !== 'png')) {
        throw new ApiError(415, 'not_an_image', 'That file is not a picture that can be shown here.');
      }
      await takeShare(caller.sub, bytes.length);
      const key = `${place}/${randomUUID()}.${type}`;
      await mkdir(dirname(join(folder, key)), { recursive: true });
      await writeFile(join(folder, key), bytes);
      return Response.json({ url: `/images/${key}` });
    },

    async show(key: string): Promise<Response> {
      const type = KEY.exec(key)?.[1] as ImageType | undefined;
      const bytes = type && (await readFile(join(folder, key)).catch(() => null));
      if (!bytes) throw new ApiError(404, 'not_found', 'There is no such picture.');
      // Each upload draws a new UUID, so a picture does not change under its name and browsers may
      // keep it for a year (31,536,000 seconds).
      const headers = { 'content-type': CONTENT_TYPES[type], 'cache-control': 'public, max-age=31536000, immutable' };
      return new Response(bytes, { headers });
    },
  };

  async function needFolder(place: string, caller: Caller) {
    if (FOLDERS.includes(place)) return;
    // A new post has no id yet: its poster lies with the organization.
    const owner = POSTERS.exec(place)?.[1];
    if (!owner) throw new ApiError(400, 'bad_folder', 'Pictures cannot be stored there.');
    // The pattern lets only lower-case hex digits and hyphens through, so the id can stand between
    // the quotes as it is. The result is not read: a refusal has to arrive as an error, which ends
    // the upload before its body is read.
    await runAs(database, caller, `select app.need(app.is_staff('${owner}') or app.event_staff('${owner}'))`);
  }
}
