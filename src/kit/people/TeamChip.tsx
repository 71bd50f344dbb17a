/*
 * Sets a team's avatar beside its name, with an optional second line and a seed at the end. The
 * avatar does its own sizing and fallback; this component decides which optional parts appear and
 * marks the result by a class on the root, from which the sheet colours the name.
 */
import type { ComponentProps, ReactNode } from 'react';
import { SeedChip } from '../matches/SeedChip';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { Avatar, type AvatarSize } from './Avatar';

/**
 * The nested flex boxes have min-width: 0, because a flex item otherwise won't shrink below its
 * content and a long name would push the chip wide instead of ending in an ellipsis. The flair
 * doesn't shrink, so the name gives way first.
 */
const SHEET = `
.bx-team { display: inline-flex; align-items: center; gap: 10px; min-width: 0; max-width: 100%; }
.bx-team__info { display: flex; flex: 0 1 auto; flex-direction: column; gap: 2px; min-width: 0; }
.bx-team__nameline { display: flex; align-items: center; gap: 6px; min-width: 0; }
.bx-team__name {
  min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; color: var(--text-1);
  font-family: var(--font-sans); font-size: 14px; font-weight: var(--weight-semibold); line-height: 1.35;
}
.bx-team--win .bx-team__name { color: var(--text-1); }
.bx-team--lost .bx-team__name { color: var(--text-quiet); }
.bx-team__flair { display: inline-flex; flex: none; align-items: center; gap: 4px; }
.bx-team__sub {
  min-width: 0; padding-block: 1px; overflow: hidden; text-overflow: ellipsis; white-space: nowrap;
  color: var(--text-quiet); font-family: var(--font-mono); font-size: 11px; line-height: 1.45;
}
.bx-team__tag { padding: 0 4px; border: 1px solid var(--line-strong); border-radius: var(--radius-xs); color: var(--text-2); }
`;

export type TeamChipProps = Omit<ComponentProps<'span'>, 'children'> & {
  name: string;
  src?: string | null;
  /**
   * Null and undefined show no chip; 0 counts as a seed and does.
   */
  seed?: number | null;
  /** The second line. */
  sub?: ReactNode;
  /** A boxed word at the start of the second line. */
  tag?: ReactNode;
  /** Stands right after the name. */
  flair?: ReactNode;
  /**
   * Left out, it adds no class. A loss dims the name, while a win keeps the usual colour.
   */
  result?: 'win' | 'loss';
  size?: AvatarSize;
  showSeed?: boolean;
};

export function TeamChip({
  name,
  src,
  seed,
  sub,
  tag,
  flair,
  result,
  size = 'md',
  showSeed = true,
  className,
  ...rest
}: TeamChipProps) {
  injectStyleOnce('bx-team-style', SHEET);
  // The separator dot needs both tag and sub, so a lone one stands without it.
  return (
    <span
      className={classNames(
        'bx-team',
        result === 'win' && 'bx-team--win',
        result === 'loss' && 'bx-team--lost',
        className,
      )}
      {...rest}
    >
      <Avatar name={name} src={src} size={size} />
      <span className="bx-team__info">
        <span className="bx-team__nameline">
          <span className="bx-team__name">{name}</span>
          {flair && <span className="bx-team__flair">{flair}</span>}
        </span>
        {(tag || sub) && (
          <span className="bx-team__sub">
            {tag && <span className="bx-team__tag">{tag}</span>}
            {tag && sub && ' · '}
            {sub}
          </span>
        )}
      </span>
      {showSeed && seed != null && <SeedChip seed={seed} />}
    </span>
  );
}
