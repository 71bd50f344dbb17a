import { useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';
import { rosterSize } from '../draft/teamDraft';
import { PasteTeamsDialog } from './PasteTeamsDialog';

type TeamsTabProps = {
  t: EventState;
  store: TournamentSession;
  /** The tab of the phase that comes next. */
  onNext: { label: string; go: () => void };
};

export function TeamsTab({ t, store }: TeamsTabProps) {
  const [isPasting, setIsPasting] = useState(false);
  const regNo = registrationNumbers(t.players);
  const teams = t.players.filter(({ id }) => findTeam(t, id));
  const paste = (
    <Button size="sm" variant="secondary" onClick={() => setIsPasting(true)}>
      Paste a list
    </Button>
  );
  return (
    <Card title={`Teams · ${teams.length}`} action={t.rounds.length === 0 && paste}>
      {teams.map(({ id }) => (
        <div key={id} className="bx-row">
          <EntryLabel t={t} id={id} regNo={regNo} />
          {findTeam(t, id)!
            .members.map(({ name }) => name)
            .join(', ')}
        </div>
      ))}
      {isPasting && <PasteTeamsDialog t={t} store={store} size={rosterSize(t)} onClose={() => setIsPasting(false)} />}
    </Card>
  );
}
