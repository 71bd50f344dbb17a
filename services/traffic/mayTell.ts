const MAX_META_BYTES = 8000;
/** A hall with a hundred judges may come from one address. */
const METAS_OF_ADDRESS_BYTES = 50_000;

/** Somebody in a room, and how much they tell about themselves. */
export type Present = { address: string; metaBytes: number };

/** Everybody there is told again and again what one tells about themselves: those from one address share a limit. */
export function mayTell(metaBytes: number, one: Present, everybody: Iterable<Present>): boolean {
  let bytes = metaBytes;
  for (const other of everybody) if (other !== one && other.address === one.address) bytes += other.metaBytes;
  return metaBytes <= MAX_META_BYTES && bytes <= METAS_OF_ADDRESS_BYTES;
}
