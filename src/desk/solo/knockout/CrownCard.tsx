/*
 * Names the winner of the knockout and lets the desk crown them. The press runs through the synced
 * action, which passes its options on to crownChampion. Once the session's champion is the one
 * shown here, a badge with the points replaces the button.
 */
import type { Ref } from 'react';
import { findEntry } from '../../../engine/model/findInEvent';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { mayGoOn } from '../../views/score/mayLeaveCorrection';
import { focusStepHeadIfLost, StepTitle } from '../../views/stepHead';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { ActionLine } from './ActionLine';

export type NextStepProps = {
  session: TournamentSession;
  /** The button that leads on. A double press on what led to it must not press it too. */
  buttonRef: Ref<HTMLButtonElement>;
};

export function CrownCard({ session, championId, buttonRef }: NextStepProps & { championId: string }) {
  const event = session.tournament;
  // Only a missing value becomes 4; a configured 0 stays 0.
  const points = event.config.championshipPoints ?? 4;
  const { isBusy, refusal, run } = useSyncedAction();
  // A dash stands in for an id without an entry, in the heading as well as in the question about
  // going on alone.
  const champion = findEntry(event, championId)?.displayName ?? '—';
  const badge = (
    <Badge tone="accent" solid>
      Champion
    </Badge>
  );
  const name = (
    <strong
      style={{
        fontFamily: 'var(--font-display)',
        // The longest word of a name fits a phone.
        fontSize: 'min(var(--text-3xl), 7.5vw)',
        lineHeight: 1.1,
        overflowWrap: 'anywhere',
        textTransform: 'uppercase',
      }}
    >
      <StepTitle>{champion}</StepTitle>
    </strong>
  );
  // Badge or button is chosen by comparing the two ids, not by asking whether there is a champion
  // at all. If the session holds a different champion, the button stays, so that the one shown can
  // still be crowned.
  return (
    <Card glow accentEdge>
      <ActionLine badge={badge} text={name}>
        {session.championId === championId ? (
          <Badge tone="win">+{points} championship pts awarded</Badge>
        ) : (
          <Button
            ref={buttonRef}
            size="lg"
            disabled={isBusy}
            onClick={({ detail }) =>
              detail < 2 &&
              mayGoOn() &&
              run((options) => session.crownChampion(championId, options), goAloneQuestion(`Crown ${champion}`)).then(
                focusStepHeadIfLost,
              )
            }
          >
            {isBusy ? 'Syncing every desk…' : `Crown & award ${points} pts`}
          </Button>
        )}
      </ActionLine>
      <Refusal text={refusal} />
    </Card>
  );
}
