import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import type { TournamentSession } from '../../store/deskStore';
import { ActionLine } from './ActionLine';

/** What the hall sees on the live feed: who advanced, or the bracket. */
export function BroadcastCard({ session, goLive }: { session: TournamentSession; goLive: ReactNode }) {
  if (session.broadcast === 'knockout') {
    const badge = (
      <Badge tone="live" solid dot pulse>
        Live is showing · Knockout bracket
      </Badge>
    );
    return (
      <Card>
        <ActionLine badge={badge} text="The audience is watching the bracket.">
          {/* The second half of a double press on "Start knockout rounds" lands here and must not undo the first. */}
          <Button variant="ghost" size="sm" onClick={({ detail }) => detail < 2 && session.setBroadcast('cut')}>
            Back to cut reveal
          </Button>
        </ActionLine>
      </Card>
    );
  }
  if (session.broadcast !== 'cut') return null;
  const badge = (
    <Badge tone="accent" solid>
      Live is showing · Cut reveal
    </Badge>
  );
  return (
    <Card glow>
      <ActionLine
        badge={badge}
        text="The audience still sees who advanced. Set the stadiums and check decks, then go live."
      >
        {goLive}
      </ActionLine>
    </Card>
  );
}
