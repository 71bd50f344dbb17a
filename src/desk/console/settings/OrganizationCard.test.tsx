/*
 * Covers what happens to the organization form while something is still under way, and what it
 * sends when saving. Loading, saving and uploading are passed in or mocked as promises, so a test
 * can type before an answer arrives. Each act with an await lets the settled promises reach the
 * screen before the next step.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { uploadImage } from '../../../backend/client/uploads';
import type { Organization } from '../../../backend/communities/organizations';
import { OrganizationCard } from './OrganizationCard';

// Replaces the upload for the whole module, so no test here sends a file.
vi.mock('../../../backend/client/uploads', () => ({ uploadImage: vi.fn() }));

test('what is typed while the organization is being saved does not read as saved', async () => {
  const organization = { name: 'Spin Club', accentColor: '#ff8800' } as Organization;
  let answer = () => {};
  // Saving stays pending until the test calls answer, which leaves time for typing in between.
  const save = () => new Promise<void>((resolve) => (answer = resolve));
  render(<OrganizationCard getOrgSettings={async () => organization} saveOrgSettings={save} onUnsaved={() => {}} />);
  const type = (value: string) => fireEvent.change(screen.getByLabelText('Organization name'), { target: { value } });
  // Lets getOrgSettings settle first; typing before that would not meet the loaded form.
  await act(async () => {});
  type('Spin Club North');
  fireEvent.click(screen.getByRole('button', { name: 'Save organization' }));
  // "Spin Club North" is on its way at this moment, so its success must not mark this newer name
  // as saved. The button has to stay enabled for it.
  type('Spin Club South');
  await act(async () => answer());
  expect(screen.queryByText('Saved')).toBeNull();
  expect(screen.getByRole('button', { name: 'Save organization' })).toHaveProperty('disabled', false);
});

test('only what was changed is saved: the rest may be another laptop’s by now', async () => {
  const organization = { name: 'Spin Club', accentColor: '#ff8800', sponsorName: 'Toys' } as Organization;
  const save = vi.fn(async () => {});
  render(<OrganizationCard getOrgSettings={async () => organization} saveOrgSettings={save} onUnsaved={() => {}} />);
  await act(async () => {});
  fireEvent.change(screen.getByLabelText('Sponsor name'), { target: { value: 'Games' } });
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Save organization' })));
  // The first argument holds the changed field alone, without name and colour; the second is the
  // organization as it was loaded.
  expect(save).toHaveBeenCalledWith({ sponsorName: 'Games' }, organization);
});

test('what is typed while the sponsor’s logo is on its way stays', async () => {
  const organization = { name: 'Spin Club', accentColor: '#ff8800' } as Organization;
  let answer = (_link: string) => {};
  // The upload hangs until answer is called with the image's path.
  vi.mocked(uploadImage).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const { container } = render(
    <OrganizationCard
      getOrgSettings={async () => organization}
      saveOrgSettings={async () => {}}
      onUnsaved={() => {}}
    />,
  );
  await act(async () => {});
  const files = [new File(['x'], 'toys.png', { type: 'image/png' })];
  fireEvent.change(container.querySelector('input[type=file]')!, { target: { files } });
  // Typed after the upload began: an answer applied to the form as it was back then would wipe
  // this name out.
  fireEvent.change(screen.getByLabelText('Sponsor name'), { target: { value: 'Spin Street Toys' } });
  await act(async () => answer('/images/toys'));
  expect(screen.getByLabelText('Sponsor name')).toHaveProperty('value', 'Spin Street Toys');
  // Both have to hold together: the typed name survives and the logo's path arrives.
  expect(screen.getByLabelText('Sponsor logo')).toHaveProperty('value', '/images/toys');
});
