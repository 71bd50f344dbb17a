/*
 * Draws a seed as a small framed chip with a fainter "#" before it. Size and highlight are extra
 * classes on the base look.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';

const SHEET = `
.bx-seed {
  display: inline-flex; flex: none; align-items: center; justify-content: center; min-width: 24px; height: 22px; padding: 0 5px;
  border: 1px solid var(--line-strong); border-radius: var(--radius-xs); background: var(--ink-800); color: var(--text-2);
  font-family: var(--font-mono); font-size: 12px; font-weight: var(--weight-bold); font-variant-numeric: tabular-nums; line-height: 1;
}
.bx-seed--top { border-color: var(--accent-line); background: var(--accent-soft); color: var(--accent-text); }
.bx-seed--lg { min-width: 30px; height: 28px; font-size: 14px; }
.bx-seed__hash { opacity: 0.75; }
`;

export type SeedChipProps = ComponentProps<'span'> & {
  /**
   * Printed as given, after the "#": 4 becomes "#4".
   */
  seed: number | string;
  /**
   * Set by the caller and not derived from `seed`, so a seed of 1 alone is not highlighted.
   */
  top?: boolean;
  size?: 'md' | 'lg';
};

export function SeedChip({ seed, top = false, size = 'md', className, ...rest }: SeedChipProps) {
  injectStyleOnce('bx-seed-style', SHEET);
  // "md" adds no class because the base rule already has its measures, 22px high against 28px for
  // "lg".
  return (
    <span className={classNames('bx-seed', top && 'bx-seed--top', size === 'lg' && 'bx-seed--lg', className)} {...rest}>
      <span className="bx-seed__hash">#</span>
      {seed}
    </span>
  );
}
