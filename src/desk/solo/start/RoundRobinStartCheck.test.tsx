/*
 * Checks that picking a knockout size on an event without a knockout saves both the phase and the
 * size at once, without Start being pressed.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { RoundRobinStartCheck } from './RoundRobinStartCheck';

test('a knockout that is added has a size, whether the round robin is started now or later', async () => {
  const onSetPhases = vi.fn();
  const onUpdateConfig = vi.fn();
  // The stored cut of 0 is the case in which the size has to be written.
  const event = eventWhere({ players: 'ana ben cem', config: { topCut: 0 }, phases: { first: 'rr', ko: false } });
  render(
    <RoundRobinStartCheck
      tournament={event}
      newestEvent={async () => event}
      activeCount={3}
      dupPairs={[]}
      onConfirm={() => {}}
      onCancel={() => {}}
      {...{ onSetPhases, onUpdateConfig }}
    />,
  );
  // The async act lets the awaited newestEvent settle, because the config is updated only after
  // it.
  await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Single elimination · top 4' })));
  expect(onSetPhases).toHaveBeenCalledWith({ ko: true });
  expect(onUpdateConfig).toHaveBeenCalledWith(expect.objectContaining({ topCut: 4 }));
});
