/*
 * Renders buttons and fields inside a read-only part and checks that exactly those which would
 * change something are disabled.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { SelectField } from '../fields/SelectField';
import { TextField } from '../fields/TextField';
import { Button } from './Button';
import { ReadOnly } from './ReadOnly';

test('what can no longer be changed can still be read: unfolded, searched and filtered', () => {
  render(
    <ReadOnly value>
      <Button aria-expanded={false}>Details</Button>
      <Button reads>Close</Button>
      <Button>Save</Button>
      <TextField type="search" aria-label="Find" />
      <TextField aria-label="Name" />
      <SelectField reads aria-label="Team" />
      <SelectField aria-label="Format" />
    </ReadOnly>,
  );
  // Collected role by role, which gives the order of the expected list: buttons, search field,
  // text field, selects. getAllByRole throws if a role is not found.
  const controls = ['button', 'searchbox', 'textbox', 'combobox'].flatMap((role) => screen.getAllByRole(role));
  const off = controls.filter((control) => (control as HTMLButtonElement).disabled);
  // Buttons are named by their text, fields without text by their aria-label.
  expect(off.map((control) => control.textContent || control.getAttribute('aria-label'))).toEqual([
    'Save',
    'Name',
    'Format',
  ]);
});
