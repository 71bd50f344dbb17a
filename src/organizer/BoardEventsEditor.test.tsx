/*
 * Drives the whole editor through the page, with the backend modules replaced by fakes. Before
 * each test it is rendered anew and its board is read: the post "Cup" has two sign-ups, "Open" has
 * none. The tests type, switch forms, save and close, then check what was sent and what is left in
 * the fields. The fakes are shared by the whole file, so a test that counts calls has to mind the
 * earlier ones.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { newDesk } from '../../tests/kit/newDesk';
import { uploadImage } from '../backend/client/uploads';
import { createBoardPost, listPostsOfEvent, type BoardPost } from '../backend/events/orgBoardPosts';
import { TEAM_FORMAT_3V3 } from '../engine/team/teamFormatPreset';
import { BoardEventsEditor } from './BoardEventsEditor';

/**
 * The cast covers the fields that are left out: code that starts to read another one gets
 * undefined here.
 */
const post = (id: string, title: string) =>
  ({ id, title, status: 'upcoming', slug: null, eventDate: null, teamSize: null, tournamentId: null }) as BoardPost;

// Vitest moves these calls above the imports, so a factory may run before `post` is set. It is
// used inside the function only, which runs later.
vi.mock('../backend/events/orgBoardPosts', () => ({
  listOrgBoardPosts: async () => [post('p1', 'Cup'), post('p2', 'Open')],
  listPostsOfEvent: vi.fn(async () => []),
  createBoardPost: vi.fn(),
}));
vi.mock('../backend/communities/orgDashboard', () => ({
  // "Open" is left out on purpose: a post that the dashboard doesn't list counts as having no
  // sign-ups.
  fetchOrgDashboard: async () => ({ eventsList: [{ id: 'p1', goingCount: 2 }] }),
}));
vi.mock('../backend/events/tournaments', () => ({
  listCloudTournaments: async () => [{ id: 'event', name: 'Team Night' }],
  fetchCloudTournament: async () => {
    // The event arrives as a header with operations, so its 3v3 format has to be worked out from
    // SET_FORMAT, as for a real one.
    const { header, ops } = newDesk().append('SET_FORMAT', { patch: { ...TEAM_FORMAT_3V3, koOnly: true } });
    return { base: header, ops };
  },
}));
vi.mock('../backend/client/uploads', () => ({ uploadImage: vi.fn() }));

/**
 * Throws when no button, or more than one, has this name, so using it also checks that the button
 * is there.
 */
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const editRow = (title: string) =>
  fireEvent.click(within(screen.getByText(title).closest('li')!).getByRole('button', { name: 'Edit' }));

const onClose = vi.fn();
/**
 * Says yes unless a test overrules it for one call.
 */
const confirm = vi.fn((_question: string) => true);

beforeEach(async () => {
  vi.stubGlobal('confirm', confirm);
  render(<BoardEventsEditor orgId="org" onClose={onClose} />);
  // This heading appears once the posts are read; before that there is no form to type in.
  await screen.findByText('Your posted events');
});

test('a poster that is still uploading holds back the save, and never lands in the next form', async () => {
  // The promise hands out its `resolve`, so the test decides when the upload ends.
  let finish = (_link: string) => {};
  vi.mocked(uploadImage).mockReturnValue(new Promise((resolve) => (finish = resolve)));
  fireEvent.change(screen.getByLabelText('Event title'), { target: { value: 'Spring Cup' } });
  const picker = document.querySelector('input[type=file]')!;
  fireEvent.change(picker, { target: { files: [new File(['x'], 'poster.png', { type: 'image/png' })] } });
  expect(button('Post event').disabled).toBe(true);

  // The typed title makes this ask first, and `confirm` agrees. The upload then ends for a form
  // that is no longer there.
  editRow('Open');
  await act(async () => finish('/images/poster.png'));
  expect(screen.getByLabelText<HTMLInputElement>('Poster link').value).toBe('');
  expect(button('Save changes').disabled).toBe(false);
});

