/*
 * Checks the hooks for zooming, drag scrolling, drafts, double presses, reading, typed search and
 * sharing, and the merging of drafts. They are driven from outside: by synthetic events with
 * chosen positions and times, and by promises that the test settles in an order of its own. In the
 * tables `because` only serves the title. Nothing waits for real time to pass: times are written
 * into the events or come from fake timers.
 */
import { act, createEvent, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { Activity, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useBracketZoom } from '../matches/useBracketZoom';
import { useDraftFromProp, mergeDraftFields } from './useDraftFromProp';
import { useDoublePressGuard } from './useDoublePressGuard';
import { useDragScroll } from './useDragScroll';
import { useRead } from './useRead';
import { useShare } from './useShare';
import { useTypedSearch } from './useTypedSearch';

type Zoom = ReturnType<typeof useBracketZoom>;

// In the rows with `fit` the first number over the second is the zoom that would fit: 800 / 1000
// gives 0.8, while 500 / 1000 stops at 0.75 and 1200 / 1000 at 1.
test.each([
  { from: 1, steps: (z: Zoom) => [z.dec, z.dec, z.dec, z.dec, z.dec], zoom: 0.25, because: 'steps of 0.15' },
  { from: 1.3, steps: (z: Zoom) => [z.inc], zoom: 1.4, because: 'the largest' },
  { from: 0.3, steps: (z: Zoom) => [() => z.pinch(0.5)], zoom: 0.2, because: 'the smallest' },
  { from: 1, steps: (z: Zoom) => [() => z.fit(800, 1000)], zoom: 0.8, because: 'it fits' },
  { from: 1, steps: (z: Zoom) => [() => z.fit(500, 1000)], zoom: 0.75, because: 'unreadable when fitted' },
  { from: 0.8, steps: (z: Zoom) => [() => z.fit(1200, 1000)], zoom: 1, because: 'never larger to fill the room' },
  { from: 0.8, steps: (z: Zoom) => [() => z.fit(840, 1000)], zoom: 0.8, because: 'names differ in width at each zoom' },
  { from: 0.6, steps: (z: Zoom) => [() => z.fit(590, 1000)], zoom: 0.6, because: 'it was readable when fitted' },
  { from: 0.8, steps: (z: Zoom) => [() => z.fit(0, 1000)], zoom: 0.8, because: 'a hidden bracket has no width' },
  { from: 1, steps: (z: Zoom) => [z.dec, () => z.fit(700, 1000)], zoom: 0.85, because: 'the user chose' },
  { from: 1, steps: (z: Zoom) => [z.dec, z.refit, () => z.fit(700, 1000)], zoom: 0.7, because: 'automatic again' },
])('from $from the zoom becomes $zoom: $because', ({ from, steps, zoom }) => {
  const { result } = renderHook(() => useBracketZoom(from));
  // All steps of a row come from the first render's result, so the hook's functions must build on
  // the newest zoom, not on the one they were made with. Five times `dec` takes 0.75 off 1 and
  // leaves 0.25.
  for (const step of steps(result.current)) act(step);
  expect(result.current.zoom).toBe(zoom);
});

test('dragging pans and opens nothing; a press that hardly moved is a click', () => {
  const open = vi.fn();
  function Box() {
    return (
      <div ref={useDragScroll()}>
        <button type="button" onClick={open}>
          Match
        </button>
        <input aria-label="Search" />
      </div>
    );
  }
  const { container } = render(<Box />);
  const box = container.firstElementChild as HTMLElement;
  box.scrollLeft = 100;
  const drag = (target: HTMLElement, dx: number, dy: number) => {
    fireEvent.mouseDown(target, { clientX: 50, clientY: 50 });
    // The browser asks whether it may carry a picture away: then it would send no mouse events any more.
    const mayCarry = fireEvent.dragStart(target);
    // `fireEvent` returns false when a handler prevented the default. A press on the button may
    // become a pan, so the browser's own drag is refused; a press in the input starts no pan, so
    // it is allowed.
    expect(mayCarry).toBe(target instanceof HTMLInputElement);
    fireEvent.mouseMove(target, { clientX: 50 + dx, clientY: 50 + dy });
    fireEvent.mouseUp(target);
    fireEvent.click(target);
  };

  // 3 + 2 = 5 is still within the slack of 5: nothing scrolls, and the click gets through.
  drag(screen.getByText('Match'), 3, 2);
  expect([box.scrollLeft, open.mock.calls.length]).toEqual([100, 1]);
  drag(screen.getByLabelText('Search'), 40, 0);
  expect(box.scrollLeft).toBe(100);
  // 3 + 3 = 6 is past the slack: the box goes from 100 to 97, and the click is swallowed, so the
  // count stays at 1.
  drag(screen.getByText('Match'), 3, 3);
  expect([box.scrollLeft, open.mock.calls.length]).toEqual([97, 1]);
});

test('another desk’s change reaches a draft only where the user left it alone', () => {
  const { result, rerender } = renderHook(({ rounds }) => useDraftFromProp(rounds), { initialProps: { rounds: 4 } });
  rerender({ rounds: 6 });
  expect(result.current[0]).toBe(6);
  act(() => result.current[1](5));
  rerender({ rounds: 7 });
  expect(result.current[0]).toBe(5);
  // The draft 5 differs from the setting 7, so it counts as an edit and wins over the newer base
  // 8.
  expect(result.current[2](8)).toBe(5);
});

test('a block of settings merges field by field', () => {
  const before = { chain: ['buchholz'], winPoints: 3 };
  const draft = { chain: ['game_diff'], winPoints: 3 };
  expect(mergeDraftFields(draft, before, { chain: ['head_to_head'], winPoints: 2 })).toEqual({
    chain: ['game_diff'],
    winPoints: 2,
  });
  // Nothing differs between before and now, so the very same draft object comes back, not an equal
  // copy.
  expect(mergeDraftFields(draft, before, { ...before })).toBe(draft);
});

test('a tab left before its answer came has it when it is shown again', async () => {
  const answers: ((text: string) => void)[] = [];
  const read = () => new Promise<string>((resolve) => answers.push(resolve));
  const Text = () => useRead(read).data ?? 'Loading…';
  const tab = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Text />
    </Activity>
  );
  const { rerender, container } = render(tab('visible'));
  // Hiding runs the cleanup of the effects but keeps the state; showing runs the effects again,
  // hence a second request.
  rerender(tab('hidden'));
  rerender(tab('visible'));
  // Neither request was a fresh one, so the earlier answer is not out of date and is shown until
  // the later one comes.
  await act(async () => answers[0]!('asked first'));
  expect(container.textContent).toBe('asked first');
  await act(async () => answers[1]!('asked again'));
  expect(container.textContent).toBe('asked again');
});

