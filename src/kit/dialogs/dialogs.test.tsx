/*
 * Checks the dialogs and the fields and codes around them through real DOM events: how they close,
 * where the focus goes, and what is left after they are gone. Overlay carries most of the early
 * cases, reached through ModalDialog and PromptDialog; backHandlers stands for the phone's Back
 * button, its last entry being the newest dialog. The later cases play a camera and an upload
 * whose answers come late or not at all.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { backHandlers } from '../../platform/backHandlers';
import { CheckInCodeQr } from '../codes/CheckInCodeQr';
import { QrScanner } from '../codes/QrScanner';
import { ImageUrlField } from '../fields/ImageUrlField';
import { ModalDialog } from './ModalDialog';
import { Overlay } from './Overlay';
import { PromptDialog } from './PromptDialog';
import { promptText } from './promptText';

// Vitest lifts this call above the imports, so promptText sees isInApp as true and renders
// PromptDialog where it would otherwise call window.prompt.
vi.mock('../../platform/isInApp', () => ({ isInApp: true }));

test('a press that began in the dialog never closes it, wherever it ends; the phone’s Back button does', () => {
  const close = vi.fn();
  render(
    <ModalDialog title="Lineup" onClose={close}>
      <input aria-label="Name" />
    </ModalDialog>,
  );
  const overlay = screen.getByRole('dialog', { name: 'Lineup' });
  fireEvent.pointerDown(screen.getByLabelText('Name'));
  // The click lands on the cover, as when a text selection ends outside the box, but the press
  // before it began in the field, and Overlay needs both.
  fireEvent.click(overlay);
  fireEvent.keyDown(window, { key: 'Escape' });
  expect(close).not.toHaveBeenCalled();
  fireEvent.pointerDown(overlay);
  fireEvent.click(overlay);
  expect(close).toHaveBeenCalledOnce();
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  backHandlers.at(-1)?.();
  // Once by the cover, once by × and once by Back. The mock removes nothing, so the dialog stays
  // for all three.
  expect(close).toHaveBeenCalledTimes(3);
});

test('what comes by itself takes no press until it was seen', () => {
  // Needed before the render, whose effect starts the 500 ms timer.
  vi.useFakeTimers();
  render(
    <Overlay label="Team invite" onClose={vi.fn()} comesByItself>
      <button type="button">Accept</button>
    </Overlay>,
  );
  // fireEvent would reach the button whatever the style says, so the style itself is read.
  const isReached = () => getComputedStyle(screen.getByRole('dialog')).pointerEvents !== 'none';
  const before = isReached();
  act(() => void vi.advanceTimersByTime(500));
  expect([before, isReached()]).toEqual([false, true]);
  vi.useRealTimers();
});

test('a dialog takes the focus and keeps the page behind it out of reach; then the focus goes back', () => {
  // Overlay makes the element with the id root inert, so the opener must lie inside it.
  const page = document.body.appendChild(document.createElement('div'));
  page.id = 'root';
  const opener = page.appendChild(document.createElement('button'));
  opener.focus();
  const first = render(<ModalDialog key="wait" title="Loading…" onClose={vi.fn()} />);
  // The new key makes React remove the first dialog and mount another in one go. The old one gives
  // the focus back to the opener before the new one notes where to return it.
  first.rerender(<ModalDialog key="there" title="Lineup" onClose={vi.fn()} />);
  expect(document.activeElement).toBe(screen.getByRole('dialog', { name: 'Lineup' }));
  const second = render(<ModalDialog title="Parts" onClose={vi.fn()} />);
  second.unmount();
  // Two dialogs were open and one is left; the page is freed only when the count reaches 0.
  expect(page.inert).toBe(true);
  screen.getByRole('button', { name: 'Close' }).focus();
  first.unmount();
  expect([page.inert, document.activeElement]).toEqual([false, opener]);
  page.remove();
});

const escape = () => fireEvent.keyDown(window, { key: 'Escape' });
const press = (name: string) => () => fireEvent.click(screen.getByRole('button', { name }));
/**
 * The event bubbles from the field to the form, in place of Enter, which submits nothing by itself
 * in the test DOM.
 */
const submit = () => fireEvent.submit(screen.getByRole('textbox'));

