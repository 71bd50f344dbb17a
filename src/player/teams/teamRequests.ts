import { useEffect, useRef } from 'react';

/** What a notice or a pop-up wants of the card of the player's team. */
export type TeamRequest = { show: true } | { accept: string } | { deck: string };

// The card may not be on the screen yet: what is asked waits for it, and is done once.
let waiting: TeamRequest | null = null;
let look = () => {};

export function askTeamCard(request: TeamRequest): void {
  waiting = request;
  look();
}

export function useTeamRequests(take: (request: TeamRequest) => void): void {
  const taker = useRef(take);
  useEffect(() => {
    taker.current = take;
  });
  useEffect(() => {
    look = () => {
      const request = waiting;
      waiting = null;
      if (request) taker.current(request);
    };
    look();
    return () => {
      look = () => {};
    };
  }, []);
}
