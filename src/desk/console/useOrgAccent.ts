import { useEffect } from 'react';

/** Dark text reads well on the light colours that most organizations choose, but not on a navy blue. */
function isDark(color: string): boolean {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return red * 0.3 + green * 0.59 + blue * 0.11 < 115;
}

/** The page wears the colour of the organization it works for. */
export function useOrgAccent(accentColor: string | null) {
  useEffect(() => {
    if (!accentColor) return;
    const { style } = document.documentElement;
    style.setProperty('--accent', accentColor);
    if (isDark(accentColor)) style.setProperty('--text-on-accent', '#fff');
    return () => {
      style.removeProperty('--accent');
      style.removeProperty('--text-on-accent');
    };
  }, [accentColor]);
}