test.each([
  { readOnly: false, by: 'Enter', answerBy: submit, answer: 'Summer Cup' },
  { readOnly: false, by: 'Cancel', answerBy: press('Cancel'), answer: null },
  { readOnly: false, by: 'Escape', answerBy: escape, answer: null },
  { readOnly: false, by: 'Back', answerBy: () => backHandlers.at(-1)?.(), answer: null },
  { readOnly: true, by: 'Enter', answerBy: submit, answer: null },
  { readOnly: true, by: 'Escape', answerBy: escape, answer: null },
])('$by answers a prompt with $answer (read-only: $readOnly)', ({ readOnly, answerBy, answer }) => {
  const done = vi.fn();
  const { unmount } = render(
    <PromptDialog message={'New name\nAll see it.'} defaultValue="Spring Cup" readOnly={readOnly} onDone={done} />,
  );
  expect(screen.getByRole('dialog', { name: 'New name' })).toBeTruthy();
  // The read-only rows change the text as well, and must still answer null.
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Summer Cup' } });
  answerBy();
  // Compares the whole list of calls, so a second answer would fail too.
  expect(done.mock.calls).toEqual([[answer]]);
  unmount();
  // A handler left behind would let Back answer for a dialog that is gone.
  expect(backHandlers).toEqual([]);
});

test('in the app a prompt takes one answer and leaves nothing behind', async () => {
  const done = vi.fn();
  act(() => promptText('Team name', 'Wolves', done));
  // Both come before the timer that takes the prompt down, so Escape still finds a listener; its
  // null is dropped since Wolves was the answer already.
  act(() => {
    submit();
    escape();
  });
  expect(done.mock.calls).toEqual([['Wolves']]);
  // The container goes in a timeout after the answer, hence the wait.
  await waitFor(() => expect(document.body.childElementCount).toBe(0));
});

test('the full-screen code adds one step to the history, and Back closes it', () => {
  const push = vi.spyOn(history, 'pushState');
  expect(render(<CheckInCodeQr code="" />).container.innerHTML).toBe('');
  render(<CheckInCodeQr code="K7QX42" />);
  fireEvent.click(screen.getByRole('button'));
  expect(push.mock.calls).toEqual([[{ kvtJoinQr: true }, '']]);
  expect(screen.getByRole('dialog', { name: 'Your check-in code' }).textContent).toContain('K7QX42');
  // Sent by hand in place of a real step back; act lets React apply the change before the dialog
  // is looked for.
  act(() => void window.dispatchEvent(new PopStateEvent('popstate')));
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('the camera goes off when the scanner was closed before it was allowed', async () => {
  const stop = vi.fn();
  let allow: (camera: unknown) => void = vi.fn();
  // The promise stays open until allow is called, like a permission question nobody has answered
  // yet.
  const getUserMedia = () => new Promise((resolve) => (allow = resolve));
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  const { unmount } = render(<QrScanner onResult={vi.fn()} onClose={vi.fn()} />);
  unmount();
  // The camera is granted only after the unmount. Unless its tracks are stopped even then, it
  // would stay on with nothing on screen to end it.
  allow({ getTracks: () => [{ stop }] });
  await waitFor(() => expect(stop).toHaveBeenCalled());

  vi.stubGlobal('navigator', {});
  const { rerender } = render(<QrScanner onResult={vi.fn()} onClose={vi.fn()} />);
  expect(screen.getByRole('alert').textContent).toMatch(/no camera access/);
  // The caller's own text takes the place of the built-in one.
  rerender(<QrScanner onResult={vi.fn()} onClose={vi.fn()} noCamera="Use the phone's own." />);
  expect(screen.getByRole('alert').textContent).toBe("Use the phone's own.");
  vi.unstubAllGlobals();
});

test('a failed upload keeps the old image and says why; other files are not sent at all', async () => {
  const [change, uploadImage] = [vi.fn(), vi.fn()];
  const { container } = render(
    <ImageUrlField value="https://old/logo.png" onChange={change} uploadImage={uploadImage} />,
  );
  const choose = (type: string) => {
    const file = new File(['x'], 'logo', { type });
    // Hands the file straight to the hidden input, since a test cannot use the system's file
    // chooser.
    fireEvent.change(container.querySelector('input[type=file]')!, { target: { files: [file] } });
  };

  choose('image/svg+xml');
  expect(screen.getByRole('alert').textContent).toBe('Choose a JPEG, PNG, WebP or GIF image.');
  expect(uploadImage).not.toHaveBeenCalled();

  // Fails a single call, so that the next attempt can succeed.
  uploadImage.mockRejectedValueOnce(new Error('offline'));
  choose('image/png');
  // No wait is needed: the state is set before the upload is awaited.
  expect(screen.getByRole('button', { name: 'Uploading…' })).toHaveProperty('disabled', true);
  expect(screen.queryByRole('button', { name: 'Remove' })).toBeNull();
  await waitFor(() => expect(screen.getByRole('alert').textContent).toBe('offline'));
  expect(change).not.toHaveBeenCalled();

  uploadImage.mockResolvedValueOnce('https://new/logo.png');
  choose('image/png');
  await waitFor(() => expect(change).toHaveBeenCalledWith('https://new/logo.png'));
});
