/*
 * Checks that a button and a plain link both ask the site before they leave: a failed request
 * keeps the page and raises one alert, the next good one opens the address.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { openPage } from './reloadPage';
import { askBeforeLinks } from './siteLinks';

test.each(['button', 'link'])('without a network a %s leaves the page where it is, and says why once', async (role) => {
  const assign = vi.spyOn(location, 'assign').mockImplementation(() => {});
  const alert = vi.fn();
  const answers = [Promise.reject(new Error('offline')), Promise.resolve(new Response())];
  vi.stubGlobal('alert', alert);
  vi.stubGlobal('fetch', () => answers.shift());
  const stopAsking = askBeforeLinks();
  render(
    <>
      <button type="button" onClick={() => openPage('http://hub.test/')}>
        Hub
      </button>
      <a href="http://hub.test/">Hub</a>
    </>,
  );
  // The second press comes while the first still waits for its answer and returns at once, so a
  // pair uses one answer from the queue.
  const pressTwice = () => [1, 2].forEach(() => fireEvent.click(screen.getByRole(role)));
  pressTwice();
  await expect.poll(() => alert).toHaveBeenCalledOnce();
  expect(assign).not.toHaveBeenCalled();
  pressTwice();
  await expect.poll(() => assign.mock.calls).toEqual([['http://hub.test/']]);
  expect(alert).toHaveBeenCalledOnce();
  stopAsking();
  assign.mockRestore();
});
