type Color = readonly [red: number, green: number, blue: number];

/** What small print needs to be read by a tired eye. */
const READABLE = 4.5;

const WHITE: Color = [255, 255, 255];
/** --surface-raised, the lightest ground that accent text stands on; often it is tinted with --accent-soft. */
const GROUND: Color = [24, 29, 37];
const TINT = 0.12;

/** "#F5B524", the only form that colours are stored in. */
export const isHexColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);

const readColor = (hex: string) => [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16)) as unknown as Color;

const mix = (color: Color, other: Color, share: number) =>
  color.map((part, at) => Math.round(part * (1 - share) + other[at]! * share)) as unknown as Color;

const writeColor = (color: Color) => `#${color.map((part) => part.toString(16).padStart(2, '0')).join('')}`;

function luminance(color: Color): number {
  const [red, green, blue] = color.map((part) => {
    const value = part / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as unknown as Color;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: Color, other: Color): number {
  const [darker, lighter] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number];
  return (lighter + 0.05) / (darker + 0.05);
}

const STEPS = Array.from({ length: 20 }, (_, at) => at / 20);

/** The accent as words on a dark card: as chosen, or as much brighter, and only then paler, as it takes to read it. */
export function accentText(accent: string): string {
  const chosen = readColor(accent);
  const strongest = Math.max(...chosen) || 1;
  const vivid = chosen.map((part) => Math.round((part * 255) / strongest)) as unknown as Color;
  const grounds = [GROUND, mix(GROUND, chosen, TINT)];
  const shades = [
    ...STEPS.map((share) => mix(chosen, vivid, share)),
    ...STEPS.map((share) => mix(vivid, WHITE, share)),
  ];
  return writeColor(shades.find((shade) => grounds.every((ground) => contrast(shade, ground) >= READABLE)) ?? WHITE);
}

/** The same for a community whose colour came from outside; without a usable one it is the page's own. */
export const communityText = (accent: string | null | undefined) =>
  isHexColor(accent) ? accentText(accent) : 'var(--accent-text)';

/** Words on a fill of the accent. The page's near-black is too light for some colours on which white is too light too. */
export function textOnAccent(accent: string): '#0a0c10' | '#ffffff' | '#000000' {
  const fill = readColor(accent);
  return (['#0a0c10', '#ffffff'] as const).find((text) => contrast(readColor(text), fill) >= READABLE) ?? '#000000';
}

export const contrastOf = (one: string, other: string) => contrast(readColor(one), readColor(other));
