import { useRef, useState } from 'react';
import { listOrgTournaments } from '../../backend/tournaments';
import { useAuth } from '../../backend/useAuth';
import type { EventConfig } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import { planEventFormat, type FormatPlanInput } from '../../engine/presets/planEventFormat';
import { CenteredNote, PageFrame } from '../../kit/PageFrame';
import { normalizeName } from '../../shared/texts';
import { randomDrawId } from '../store/randomDrawId';
import { useTournament } from '../store/useTournament';
import { Dashboard } from './Dashboard';
import { EventWorkspace } from './EventWorkspace';
import type { SoloTab } from './workspaceTabs';

type ConsoleAppProps = {
  /** Leaves local mode for the sign-in screen. */
  onSignIn: () => void;
};

/** The organizer's console: the dashboard, or the workspace of the event that is open. */
export default function ConsoleApp({ onSignIn }: ConsoleAppProps) {
  const auth = useAuth();
  const session = useTournament(auth.session?.user.id ?? null);
  const [tab, setTab] = useState<SoloTab>('players');
  const creating = useRef(false);

  async function isTitleTaken(name: string): Promise<boolean> {
    const wanted = normalizeName(name);
    const isSame = (event: { name: string }) => normalizeName(event.name) === wanted;
    if (session.localEvents.some(isSame)) return true;
    if (!session.cloudEnabled || !session.orgId) return false;
    // Without an answer the event is created all the same: a hall without internet must not wait.
    return (await listOrgTournaments(session.orgId).catch(() => [])).some(isSame);
  }

  async function createEvent(name: string, config: EventConfig, ops?: OpDraft[]) {
    if (creating.current) return;
    creating.current = true;
    try {
      const question = `An event named “${name.trim()}” already exists. Events with the same title are easy to mix up — adding the date or a number keeps them apart.\n\nCreate it with this exact title anyway?`;
      if ((await isTitleTaken(name)) && !window.confirm(question)) return;
      session.create(name, config, ops);
      setTab('players');
    } finally {
      creating.current = false;
    }
  }

  function createPhasedEvent(name: string, input: FormatPlanInput) {
    const plan = planEventFormat(input, () => randomDrawId(Math.random));
    if (plan.kind === 'phases') void createEvent(name, plan.config, plan.ops);
    else window.alert(plan.reason ?? 'That format cannot be created here.');
  }

  if (!session.loaded) return <CenteredNote>Loading…</CenteredNote>;
  return (
    <PageFrame>
      {session.tournament ? (
        <EventWorkspace session={session} auth={auth} onSignIn={onSignIn} tab={tab} onTab={setTab} />
      ) : (
        <Dashboard
          session={session}
          auth={auth}
          onSignIn={onSignIn}
          onCreate={(name, config) => void createEvent(name, config)}
          onCreatePhases={createPhasedEvent}
        />
      )}
    </PageFrame>
  );
}
