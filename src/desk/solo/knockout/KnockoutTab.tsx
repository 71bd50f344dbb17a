/*
 * Picks what the knockout tab shows from the shape of the event and from whether a knockout round
 * exists: a way to the start, a note that there is no cut, or the running bracket.
 */
import { hasKnockout } from '../../../engine/model/findInEvent';
import { eventShape } from '../../../engine/pairing/eventShape';
import { Card } from '../../../kit/layout/Card';
import type { TournamentSession } from '../../store/deskStore';
import { StraightBracketNotStarted, TopCutNotStarted } from './KnockoutNotStarted';
import { RunningKnockout } from './RunningKnockout';

type KnockoutTabProps = {
  session: TournamentSession;
  /** Leads to the roster, where a straight bracket is started. */
  onGoStart: () => void;
};

export function KnockoutTab({ session, onGoStart }: KnockoutTabProps) {
  const event = session.tournament;
  const isStarted = hasKnockout(event);
  const { first, ko } = eventShape(event);
  const isStraight = first === 'bracket';

  if (isStraight && !isStarted) return <StraightBracketNotStarted event={event} onGoStart={onGoStart} />;
  if (!ko) return <Card>This tournament has no top cut configured.</Card>;
  if (!isStarted) return <TopCutNotStarted session={session} />;
  // The key gives another event a fresh component, so the selected match, the search and the
  // peeking do not carry over.
  return <RunningKnockout key={event.id} session={session} isStraight={isStraight} />;
}
