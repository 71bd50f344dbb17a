/*
 * Turns a failed read or change of season points into the sentence that the card shows. Known
 * refusals come first, then ended seasons, then connection failures; any other message is shown as
 * it came.
 */
import { errorMessageText } from '../../shared/errorMessage';

/** Why season points could not be read or changed, in the card's words. The first line that fits counts. */
const REFUSALS: [RegExp, string][] = [
  [/not authorized/i, 'Only an admin can recalculate points — nothing changed.'],
  [
    /not locked \(it has not been finished yet\)/i,
    "The server hasn't recorded this event as finished yet, so its points still follow the results — there is nothing to recalculate.",
  ],
];
const OFFLINE_TEXT = "Couldn't reach the server — nothing changed. Check the connection and try again.";

/**
 * The panel uses this too, to bring up the tick box that the text below refers to.
 */
export const isEndedSeasonError = (error: unknown) => /ended season/i.test(errorMessageText(error) ?? '');

export function recalcErrorText(error: unknown): string {
  const message = errorMessageText(error);
  if (!message) return 'Something went wrong — nothing changed. Try again.';
  const refusal = REFUSALS.find(([pattern]) => pattern.test(message));
  if (refusal) return refusal[1];
  if (isEndedSeasonError(error)) {
    // Cuts the technical hint off the end: "Spring is an ended season - pass p_ended_season to
    // force" becomes "Spring is an ended season", followed by the advice. The `s` flag lets the
    // cut run across line breaks.
    return `${message.replace(/ - pass p_ended_season.*/s, '')}. Tick the box above to re-score that board anyway.`;
  }
  // "offline" is what the panel itself throws when the event can't be read.
  return /failed to fetch|networkerror|offline/i.test(message) ? OFFLINE_TEXT : message;
}
