import type { DeckCombo } from '../engine/model/event';
import { declaredSystem, SLOT_KEYS, slotValue, type BeySystem, type SlotKey } from './comboText';
import { partCanon, PART_TYPE_LABELS, type IntegratedSets, type PartType } from './partsIndex';

export { comboText, slotValue } from './comboText';

/** One bey is a record of part names keyed by slot, with the system it belongs to. */

export type ComboSlot = {
  key: SlotKey;
  type: PartType;
  label: string;
  /** The part types a picker lists here; a part of another slot's type moves there. */
  offers?: readonly PartType[];
};

const slot = (key: SlotKey, type: PartType, offers?: readonly PartType[]): ComboSlot => ({
  key,
  type,
  label: PART_TYPE_LABELS[type],
  ...(offers && { offers }),
});

const SLOTS: Record<SlotKey, ComboSlot> = {
  blade: slot('blade', 'blade'),
  lockChip: slot('lockChip', 'lock_chip'),
  mainBlade: slot('mainBlade', 'main_blade'),
  overBlade: slot('overBlade', 'over_blade'),
  metalBlade: slot('metalBlade', 'metal_blade'),
  assistBlade: slot('assistBlade', 'assist_blade'),
  ratchet: slot('ratchet', 'ratchet'),
  bit: slot('bit', 'bit'),
};
const slotsOf = (system: BeySystem): readonly ComboSlot[] => SLOT_KEYS[system].map((key) => SLOTS[key]);

type DetectedSystem = Exclude<BeySystem, 'UX'>;

const BLADE_OFFERS: readonly PartType[] = [
  'blade',
  'ratchet_blade',
  'lock_chip',
  'main_blade',
  'over_blade',
  'metal_blade',
  'assist_blade',
];

export const PICKER_SLOTS: Record<DetectedSystem, readonly ComboSlot[]> = {
  BX: [slot('blade', 'blade', BLADE_OFFERS), SLOTS.ratchet, SLOTS.bit],
  CX: [
    SLOTS.lockChip,
    slot('mainBlade', 'main_blade', ['main_blade', 'over_blade', 'metal_blade']),
    SLOTS.assistBlade,
    SLOTS.ratchet,
    SLOTS.bit,
  ],
  CX6: slotsOf('CX6'),
};

const SLOT_OF_PART_TYPE: Record<Exclude<PartType, 'ratchet_bit'>, SlotKey> = {
  blade: 'blade',
  ratchet_blade: 'blade',
  lock_chip: 'lockChip',
  main_blade: 'mainBlade',
  over_blade: 'overBlade',
  metal_blade: 'metalBlade',
  assist_blade: 'assistBlade',
  ratchet: 'ratchet',
  bit: 'bit',
};

const LEFTOVER_SLOTS: [key: string, label: string][] = [
  ['blade', 'Blade'],
  ['lockChip', 'Lock Chip'],
  ['mainBlade', 'Main Blade'],
  ['overBlade', 'Over Blade'],
  ['metalBlade', 'Metal Blade'],
  ['assistBlade', 'Assist Blade'],
  // Stored by earlier builds.
  ['assistBlade2', 'Assist Blade'],
  ['ratchet', 'Ratchet'],
  ['bit', 'Bit'],
];

export function detectSystem(combo: DeckCombo | null | undefined): DetectedSystem {
  const holds = (...keys: SlotKey[]) => keys.some((key) => slotValue(combo, key));
  if (holds('overBlade', 'metalBlade')) return 'CX6';
  return holds('lockChip', 'mainBlade', 'assistBlade') ? 'CX' : 'BX';
}

/** The system a bey is saved with: what its parts say. BX and UX have the same parts, so a declared UX stays. */
export function comboSystem(combo: DeckCombo): BeySystem {
  const detected = detectSystem(combo);
  return detected === 'BX' && combo.system === 'UX' ? 'UX' : detected;
}

/** A part that brings its own ratchet or bit leaves no room for another. */
export function dropIntegratedSlots(
  layout: readonly ComboSlot[],
  combo: DeckCombo | null | undefined,
  integrated: IntegratedSets | null,
): readonly ComboSlot[] {
  if (!combo || !integrated) return layout;
  const has = (...keys: SlotKey[]) => keys.every((key) => layout.some((candidate) => candidate.key === key));
  const isIn = (canons: ReadonlySet<string>, key: SlotKey) => canons.has(partCanon(slotValue(combo, key)));
  const without = (key: SlotKey) => layout.filter((candidate) => candidate.key !== key);
  if (has('ratchet', 'bit') && isIn(integrated.ratchetBits, 'ratchet')) return without('bit');
  if (has('ratchet', 'bit') && isIn(integrated.ratchetBits, 'bit')) return without('ratchet');
  if (has('blade', 'ratchet') && isIn(integrated.ratchetBlades, 'blade')) return without('ratchet');
  return layout;
}

/** The slots of the bey as it was saved. */
export function comboSlots(combo: DeckCombo | null | undefined, integrated: IntegratedSets | null) {
  return dropIntegratedSlots(slotsOf(declaredSystem(combo)), combo, integrated);
}

/** The slots offered for editing: they follow the parts that are already in. */
export function pickerSlots(combo: DeckCombo | null | undefined, integrated: IntegratedSets | null) {
  return dropIntegratedSlots(PICKER_SLOTS[detectSystem(combo)], combo, integrated);
}

export function isComboComplete(combo: DeckCombo | null | undefined, integrated: IntegratedSets | null): boolean {
  return pickerSlots(combo, integrated).every(({ key }) => slotValue(combo, key));
}

/** The form in which beys are saved: only what their slots show. */
export function normalizeCombo(combo: DeckCombo, integrated: IntegratedSets | null): DeckCombo {
  const normalized: DeckCombo = { system: comboSystem(combo) };
  for (const { key } of pickerSlots(combo, integrated)) {
    const value = slotValue(combo, key);
    if (value) normalized[key] = value;
  }
  return normalized;
}

/** A picked part goes to the slot of its type; typed text stays where it was typed. An empty name clears the slot. */
export function setComboSlot(combo: DeckCombo, key: SlotKey, name: string, pickedType?: PartType): DeckCombo {
  const value = name.trim();
  if (!value || !pickedType) return { ...combo, [key]: value };
  if (pickedType === 'ratchet_bit') return { ...combo, [key === 'bit' ? 'bit' : 'ratchet']: value };
  return { ...combo, [SLOT_OF_PART_TYPE[pickedType]]: value };
}

/** What the bey still holds without a slot to show it: saving drops it. */
export function leftoverSlots(combo: DeckCombo, integrated: IntegratedSets | null) {
  const shown = new Set<string>(pickerSlots(combo, integrated).map(({ key }) => key));
  return LEFTOVER_SLOTS.map(([key, label]) => ({ key, label, value: slotValue(combo, key) })).filter(
    ({ key, value }) => value && !shown.has(key),
  );
}
