import { Window } from 'happy-dom';
import { createElement } from 'react';
import { defaultTournamentConfig } from '../src/engine/presets/soloDefaults';
import { createHall } from '../tests/kit/deskWorld';
import type { BenchRow } from './benchRow';

const PLAYERS = 128;
const TYPED = 'player 7';
const RUNS = 12;

// React looks for the page when it loads, so the page has to be there first.
const window = new Window();
const { document, navigator, HTMLElement, HTMLInputElement, Event } = window;
const page = { window, document, navigator, HTMLElement };
Object.assign(globalThis, page);
const { createRoot } = await import('react-dom/client');
const { flushSync } = await import('react-dom');
const { RosterTab } = await import('../src/desk/solo/roster/RosterTab');

/** Typing the next name in a full hall: each key has to be on the screen, with its matches, within one frame. */
export async function run(): Promise<BenchRow[]> {
  const desk = createHall().createDesk('desk', new Map(), null);
  await desk.start();
  desk.session.create('Bench', defaultTournamentConfig({}));
  await desk.session.registerPlayers(Array.from({ length: PLAYERS }, (_, n) => ({ displayName: `Player ${n + 1}` })));

  const place = document.createElement('div');
  document.body.append(place);
  const root = createRoot(place as unknown as HTMLElement);
  const nothing = () => {};
  flushSync(() =>
    root.render(
      createElement(RosterTab, { session: desk.session, onPrepareRounds: nothing, onBracketStarted: nothing }),
    ),
  );

  const field = document.getElementById('roster-player-name')!;
  // React notices only what is written past its own setter.
  const write = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
  const times: number[] = [];
  for (let round = 0; round < RUNS; round++) {
    for (let length = 1; length <= TYPED.length; length++) {
      const start = performance.now();
      write.call(field, TYPED.slice(0, length));
      flushSync(() => void field.dispatchEvent(new Event('input', { bubbles: true })));
      times.push(performance.now() - start);
    }
  }
  const matches = place.querySelectorAll('.bx-badge').length;
  root.unmount();
  await window.happyDOM.close();
  // What is measured next runs without a page again.
  for (const name of Object.keys(page)) Reflect.deleteProperty(globalThis, name);
  if (matches === 0) throw new Error('Typing a name showed no matches.');

  const sorted = times.toSorted((a, b) => a - b);
  const slow = sorted[Math.floor(sorted.length * 0.95)]!;
  return [{ name: `a key in "Player name" with ${PLAYERS} players`, value: slow, unit: 'ms', aim: 'under 16' }];
}
