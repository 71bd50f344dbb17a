import { useState } from 'react';
import { refusalText } from '../backend/client/refusalText';

/** What a card is doing for somebody, and why the last thing failed, in the card's own words if it has some. */
export function useAction(textOf: (error: unknown, otherwise?: string) => string = refusalText) {
  const [busy, setBusy] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  /** `what` tells the buttons of one card apart; `otherwise` is said of a failure without words. */
  async function run(what: string, work: () => Promise<unknown>, otherwise?: string): Promise<boolean> {
    setBusy(what);
    setError(null);
    try {
      await work();
      return true;
    } catch (reason) {
      setError(textOf(reason, otherwise));
      return false;
    } finally {
      setBusy((now) => (now === what ? null : now));
    }
  }
  return { busy, error, setError, run };
}
