import type { ReactNode } from 'react';

/** One thing to know, and at its right what can be done about it. */
export function ActionLine({ badge, text, children }: { badge?: ReactNode; text: ReactNode; children?: ReactNode }) {
  return (
    <div className="bx-row bx-row--apart" style={{ gap: 'var(--space-3)' }}>
      <div className="bx-stack bx-stack--tight" style={{ flex: '1 1 280px', alignItems: 'flex-start' }}>
        {badge}
        {text}
      </div>
      <div className="bx-row">{children}</div>
    </div>
  );
}
