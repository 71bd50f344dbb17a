/*
 * Fetches a stored tournament, replays its operation log over its base and reads the form's entry
 * type and format off the result.
 */
import { fetchCloudTournament } from '../backend/events/tournaments';
import { replayOpLog } from '../engine/fold/replayOpLog';
import { boardShape } from '../engine/presets/boardShape';
import { entryTypeOf } from '../engine/presets/formatChoices';
import type { BoardEventForm } from './boardEventForm';

/** Who plays, and how, as the event of the console has it. */
export async function readEventShape(tournamentId: string): Promise<Partial<BoardEventForm>> {
  const stored = await fetchCloudTournament(tournamentId);
  // Nothing stored gives an empty partial, so neither field is set.
  if (!stored) return {};
  const event = replayOpLog(stored.base, stored.ops).tournament;
  return { who: entryTypeOf(event.format?.teamSize), format: boardShape(event) };
}
