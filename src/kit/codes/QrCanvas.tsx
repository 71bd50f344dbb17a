import { useEffect, useRef } from 'react';

type QrCanvasProps = {
  text: string;
  size?: number;
  /** The quiet zone around the code, in modules. */
  margin?: number;
  level?: 'L' | 'M' | 'Q' | 'H';
  label?: string;
};

/** The dark of every QR code, and of what is written beside one. */
export const QR_INK = '#0B0D12';

export function QrCanvas({ text, size = 148, margin = 1, level = 'M', label = `QR code for ${text}` }: QrCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    let superseded = false;
    // Only who shows a code loads the encoder. Should that fail, the text beside the code still serves.
    import('qrcode')
      .then(({ default: encoder }) => {
        if (superseded || !canvas.current) return undefined;
        return encoder.toCanvas(canvas.current, text, {
          width: size,
          margin,
          errorCorrectionLevel: level,
          color: { dark: QR_INK, light: '#FFFFFF' },
        });
      })
      .catch(() => undefined);
    return () => {
      superseded = true;
    };
  }, [text, size, margin, level]);

  return (
    <canvas
      ref={canvas}
      width={size}
      height={size}
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a canvas has no role of its own
      role="img"
      aria-label={label}
      style={{
        boxSizing: 'content-box',
        display: 'block',
        width: size,
        height: size,
        padding: 4,
        borderRadius: 'var(--radius-md)',
        background: '#FFFFFF',
      }}
    />
  );
}
