import type { ReactNode } from 'react';

/** Holds a form's fields while it is saved: what was typed now would go with the form, without a word. */
export function SavingFields({ isSaving, children }: { isSaving: boolean; children: ReactNode }) {
  return (
    <fieldset disabled={isSaving} style={{ display: 'contents' }}>
      {children}
    </fieldset>
  );
}
