/*
 * Drives the settings tab through its form controls and checks what reaches onSaveConfig and
 * onUnsaved. showSettings renders an event built from a short story, and its `show` renders a
 * later state into the same tab, as when another desk's save arrives. Because the tab stays
 * mounted, its drafts survive that, which the tests on simultaneous edits depend on. Two tests at
 * the end feed the saved config back in, to close the circle from form to event and back.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere, type Story } from '../../../../tests/kit/eventWhere';
import type { EventState } from '../../../engine/model/event';
import { SettingsTab } from './SettingsTab';

/**
 * onUnsaved is one mock for the whole file and keeps its calls from test to test, so the tests
 * look at its last call and not at a count.
 */
const rest = {
  getOrgSettings: () => Promise.resolve(null),
  saveOrgSettings: () => Promise.resolve(),
  onUnsaved: vi.fn(),
};
const players = 'ana ben cem dia';
/**
 * One complete Swiss round of the four players; repeating it gives an event with more rounds
 * played.
 */
const round = 'ana 4-1 ben, cem 4-2 dia';

/**
 * `event` is shared: each call of `tab` replaces it, and newestEvent answers with whatever was
 * rendered last. A save therefore meets no newer event unless a test gives newestEvent another
 * implementation.
 */
function showSettings(story: Partial<Story>, cloudEnabled = false) {
  const onSaveConfig = vi.fn();
  let event: EventState;
  const newestEvent = vi.fn(async () => event);
  const tab = (next: Partial<Story>) => {
    event = eventWhere({ players, ...next });
    return (
      <SettingsTab
        tournament={event}
        cloudEnabled={cloudEnabled}
        newestEvent={newestEvent}
        onSaveConfig={onSaveConfig}
        {...rest}
      />
    );
  };
  const { rerender } = render(tab(story));
  return { onSaveConfig, newestEvent, show: (next: Partial<Story>) => rerender(tab(next)) };
}

const field = (label: string | RegExp) => screen.getByLabelText<HTMLSelectElement>(label);
const change = (label: string | RegExp, value: string) => fireEvent.change(field(label), { target: { value } });
/**
 * Saving first awaits newestEvent, so the click runs in an async act; without it the expectations
 * would run before onSaveConfig could be called.
 */
const save = () => act(async () => fireEvent.click(screen.getByRole('button', { name: 'Save setup' })));

// The range runs from max(3, played) to max(10, swissRounds, played). With 12 rounds set and 12
// paired both ends are 12, which leaves a single choice.
test.each([
  { swissRounds: 5, played: 0, from: 3, to: 10 },
  { swissRounds: 10, played: 4, from: 4, to: 10 },
  { swissRounds: 12, played: 12, from: 12, to: 12 },
])(
  '$swissRounds rounds of which $played are paired: $from to $to can be chosen',
  ({ swissRounds, played, from, to }) => {
    showSettings({ config: { swissRounds }, swiss: Array.from({ length: played }, () => round) });
    const choices = [...field('Swiss rounds').options].map((option) => Number(option.value));
    // The length is checked besides both ends, so a missing or doubled number in between would
    // fail too.
    expect([choices[0], choices.at(-1), choices.length]).toEqual([from, to, to - from + 1]);
  },
);

// Both desks start from 4 rounds; this one picks 5 while the other saves 6, and that conflict
// stops the first save. The top cut was not touched here, so it follows from 4 to 8. The second
// click goes through because the organizer has been told.
test("another desk's save follows into what was left alone and spares what is being edited", async () => {
  const { onSaveConfig, show } = showSettings({ config: { swissRounds: 4, topCut: 4, autoTopCut: true } });
  change('Swiss rounds', '5');
  change('Champion points', '9');
  show({ config: { swissRounds: 6, topCut: 8, autoTopCut: true, tiebreakerChain: ['buchholz'] } });
  expect([field('Swiss rounds').value, field('Top cut').value]).toEqual(['5', '8']);
  await save();
  expect(screen.getByRole('alert').textContent, 'both chose the rounds').toContain('Another laptop changed the setup');
  expect(onSaveConfig).not.toHaveBeenCalled();
  await save();
  const saved = { swissRounds: 5, topCut: 8, autoTopCut: true, championshipPoints: 9, tiebreakerChain: ['buchholz'] };
  expect(onSaveConfig).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(saved));
});

