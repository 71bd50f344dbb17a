import { useEffect, useState } from 'react';
import { copyText } from '../../platform/copyText';

/** Copies a text, and is true for the two seconds in which its button says so. */
export function useCopied() {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), 2000);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy(text: string): Promise<boolean> {
    const done = await copyText(text);
    if (done) setCopied(true);
    return done;
  }
  return { isCopied, copy };
}
