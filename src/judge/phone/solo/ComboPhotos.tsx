import type { DeckCombo } from '../../../engine/model/event';
import { ComboThumbs } from '../../../gear/ComboThumbs';
import { usePartsIndex } from '../../../gear/usePartsIndex';

export default function ComboPhotos({ combo }: { combo: DeckCombo }) {
  return <ComboThumbs idx={usePartsIndex()} combo={combo} size={28} />;
}
