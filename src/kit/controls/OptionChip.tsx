/*
 * Draws one choice of a picker as a button that reports through aria-pressed whether it is chosen.
 * It keeps no state: the caller passes `active` and changes it in `onClick`. In a read-only part
 * of the page it is disabled and dimmed unless `reads` is set.
 */
import type { ReactNode } from 'react';
import { useReadOnly } from './ReadOnly';

type OptionChipProps = {
  active?: boolean;
  disabled?: boolean;
  onClick?: () => void;
  children?: ReactNode;
  title?: string;
  tone?: 'loss';
  /** Changes only what is shown, and so works where everything is read-only. */
  reads?: boolean;
};

/** One choice of a picker. */
export function OptionChip({ active = false, onClick, children, title, tone, reads, ...rest }: OptionChipProps) {
  const isReadOnly = useReadOnly();
  const disabled = rest.disabled || (isReadOnly && !reads);
  // Being chosen beats the tone: an active 'loss' chip gets the accent border, while its text
  // keeps the loss colour.
  const line = active ? 'var(--accent)' : tone === 'loss' ? 'var(--loss)' : 'var(--line-strong)';
  return (
    <button
      type="button"
      disabled={disabled}
      aria-pressed={active}
      onClick={onClick}
      title={title}
      style={{
        minHeight: 36,
        padding: '7px 12px',
        border: `1px solid ${line}`,
        borderRadius: 'var(--radius-md)',
        background: active ? 'color-mix(in srgb, var(--accent) 18%, transparent)' : 'var(--surface-raised)',
        color: tone === 'loss' ? 'var(--loss-300)' : 'var(--text-1)',
        font: 'var(--weight-bold) var(--text-sm)/1.3 var(--font-display)',
        letterSpacing: '0.02em',
        textAlign: 'left',
        cursor: disabled ? 'not-allowed' : 'pointer',
        opacity: disabled ? 0.5 : 1,
      }}
    >
      {children}
    </button>
  );
}
