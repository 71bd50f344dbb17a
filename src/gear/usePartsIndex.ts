/*
 * Loads the part catalog when a component mounts and hands it out as a list or as a lookup index,
 * both empty until it is there.
 */
import { useEffect, useState } from 'react';
import { listPartCatalog, type CatalogPart } from '../backend/players/partCatalog';
import { buildPartsIndex, EMPTY_PARTS_INDEX, type PartsIndex } from './partsIndex';

/** Null until it has loaded. A catalog that can't be loaded is done without: every part can still be typed. */
function useCatalog(load: () => Promise<CatalogPart[]>, enabled: boolean): CatalogPart[] | null {
  const [catalog, setCatalog] = useState<CatalogPart[] | null>(null);
  useEffect(() => {
    if (!enabled) return;
    // A load that ends after unmounting, or after load or enabled has changed, must not set the
    // state.
    let isShown = true;
    load().then(
      (parts) => isShown && setCatalog(parts),
      () => {},
    );
    return () => void (isShown = false);
  }, [load, enabled]);
  return catalog;
}

/**
 * One shared array, so that the result stays identical between renders while nothing has loaded.
 */
const NO_PARTS: CatalogPart[] = [];

export const usePartCatalog = () => useCatalog(listPartCatalog, true) ?? NO_PARTS;

export function makePartsIndexHook(load: () => Promise<CatalogPart[]>) {
  return function usePartsIndex(enabled = true): PartsIndex {
    const catalog = useCatalog(load, enabled);
    return catalog ? buildPartsIndex(catalog) : EMPTY_PARTS_INDEX;
  };
}

export const usePartsIndex = makePartsIndexHook(listPartCatalog);
