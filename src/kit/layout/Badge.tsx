/*
 * Draws a small label as one span, with an optional dot before its content. The component only
 * turns its props into class names, and the sheet picks colours and shape from them. A new tone
 * therefore needs both a name in `BadgeProps` and a `bx-badge--` rule in the sheet. Other span
 * props go to the outer element.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';

/**
 * The solid rules name two classes, so they outrank the one-class tone rules wherever they stand
 * in the sheet. The dot is painted in `currentColor`: it takes the text colour of the tone, soft
 * or solid, and needs no rule for each.
 */
const SHEET = `
.bx-badge {
  display: inline-flex; align-items: center; gap: 6px; height: 22px; padding: 0 9px; white-space: nowrap;
  border: 1px solid transparent; border-radius: var(--radius-pill);
  font-family: var(--font-display); font-size: var(--text-2xs); font-weight: var(--weight-bold); line-height: 1;
  letter-spacing: var(--tracking-wider); text-transform: uppercase;
}
.bx-badge--square { border-radius: var(--radius-xs); }

.bx-badge--neutral { background: var(--ink-500); border-color: var(--line-strong); color: var(--text-2); }
.bx-badge--accent { background: var(--accent-soft); border-color: var(--accent-line); color: var(--accent-text); }
.bx-badge--blade { background: var(--blade-soft); border-color: rgb(229 57 43 / 45%); color: var(--blade-300); }
.bx-badge--win { background: var(--win-soft); color: var(--win); }
.bx-badge--loss { background: var(--loss-soft); color: var(--loss-300); }
.bx-badge--draw { background: var(--draw-soft); color: var(--draw); }
.bx-badge--live { background: var(--live-soft); border-color: rgb(255 59 59 / 45%); color: var(--live); }
.bx-badge--info { background: var(--info-soft); color: var(--info); }

.bx-badge--solid.bx-badge--neutral { background: var(--ink-400); border-color: transparent; color: var(--text-1); }
.bx-badge--solid.bx-badge--accent { background: var(--accent); border-color: transparent; color: var(--text-on-accent); }
/* White is too faint on the lighter blade red. */
.bx-badge--solid.bx-badge--blade { background: var(--blade-600); border-color: transparent; color: #fff; }
.bx-badge--solid.bx-badge--win { background: var(--win); color: var(--ink-900); }
.bx-badge--solid.bx-badge--loss { background: var(--loss); color: var(--ink-900); }
.bx-badge--solid.bx-badge--live { background: var(--live); border-color: transparent; color: var(--ink-900); }

.bx-badge__dot { width: 7px; height: 7px; flex: none; border-radius: 50%; background: currentColor; }
.bx-badge__dot--pulse { animation: bx-pulse 1.1s infinite; }
`;

export type BadgeProps = ComponentProps<'span'> & {
  tone?: 'neutral' | 'accent' | 'blade' | 'win' | 'loss' | 'draw' | 'live' | 'info';
  /** The full colour; a draw and an info badge stay soft. */
  solid?: boolean;
  square?: boolean;
  dot?: boolean;
  /**
   * Animates the dot, so it changes nothing unless `dot` is set too.
   */
  pulse?: boolean;
};

export function Badge({
  tone = 'neutral',
  solid = false,
  square = false,
  dot = false,
  pulse = false,
  className,
  children,
  ...rest
}: BadgeProps) {
  injectStyleOnce('bx-badge-style', SHEET);
  // `className` is taken out of `rest` and merged into the list. Left in `rest`, it would replace
  // the badge's own classes, because the spread comes after them.
  return (
    <span
      className={classNames(
        'bx-badge',
        `bx-badge--${tone}`,
        solid && 'bx-badge--solid',
        square && 'bx-badge--square',
        className,
      )}
      {...rest}
    >
      {dot && <span className={classNames('bx-badge__dot', pulse && 'bx-badge__dot--pulse')} />}
      {children}
    </span>
  );
}
