/*
 * Checks when a lost correction raises an alert, by rendering the hook with events that do or
 * don't contain the corrected match.
 */
import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import type { EventState } from '../../../engine/model/event';
import { saveScorerState, useLostCorrectionNotice } from './correctionMemory';
import { startCorrection } from './scoreCorrection';

function Workspace({ event }: { event: EventState }) {
  useLostCorrectionNotice(event);
  return null;
}

test('a correction is named when its round goes, not when another event opens', () => {
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  const played = eventWhere({ players: 'ana ben', swiss: ['ana 4-0 ben'] });
  const unpaired = eventWhere({ players: 'ana ben' });
  const board = { a: 3, b: 0, finA: null, finB: null };
  // `startCorrection` returns `dirty: false`, and the hook skips such corrections, so the flag is
  // set by hand.
  saveScorerState({ ...startCorrection(played.rounds[0]!.matches[0]!.id, board, true), dirty: true });

  const { rerender } = render(<Workspace key="cup" event={played} />);
  // A new key mounts a fresh component whose ref starts at `unpaired`: it never held the match, so
  // nothing was lost.
  rerender(<Workspace key="copy" event={unpaired} />);
  expect(alert).not.toHaveBeenCalled();
  rerender(<Workspace key="cup" event={played} />);
  // The key stays, so the ref still holds `played`, and the match is missing only now.
  rerender(<Workspace key="cup" event={unpaired} />);
  expect(alert).toHaveBeenCalledOnce();
});
