/*
 * Checks how the panel describes the current format and in which order it makes changes. showPanel
 * renders it with callbacks that take their replies from one shared queue, so a test scripts
 * failures by pushing texts before it presses a button. The later tests follow two failures: a
 * busy desk, which must stop the change, and a failed sync, which may be overridden after a
 * question.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere, type Story } from '../../../../tests/kit/eventWhere';
import { FormatSwitchPanel } from './FormatSwitchPanel';

/**
 * Two players are filled in here, which is why a story leaves them out.
 */
function showPanel(story: Omit<Story, 'players'>) {
  const answers: (string | null)[] = [];
  // Null means that the action worked, and a text says why it didn't. Once the queue is empty the
  // answer is null, so a test need only script the failures.
  const answer = () => Promise.resolve(answers.shift() ?? null);
  const setShape = vi.fn(answer);
  const setRoundRobin = vi.fn(answer);
  const t = eventWhere({ players: 'ana ben', ...story });
  const { container } = render(
    <FormatSwitchPanel
      t={t}
      rosterEmpty={false}
      setShape={setShape}
      setRoundRobin={setRoundRobin}
      teams={{ convertToTeams: answer, setPhases: () => {}, onConverted: () => {} }}
    />,
  );
  return { answers, setShape, setRoundRobin, text: () => container.textContent };
}

/**
 * The async act waits for the promises behind the click and the renders they cause, so the checks
 * can follow directly.
 */
const press = (name: string | RegExp) => act(async () => fireEvent.click(screen.getByRole('button', { name })));
const pick = (name: RegExp) => fireEvent.click(screen.getByRole('radio', { name }));

test.each([
  [{ config: { topCut: 8, autoTopCut: true } }, 'Swiss rounds → single elimination · cut from turnout'],
  [{ config: { topCut: 8, elimination: 'auto' } }, 'Swiss rounds → double elimination · Top 8'],
  [{ config: { topCut: 0 } }, 'Swiss rounds only · no cut'],
  [{ config: { topCut: 0, bracketOnly: true } }, 'Single elimination only · no Swiss rounds'],
  [
    { config: { topCut: 8 }, phases: { first: 'rr', ko: true, brackets: 3 } },
    'Round robin → single elimination · 3 brackets, top 8',
  ],
] satisfies [Omit<Story, 'players'>, string][])('%j reads "%s"', (story, text) => {
  expect(showPanel(story).text()).toContain(`Format: ${text}`);
});

test('a round robin is ended before another format is set, and only then', async () => {
  const { answers, setShape, setRoundRobin } = showPanel({ phases: { first: 'rr', ko: true } });
  // The first reply goes to setRoundRobin, as that is called first. Its message must be shown and
  // must keep setShape from running.
  answers.push('One moment — another action is running.');
  await press('Change');
  pick(/^Single elimination only/);
  await press('Use single elimination only');
  expect(screen.getByRole('alert').textContent).toMatch(/^One moment/);
  expect(setShape).not.toHaveBeenCalled();
  // The queue is empty now, so both steps succeed: the round robin is switched off, then the shape
  // is set once, and the radio cards close.
  await press('Use single elimination only');
  expect(setRoundRobin).toHaveBeenLastCalledWith(false, { force: false });
  expect(setShape).toHaveBeenCalledExactlyOnceWith('single', { force: false });
  expect(screen.queryByRole('radio')).toBeNull();
});

test('without the other desks the format changes only when somebody says so', async () => {
  const { answers, setShape } = showPanel({ config: { topCut: 8, elimination: 'double' } });
  const confirm = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(true);
  vi.stubGlobal('confirm', confirm);
  // The first press uses one failure and the refused question ends it. The second uses the other,
  // the question is accepted, and the forced call gets the null: three calls of setShape and two
  // questions.
  answers.push('sync-failed', 'sync-failed', null);
  await press('Change');
  await press(/^Use Swiss rounds/);
  expect(setShape.mock.calls).toEqual([['swiss', { force: false }]]);
  await press(/^Use Swiss rounds/);
  expect(setShape).toHaveBeenLastCalledWith('swiss', { force: true });
  expect(confirm).toHaveBeenCalledTimes(2);
});
