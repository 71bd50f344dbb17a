/*
 * Warns when the knockout draw no longer fits the standings, using the ids that wronglyDrawn
 * returns. A tie is worded as a possibility, a clear case as a fact, and the advice differs
 * between team events and others.
 */
import type { EventState } from '../../../engine/model/event';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { wronglyDrawn } from '../../../engine/salvage/wronglyDrawn';
import { joinWithAnd } from '../../../shared/joinWithAnd';
import { Notice } from './Notice';

/** Nobody else would notice before the wrong player is called. */
export function WronglyDrawnNotice({ event }: { event: EventState }) {
  const wrong = wronglyDrawn(event);
  if (!wrong) return null;
  const names = (ids: string[]) => joinWithAnd(ids.map(createPairTexts(event).entry));
  // Both lists are joined into one phrase each, so "was" or "were" has to be chosen from the
  // number of drawn ids, not from the text.
  const [qualified, drawn] = [names(wrong.qualifiedIds), names(wrong.drawnIds)];
  return (
    <Notice live="alert" tone="loss">
      <b>
        ⚠{' '}
        {wrong.isTied
          ? `Teams are tied for the knockout: ${qualified} may belong there in place of ${drawn}`
          : `${qualified} qualified for the knockout, but ${drawn} ${wrong.drawnIds.length === 1 ? 'was' : 'were'} drawn`}
      </b>{' '}
      — the standings changed after the draw.{' '}
      {isTeamEvent(event)
        ? 'Press “Undo start” on the Knockout tab before its first match, then start it again.'
        : 'The bracket stays as it is drawn: decide with the players who plays, before its first match.'}
    </Notice>
  );
}
