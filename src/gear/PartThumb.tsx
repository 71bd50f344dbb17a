import { injectStyleOnce } from '../kit/injectStyleOnce';

const SHEET = `
.bx-part-thumb {
  display: inline-flex; flex: none; align-items: center; justify-content: center;
  border: 1px solid var(--line); border-radius: var(--radius-sm); background: var(--ink-800); color: var(--text-quiet); line-height: 1;
}
.bx-part-thumb--empty { border-style: dashed; border-color: var(--line-strong); }
.bx-part-thumb img { display: block; object-fit: contain; }
`;

type PartThumbProps = { url: string | null; alt?: string; size?: number };

/** The photo of one part, or a placeholder of the same size. */
export function PartThumb({ url, alt = '', size = 34 }: PartThumbProps) {
  injectStyleOnce('bx-part-thumb-style', SHEET);
  if (!url) {
    return (
      <span
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- there is no picture to show
        role="img"
        aria-label={alt ? `${alt} — no photo` : 'no photo'}
        title={alt}
        className="bx-part-thumb bx-part-thumb--empty"
        style={{ width: size, height: size, fontSize: Math.max(10, Math.round(size * 0.34)) }}
      >
        ◦
      </span>
    );
  }
  const side = size - 2 * Math.max(2, Math.round(size * 0.08)) - 2;
  return (
    <span className="bx-part-thumb" style={{ width: size, height: size }}>
      <img src={url} alt={alt} title={alt} width={side} height={side} loading="lazy" decoding="async" />
    </span>
  );
}
