import { crossedMatches } from '../../../engine/bracket/crossedMatches';
import { crossedText } from '../../../engine/bracket/crossedTexts';
import type { EventState } from '../../../engine/model/event';
import { Notice } from './Notice';

/** Stays until every result fits: without a word the wrong player would go on. */
export function CrossedMatchesNotice({ event }: { event: EventState }) {
  const crossed = crossedMatches(event);
  if (crossed.length === 0) return null;
  return (
    <Notice live="alert" tone="loss">
      {crossed.map((one) => {
        const { fault, remedy } = crossedText(event, one);
        return (
          <div key={one.match.id}>
            <b>⚠ {fault}</b> — {remedy}
          </div>
        );
      })}
    </Notice>
  );
}
