import { useEffect, useState } from 'react';
import type { MyCommunity } from '../../backend/communities/communities';
import { Button } from '../../kit/controls/Button';
import type { Read } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { KeptPart } from '../app/KeptPart';
import { CommunityBrowser } from './CommunityBrowser';
import { CommunityPage } from './CommunityPage';
import { JoinRequests } from './JoinRequests';

/** No slug has a "/": the list of all communities, also for who belongs to one. */
const BROWSE = '/';

type CommunityTabProps = {
  community: Read<MyCommunity | null>;
  /** The community that is shown; the player's own one by itself. */
  at: string | undefined;
  onOpen: (at: string) => void;
  onOpenPlayer: (handle: string) => void;
};

/** The player's community, or all there are. */
export default function CommunityTab({ community, at, onOpen, onOpenPlayer }: CommunityTabProps) {
  const mine = community.data;
  // Who leaves their community still sees its page, until the next visit.
  const [own, setOwn] = useState(mine?.slug);
  if (mine && mine.slug !== own) setOwn(mine.slug);
  useEffect(() => () => setOwn(undefined), []);
  const slug = at === BROWSE ? undefined : (at ?? own);
  if (mine === undefined && slug === undefined && at === undefined) {
    return community.error ? <ReadTrouble read={community} /> : <p className="kvt-empty">Loading…</p>;
  }
  return (
    <>
      {/* Otherwise the page or the list below says that nothing can be reached. */}
      {mine === undefined && <ReadTrouble read={community} />}
      <JoinRequests />
      {slug && (
        <CommunityPage
          key={slug}
          slug={slug}
          community={community}
          onOpenPlayer={onOpenPlayer}
          onBrowse={() => onOpen(BROWSE)}
        />
      )}
      <KeptPart isOpen={!slug}>
        {mine ? (
          <Button variant="ghost" style={{ alignSelf: 'flex-start' }} onClick={() => onOpen(mine.slug)}>
            ← Back to {mine.name}
          </Button>
        ) : (
          <Card title="Find your community">
            <p className="bx-hint">
              Join one to appear on its leaderboard, earn ranked season points, and rep your team. You represent one
              community at a time.
            </p>
          </Card>
        )}
        <CommunityBrowser onOpen={onOpen} />
      </KeptPart>
    </>
  );
}
