/*
 * Draws a bordered surface with an optional head and a body around its children. Looks are
 * switched by independent flags, each adding one class, and where two flags set the same property
 * the order of the rules in the sheet decides. The div also takes the remaining props, and an
 * interactive card hands its `onClick` to `pressable` as well.
 */
import type { ComponentProps, ReactNode } from 'react';
import { pressable } from '../controls/pressable';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';

/**
 * The order of the rules counts. Glow comes after raised, so a card with both keeps the raised
 * background but gets the glow's shadow; notch comes later still and removes border and shadow
 * from either. Its gradients draw the line along the cuts: with a notch of 20px the cut lies
 * 14.14px from the corner and the colour runs to 15.14px, which leaves 1px in sight.
 */
const SHEET = `
.bx-card {
  position: relative; min-width: 0; border: 1px solid var(--line); border-radius: var(--radius-lg);
  background: var(--surface-card); box-shadow: var(--shadow-sm), var(--inner-top);
}
.bx-card--raised { background: var(--surface-raised); box-shadow: var(--shadow-md), var(--inner-top); }
.bx-card--glow { border-color: var(--accent-line); box-shadow: var(--glow-accent), var(--inner-top); }
.bx-card--accent-edge::before {
  content: ''; position: absolute; inset: -1px; border-left: 3px solid var(--accent-text); border-radius: inherit; pointer-events: none;
}
.bx-card--notch {
  border: 0; border-radius: 0; box-shadow: none; clip-path: var(--clip-blade);
  outline: 1px solid var(--line-strong); outline-offset: -1px;
  /* The outline along the two cuts, which lie 0.707 notches from their corners. */
  background-image:
    linear-gradient(135deg, var(--line-strong) calc(var(--notch) * 0.707 + 1px), transparent 0),
    linear-gradient(315deg, var(--line-strong) calc(var(--notch) * 0.707 + 1px), transparent 0);
}
.bx-card--notch.bx-card--accent-edge::before { inset: 0; }
.bx-card--interactive {
  cursor: pointer;
  transition: border-color var(--dur-base) var(--ease-out), transform var(--dur-base) var(--ease-out);
}
.bx-card--interactive:focus-visible { outline: none; box-shadow: var(--ring); }
@media (hover: hover) {
  .bx-card--interactive:hover { border-color: var(--accent-line); transform: translateY(-2px); }
  .bx-card--notch.bx-card--interactive:hover { outline-color: var(--accent-line); }
}

.bx-card__head {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3);
  min-height: 52px; padding: var(--space-2) var(--pad-card); border-bottom: 1px solid var(--line);
}
/* A ghost button shows only its text, which ends where the content below it ends. */
.bx-card__head > .bx-btn--ghost:last-child { margin-right: -13px; }
.bx-card__title {
  min-width: 0; margin: 0; overflow-wrap: anywhere; color: var(--text-1);
  font-family: var(--font-display); font-size: var(--text-base); font-weight: var(--weight-bold); line-height: 1.3;
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
}
.bx-card__body { padding: var(--pad-card); }

/* The way on from a long card. It stays in sight at the lower edge of the screen while the card is read. */
.bx-card__actions {
  position: sticky; bottom: 0; z-index: 2; display: flex; flex-wrap: wrap; justify-content: space-between; gap: var(--space-2) var(--space-3);
  margin-inline: calc(-1 * var(--pad-card)); padding: var(--space-3) var(--pad-card); background: var(--surface-card);
  box-shadow: 0 -1px 0 var(--line);
}
.bx-card__actions:last-child { margin-bottom: calc(-1 * var(--pad-card)); border-radius: 0 0 var(--radius-lg) var(--radius-lg); }
/* What gets the focus is not scrolled under it. */
.bx-dialog:has(.bx-card__actions),
:root:has(.bx-card__actions) { scroll-padding-bottom: 96px; }
@media (max-width: 560px) { .bx-card__actions .bx-btn { flex: 1 1 auto; padding: 0 8px; letter-spacing: 0; } }
`;

/**
 * The div's own `title` is a string for a tooltip. It is left out here so that the name can stand
 * for the heading, which may be any node.
 */
export type CardProps = Omit<ComponentProps<'div'>, 'title'> & {
  title?: ReactNode;
  /** Stands at the right end of the head. */
  action?: ReactNode;
  raised?: boolean;
  notch?: boolean;
  glow?: boolean;
  accentEdge?: boolean;
  /**
   * Adds the pointer, hover and focus styles and passes `onClick` to `pressable`. An `onClick`
   * without it still reaches the div through `rest`.
   */
  interactive?: boolean;
  /**
   * When false, the children become direct children of the card. Standings rows need that for the
   * rule that rounds the last row's corners.
   */
  padded?: boolean;
};

export function Card({
  title,
  action,
  raised = false,
  notch = false,
  glow = false,
  accentEdge = false,
  interactive = false,
  padded = true,
  className,
  children,
  ...rest
}: CardProps) {
  injectStyleOnce('bx-card-style', SHEET);
  // The result of `pressable` is spread before `rest`, so a prop the caller sets by the same name
  // wins. With an action but no title, an empty span takes the title's place: `space-between`
  // would otherwise put the action at the left.
  return (
    <div
      className={classNames(
        'bx-card',
        raised && 'bx-card--raised',
        notch && 'bx-card--notch',
        glow && 'bx-card--glow',
        accentEdge && 'bx-card--accent-edge',
        interactive && 'bx-card--interactive',
        className,
      )}
      {...pressable(interactive && rest.onClick)}
      {...rest}
    >
      {(title || action) && (
        <div className="bx-card__head">
          {title ? <h3 className="bx-card__title">{title}</h3> : <span />}
          {action}
        </div>
      )}
      {padded ? <div className="bx-card__body">{children}</div> : children}
    </div>
  );
}
