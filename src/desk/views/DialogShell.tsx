import type { ReactNode } from 'react';

export type DialogShellProps = { title: string; onClose: () => void; busy?: boolean; children: ReactNode };

export function DialogShell(_props: DialogShellProps): ReactNode {
  throw new Error('not built yet');
}
