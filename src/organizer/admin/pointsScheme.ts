import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../engine/bracket/championshipPointsByEntry';
import { checkNotChanged } from '../../shared/checkNotChanged';

/** As the server stores it: fields that this page does not know are kept. */
type StoredScheme = Record<string, unknown>;

/** Where each number of the scheme stands. */
export const SCHEME_FIELDS = [
  { key: '1', label: '1st' },
  { key: '2', label: '2nd' },
  { key: '3', label: '3rd' },
  { key: 'topCut', label: 'Top cut', hint: 'each cut player' },
  { key: 'swissKing', label: 'Swiss King', hint: 'bonus' },
  { key: 'attendance', label: 'Attendance', hint: 'every entrant' },
] as const;

export type SchemeKey = (typeof SCHEME_FIELDS)[number]['key'];
/** What somebody typed, for the fields that they touched. */
export type SchemeEdits = Partial<Record<SchemeKey, string>>;

const isPlace = (key: string) => /^\d$/.test(key);
const placementsOf = (scheme: StoredScheme) => (scheme.placements ?? {}) as Record<string, unknown>;

/** Null: the usual table counts. */
export function schemeValue(scheme: StoredScheme | null, key: SchemeKey): number {
  const stored = scheme ?? DEFAULT_CHAMPIONSHIP_POINTS;
  return Number((isPlace(key) ? placementsOf(stored) : (stored as StoredScheme))[key] ?? 0);
}

/** One half point would end the recording of season points everywhere. */
export const isWholeNumber = (text: string) => /^-?\d{1,6}$/.test(text);

/** Throws when another administrator changed the same field since the scheme was read. */
export function checkSchemeEdits(edits: SchemeEdits, read: StoredScheme | null, now: StoredScheme | null): void {
  const numbersOf = (scheme: StoredScheme | null) =>
    Object.fromEntries(SCHEME_FIELDS.map(({ key }) => [key, schemeValue(scheme, key)]));
  const labels = Object.fromEntries(SCHEME_FIELDS.map(({ key, label }) => [key, label]));
  checkNotChanged(edits, numbersOf(read), numbersOf(now), labels);
}

export function applySchemeEdits(scheme: StoredScheme | null, edits: SchemeEdits): StoredScheme {
  const next: StoredScheme = { ...(scheme ?? DEFAULT_CHAMPIONSHIP_POINTS) };
  const placements = { ...placementsOf(next) };
  for (const [key, text] of Object.entries(edits)) (isPlace(key) ? placements : next)[key] = Number(text);
  return { ...next, placements };
}
