import { useEffect } from 'react';
import { accentText, textOnAccent } from '../../kit/style/accentContrast';

/** The page wears the colour of the organization it works for. */
export function useOrgAccent(accentColor: string | null) {
  useEffect(() => {
    if (!accentColor) return;
    const onAccent = textOnAccent(accentColor);
    const colors = {
      '--accent': accentColor,
      '--accent-text': accentText(accentColor),
      '--text-on-accent': onAccent,
      // A button under the pointer grows lighter, which white words on it would not survive.
      ...(onAccent === '#ffffff' && { '--accent-300': 'var(--accent-600)' }),
    };
    const { style } = document.documentElement;
    for (const [name, color] of Object.entries(colors)) style.setProperty(name, color);
    return () => {
      for (const name of Object.keys(colors)) style.removeProperty(name);
    };
  }, [accentColor]);
}
