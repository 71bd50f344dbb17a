import { getBackend } from '../client/backendClient';
import { columnsOf, dataOf, isRow, textOf, updateRow } from '../client/request';

/** The one sponsor of the whole platform. */
export type SiteSponsor = { name: string; logo: string | null; url: string | null };

/** Null when there is none. */
export async function fetchSiteSponsor(): Promise<SiteSponsor | null> {
  const backend = await getBackend();
  if (!backend) return null;
  const config = backend.from('site_config').select('sponsor_name,sponsor_logo_url,sponsor_url').eq('id', 1);
  const row = await dataOf(config.maybeSingle());
  const name = isRow(row) && textOf(row.sponsor_name);
  if (!isRow(row) || !name) return null;
  return { name, logo: textOf(row.sponsor_logo_url), url: textOf(row.sponsor_url) };
}

const COLUMNS = { name: 'sponsor_name', logo: 'sponsor_logo_url', url: 'sponsor_url' };

/** Writes the given fields only; an empty text is stored as none. */
export async function saveSiteSponsor(patch: { name?: string; logo?: string; url?: string }): Promise<void> {
  const change = { ...columnsOf(COLUMNS, patch), updated_at: new Date().toISOString() };
  await updateRow('site_config', '1', change, 'The sponsor could not be saved — only administrators may change it.');
}
