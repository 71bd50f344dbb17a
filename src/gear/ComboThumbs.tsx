import type { DeckCombo } from '../engine/model/event';
import { comboSlots, slotValue } from './comboSlots';
import { slotPartImage, type PartsIndex } from './partsIndex';
import { PartThumb } from './PartThumb';

type ComboThumbsProps = { idx: PartsIndex; combo: DeckCombo; size?: number };

/** The parts of one bey in a row; nothing when none of them has a photo. */
export function ComboThumbs({ idx, combo, size = 30 }: ComboThumbsProps) {
  // Without the integrated sets every slot of the system counts.
  const parts = comboSlots(combo, null)
    .map(({ key, type }) => ({ key, name: slotValue(combo, key), type }))
    .filter(({ name }) => name)
    .map(({ key, name, type }) => ({ key, name, url: slotPartImage(idx.images, type, name) }));
  if (parts.every(({ url }) => !url)) return null;
  return (
    <span style={{ display: 'inline-flex', gap: 3 }}>
      {parts.map(({ key, name, url }) => (
        <PartThumb key={key} url={url} alt={name} size={size} />
      ))}
    </span>
  );
}
