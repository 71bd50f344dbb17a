import { hasKnockout } from '../../../engine/model/findInEvent';
import { isBracketOnly } from '../../../engine/pairing/eventShape';
import { Card } from '../../../kit/Card';
import type { TournamentSession } from '../../store/deskStore';
import { StraightBracketNotStarted, TopCutNotStarted } from './KnockoutNotStarted';
import { RunningKnockout } from './RunningKnockout';

type KnockoutTabProps = {
  session: TournamentSession;
  /** Leads to the roster, where a straight bracket is started. */
  onGoStart: () => void;
};

export function KnockoutTab({ session, onGoStart }: KnockoutTabProps) {
  const event = session.tournament!;
  const isStarted = hasKnockout(event);
  const isStraight = event.config.bracketOnly === true || isBracketOnly(event);

  if (isStraight && !isStarted) return <StraightBracketNotStarted event={event} onGoStart={onGoStart} />;
  if (event.config.topCut <= 0) return <Card>This tournament has no top cut configured.</Card>;
  if (!isStarted) return <TopCutNotStarted session={session} />;
  return <RunningKnockout key={event.id} session={session} isStraight={isStraight} />;
}
