/*
 * Draws the kit's button: a native button with classes for its look, an optional icon on each side
 * and a label that is cut with an ellipsis when room runs out. The props choose classes from the
 * sheet, and what the component doesn't use itself goes on to the native element. It also asks
 * useReadOnly whether it stands in a read-only part of the page, and is then disabled unless it
 * merely shows something.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { useReadOnly } from './ReadOnly';

/**
 * The ellipsis sits on the label and not on the button, because overflow hidden on the button
 * would also cut off the ::after that widens small ones for touch. That one is placed against the
 * button's padding box: 32px less two borders of 1px is 30px, and 7px above and below make 44px.
 * It needs the `position: relative` of .bx-btn. The hover and active rules leave out :disabled, so
 * a disabled button does not react to the pointer.
 */
const SHEET = `
.bx-btn {
  position: relative; display: inline-flex; align-items: center; justify-content: center; gap: var(--space-2);
  max-width: 100%; height: 40px; padding: 0 18px; border: 1px solid transparent; border-radius: var(--radius-md);
  background: transparent; color: var(--text-1); cursor: pointer; white-space: nowrap; text-decoration: none;
  font-family: var(--font-display); font-size: 14px; font-weight: var(--weight-bold); line-height: 1.4;
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
  transition: background var(--dur-fast) var(--ease-out), border-color var(--dur-fast) var(--ease-out),
    color var(--dur-fast) var(--ease-out), transform var(--dur-fast) var(--ease-out);
}
.bx-btn__label { min-width: 0; overflow: hidden; text-overflow: ellipsis; }
.bx-btn__icon { display: inline-flex; flex: none; }
.bx-btn--sm { height: 32px; padding: 0 13px; font-size: 12px; }
.bx-btn--lg { height: 48px; padding: 0 24px; font-size: 16px; }
.bx-btn--block { display: flex; width: 100%; }

.bx-btn--primary { background: var(--accent); color: var(--text-on-accent); }
.bx-btn--primary:not(:disabled) { border-color: var(--accent-text); }
.bx-btn--secondary { background: var(--ink-500); border-color: var(--line-strong); }
.bx-btn--ghost { color: var(--text-2); }
.bx-btn--danger { background: var(--blade-600); color: #fff; }
.bx-btn--outline { border-color: var(--accent-line); color: var(--accent-text); }
@media (hover: hover) {
  .bx-btn--primary:hover:not(:disabled) { background: var(--accent-300); }
  .bx-btn--secondary:hover:not(:disabled) { border-color: var(--accent-text); }
  .bx-btn--ghost:hover:not(:disabled) { background: var(--ink-500); color: var(--text-1); }
  .bx-btn--danger:hover:not(:disabled) { background: color-mix(in srgb, var(--blade-600) 88%, black); }
  .bx-btn--outline:hover:not(:disabled) { background: var(--accent-soft); border-color: var(--accent-text); }
}
.bx-btn--primary:active:not(:disabled) { background: var(--accent-600); }
.bx-btn--danger:active:not(:disabled) { background: color-mix(in srgb, var(--blade-600) 80%, black); }
.bx-btn:active:not(:disabled) { transform: translateY(1px) scale(0.99); }
.bx-btn:disabled { opacity: 0.45; cursor: not-allowed; }
/* What a button waits for is often its label ("Tap finishes live · first to 4"): dark on half a fill can't be read. */
.bx-btn--primary:disabled, .bx-btn--danger:disabled { background: var(--ink-400); color: #fff; }
.bx-btn:focus-visible { outline: none; box-shadow: var(--ring); }

.bx-btn--notch { border-radius: 0; clip-path: var(--clip-blade); }
/* The cut would swallow a ring drawn outside the button. */
.bx-btn--notch:focus-visible { outline: 2px solid var(--text-1); outline-offset: -4px; box-shadow: none; }

/* A small button looks small and is still hit by a thumb. */
@media (pointer: coarse) {
  .bx-btn--sm::after { content: ''; position: absolute; inset: -7px -3px; }
}
`;

export type ButtonProps = ComponentProps<'button'> & {
  /**
   * Each value needs a rule `.bx-btn--<value>` in the sheet, as the class name is built from it.
   */
  variant?: 'primary' | 'secondary' | 'ghost' | 'danger' | 'outline';
  /**
   * 'md' adds no class: .bx-btn itself is 40px high, 'sm' makes it 32px and 'lg' 48px.
   */
  size?: 'sm' | 'md' | 'lg';
  /**
   * Cuts the shape with a clip-path, so the focus ring is drawn inside the button.
   */
  notch?: boolean;
  block?: boolean;
  /**
   * Icons don't shrink; in a narrow button the label gives way first.
   */
  iconLeft?: ReactNode;
  iconRight?: ReactNode;
  /** Changes nothing, and so works where everything is read-only. */
  reads?: boolean;
};

/** Has no type of its own: inside a form, give "button" to one that must not submit. */
export function Button({
  variant = 'primary',
  size = 'md',
  notch = false,
  block = false,
  iconLeft,
  iconRight,
  reads,
  disabled,
  className,
  children,
  ...rest
}: ButtonProps) {
  injectStyleOnce('bx-btn-style', SHEET);
  // Read-only turns the button off unless `reads` is set or aria-expanded is given at all: false
  // counts too, since a folded part must still open. A `disabled` from the caller holds in any
  // case. `disabled` and `className` are taken out of `rest`, which is spread last and would
  // otherwise overwrite the values worked out here.
  const isReadOnly = useReadOnly();
  return (
    <button
      disabled={disabled || (isReadOnly && !reads && rest['aria-expanded'] === undefined)}
      className={classNames(
        'bx-btn',
        `bx-btn--${variant}`,
        size !== 'md' && `bx-btn--${size}`,
        notch && 'bx-btn--notch',
        block && 'bx-btn--block',
        className,
      )}
      {...rest}
    >
      {iconLeft && <span className="bx-btn__icon">{iconLeft}</span>}
      <span className="bx-btn__label">{children}</span>
      {iconRight && <span className="bx-btn__icon">{iconRight}</span>}
    </button>
  );
}
