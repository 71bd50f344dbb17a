import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';

/** In view with it comes what stands below it. */
const style = { outline: 'none', scrollMarginBottom: 240 };

/** For the element with which a step of the event begins. */
export const STEP_HEAD = { 'data-step-head': true, tabIndex: -1, style };

/** The title of a card with which a step begins. */
export function StepTitle({ children }: { children: ReactNode }) {
  return (
    <span {...STEP_HEAD} style={{ ...style, scrollMarginTop: 'calc(var(--warning-height) + var(--space-5))' }}>
      {children}
    </span>
  );
}

/**
 * The button that led to a step is gone with the step before. Its focus goes to the head of the new one: that is read out,
 * and the next press of Tab doesn't start at the top of the page.
 */
export function focusStepHead(): void {
  const head = document.querySelector<HTMLElement>('[data-step-head]');
  head?.scrollIntoView({ block: 'nearest' });
  head?.focus({ preventScroll: true });
}

/** After a wait: whoever has gone on to something else meanwhile is left there. */
export function focusStepHeadIfLost(): void {
  const { activeElement } = document;
  if (!activeElement || activeElement === document.body || activeElement.matches(':disabled')) focusStepHead();
}

/** For a change that shows the next step at once. */
export function goToStep(change: () => void): void {
  flushSync(change);
  focusStepHead();
}
