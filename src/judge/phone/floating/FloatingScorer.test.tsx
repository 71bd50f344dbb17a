/*
 * Drives a rendered judging screen through a fake native bridge and checks what the floating
 * scorer calls and answers. Presses enter as `KvtBubble.press` events and come back as
 * `KvtBubble.answer` calls, so the assertions read the bridge's call log. The steps share one
 * match and one running count of stops, which makes their order matter.
 */
import { act, cleanup, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { openListedPhone } from '../../../../tests/kit/listedPhone';
import { bridgeReady } from '../../../platform/nativeBridge';
import { setFloatingScorerOn } from '../../../platform/floatingSwitch';
import { JudgingScreen } from '../JudgingScreen';
// In the app they are loaded on demand.
import './FloatingScorer';
import './FloatingScorerCard';

// The app is there before the page's modules.
const bridge = await vi.hoisted(async () => {
  // Imported inside the callback because hoisted code runs before this file's static imports are
  // evaluated.
  const { installFakeBridge } = await import('../../../../tests/kit/fakeBridge');
  return installFakeBridge({
    'KvtBubble.overlayStatus': { supported: true, granted: true },
    'KvtBubble.start': { started: true, direct: true },
  });
});

test('presses over the camera score the open match, each once, and bring along what has to be sent', async () => {
  await bridgeReady;
  setFloatingScorerOn(true);

  const { judging, list } = await openListedPhone();
  await list({ id: 'm1' });
  render(<JudgingScreen judging={judging} resumeMatch={null} onLeave={() => {}} />);
  await screen.findByText('📲 Floating scorer');
  // Counts from the whole log each time, so the expected numbers below are running totals: 1, 2,
  // 3, then 4.
  const stops = () => bridge.calls.filter(([call]) => call === 'KvtBubble.stop').length;
  // One that an earlier page left.
  await expect.poll(stops).toBe(1);
  await act(async () => judging.startMatch('m1'));

  // The payload of the newest call with that name, or undefined while there is none.
  const last = (name: string) => bridge.calls.findLast(([call]) => call === `KvtBubble.${name}`)?.[1] as never;
  const answers = () => bridge.calls.filter(([call]) => call === 'KvtBubble.answer').map(([, answer]) => answer);
  await expect
    .poll(() => (last('setState') as { s: object } | undefined)?.s)
    .toMatchObject({ mode: 'score', text: '0–0' });
  const isCalled = (name: string) => bridge.calls.some(([call]) => call === `KvtBubble.${name}`);
  await expect.poll(() => isCalled('start')).toBe(true);
  const press = (seq: number, more: object, at = Date.now()) =>
    act(async () => bridge.fire('KvtBubble.press', { sid: 's', seq, at, ...more }));

  await press(1, { act: 'finish', side: 'a', ft: 'xtreme' });
  // The same `seq` again, as if delivered twice: it adds no second answer and no second score.
  await press(1, { act: 'finish', side: 'a', ft: 'xtreme' });
  // A press that is already 1.5 seconds old is refused, and the judge is told to tap again.
  await press(2, { act: 'finish', side: 'a', ft: 'spin' }, Date.now() - 1500);
  await press(3, { act: 'undo' });
  expect(answers()).toMatchObject([
    { seq: 1, ok: true, msg: '✓ Ana · Xtreme +3' },
    { seq: 2, ok: false, msg: 'Not counted — tap again' },
    { seq: 3, ok: true, msg: '↶ Undone · Xtreme +3 · Ana' },
  ]);
  const { send } = answers().at(-1) as { send: { msgs: { ev: string; body: string }[] } };
  // The undo's bundle also carries the finish that is still unanswered, ahead of it; the refused
  // spin left nothing to send.
  const sent = send.msgs.map(({ body }) => JSON.parse(body).messages[0].payload);
  expect(sent).toMatchObject([
    { finish: 'xtreme', nb: 1 },
    { undoOf: sent[0].tapId, nb: 1 },
  ]);
  expect(last('setState')).toMatchObject({ s: { text: '0–0', undoOn: false } });

  // Behind the camera the app says in the page's place who holds the match.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  expect(last('setBeat')).toMatchObject({ beat: { msg: { id: 'beat:m1', ev: 'claim' } } });
  await act(async () => judging.open(null));
  // Closing the match while the page is hidden does not stop the scorer; that waits until the page
  // is visible again.
  expect(stops()).toBe(1);
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(stops).toBe(2);
  // A press that arrives after the stop still gets an answer, with a refusal that says what to do.
  await press(4, { act: 'finish', side: 'a', ft: 'spin' });
  expect(answers().at(-1)).toMatchObject({ ok: false, msg: 'Open Korvanta to pick a match' });

  cleanup();
  await expect.poll(stops).toBe(3);

  // A page that opens with the switch off, in the middle of a match, stops it too.
  setFloatingScorerOn(false);
  await act(async () => judging.startMatch('m1'));
  render(<JudgingScreen judging={judging} resumeMatch={null} onLeave={() => {}} />);
  await expect.poll(stops).toBe(4);
  judging.stop();
});
