import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { RoundRobinStartCheck } from './RoundRobinStartCheck';

test('a knockout that is added has a size, whether the round robin is started now or later', () => {
  const onSetPhases = vi.fn();
  const onUpdateConfig = vi.fn();
  render(
    <RoundRobinStartCheck
      tournament={eventWhere({ players: 'ana ben cem', config: { topCut: 0 }, phases: { first: 'rr', ko: false } })}
      activeCount={3}
      dupPairs={[]}
      onConfirm={() => {}}
      onCancel={() => {}}
      {...{ onSetPhases, onUpdateConfig }}
    />,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Single elimination · top 4' }));
  expect(onSetPhases).toHaveBeenCalledWith({ ko: true });
  expect(onUpdateConfig).toHaveBeenCalledWith(expect.objectContaining({ topCut: 4 }));
});
