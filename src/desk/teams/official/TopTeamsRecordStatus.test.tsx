/*
 * Renders the status line with a saved record and a status that disagree about ranking, and
 * expects the status to win. The stores are partial objects cast to their full types, holding what
 * this path reads.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../../tests/kit/teamEventWhere';
import type { TopTeamsStatus } from '../../../backend/teams/topTeams';
import type { TournamentSession } from '../../store/deskStore';
import { NO_TOP_TEAMS } from '../../store/publish/topTeamsStore';
import { TopTeamsRecordStatus } from './TopTeamsRecordStatus';

test('an event that became practice after its result was saved says so', () => {
  // The reply below still says ranked, as it did when the result was saved, but the newer status
  // says practice. If lineOf trusted the reply first, the text would claim a ranked result. The
  // empty links list is needed because the component maps over it.
  const status = { ranked: false, links: [] } as Partial<TopTeamsStatus> as TopTeamsStatus;
  const record = { state: 'saved' as const, reply: { ranked: true, rows: 2 } };
  const store: Partial<TournamentSession> = {
    cloudEnabled: true,
    topTeams: { ...NO_TOP_TEAMS, status, record },
    officialTeams: { ensure: async () => {} } as TournamentSession['officialTeams'],
  };
  render(<TopTeamsRecordStatus t={teamEventWhere({ teams: { red: 'ron' } })} store={store as TournamentSession} />);
  expect(screen.getByText('Practice: not ranked on Vud Odiro · 2 teams saved')).toBeTruthy();
});
