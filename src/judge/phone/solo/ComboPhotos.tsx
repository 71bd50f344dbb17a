import { listPartCatalog } from '../../../backend/players/partCatalog';
import type { DeckCombo } from '../../../engine/model/event';
import { ComboThumbs } from '../../../gear/ComboThumbs';
import { buildPartsIndex } from '../../../gear/partsIndex';

/** With the catalog at hand: what it gives back never grows. */
export async function loadComboPhotos() {
  const idx = buildPartsIndex(await listPartCatalog());
  return function ComboPhotos({ combo }: { combo: DeckCombo }) {
    return <ComboThumbs idx={idx} combo={combo} size={28} />;
  };
}