test('what another laptop saved a moment ago comes into the form before it is saved', async () => {
  const { onSaveConfig, newestEvent, show } = showSettings({ config: { swissRounds: 4, topCut: 4 } });
  const theirs = { config: { swissRounds: 4, topCut: 8 } };
  // The newer setup arrives while the save is waiting for it: the running save still holds a top
  // cut of 4 and finds 8 in the answer, so it stops. The rerender has brought the 8 into the form
  // for the second click.
  newestEvent.mockImplementation(async () => {
    show(theirs);
    return eventWhere({ players, ...theirs });
  });
  change('Swiss rounds', '5');
  await save();
  expect(onSaveConfig).not.toHaveBeenCalled();
  await save();
  expect(onSaveConfig).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ swissRounds: 5, topCut: 8 }));
});

test('once the knockout stands its cut and format are locked, the scoring is not', () => {
  showSettings({ swiss: [round], knockout: ['winners 1: ana 4-1 dia, ben 4-2 cem'] });
  expect([field('Top cut').disabled, field('Knockout format').disabled]).toEqual([true, true]);
  expect(field('Spin').disabled).toBe(false);
});

test('a running knockout is described as it was drawn, whatever an offline laptop saved since', () => {
  const drawn = eventWhere({ players, swiss: [round], knockout: ['winners 1: ana 4-1 dia, ben 4-2 cem'] });
  // The config disagrees with the drawn bracket in all three fields, so the expected '1', '4' and
  // 'single' can only come from what was played and drawn.
  const config = { ...drawn.config, swissRounds: 5, topCut: 8, elimination: 'double' as const };
  render(
    <SettingsTab
      tournament={{ ...drawn, config }}
      cloudEnabled={false}
      newestEvent={async () => drawn}
      onSaveConfig={vi.fn()}
      {...rest}
    />,
  );
  const shown = ['Swiss rounds', 'Top cut', 'Knockout format'].map((label) => field(label).value);
  expect(shown).toEqual(['1', '4', 'single']);
});

test('a round robin that was a Swiss with a top 64 says so', () => {
  // 64 is not among the sizes offered for a round robin, so this covers the current cut being
  // added to the options.
  showSettings({ config: { topCut: 64 }, phases: { first: 'rr', ko: true } });
  expect(field('Knockout — top').value).toBe('64');
});

// Going from a top 16 to a top 8 shows 8 prize places, although the draft still holds 16. Saving
// must bring the draft down to 8 as well, or the form would count as unsaved even after its own
// config came back.
test('a smaller cut names the places that it still plays out, and nothing else is left to save', async () => {
  const { onSaveConfig, show } = showSettings({ config: { topCut: 16 } });
  change(/^Prize places/, '16');
  change('Top cut', '8');
  expect(field(/^Prize places/).value).toBe('8');
  expect(rest.onUnsaved).toHaveBeenLastCalledWith(expect.anything(), true);
  await save();
  show({ config: onSaveConfig.mock.lastCall![0] as EventState['config'] });
  expect(rest.onUnsaved).toHaveBeenLastCalledWith(expect.anything(), false);
});

test('points that were recorded already are worth a question, but only when more is played', async () => {
  // The `true` turns the cloud on; without it no season points count as recorded and no question
  // would be asked.
  const { onSaveConfig, show } = showSettings({ config: { topCut: 0, swissRounds: 1 }, swiss: [round] }, true);
  const confirm = vi.fn().mockReturnValue(false);
  vi.stubGlobal('confirm', confirm);
  change('Champion points', '5');
  await save();
  expect([confirm.mock.calls.length, onSaveConfig.mock.calls.length]).toEqual([0, 1]);
  show({ config: onSaveConfig.mock.lastCall![0] as EventState['config'], swiss: [round] });
  // A cut of 4 after none means more matches, so now the question comes. The stubbed answer is no,
  // so the count of saves stays at 1.
  change('Top cut', '4');
  await save();
  expect([confirm.mock.calls.length, onSaveConfig.mock.calls.length]).toEqual([1, 1]);
});
