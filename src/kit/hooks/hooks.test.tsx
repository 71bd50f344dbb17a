import { act, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { Activity } from 'react';
import { expect, test, vi } from 'vitest';
import { useBracketZoom } from '../matches/useBracketZoom';
import { useDraftFromProp, mergeDraftFields } from './useDraftFromProp';
import { useDragScroll } from './useDragScroll';
import { useRead } from './useRead';

type Zoom = ReturnType<typeof useBracketZoom>;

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
    expect(mayCarry).toBe(target instanceof HTMLInputElement);
    fireEvent.mouseMove(target, { clientX: 50 + dx, clientY: 50 + dy });
    fireEvent.mouseUp(target);
    fireEvent.click(target);
  };

  drag(screen.getByText('Match'), 3, 2);
  expect([box.scrollLeft, open.mock.calls.length]).toEqual([100, 1]);
  drag(screen.getByLabelText('Search'), 40, 0);
  expect(box.scrollLeft).toBe(100);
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
  expect(result.current[2](8)).toBe(5);
});

test('a block of settings merges field by field', () => {
  const before = { chain: ['buchholz'], winPoints: 3 };
  const draft = { chain: ['game_diff'], winPoints: 3 };
  expect(mergeDraftFields(draft, before, { chain: ['head_to_head'], winPoints: 2 })).toEqual({
    chain: ['game_diff'],
    winPoints: 2,
  });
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
  rerender(tab('hidden'));
  rerender(tab('visible'));
  await act(async () => answers[0]!('asked first'));
  expect(container.textContent).toBe('asked first');
  await act(async () => answers[1]!('asked again'));
  expect(container.textContent).toBe('asked again');
});
