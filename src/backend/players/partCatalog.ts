import { readRpc, rowsOf, textOf } from '../client/request';

export type CatalogPart = {
  partType: string;
  name: string;
  imageUrl: string | null;
  /** Aliases, separated by "·". */
  notes: string | null;
  attribute: string | null;
};

let catalog: Promise<CatalogPart[]> | null = null;

/** Read once and kept for the page's life; a failed read is tried again by the next caller. */
export function listPartCatalog(): Promise<CatalogPart[]> {
  catalog ??= readCatalog().catch((error: unknown) => {
    catalog = null;
    throw error;
  });
  return catalog;
}

async function readCatalog(): Promise<CatalogPart[]> {
  return rowsOf(await readRpc('get_part_catalog')).map((row) => ({
    partType: textOf(row.part_type) ?? '',
    name: textOf(row.name) ?? '',
    imageUrl: textOf(row.image_url),
    notes: textOf(row.notes),
    attribute: textOf(row.attribute),
  }));
}
