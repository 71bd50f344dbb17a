import type { CatalogPart } from '../backend/players/partCatalog';
import { partAliases, partCanon, type PartType } from './partsIndex';

/** A part with its name and aliases as they are compared: made once, not with every key. */
export type ListedPart = CatalogPart & { canons: string[] };

/** Each part once, by name; by type first where several types are offered. */
export function partsOfTypes(catalog: readonly CatalogPart[], types: readonly PartType[], grouped: boolean) {
  const parts = new Map<string, ListedPart>();
  for (const part of catalog) {
    if (!types.includes(part.partType as PartType)) continue;
    const canons = [part.name, ...partAliases(part)].map(partCanon);
    const key = `${part.partType}|${canons[0]}`;
    if (!parts.has(key)) parts.set(key, { ...part, canons });
  }
  const placeOf = (part: CatalogPart) => (grouped ? types.indexOf(part.partType as PartType) : 0);
  return [...parts.values()].sort((a, b) => placeOf(a) - placeOf(b) || a.name.localeCompare(b.name));
}

export function filterParts(parts: ListedPart[], query: string): ListedPart[] {
  const wanted = partCanon(query);
  return wanted ? parts.filter(({ canons }) => canons.some((canon) => canon.includes(wanted))) : parts;
}

/** "Rush" and Enter must not give Low Rush: the same name goes first, then one that begins alike. */
export function likeliest(options: readonly ListedPart[], query: string): number {
  const wanted = partCanon(query);
  const find = (isMeant: (canon: string) => boolean) => options.findIndex(({ canons }) => canons.some(isMeant));
  const same = find((canon) => canon === wanted);
  return Math.max(0, same >= 0 ? same : find((canon) => canon.startsWith(wanted)));
}
