import type { RoleTagRow } from '../../kit/people/roleTagInfo';
import { readRpc, rowsOf, textOf } from '../client/request';

/** The player tags that this site defined for itself. */
export async function listTagDefs(): Promise<RoleTagRow[]> {
  return rowsOf(await readRpc('list_tag_defs')).map((row) => ({
    slug: textOf(row.slug) ?? '',
    label: textOf(row.label) ?? '',
    emoji: textOf(row.emoji) || '🏷',
    hue: textOf(row.hue) || '#8AA0B6',
  }));
}
