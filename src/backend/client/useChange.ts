import { useCallback, useRef, useState } from 'react';
import type { Read } from '../../kit/hooks/useRead';
import { refusalText } from './refusalText';

export type Refusal = { of: string; text: string };

export type Change<T> = {
  /** The row that is busy, and that a refusal belongs to. */
  of: string;
  /** The server has it: then an answer that got lost was a yes. */
  isDone: (data: T) => boolean;
  /** What the screen shows once it is done, as long as that can't be read. */
  shown: (data: T) => T;
  /** Said of a refusal without a sentence of its own. */
  otherwise?: string;
  /** Shown before the server has answered. */
  atOnce?: boolean;
  /** The list is ordered by it: read again after a success, its rows would move under the thumb. */
  movesRows?: boolean;
};

/**
 * Makes one change; null when it is done, else what to say. An answer that got lost is neither yes nor no, so the data is
 * read again, and decides.
 */
export async function makeChange<T>(
  { reload, setData }: Pick<Read<T>, 'reload' | 'setData'>,
  work: () => Promise<unknown>,
  { isDone, shown, otherwise, movesRows = false }: Omit<Change<T>, 'of'>,
): Promise<string | null> {
  const refusal = await work().then(
    () => null,
    (error: unknown) => refusalText(error, otherwise),
  );
  const now = refusal === null && movesRows ? undefined : await reload();
  if (refusal !== null && (now === undefined || !isDone(now))) return refusal;
  if (now === undefined) setData((before) => (before === undefined ? before : shown(before)));
  return null;
}

/**
 * How a screen changes what it reads, one change at a time. `data` is what to show meanwhile.
 */
export function useChange<T>({ data, reload, setData }: Read<T>) {
  const [running, setRunning] = useState<Change<T> | null>(null);
  const [refused, setRefused] = useState<(Refusal & Pick<Change<T>, 'isDone'>) | null>(null);
  const isRunning = useRef(false);

  // Read only later, and it was done after all.
  const [seen, setSeen] = useState({ data });
  if (seen.data !== data) {
    setSeen({ data });
    if (data !== undefined && refused?.isDone(data)) setRefused(null);
  }

  const change = useCallback(
    async (work: () => Promise<unknown>, asked: Change<T>): Promise<boolean> => {
      if (isRunning.current) return false;
      isRunning.current = true;
      setRunning(asked);
      setRefused(null);
      const text = await makeChange({ reload, setData }, work, asked);
      if (text !== null) setRefused({ of: asked.of, text, isDone: asked.isDone });
      isRunning.current = false;
      setRunning(null);
      return text === null;
    },
    [reload, setData],
  );

  return {
    data: running?.atOnce && data !== undefined ? running.shown(data) : data,
    busy: running?.of ?? null,
    refusal: refused,
    change,
  };
}
