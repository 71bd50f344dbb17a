import { Activity, useState, type ReactNode } from 'react';

/** One of several parts that share a place. A deck or a team that is being put together waits for the player to return. */
export function KeptPart({ isOpen, children }: { isOpen: boolean; children: ReactNode }) {
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);
  return wasOpen && <Activity mode={isOpen ? 'visible' : 'hidden'}>{children}</Activity>;
}
