/*
 * Draws a square or round tile with a picture, or initials as its fallback, and an optional status
 * dot. The side is settled first, from a named size or a number, and the font size follows from
 * it; shape and ring are classes from the shared sheet.
 */
import type { ComponentProps } from 'react';
import { initialsOf } from '../../shared/initialsOf';
import { Picture } from '../layout/Picture';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';

/**
 * The tile itself doesn't clip, because the status dot hangs 3px over its corner. The image rounds
 * its own corners instead.
 */
const SHEET = `
.bx-avatar {
  position: relative; display: inline-flex; flex: none; align-items: center; justify-content: center;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-500); color: var(--text-2);
  font-family: var(--font-display); font-weight: var(--weight-bold); line-height: 1; text-transform: uppercase; user-select: none;
}
.bx-avatar img { display: block; width: 100%; height: 100%; border-radius: inherit; object-fit: cover; }
.bx-avatar--round { border-radius: 50%; }
.bx-avatar--ring { box-shadow: 0 0 0 2px var(--ink-800), 0 0 0 3px var(--accent-text); }
.bx-avatar__status {
  position: absolute; right: -3px; bottom: -3px; width: 11px; height: 11px;
  border: 2px solid var(--ink-800); border-radius: 50%;
}
`;

/**
 * Sides in px; "md" is also what an unknown size name falls back to.
 */
const SIDES = { sm: 28, md: 40, lg: 56, xl: 72 };
const STATUS_COLORS = { online: 'var(--win)', live: 'var(--live)', idle: 'var(--draw)', off: 'var(--ink-300)' };

export type AvatarSize = keyof typeof SIDES | number;

export type AvatarProps = ComponentProps<'span'> & {
  src?: string | null;
  name?: string;
  /** Empty where the name stands beside it. */
  alt?: string;
  size?: AvatarSize;
  round?: boolean;
  ring?: boolean;
  status?: keyof typeof STATUS_COLORS;
};

/**
 * An omitted alt repeats the name, while an explicit empty string is kept.
 */
export function Avatar({
  src,
  name = '',
  alt = name,
  size = 'md',
  round = false,
  ring = false,
  status,
  className,
  style,
  ...rest
}: AvatarProps) {
  injectStyleOnce('bx-avatar-style', SHEET);
  const side = typeof size === 'number' ? size : (SIDES[size] ?? SIDES.md);
  // The caller's style is spread last, so it can replace the side, the font size or the corners,
  // as SavedTeamLogo does with its radius. At "md" the initials are 40 * 0.38 = 15.2px.
  return (
    <span
      className={classNames('bx-avatar', round && 'bx-avatar--round', ring && 'bx-avatar--ring', className)}
      style={{ width: side, height: side, fontSize: side * 0.38, ...style }}
      {...rest}
    >
      <Picture
        src={src}
        alt={alt}
        loading="lazy"
        decoding="async"
        fallback={<span aria-hidden="true">{initialsOf(name)}</span>}
      />
      {status && <span className="bx-avatar__status" style={{ background: STATUS_COLORS[status] }} />}
    </span>
  );
}
