/*
 * Draws the start page of the console, a header above the form for a new event. It keeps no state:
 * the session supplies this device's events with the actions to open and delete them, the account
 * decides the title and the button, and a new event goes up to the caller through `onCreate` or
 * `onCreatePhases`.
 */
import type { AuthApi } from '../../backend/useAuth';
import type { EventConfig } from '../../engine/model/event';
import type { FormatPlanInput } from '../../engine/presets/planEventFormat';
import { Button } from '../../kit/Button';
import type { TournamentSession } from '../store/deskStore';
import { BrandLine } from './BrandLine';
import { NewTournamentScreen } from './NewTournamentScreen';

type DashboardProps = {
  session: TournamentSession;
  auth: AuthApi;
  onSignIn: () => void;
  onCreate: (name: string, config: EventConfig) => void;
  onCreatePhases: (name: string, input: FormatPlanInput) => void;
};

export function Dashboard({ session, auth, onSignIn, onCreate, onCreatePhases }: DashboardProps) {
  // The header has three cases: a signed-in user can sign out, a guest can sign in where accounts
  // are enabled, and without accounts there is no button at all.
  return (
    <>
      <header style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
        <div style={{ flex: 1, minWidth: 0 }}>
          <BrandLine consoleName="Organizer Console" />
          <h1 style={{ margin: 0 }}>{auth.user ? 'Dashboard' : 'Get started'}</h1>
        </div>
        {auth.user ? (
          <Button variant="secondary" size="sm" onClick={() => void auth.signOut()}>
            Sign out
          </Button>
        ) : (
          auth.authEnabled && (
            <Button variant="secondary" size="sm" onClick={onSignIn}>
              Sign in
            </Button>
          )
        )}
      </header>
      <NewTournamentScreen
        onCreate={onCreate}
        onCreatePhases={onCreatePhases}
        cloudEnabled={session.cloudEnabled}
        localEvents={session.localEvents}
        onOpenLocal={(id) => void session.openLocal(id)}
        onDeleteLocal={(id) => void session.deleteLocal(id)}
      />
    </>
  );
}
