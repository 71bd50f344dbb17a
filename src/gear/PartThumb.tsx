/*
 * Shows a part's photo in a fixed square and hands Picture a dashed placeholder of the same size
 * as its fallback, so a row keeps its layout either way.
 */
import { Picture } from '../kit/layout/Picture';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';

const SHEET = `
.bx-part-thumb {
  display: inline-flex; flex: none; align-items: center; justify-content: center;
  border: 1px solid var(--line); border-radius: var(--radius-sm); background: var(--ink-800); color: var(--text-quiet); line-height: 1;
  object-fit: contain;
}
.bx-part-thumb--empty { border-style: dashed; border-color: var(--line-strong); }
`;

type PartThumbProps = { url: string | null; alt?: string; size?: number };

/** The photo of one part, or a placeholder of the same size. */
export function PartThumb({ url, alt = '', size = 34 }: PartThumbProps) {
  injectStyleOnce('bx-part-thumb-style', SHEET);
  // Shared by photo and placeholder, so that their sizes can't drift apart.
  const square = { width: size, height: size };
  // The sign grows with the square but never falls below 10px: size 34 gives 12px, size 30 gives
  // 10px. Without alt text the label is just “no photo”.
  const noPhoto = (
    <span
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- there is no picture to show
      role="img"
      aria-label={alt ? `${alt} — no photo` : 'no photo'}
      title={alt}
      className="bx-part-thumb bx-part-thumb--empty"
      style={{ ...square, fontSize: Math.max(10, Math.round(size * 0.34)) }}
    >
      ◦
    </span>
  );
  return (
    <Picture
      src={url}
      alt={alt}
      title={alt}
      className="bx-part-thumb"
      style={{ ...square, padding: Math.max(2, Math.round(size * 0.08)) }}
      loading="lazy"
      decoding="async"
      fallback={noPhoto}
    />
  );
}