// In the third row Ben at 300 is dropped and not remembered. Ben at 600 is therefore measured from
// Ana at 0, which is beyond the 500 ms, and counts.
test.each([
  { presses: 'Ana 0, Ben 300', counts: 'Ana', because: 'Ben has moved up' },
  { presses: 'Ana 0, Ben 300', isOnAfter: 'Ana', counts: 'Ana', because: 'Ana opened what is guarded' },
  { presses: 'Ana 0, Ben 300, Ben 600', counts: 'Ana,Ben', because: 'Ben is meant by now' },
  { presses: '+ 0, + 150', counts: '+,+', because: 'it is the same button' },
  { presses: 'Follow 0, Following 300', counts: 'Follow', because: 'it would take that back' },
  { presses: 'Ana 0, Ben 50', byKey: true, counts: 'Ana,Ben', because: 'a key has no place' },
])('of presses on $presses ms those on $counts count: $because', ({ presses, byKey = false, isOnAfter, counts }) => {
  const counted: string[] = [];
  function Page() {
    const [names, setNames] = useState(['Ana', 'Ben']);
    useDoublePressGuard(!isOnAfter || !names.includes(isOnAfter));
    const [isFollowing, setFollowing] = useState(false);
    const button = (name: string, press = () => {}, key = name) => (
      <button
        key={key}
        type="button"
        onClick={() => {
          counted.push(name);
          press();
        }}
      >
        {name}
      </button>
    );
    return (
      <>
        {names.map((name) => button(name, () => setNames(names.filter((other) => other !== name))))}
        {button('+')}
        {button(isFollowing ? 'Following' : 'Follow', () => setFollowing(!isFollowing), 'follow')}
      </>
    );
  }
  render(<Page />);
  for (const [nr, press] of presses.split(', ').entries()) {
    const [name, at] = press.split(' ');
    const button = screen.getByText(name!);
    // All in one place.
    document.elementFromPoint = () => button;
    // Browsers count clicks in quick succession in `detail`, and give 0 for one made by a key.
    // With no touch sent here, the guard needs a count above 1 to see a second press.
    const event = createEvent.click(button, { detail: byKey ? 0 : nr + 1 });
    // The guard starts with a last press at time 0. The added 1000 puts a row's first press beyond
    // the 500 ms, so it is not taken for a second half.
    Object.defineProperty(event, 'timeStamp', { value: 1000 + Number(at) });
    fireEvent(button, event);
  }
  expect(String(counted)).toBe(counts);
});

