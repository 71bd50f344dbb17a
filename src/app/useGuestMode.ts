import { useEffect, useState } from 'react';
import { deviceTexts } from '../platform/pageStorage';

const GUEST = 'osterwyn:guest';

/** Local mode: the console without an account, chosen on this device until somebody signs in. */
export function useGuestMode(signedIn: boolean) {
  const [guest, setGuest] = useState(
    () => !new URLSearchParams(location.search).has('signin') && deviceTexts.get(GUEST) === '1',
  );

  // A session ends it for good: after a sign-out comes the sign-in screen.
  if (signedIn && guest) setGuest(false);

  useEffect(() => {
    deviceTexts.set(GUEST, guest ? '1' : null);
  }, [guest]);

  return { guest, setGuest };
}
