/*
 * Drives the picker through the events a player causes and checks two things: what it reports
 * through onChange, and what the field and list show. Most tests use one picker whose value never
 * changes, because the mocked onChange stores nothing. The last one puts the picker into the real
 * deck grid with decks that do change, to follow the focus from slot to slot.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { CatalogPart } from '../backend/players/partCatalog';
import type { EntryDeck } from '../engine/model/event';
import { DeckPartsGrid, withPart } from './DeckPartsGrid';
import { PartPicker } from './PartPicker';
import { buildPartsIndex } from './partsIndex';

/**
 * The line is split at spaces and only the first two words are used, so a name here must be a
 * single word.
 */
const catalog = ['blade Dran', 'lock_chip Wolf', 'blade Ares', 'lock_chip Ran', 'bit Flat'].map((line): CatalogPart => {
  const [partType = '', name = ''] = line.split(' ');
  return { partType, name, notes: null, imageUrl: null, attribute: null };
});

/**
 * Call it once per test: the query for the combobox throws when it finds two.
 */
function picker(value: string, parts = catalog) {
  const onChange = vi.fn();
  render(
    <PartPicker
      value={value}
      onChange={onChange}
      slotType="blade"
      offers={['blade', 'lock_chip']}
      label="Blade"
      catalog={parts}
      idx={buildPartsIndex(parts)}
    />,
  );
  const input = screen.getByRole<HTMLInputElement>('combobox');
  const type = (text: string) => fireEvent.change(input, { target: { value: text } });
  const press = (key: string) => fireEvent.keyDown(input, { key });
  return { onChange, input, type, press };
}

// The bit is missing from the four options because the picker offers blades and lock chips only.
// The ◦ before each name is the placeholder of a part without a photo.
test('the focus shows every part by type; looking around changes nothing', () => {
  const { onChange, input, type, press } = picker('Dran');
  fireEvent.focus(input);
  expect(input.value).toBe('');
  expect(screen.getAllByRole('option').map((option) => option.textContent)).toEqual([
    '◦Ares',
    '◦Dran',
    '◦Ran',
    '◦Wolf',
  ]);
  type('wo');
  expect(screen.getAllByRole('option')).toHaveLength(1);
  const closeForm = vi.fn();
  window.addEventListener('keydown', closeForm, { once: true });
  // The listener on window stands for a form that closes on Escape. The key must close the list
  // without getting that far.
  press('Escape');
  expect(closeForm).not.toHaveBeenCalled();
  expect(input.value).toBe('Dran');
  type('Dran');
  fireEvent.blur(input);
  expect(onChange).not.toHaveBeenCalled();
  // An empty search starts on the part already in the slot, so Enter reports Dran again, with its
  // type.
  fireEvent.focus(input);
  press('Enter');
  expect(onChange).toHaveBeenLastCalledWith('Dran', 'blade');
});

test('a choice tells its type, typed text does not', () => {
  const { onChange, input, type, press } = picker('');
  fireEvent.focus(input);
  // The index is clamped at the top; three steps down then reach index 3, Wolf, the last option.
  press('ArrowUp');
  for (let step = 0; step < 3; step++) press('ArrowDown');
  press('Enter');
  expect(onChange).toHaveBeenLastCalledWith('Wolf', 'lock_chip');
  // Dran contains these letters too, yet Enter must take Ran.
  type('ran');
  press('Enter');
  expect(onChange).toHaveBeenLastCalledWith('Ran', 'lock_chip');
  // Leaving the field commits the trimmed text with no second argument, as the type is unknown.
  type(' Home Made ');
  fireEvent.blur(input);
  expect(onChange).toHaveBeenLastCalledWith('Home Made');
  expect(onChange).toHaveBeenCalledTimes(3);
});

test('a tap opens the list again after a pick and after "×", though the focus never left', () => {
  const { input, press } = picker('Dran');
  // Only a click is fired, no focus event, as with a field that already has the focus.
  const tap = () => {
    fireEvent.click(input);
    return screen.getAllByRole('option').length;
  };
  fireEvent.focus(input);
  press('Enter');
  expect(tap()).toBe(4);
  fireEvent.click(screen.getByRole('button', { name: 'Clear this part' }));
  expect(screen.queryByRole('listbox')).toBeNull();
  expect(tap()).toBe(4);
});

test('only a catalog with parts calls a name wrong', () => {
  expect(picker('Drann').input.getAttribute('aria-invalid')).toBe('true');
});
test('an empty catalog takes every name', () => {
  expect(picker('Drann', []).input.getAttribute('aria-invalid')).toBeNull();
});

// Wolf is a lock chip typed into the blade slot, so the bey changes its layout and the focused
// field must become the lock chip's.
test('the focus follows a part into its new slot, and a second Enter changes nothing', () => {
  let decks: EntryDeck[] = [{ name: 'Main', combos: [{}] }];
  const grid = () => (
    <DeckPartsGrid
      decks={decks}
      catalog={catalog}
      onPart={(...part) => {
        // Replaces the decks and draws the grid again, as a parent with state would.
        decks = withPart(decks, ...part);
        rerender(grid());
      }}
    />
  );
  const { rerender } = render(grid());
  const focused = () => document.activeElement as HTMLInputElement;
  screen.getByLabelText(/^Blade — deck 1 bey 1/).focus();
  fireEvent.change(focused(), { target: { value: 'wolf' } });
  fireEvent.keyDown(focused(), { key: 'Enter' });
  expect([focused().value, focused().getAttribute('aria-label')]).toEqual(['Wolf', 'Lock Chip — deck 1 bey 1']);
  // Kept to compare identity: another pick would pass through onPart and assign the decks anew.
  const before = decks;
  fireEvent.keyDown(focused(), { key: 'Enter' });
  expect(decks).toBe(before);
});
