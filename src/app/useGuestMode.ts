import { useEffect, useState } from 'react';
import { deviceStore } from '../platform/pageStorage';

const GUEST = 'osterwyn:guest';

/** Local mode: the console without an account, chosen on this device until somebody signs in. */
export function useGuestMode(signedIn: boolean) {
  const [guest, setGuest] = useState(
    () => !new URLSearchParams(location.search).has('signin') && deviceStore.get(GUEST) === '1',
  );

  useEffect(() => {
    if (signedIn) setGuest(false);
  }, [signedIn]);

  useEffect(() => {
    deviceStore.set(GUEST, guest ? '1' : null);
  }, [guest]);

  return { guest: guest && !signedIn, setGuest };
}
