import { useRef, useState } from 'react';

/** A bracket that would have to shrink below the first is shown at the second, and panned. */
export const FIT_ZOOM_MIN = 0.6;
export const FIT_ZOOM_FALLBACK = 0.75;

const STEP = 0.15;

const clamp = (zoom: number) => Math.min(1.4, Math.max(0.2, Math.round(zoom * 100) / 100));

/** The bracket's zoom: fitted to the room there is until the user takes it in hand. */
export function useBracketZoom(initial = 1) {
  const [zoom, setZoom] = useState(initial);
  const manual = useRef(false);

  // Made once, so that listeners and effects may hold on to them.
  const [operations] = useState(() => {
    const byHand = (change: (zoom: number) => number) => {
      manual.current = true;
      setZoom((now) => clamp(change(now)));
    };
    return {
      dec: () => byHand((now) => now - STEP),
      inc: () => byHand((now) => now + STEP),
      pinch: (ratio: number) => byHand((now) => now * ratio),
      reset: () => {
        manual.current = false;
        setZoom(1);
      },
      /** Automatic again, from the next measurement on. */
      refit: () => {
        manual.current = false;
      },
      fit: (available: number, content: number) => {
        if (manual.current || available <= 0 || content <= 0) return;
        const ratio = available / content;
        // Rounded up, it would not quite fit.
        const fitting = Math.min(1, Math.floor(100 * ratio) / 100);
        const next = clamp(fitting >= FIT_ZOOM_MIN ? fitting : FIT_ZOOM_FALLBACK);
        // Safari draws the same names up to 4 % wider at one zoom than at another: a bracket that followed each such
        // change would never come to rest. It still shrinks to fit.
        setZoom((now) => (Math.abs(ratio - now) < 0.05 && next > now ? now : next));
      },
    };
  });
  return { zoom, ...operations };
}
