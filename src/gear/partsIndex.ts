import type { CatalogPart } from '../backend/players/partCatalog';
import { rememberWith } from '../shared/rememberWith';

export const PART_TYPES = [
  'blade',
  'ratchet_blade',
  'lock_chip',
  'main_blade',
  'metal_blade',
  'over_blade',
  'assist_blade',
  'ratchet',
  'bit',
  'ratchet_bit',
] as const;
export type PartType = (typeof PART_TYPES)[number];

export const PART_TYPE_LABELS: Record<PartType, string> = {
  blade: 'Blade',
  ratchet_blade: 'Ratchet-Integrated Blade',
  lock_chip: 'Lock Chip',
  main_blade: 'Main Blade',
  metal_blade: 'Metal Blade',
  over_blade: 'Over Blade',
  assist_blade: 'Assist Blade',
  ratchet: 'Ratchet',
  bit: 'Bit',
  ratchet_bit: 'Ratchet-Integrated Bit',
};

/** The part types that fit a slot, in the order in which a typed name is looked up. */
export const ACCEPTED_PART_TYPES: Record<PartType, readonly PartType[]> = {
  blade: ['blade', 'ratchet_blade'],
  ratchet_blade: ['ratchet_blade'],
  lock_chip: ['lock_chip'],
  main_blade: ['main_blade'],
  metal_blade: ['metal_blade'],
  over_blade: ['over_blade'],
  assist_blade: ['assist_blade'],
  ratchet: ['ratchet', 'ratchet_bit'],
  bit: ['bit', 'ratchet_bit'],
  ratchet_bit: ['ratchet_bit'],
};

/** Keyed by "type|canon". */
export type PartImages = ReadonlyMap<string, string>;
/** Parts that bring their own ratchet, by canon: such a bey has one slot less. */
export type IntegratedSets = { ratchetBits: ReadonlySet<string>; ratchetBlades: ReadonlySet<string> };
/** Keyed by "type|canon" of names and aliases; the label is the name as the catalog writes it. */
export type PartCanonIndex = ReadonlyMap<string, { type: string; canon: string; label: string }>;

/** All null until the catalog has loaded. */
export type PartsIndex = {
  images: PartImages | null;
  integrated: IntegratedSets | null;
  canon: PartCanonIndex | null;
};

export const EMPTY_PARTS_INDEX: PartsIndex = { images: null, integrated: null, canon: null };

/** "Dran-Sword", "dran sword" and "DranSword" are one part. */
export function partCanon(name: string): string {
  return name.toLowerCase().replace(/[^a-z0-9]/g, '');
}

/** What the catalog calls a part besides its name. */
export function partAliases(part: Pick<CatalogPart, 'notes'>): string[] {
  return part.notes ? part.notes.split('·') : [];
}

const partKey = (type: string, name: string) => `${type}|${partCanon(name)}`;

export function buildPartImages(catalog: readonly CatalogPart[]): PartImages {
  const images = new Map<string, string>();
  for (const part of catalog) {
    if (!part.imageUrl) continue;
    for (const name of [part.name, ...partAliases(part)]) {
      const key = partKey(part.partType, name);
      if (partCanon(name) && !images.has(key)) images.set(key, part.imageUrl);
    }
  }
  return images;
}

export function buildIntegratedSets(catalog: readonly CatalogPart[]): IntegratedSets {
  const canonsOf = (type: PartType) =>
    new Set(
      catalog
        .filter((part) => part.partType === type)
        .flatMap((part) => [part.name, ...partAliases(part)])
        .map(partCanon)
        .filter(Boolean),
    );
  return { ratchetBits: canonsOf('ratchet_bit'), ratchetBlades: canonsOf('ratchet_blade') };
}

export function buildPartCanon(catalog: readonly CatalogPart[]): PartCanonIndex {
  const parts = catalog
    .filter((part) => partCanon(part.name))
    .sort((a, b) => a.partType.localeCompare(b.partType) || a.name.toLowerCase().localeCompare(b.name.toLowerCase()));
  const index = new Map<string, { type: string; canon: string; label: string }>();
  const add = (part: CatalogPart, name: string) => {
    const key = partKey(part.partType, name);
    if (!partCanon(name) || index.has(key)) return;
    index.set(key, { type: part.partType, canon: partCanon(part.name), label: part.name });
  };
  // All names first: an alias never takes the key of another part's name.
  for (const part of parts) add(part, part.name);
  for (const part of parts) for (const alias of partAliases(part)) add(part, alias);
  return index;
}

export const buildPartsIndex = rememberWith((catalog: readonly CatalogPart[]): PartsIndex => ({
  images: buildPartImages(catalog),
  integrated: buildIntegratedSets(catalog),
  canon: buildPartCanon(catalog),
}));

export function partImage(images: PartImages | null, type: string, name: string): string | null {
  return images?.get(partKey(type, name)) ?? null;
}

export function slotPartImage(
  images: PartImages | null,
  slotType: PartType,
  name: string,
  offers: readonly PartType[] = ACCEPTED_PART_TYPES[slotType],
): string | null {
  for (const type of offers) {
    const url = partImage(images, type, name);
    if (url) return url;
  }
  return null;
}

/** `key` is the same for every spelling and alias of one part. */
export type CanonPart = { key: string; type: string; label: string };

export function canonicalPart(index: PartCanonIndex | null, slotType: PartType, text: string): CanonPart | null {
  if (!partCanon(text)) return null;
  for (const type of ACCEPTED_PART_TYPES[slotType]) {
    const hit = index?.get(partKey(type, text));
    if (hit) return { key: `${hit.type}|${hit.canon}`, type: hit.type, label: hit.label };
  }
  return { key: partKey(slotType, text), type: slotType, label: text.trim() };
}

/** Without a catalog, not loaded or empty, nothing can be called unknown. */
export function isKnownPart(
  index: PartCanonIndex | null,
  slotType: PartType,
  text: string,
  offers: readonly PartType[] = ACCEPTED_PART_TYPES[slotType],
): boolean {
  if (!index?.size || !partCanon(text)) return true;
  return offers.some((type) => index.has(partKey(type, text)));
}
