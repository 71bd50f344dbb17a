/** An aura's base colour and the bright one its glow pulses to, each as "red, green, blue". */
export type AuraColorSpec = { rgb: string; hot: string };

const NAMED_AURAS = {
  gold: { rgb: '255, 165, 50', hot: '255, 225, 130' },
  red: { rgb: '255, 70, 55', hot: '255, 120, 90' },
  blue: { rgb: '90, 150, 255', hot: '150, 205, 255' },
  teal: { rgb: '40, 200, 180', hot: '130, 240, 225' },
  purple: { rgb: '170, 95, 255', hot: '210, 165, 255' },
  green: { rgb: '70, 200, 90', hot: '150, 240, 160' },
  pink: { rgb: '255, 90, 170', hot: '255, 155, 205' },
  orange: { rgb: '255, 130, 40', hot: '255, 185, 110' },
  cyan: { rgb: '40, 200, 235', hot: '150, 235, 255' },
  crimson: { rgb: '220, 40, 70', hot: '255, 110, 130' },
  // Earned in a tournament, never picked.
  king: { rgb: '255, 200, 70', hot: '255, 240, 170' },
  slayer: { rgb: '205, 85, 235', hot: '255, 120, 150' },
  // What the rainbow shows while it stands still.
  spectrum: { rgb: '160, 90, 255', hot: '210, 165, 255' },
} satisfies Record<string, AuraColorSpec>;

/** What an unknown colour is drawn in. */
export const GOLD_AURA: AuraColorSpec = NAMED_AURAS.gold;

/** The colours a player may pick, in the order of the profile editor. */
export const pickableAuraColors = ['gold', 'teal', 'purple', 'green', 'pink', 'orange', 'cyan', 'crimson'] as const;

export const spectrumAura = 'spectrum';

/** The colours of a named aura or of six hex digits; undefined for everything else. */
export function auraPalette(color: string | null | undefined): AuraColorSpec | undefined {
  if (!color) return undefined;
  if (Object.hasOwn(NAMED_AURAS, color)) return NAMED_AURAS[color as keyof typeof NAMED_AURAS];
  return parseAuraHex(color) ?? undefined;
}

export function parseAuraHex(text: string): AuraColorSpec | null {
  const digits = /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return null;
  const channels = [0, 2, 4].map((at) => parseInt(digits.slice(at, at + 2), 16));
  return {
    rgb: channels.join(', '),
    hot: channels.map((channel) => Math.round(channel + (255 - channel) * 0.55)).join(', '),
  };
}

export function isCustomAuraColor(color: string | null | undefined): boolean {
  return !!color && parseAuraHex(color) !== null;
}

export function isSpectrumAura(color: string | null | undefined): boolean {
  return color === spectrumAura;
}
