import { useCallback, useEffect, useRef, useState } from 'react';

/** What a step leads to: a question whose "no" ends it, or a command for the server. */
export type Next<State, Action, Command> = {
  state: State;
  ask?: { text: string; yes: Action };
  send?: Command;
};

/**
 * Runs a panel whose steps are one pure function. Questions go to the player, commands to the server, and what comes back
 * is the next action, as is what turns out later.
 */
export function useSteps<State, Action, Command>(
  start: State,
  step: (state: State, action: Action) => Next<State, Action, Command>,
  send: (command: Command, take: (late: Action) => void) => Promise<Action>,
): [State, (action: Action) => void] {
  const [state, setState] = useState(start);
  const now = useRef(start);
  const newest = useRef({ step, send });
  useEffect(() => {
    newest.current = { step, send };
  });

  const take = useCallback(function takeStep(action: Action) {
    const next = newest.current.step(now.current, action);
    now.current = next.state;
    setState(next.state);
    if (next.send) void newest.current.send(next.send, takeStep).then(takeStep);
    if (next.ask && window.confirm(next.ask.text)) takeStep(next.ask.yes);
  }, []);
  return [state, take];
}
