import type { EventState } from '../../engine/model/event';
import { inTime } from '../../shared/inTime';
import type { TournamentSession } from '../store/deskStore';

const PATIENCE_MS = 2000;

/**
 * What a form is saved on: the event as the other laptops know it, too, or else as it is known here. A form must not hang
 * on the Wi-Fi of a hall.
 */
export async function newestEvent(ask: TournamentSession['freshEvent'], known: EventState): Promise<EventState> {
  return (await inTime(ask(), null, PATIENCE_MS)) ?? known;
}
