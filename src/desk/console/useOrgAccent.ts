import { useEffect } from 'react';

/** The page wears the colour of the organization it works for. */
export function useOrgAccent(accentColor: string | null) {
  useEffect(() => {
    if (!accentColor) return;
    const { style } = document.documentElement;
    style.setProperty('--accent', accentColor);
    return () => void style.removeProperty('--accent');
  }, [accentColor]);
}
