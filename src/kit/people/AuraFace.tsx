/*
 * Draws a small face, picture or first letter, whose ring is a CSS animation. The aura's text
 * takes two paths: ringClass turns it into the class that picks the keyframes, and auraPalette
 * into the colour. For the plain pulse the two meet in the custom property --fc, which the
 * keyframes read. The sheets are injected during render, so no caller has to prepare anything.
 */
import type { CSSProperties } from 'react';
import { Picture } from '../layout/Picture';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { auraPalette, GOLD_AURA, isSpectrumAura } from './auraPalette';
import { injectSpectrumRingStyle } from './spectrumRing';

/**
 * --fc must hold bare channels such as "255, 165, 50", because the sheet wraps them in rgb() as
 * well as rgba(). The media query has to stay last: its selectors weigh the same as those above,
 * so order alone lets it stop the animations.
 */
const SHEET = `
.bx-face { display: inline-block; flex: none; border-radius: 50%; object-fit: cover; vertical-align: middle; }
.bx-face--init {
  display: inline-flex; align-items: center; justify-content: center; background: var(--ink-500);
  font-family: var(--font-display); font-weight: var(--weight-bold); line-height: 1; user-select: none;
}
.bx-face--aura { animation: bx-face-pulse var(--fdur, 2.6s) ease-in-out infinite; }
.bx-face--king { animation: bx-face-king 2s ease-in-out infinite; }
.bx-face--slayer { animation: bx-face-slayer 1.7s ease-in-out infinite; }
@keyframes bx-face-pulse {
  0%, 100% { box-shadow: 0 0 0 1.5px rgb(var(--fc)), 0 0 3px rgba(var(--fc), 0.45); }
  50% { box-shadow: 0 0 0 2px rgb(var(--fc)), 0 0 8px 1px rgba(var(--fc), 0.85); }
}
/* The earned auras wear two rings, so that they never look like a picked colour. */
@keyframes bx-face-king {
  0%, 100% { box-shadow: 0 0 0 1.5px rgb(255, 220, 130), 0 0 0 3.5px rgba(255, 195, 70, 0.55), 0 0 6px 1px rgba(255, 205, 90, 0.7); }
  50% { box-shadow: 0 0 0 2px rgb(255, 240, 175), 0 0 0 4.5px rgba(255, 205, 90, 0.85), 0 0 13px 2px rgb(255, 225, 130); }
}
@keyframes bx-face-slayer {
  0%, 100% { box-shadow: 0 0 0 1.5px rgb(215, 95, 245), 0 0 0 3.5px rgba(150, 60, 220, 0.55), 0 0 6px 1px rgba(190, 70, 230, 0.7); }
  50% { box-shadow: 0 0 0 2px rgb(255, 120, 150), 0 0 0 4.5px rgba(190, 70, 230, 0.85), 0 0 13px 2px rgb(220, 80, 180); }
}
/* Shadows that never rest make phones lag. */
@media (max-width: 640px), (prefers-reduced-motion: reduce) {
  .bx-face--aura { animation: none; box-shadow: 0 0 0 1.5px rgb(var(--fc)); }
  .bx-face--king { animation: none; box-shadow: 0 0 0 1.5px rgb(255, 220, 130), 0 0 0 3.5px rgba(255, 195, 70, 0.55); }
  .bx-face--slayer { animation: none; box-shadow: 0 0 0 1.5px rgb(215, 95, 245), 0 0 0 3.5px rgba(150, 60, 220, 0.55); }
}
`;

type AuraFaceProps = { name: string; avatarUrl?: string | null; auraColor?: string | null; size?: number };

/** The small round face beside a name, in the ring of the player's aura. */
export function AuraFace({ name, avatarUrl, auraColor, size = 20 }: AuraFaceProps) {
  injectStyleOnce('bx-face-style', SHEET);
  if (isSpectrumAura(auraColor)) injectSpectrumRingStyle();

  const ring = ringClass(auraColor);
  // An unknown name such as "silver" still gets a ring, in gold.
  const { rgb } = auraPalette(auraColor) ?? GOLD_AURA;
  // The earned auras and the rainbow have their colours written in their keyframes, so --fc is set
  // for the plain pulse alone.
  const style = {
    width: size,
    height: size,
    ...(ring === 'bx-face--aura' && { '--fc': rgb }),
  } as CSSProperties;

  // This asks for auraColor and not for rgb, which is gold even when there is no aura.
  const color = auraColor ? `rgb(${rgb})` : 'var(--text-2)';
  const initial = (
    <span
      className={classNames('bx-face', 'bx-face--init', ring)}
      style={{ ...style, fontSize: Math.round(size * 0.5), color }}
      aria-hidden="true"
    >
      {firstLetter(name)}
    </span>
  );
  return (
    <Picture
      className={classNames('bx-face', ring)}
      style={style}
      src={avatarUrl}
      loading="lazy"
      decoding="async"
      fallback={initial}
    />
  );
}

/**
 * Null, undefined and an empty string give null, which classNames drops, so the face has no ring.
 */
function ringClass(auraColor: string | null | undefined) {
  if (!auraColor) return null;
  if (isSpectrumAura(auraColor)) return 'bx-aura-spectrum';
  // The match is exact: "King" would get the plain pulse, in gold.
  return auraColor === 'king' || auraColor === 'slayer' ? `bx-face--${auraColor}` : 'bx-face--aura';
}

/** Stands in a round tile too small for two initials. */
export function firstLetter(name: string): string {
  // Array.from splits by code point, so a leading emoji outside the basic plane isn't cut in half
  // as name[0] would cut it. An empty name gives "?".
  return (Array.from(name)[0] ?? '?').toUpperCase();
}
