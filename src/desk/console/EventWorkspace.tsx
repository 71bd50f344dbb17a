import { useState } from 'react';
import type { AuthApi } from '../../backend/useAuth';
import { isTeamEvent } from '../../engine/team/teamEvent';
import { Badge } from '../../kit/Badge';
import { Button } from '../../kit/Button';
import { Card } from '../../kit/Card';
import { Tabs } from '../../kit/Tabs';
import { shortId } from '../../shared/texts';
import { KnockoutTab } from '../solo/knockout/KnockoutTab';
import { RosterTab } from '../solo/roster/RosterTab';
import { RoundsTab } from '../solo/rounds/RoundsTab';
import type { TournamentSession } from '../store/deskStore';
import { BrandLine } from './BrandLine';
import { shownSoloTab, soloTabs, stageOf, type SoloTab } from './workspaceTabs';

type EventWorkspaceProps = {
  session: TournamentSession;
  auth: AuthApi;
  onSignIn: () => void;
  tab: SoloTab;
  onTab: (tab: SoloTab) => void;
};

export function EventWorkspace({ session, tab, onTab }: EventWorkspaceProps) {
  const [reviewedEventId, setReviewedEventId] = useState<string | null>(null);
  const event = session.tournament!;
  const shown = shownSoloTab(event, tab);

  function proceedToKnockout() {
    if (event.rounds.every((round) => round.stage !== 'knockout')) session.setBroadcast('cut');
    onTab('knockout');
  }

  return (
    <>
      <header style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
        <div style={{ flex: 1, minWidth: 0 }}>
          <BrandLine consoleName="Organizer Console" />
          <h1 style={{ margin: 0, overflowWrap: 'anywhere' }}>{event.name}</h1>
          <span>{shortId(event.id)}</span> <Badge>{session.completed ? 'Completed' : stageOf(event)}</Badge>
        </div>
        <Button variant="secondary" size="sm" onClick={session.newEvent}>
          New
        </Button>
      </header>
      {isTeamEvent(event) ? (
        <Card>This is a team event. Team events can’t be run on this console yet.</Card>
      ) : (
        <>
          <Tabs items={soloTabs(event)} value={shown} onChange={(id) => onTab(id as SoloTab)} />
          {shown === 'players' && (
            <RosterTab
              session={session}
              onPrepareRounds={() => {
                setReviewedEventId(event.id);
                onTab('swiss');
              }}
              onBracketStarted={() => onTab('knockout')}
            />
          )}
          {shown === 'swiss' && (
            <RoundsTab
              session={session}
              preStartReviewed={reviewedEventId === event.id}
              onProceedKnockout={proceedToKnockout}
            />
          )}
          {shown === 'knockout' && <KnockoutTab session={session} onGoStart={() => onTab('players')} />}
        </>
      )}
    </>
  );
}
