/*
 * Checks how an entry's label and logo tile render from a small hand-built event: which text
 * appears, when the label fades or is struck through, and what stands in for a missing logo or
 * entry.
 */
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { EventState } from '../../engine/model/event';
import { EntryLabel } from './EntryLabel';
import { TeamLogoTile } from './TeamLogoTile';

/**
 * Wolves carry droppedRound 0, which is falsy yet must count as out. Storm has no droppedRound and
 * is out through its team's withdrawal alone.
 */
const event = {
  players: [
    { id: 'falcon', displayName: 'Red Falcon Crew', droppedRound: null },
    { id: 'wolves', displayName: 'Wolves', droppedRound: 0 },
    { id: 'storm', displayName: 'Storm' },
  ],
  teams: {
    falcon: { members: [], logoUrl: 'https://example.com/f.png' },
    storm: { members: [], withdrawal: { reason: 'ill', annul: false } },
  },
} as unknown as EventState;
/**
 * Only one entry has a number, so the others must read "T?".
 */
const regNo = new Map([['falcon', 7]]);

test.each([
  { id: 'falcon', text: 'T7Red Falcon Crew', opacity: '1', struck: false, because: 'it plays' },
  { id: 'falcon', dim: true, text: 'T7Red Falcon Crew', opacity: '0.55', struck: false, because: 'only faded' },
  { id: 'wolves', text: 'T?Wolves', opacity: '0.55', struck: true, because: 'removed before play' },
  { id: 'storm', text: 'T?Storm', opacity: '0.55', struck: true, because: 'the team withdrew' },
  { id: 'gone', text: 'T?—', opacity: '1', struck: false, because: 'not on the roster' },
])('$text: $because', ({ id, dim, text, opacity, struck }) => {
  const label = render(<EntryLabel t={event} regNo={regNo} id={id} dim={dim} />).container
    .firstElementChild as HTMLElement;
  expect([label.textContent, label.style.opacity]).toEqual([text, opacity]);
  // The strike sits on the inner name span, not on the label itself, so the markup is searched.
  expect(label.innerHTML.includes('line-through')).toBe(struck);
});

test('a logo tile shows the logo, else initials, else "?"', () => {
  const tile = (id: string) => render(<TeamLogoTile t={event} id={id} />).container;
  // An empty alt also proves that there is an image: without one the value would be undefined.
  expect(tile('falcon').querySelector('img')?.alt).toBe('');
  expect([tile('wolves').textContent, tile('gone').textContent]).toEqual(['W', '?']);
  expect(render(<EntryLabel t={event} id="falcon" regNo={regNo} noLogo />).container.querySelector('img')).toBeNull();
});