test('"Who plays" is fixed only where somebody is signed up', () => {
  editRow('Cup');
  expect(button('3v3 teams').disabled).toBe(true);
  editRow('Open');
  expect(button('3v3 teams').disabled).toBe(false);
});

test('a post whose answer was lost is sent again under the same id', async () => {
  // Just the first try fails; the next call returns undefined, which counts as written.
  vi.mocked(createBoardPost).mockRejectedValueOnce(new Error('offline'));
  fireEvent.change(screen.getByLabelText('Event title'), { target: { value: 'Spring Cup' } });
  fireEvent.click(button('Post event'));
  await screen.findByRole('alert');
  expect(screen.getByLabelText<HTMLInputElement>('Event title').value).toBe('Spring Cup');
  await act(async () => fireEvent.click(button('Post event')));
  const [first, second] = vi.mocked(createBoardPost).mock.calls;
  // The arguments include the id, which was made when the form was opened and not when the button
  // was pressed.
  expect(second).toEqual(first);
  expect(screen.getByLabelText<HTMLInputElement>('Event title').value).toBe('');
});

test('a post that is being sent takes no more words and is not left: they would go, or nobody learn that it failed', async () => {
  let answer = () => {};
  vi.mocked(createBoardPost).mockReturnValueOnce(new Promise<void>((resolve) => (answer = resolve)));
  const title = () => screen.getByLabelText('Event title');
  fireEvent.change(title(), { target: { value: 'Spring Cup' } });
  fireEvent.click(button('Post event'));
  // A disabled fieldset disables the inputs in it.
  expect(title().closest('fieldset[disabled]')).not.toBeNull();
  fireEvent.click(button('Close'));
  expect(onClose).not.toHaveBeenCalled();
  await act(async () => answer());
  expect(title().closest('fieldset[disabled]')).toBeNull();
  fireEvent.click(button('Close'));
  expect(onClose).toHaveBeenCalled();
});

test('a post that is linked to an event announces it as it is', async () => {
  fireEvent.change(screen.getByLabelText('Event title'), { target: { value: 'Team Night' } });
  fireEvent.change(screen.getByLabelText('Link tournament (optional)'), { target: { value: 'event' } });
  // The title is filled in, so what holds the button back is the reading of the event.
  expect(button('Post event').disabled).toBe(true);
  await vi.waitFor(() => expect(button('Post event').disabled).toBe(false));
  await act(async () => fireEvent.click(button('Post event')));
  const posted = vi.mocked(createBoardPost).mock.lastCall![1];
  expect(posted).toMatchObject({ tournamentId: 'event', teamSize: 3, eventFormat: 'single', decksPlayed: 1 });
});

test('an event that is on the board already is asked about before a second post is linked to it', async () => {
  // Forgets the calls of earlier tests; otherwise the check for "not called" would fail on theirs.
  vi.mocked(createBoardPost).mockClear();
  // An id other than the new post's own, so it counts as another post of this event.
  vi.mocked(listPostsOfEvent).mockResolvedValue(['p1']);
  fireEvent.change(screen.getByLabelText('Event title'), { target: { value: 'Team Night' } });
  fireEvent.change(screen.getByLabelText('Link tournament (optional)'), { target: { value: 'event' } });
  await vi.waitFor(() => expect(button('Post event').disabled).toBe(false));
  confirm.mockReturnValueOnce(false);
  await act(async () => fireEvent.click(button('Post event')));
  expect(confirm).toHaveBeenCalledWith(
    'This event is on the board already, and the desk lists the sign-ups of that post only. Link this one, too?',
  );
  expect(createBoardPost).not.toHaveBeenCalled();
  expect(screen.getByLabelText<HTMLInputElement>('Event title').value).toBe('Team Night');
  // Now `confirm` gives its usual yes, and the same form goes through.
  await act(async () => fireEvent.click(button('Post event')));
  expect(createBoardPost).toHaveBeenCalledOnce();
});
