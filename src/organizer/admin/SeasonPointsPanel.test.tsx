/*
 * Plays an administrator's whole recalculation against a mocked server, with the preview changing
 * between opening the form and confirming. It checks that the first confirm writes nothing and
 * shows a notice, and that the second one sends the numbers then on screen. The real panel is
 * rendered; the points calls and the preview builder are replaced.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { recalcEventPoints } from '../../backend/communities/pointsLock';
import { buildPointsPreview, type PointsPreview } from './pointsPreview';
import SeasonPointsPanel from './SeasonPointsPanel';

// Vitest lifts these mocks above the imports, so the panel already gets the replaced functions
// when it loads.
vi.mock('../../backend/communities/pointsLock', () => ({
  fetchEventPointsStatus: async () => ({ finished: true, settling: false, last: null }),
  listEventPointsLedger: async () => [{ handle: 'ana', points: 4 }],
  recalcEventPoints: vi.fn(async () => ''),
}));
// Only the builder is replaced; the module's other exports stay real for whatever else imports
// them.
vi.mock('./pointsPreview', async (original) => ({ ...(await original<object>()), buildPointsPreview: vi.fn() }));

/**
 * Two of these differ only in the season: "Spring" doesn't move the points, "Summer" does. The
 * awards and totals are the same, so the season alone has to trigger the second look.
 */
const previewInto = (seasonAfter: string): PointsPreview => ({
  awards: [{ playerId: 'e1', handle: 'ana', points: 4 }],
  diff: {
    lines: [{ handle: 'ana', before: 3, after: 4, notMember: false }],
    beforeTotal: 3,
    afterTotal: 4,
    beforePlayers: 1,
    afterPlayers: 1,
  },
  membersUnknown: false,
  seasonNow: 'Spring',
  seasonAfter,
  seasonMoves: seasonAfter !== 'Spring',
  ended: [],
});

test('the season changes between preview and confirm: nothing is written before a second look', async () => {
  // The first build, on opening, answers Spring; later ones answer Summer. So the first confirm
  // compares Spring with Summer and stops, and the second compares Summer with Summer and goes
  // through.
  vi.mocked(buildPointsPreview).mockResolvedValueOnce(previewInto('Spring')).mockResolvedValue(previewInto('Summer'));
  const event = eventWhere({ players: 'ana' });
  render(<SeasonPointsPanel eventId="event" sessionOrgId="org" readEvent={async () => event} />);
  fireEvent.click(await screen.findByRole('button', { name: 'Recalculate points…' }));
  const reason = await screen.findByLabelText(/^Reason/);
  const confirm = screen.getByRole<HTMLButtonElement>('button', { name: 'Confirm — replace the points' });
  // A reason made of spaces alone must not unlock the confirm button.
  fireEvent.change(reason, { target: { value: '  ' } });
  expect(confirm.disabled).toBe(true);
  fireEvent.change(reason, { target: { value: ' Bronze ' } });
  fireEvent.click(confirm);
  await screen.findByText(/^The results or the points changed while this was open/);
  expect(recalcEventPoints).not.toHaveBeenCalled();

  fireEvent.click(screen.getByRole('button', { name: 'Confirm — replace the points' }));
  await screen.findByText(/^✓ Done/);
  // The reason arrives trimmed, and the tick is false because no season in the preview has ended.
  expect(recalcEventPoints).toHaveBeenCalledWith('event', 'Bronze', false, previewInto('Summer').awards);
});
