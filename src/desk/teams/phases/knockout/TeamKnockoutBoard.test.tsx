import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../../tests/kit/deskWorld';
import type { TeamEvent } from '../../../../engine/model/event';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';
import { TeamKnockoutBoard } from './TeamKnockoutBoard';

test('a team that won and then left is not announced for the next round', async () => {
  const desk = createHall().createDesk('north', new Map(), null);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { koOnly: true });
  const names = ['Red', 'Blue', 'Gold', 'Green'];
  team.addTeams(names.map((name) => ({ id: name, name, members: [] })));
  await team.startStraightKnockout(names);
  for (const { id } of desk.session.tournament!.rounds[0]!.matches) void team.setResult(id, 2, 1);
  team.withdraw('Blue', { reason: 'Left', annul: false });
  const confirm = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', confirm);
  render(<TeamKnockoutBoard t={desk.session.tournament as TeamEvent} store={desk.session} />);
  fireEvent.click(screen.getByRole('button', { name: 'Advance → Final' }));
  expect(confirm.mock.calls[0]![0]).toContain('Through: Red\n');
});
