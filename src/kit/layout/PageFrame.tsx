import type { ReactNode } from 'react';
import { mutedTextStyle } from '../style/styleTokens';

/** The column that every screen of the console stands in. */
export function PageFrame({ children }: { children: ReactNode }) {
  return <div className="bx-page">{children}</div>;
}

/** What a screen says while it has nothing to show: "Loading…". */
export function CenteredNote({ children }: { children: ReactNode }) {
  return (
    <output
      style={{
        ...mutedTextStyle,
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'center',
        minHeight: '60vh',
        fontSize: 'var(--text-sm)',
        textAlign: 'center',
      }}
    >
      {children}
    </output>
  );
}
