/*
 * Opens the branding form, picks a logo file and clicks Save while the upload is pending, then
 * again after it has answered. The first click must save nothing. The second must send just the
 * new link, since name and accent stayed as they were.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { uploadImage } from '../backend/client/uploads';
import type { Organization } from '../backend/communities/organizations';
import { OrgBrandingCard } from './OrgBrandingCard';

vi.mock('../backend/client/uploads', () => ({ uploadImage: vi.fn() }));

test('nobody saves the branding without the logo that is still on its way', async () => {
  // Takes over the resolve of the pending upload, so the test decides when the link arrives.
  let answer = (_link: string) => {};
  vi.mocked(uploadImage).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const onSave = vi.fn(async () => {});
  const org = { name: 'Night Owls', accentColor: '#3fa5ff' } as Organization;
  const { container } = render(<OrgBrandingCard org={org} orgName={null} verified onSave={onSave} />);
  fireEvent.click(screen.getByRole('button', { name: 'Edit branding' }));
  const save = screen.getByRole('button', { name: 'Save branding' });

  const files = [new File(['x'], 'owl.png', { type: 'image/png' })];
  fireEvent.change(container.querySelector('input[type=file]')!, { target: { files } });
  fireEvent.click(save);
  expect(onSave).not.toHaveBeenCalled();
  // The link has to reach the draft, and the button has to be enabled again, before the second
  // click.
  await act(async () => answer('/images/owl'));
  fireEvent.click(save);
  expect(onSave).toHaveBeenCalledWith({ logoUrl: '/images/owl' });
});
