/*
 * Shows round swatches for the preset colours, one for a free colour and, if allowed, one for the
 * spectrum. It keeps no state: a press goes out through onChange, and the mark moves when the new
 * value comes back in. One helper gives the three kinds of swatch their class and colours, so they
 * look alike. Below them the name stands in a frame of the current value, as a preview.
 */
import type { CSSProperties } from 'react';
import { AuraFrame } from '../../kit/people/AuraFrame';
import {
  auraPalette,
  GOLD_AURA,
  isCustomAuraColor,
  pickableAuraColors,
  spectrumAura,
} from '../../kit/people/auraPalette';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/**
 * First and last colour are the same, so the circle closes without a visible seam.
 */
const RAINBOW = 'conic-gradient(#ff3c3c, #ffb428, #46dc5a, #28c8eb, #a05aff, #ff3c3c)';

/**
 * The browser's own colour input is invisible and lies over its swatch, a little larger than the
 * circle, to catch the press. Its own focus ring cannot be seen either, which is why the swatch
 * draws one with focus-within.
 */
const SHEET = `
.kvt-aura { display: flex; flex-wrap: wrap; gap: 12px; padding: 4px; }
.kvt-aura__swatch { position: relative; width: 36px; height: 36px; padding: 0; border: 2px solid rgb(0 0 0 / 35%); border-radius: 50%; background: var(--swatch); cursor: pointer; }
.kvt-aura__swatch--here { border-color: var(--ink-700); box-shadow: 0 0 0 2px var(--glow), 0 0 16px var(--glow); }
.kvt-aura__swatch input { position: absolute; inset: -4px; width: 44px; height: 44px; padding: 0; border: 0; opacity: 0; cursor: pointer; }
.kvt-aura__swatch:focus-within { outline: 2px solid var(--text-1); outline-offset: 3px; }
.kvt-aura__preview { padding: 12px 14px; border-radius: inherit; background: var(--surface-raised); font-weight: 600; overflow-wrap: anywhere; }
`;

/**
 * The spectrum permission only decides whether its button is drawn; a value that is already the
 * spectrum still shows in the preview.
 */
type AuraPickerProps = { value: string; onChange: (color: string) => void; name: string; mayPickSpectrum: boolean };

/** The player's colour: one of eight, or any. */
export function AuraPicker({ value, onChange, name, mayPickSpectrum }: AuraPickerProps) {
  injectStyleOnce('kvt-aura-style', SHEET);
  // A colour input takes only "#" and six hex digits, so a custom value is trimmed and lowercased
  // for it below: "FF8800" becomes "#ff8800". For a preset the wheel starts at a fixed colour
  // instead.
  const isCustom = isCustomAuraColor(value);
  // The rgb argument is the bare channels, wrapped here for the glow. The sheet uses the glow only
  // on the chosen swatch. The cast is needed because CSSProperties has no custom properties.
  const look = (isHere: boolean, swatch: string, rgb: string) => ({
    className: classNames('kvt-aura__swatch', isHere && 'kvt-aura__swatch--here'),
    style: { '--swatch': swatch, '--glow': `rgb(${rgb})` } as CSSProperties,
  });
  // A value without a palette falls back to gold, so the free swatch has channels to work with.
  const { rgb } = auraPalette(value) ?? GOLD_AURA;
  return (
    <fieldset className="bx-field" style={{ margin: 0, padding: 0, border: 0 }}>
      <legend className="bx-field__label" style={{ padding: '0 0 6px' }}>
        Aura colour
      </legend>
      <div className="kvt-aura">
        {pickableAuraColors.map((color) => {
          // Each pickable colour must have a palette: without one, this line throws while
          // rendering.
          const own = auraPalette(color)!.rgb;
          return (
            <button
              key={color}
              type="button"
              title={color}
              aria-label={color}
              aria-pressed={value === color}
              {...look(value === color, `rgb(${own})`, own)}
              onClick={() => onChange(color)}
            />
          );
        })}
        <span {...look(isCustom, isCustom ? `rgb(${rgb})` : RAINBOW, rgb)}>
          <input
            type="color"
            title="Any colour — drag the wheel"
            aria-label="Pick any aura colour"
            value={isCustom ? `#${value.trim().replace('#', '').toLowerCase()}` : '#f5b524'}
            onChange={({ target }) => onChange(target.value)}
          />
        </span>
        {mayPickSpectrum && (
          <button
            type="button"
            title="Spectrum — animated RGB (developer)"
            aria-label="Spectrum — animated RGB (developer)"
            aria-pressed={value === spectrumAura}
            {...look(value === spectrumAura, RAINBOW, auraPalette(spectrumAura)!.rgb)}
            onClick={() => onChange(spectrumAura)}
          />
        )}
      </div>
      <AuraFrame level={3} color={value}>
        <div className="kvt-aura__preview">{name || 'Preview'}</div>
      </AuraFrame>
    </fieldset>
  );
}
