import type { DeckCombo } from '../engine/model/event';

/* A bey as it is read out: all that a phone needs to know which one lies on the table. */

/** The slots of each system, in their order. */
export const SLOT_KEYS = {
  BX: ['blade', 'ratchet', 'bit'],
  UX: ['blade', 'ratchet', 'bit'],
  CX: ['lockChip', 'mainBlade', 'assistBlade', 'ratchet', 'bit'],
  CX6: ['lockChip', 'overBlade', 'metalBlade', 'assistBlade', 'ratchet', 'bit'],
} as const;
export type BeySystem = keyof typeof SLOT_KEYS;
export type SlotKey = (typeof SLOT_KEYS)[BeySystem][number];

export function declaredSystem(combo: DeckCombo | null | undefined): BeySystem {
  const { system = '' } = combo ?? {};
  return Object.hasOwn(SLOT_KEYS, system) ? (system as BeySystem) : 'BX';
}

/** Stored beys may hold anything in a field. */
export function slotValue(combo: DeckCombo | null | undefined, key: string): string {
  return String(combo?.[key] ?? '').trim();
}

/** "Dran Sword · 3-60 · Flat" */
export function comboText(combo: DeckCombo | null | undefined): string {
  return SLOT_KEYS[declaredSystem(combo)]
    .map((key) => slotValue(combo, key))
    .filter(Boolean)
    .join(' · ');
}
