/*
 * Draws a round picture and passes the name's first letter along as its fallback. Both take the
 * same size, shape and ring, so the ring doesn't depend on which of them shows.
 */
import type { CSSProperties } from 'react';
import { Picture } from '../layout/Picture';
import { firstLetter } from './AuraFace';
import { auraPalette, isSpectrumAura } from './auraPalette';

type AuraAvatarProps = { src?: string | null; name?: string | null; aura?: string | null; size: number };

/** A round avatar with a still ring. Whoever may show a rainbow aura calls `injectSpectrumRingStyle` first. */
export function AuraAvatar({ src, name, aura, size }: AuraAvatarProps) {
  const spectrum = isSpectrumAura(aura);
  // Without an aura, or with an unknown one, this is undefined and the ring takes the neutral line
  // colour.
  const known = auraPalette(aura);
  // The rainbow gets no inline shadow, since that would override the still ring its class sets
  // where motion is off.
  const style: CSSProperties = {
    width: size,
    height: size,
    flex: 'none',
    borderRadius: '50%',
    objectFit: 'cover',
    ...(!spectrum && { boxShadow: `0 0 0 2px ${known ? `rgb(${known.rgb})` : 'var(--line-strong)'}` }),
  };
  const className = spectrum ? 'bx-aura-spectrum' : undefined;
  // The letter is sized from the side: 40 gives 16.8, rounded to 17px.
  const letter = (
    <span
      className={className}
      aria-hidden="true"
      style={{
        ...style,
        display: 'inline-flex',
        alignItems: 'center',
        justifyContent: 'center',
        background: 'var(--surface-raised)',
        color: 'var(--text-2)',
        font: `var(--weight-bold) ${Math.round(size * 0.42)}px/1 var(--font-display)`,
      }}
    >
      {firstLetter(name ?? '')}
    </span>
  );
  return <Picture className={className} style={style} src={src} loading="lazy" decoding="async" fallback={letter} />;
}
