import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { Organization } from '../../../backend/organizations';
import { OrganizationCard } from './OrganizationCard';

test('what is typed while the organization is being saved does not read as saved', async () => {
  const organization = { name: 'Spin Club', accentColor: '#ff8800' } as Organization;
  let answer = () => {};
  const save = () => new Promise<void>((resolve) => (answer = resolve));
  render(<OrganizationCard getOrgSettings={async () => organization} saveOrgSettings={save} />);
  const type = (value: string) => fireEvent.change(screen.getByLabelText('Organization name'), { target: { value } });
  await act(async () => {});
  type('Spin Club North');
  fireEvent.click(screen.getByRole('button', { name: 'Save organization' }));
  type('Spin Club South');
  await act(async () => answer());
  expect(screen.queryByText('Saved')).toBeNull();
  expect(screen.getByRole('button', { name: 'Save organization' })).toHaveProperty('disabled', false);
});