test('of what is found while somebody types the newest answer counts, a failure keeps it, and an empty field nothing', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const asked = new Map<string, { answer: (found: string) => void; fail: (error: unknown) => void }>();
  const find = (query: string) =>
    new Promise<string>((answer, fail) => {
      asked.set(query, { answer, fail });
    });
  const { result, rerender } = renderHook(({ query }) => useTypedSearch(query, find), { initialProps: { query: 'a' } });
  const type = async (query: string, pauseMs = 300) => {
    rerender({ query });
    await act(() => vi.advanceTimersByTimeAsync(pauseMs));
  };

  // A pause of 200 ms is too short, so "an" is not asked for; 300 ms is enough.
  await type('an', 200);
  await type('ana');
  await type('anab');
  await act(async () => asked.get('anab')!.answer('Anabel'));
  // The older question is answered last and must not replace what the newer one found.
  await act(async () => asked.get('ana')!.answer('Ana'));
  expect([...asked.keys()]).toEqual(['ana', 'anab']);
  expect(result.current).toMatchObject({ found: 'Anabel', error: null, isSearching: false });

  await type('anabe');
  expect(result.current).toMatchObject({ found: 'Anabel', isSearching: true });
  await act(async () => asked.get('anabe')!.fail('offline'));
  expect(result.current).toMatchObject({ found: 'Anabel', error: 'offline', isSearching: false });

  await type('');
  rerender({ query: 'be' });
  expect(result.current).toMatchObject({ found: undefined, error: null, isSearching: true });
});

// In the AbortError row copying would work, so `isCopied: false` shows that a cancelled share is
// not turned into a copy.
test.each([
  { sheet: null, copies: true, isCopied: false, prompts: 0, because: 'the phone has shared it' },
  { sheet: 'AbortError', copies: true, isCopied: false, prompts: 0, because: 'the player thought better of it' },
  { sheet: 'NotAllowedError', copies: true, isCopied: true, prompts: 0, because: 'the sheet did not open' },
  { sheet: 'NotAllowedError', copies: false, isCopied: false, prompts: 1, because: 'the link can only be shown' },
])('a shared page: $because', async ({ sheet, copies, isCopied, prompts }) => {
  const share = async () => {
    // The second argument becomes the error's name, which is what sets the two refusals apart.
    if (sheet) throw new DOMException('', sheet);
  };
  Object.assign(navigator, { share });
  vi.stubGlobal('prompt', vi.fn());
  Object.assign(document, { execCommand: () => copies });
  const { result } = renderHook(useShare);
  await act(() => result.current.share({ url: 'https://example.com/@ana' }, 'Copy it:'));
  expect(result.current.isCopied).toBe(isCopied);
  expect(window.prompt).toHaveBeenCalledTimes(prompts);
});
