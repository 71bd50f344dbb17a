/*
 * Plays lists of presses against a plain array that stands for the browser's history, with no
 * browser involved. For each press, walk asks stepFor for a step, applies it to the array and
 * notes what then lies on top; the table compares those notes with the expected places. Two
 * further tests check what the entry of a sheet copies from the place below, and which stored
 * states placeOf accepts.
 */
import { expect, test } from 'vitest';
import { placeOf, stepFor, type Place, type Press } from './shellHistory';

/** A browser's history, as far as the app can see it. */
function walk(presses: (Press | 'Back')[]): string[] {
  const entries: Place[] = [{ kvtTab: 'home' }];
  return presses.map((press) => {
    // Back goes past stepFor, as the browser's own button does. 'close' goes through it and may
    // come out as 'back', or as null, which leaves the entries alone.
    const step = press === 'Back' ? 'back' : stepFor(entries.at(-1)!, press);
    if (step === 'back') entries.pop();
    else if (step && 'push' in step) entries.push(step.push);
    else if (step) entries.splice(-1, 1, step.replace);
    // Popping the first entry empties the array and reads as having left the app. No press can
    // follow that, since stepFor needs a place.
    const here = entries.at(-1);
    return here ? [here.kvtTab, here.kvtAt, here.kvtSheet?.name].filter(Boolean).join(' ') : 'left the app';
  });
}

const notices = { sheet: { name: 'notices' } } as const;
/**
 * walk prints the sheet's name without the handle, so mika and noor both read as 'player'.
 */
const player = (handle: string) => ({ sheet: { name: 'player', handle } }) as const;

// places has one text for each press; the start at home is not among them.
test.each<{ because: string; presses: (Press | 'Back')[]; places: string[] }>([
  {
    because: 'Back goes through the tabs; a tap on the open one leaves no entry',
    presses: [{ tab: 'events' }, { tab: 'events' }, { tab: 'rankings' }, 'Back', 'Back'],
    places: ['events', 'events', 'rankings', 'events', 'home'],
  },
  {
    because: 'one Back leads from a sheet over a sheet to the tab',
    presses: [{ tab: 'rankings' }, player('mika'), player('noor'), 'Back', 'Back'],
    places: ['rankings', 'rankings player', 'rankings player', 'rankings', 'home'],
  },
  {
    because: 'what comes up by itself covers nothing that was opened',
    presses: [player('mika'), { popup: { name: 'pushAsk' } }, 'Back', { popup: { name: 'pushAsk' } }],
    places: ['home player', 'home player', 'home', 'home pushAsk'],
  },
  {
    because: 'a notice that leads to a tab takes the panel with it',
    presses: [{ tab: 'rankings' }, notices, { tab: 'events' }, 'Back'],
    places: ['rankings', 'rankings notices', 'events', 'rankings'],
  },
  {
    because: 'a notice that leads to the tab below only closes the panel',
    presses: [{ tab: 'events' }, notices, { tab: 'events' }, 'Back'],
    places: ['events', 'events notices', 'events', 'home'],
  },
  {
    because: 'a saved profile leaves no entry, and closing twice does not leave the app',
    presses: [{ tab: 'profile' }, { sheet: { name: 'editProfile' } }, 'close', 'close', 'Back'],
    places: ['profile', 'profile editProfile', 'profile', 'profile', 'home'],
  },
  {
    because: 'a community opened from the list goes back to the list',
    presses: [{ tab: 'community' }, { tab: 'community', at: 'harbour' }, player('mika'), 'Back', 'Back'],
    places: ['community', 'community harbour', 'community harbour player', 'community harbour', 'community'],
  },
])('$because', ({ presses, places }) => {
  expect(walk(presses)).toEqual(places);
});

test('a sheet over the form of a deck takes nothing of that form along', () => {
  // placeOf returns the stored object itself, so kvtDeckForm is still on it when stepFor copies
  // the tab and the page.
  const form = placeOf({ kvtTab: 'profile', kvtAt: 'builds', kvtDeckForm: true }, 'mika');
  expect(stepFor(form, notices)).toEqual({
    push: { kvtTab: 'profile', kvtAt: 'builds', kvtSheet: { name: 'notices' } },
  });
});

// An entry without kvtUser counts for anyone; one that names somebody else falls back to home.
test.each([
  { state: null, tab: 'home' },
  { state: { kvtHost: true }, tab: 'home' },
  { state: { kvtTab: 'shop' }, tab: 'home' },
  { state: { kvtTab: 'events', other: 1 }, tab: 'events' },
  { state: { kvtTab: 'events', kvtUser: 'mika' }, tab: 'events' },
  { state: { kvtTab: 'events', kvtUser: 'noor' }, tab: 'home' },
])('for mika, an entry with $state is $tab', ({ state, tab }) => {
  expect(placeOf(state, 'mika').kvtTab).toBe(tab);
});
