import { useEffect, useEffectEvent } from 'react';
import type { Read } from '../../kit/hooks/useRead';

/** What changed while another tab was open shows as soon as one is back in this one. */
export function useReadWhenShown({ isReading, reload }: Pick<Read<unknown>, 'isReading' | 'reload'>): void {
  const readAgain = useEffectEvent(() => {
    if (!isReading) void reload();
  });
  useEffect(() => readAgain(), []);
}
