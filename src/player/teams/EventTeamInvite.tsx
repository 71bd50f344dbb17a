/*
 * Shows one team's invitation at an event, with a note on what accepting would change and the
 * buttons to answer it. The outcome depends on whether the inviting team is checked in, whether
 * the player is on another team, and whether the player's own place is locked. Nothing is sent
 * from here: a press hands an action to take, and isBusy disables both buttons meanwhile.
 */
import type { EventTeamStatus } from '../../backend/teams/eventTeamStatus';
import { Button } from '../../kit/controls/Button';
import type { PanelEvent, TeamPreregAction } from './teamPreregSteps';

type EventTeamInviteProps = {
  invite: EventTeamStatus['invites'][number];
  event: PanelEvent;
  mine: EventTeamStatus | null;
  isBusy: boolean;
  take: (action: TeamPreregAction) => void;
};

/** A team of this event that wants the player. */
export function EventTeamInvite({ invite, event, mine, isBusy, take }: EventTeamInviteProps) {
  const { team, by, role, checkedIn } = invite;
  const { title, current, accepting } = event;
  // Locked means that accepting isn't offered, while declining still is. A registered player who
  // is checked in can't accept a team that is only pre-registered. If the inviting team is checked
  // in itself, the lock doesn't apply, since accepting then joins the team and not the lineup.
  const isLocked = mine?.registered === true && (mine.checkedIn || !mine.member || mine.moved) && !checkedIn;

  // The order matters: the first case needs both conditions, so it has to come before the two that
  // test one each.
  function note(): string | null {
    if (checkedIn && current !== null) {
      return `You're on ${current} for this event — joining ${team.name} takes you off it, and ${team.name} is already checked in, so you'd be in no lineup here (you're asked twice).`;
    }
    if (checkedIn) {
      const plays = mine?.checkedIn && mine.member ? ` You still play for ${mine.team?.name} here.` : '';
      return `Accepting joins ${team.name}, not ${title}'s lineup — you're not in it. The desk adds you if needed.${plays}`;
    }
    if (current !== null) {
      return `You're on ${current} for this event — joining ${team.name} moves you (you're asked twice).`;
    }
    return isLocked
      ? `You play for ${mine?.team?.name} here (checked in) — only the desk can change your team for this event.`
      : null;
  }

  const text = note();
  return (
    <section className="kvt-slot">
      <p>
        {by ? `@${by}` : 'A captain'} invited you to <strong>{team.name}</strong>
        {role === 'reserve' && ' (as reserve)'}
        {checkedIn ? ' — already checked in at the desk here.' : ' — pre-registered here.'}
      </p>
      {text && <p className="kvt-slot__note">{text}</p>}
      <div className="bx-row">
        {!isLocked && (
          <Button disabled={isBusy} onClick={() => take({ do: 'accept', invite })}>
            {current !== null
              ? `Move to ${team.name}…`
              : checkedIn
                ? 'Accept (team only)'
                : accepting
                  ? 'Accept & pick deck'
                  : 'Accept'}
          </Button>
        )}
        <Button variant="secondary" disabled={isBusy} onClick={() => take({ do: 'decline', team })}>
          Decline
        </Button>
      </div>
    </section>
  );
}
