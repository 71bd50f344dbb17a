import { Button } from '../../../../kit/controls/Button';
import { Badge } from '../../../../kit/layout/Badge';
import { Card } from '../../../../kit/layout/Card';
import type { TournamentSession } from '../../../store/deskStore';

/** What the hall sees on the live feed: who qualified, or the bracket. */
export function FeedCard({ store, koOnly }: { store: TournamentSession; koOnly: boolean }) {
  const isBracket = store.broadcast === 'knockout';
  return (
    <Card glow={!isBracket}>
      <div className="bx-row bx-row--apart" style={{ gap: 'var(--space-3)' }}>
        <div className="bx-stack bx-stack--tight" style={{ flex: '1 1 280px', alignItems: 'flex-start' }}>
          <Badge tone={isBracket ? 'live' : 'accent'} solid>
            Live is showing · {isBracket ? 'Knockout bracket' : 'Qualifiers'}
          </Badge>
          <span>
            {isBracket
              ? 'The audience is watching the bracket.'
              : 'The feed and the wall still show the qualifiers — show the bracket before the first knockout match starts.'}
          </span>
        </div>
        {!isBracket && <Button onClick={() => store.setBroadcast('knockout')}>Show the bracket on the feed →</Button>}
        {isBracket && !koOnly && (
          // The second half of a double press on the button that stood here must not undo the first.
          <Button variant="ghost" size="sm" onClick={({ detail }) => detail < 2 && store.setBroadcast('cut')}>
            Back to the qualifiers
          </Button>
        )}
      </div>
    </Card>
  );
}
