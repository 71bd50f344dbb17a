import { crossedMatches } from '../../../engine/bracket/crossedMatches';
import { crossedText } from '../../../engine/bracket/crossedTexts';
import type { EventState } from '../../../engine/model/event';
import { Notice } from './Notice';

type CrossedMatchesNoticeProps = { event: EventState; comingBack: ReadonlySet<string> };

/** Stays until every result fits: without a word the wrong player would go on. One that can come back needs no typing. */
export function CrossedMatchesNotice({ event, comingBack }: CrossedMatchesNoticeProps) {
  const crossed = crossedMatches(event).filter(({ match }) => !comingBack.has(match.id));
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
