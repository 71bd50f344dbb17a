/*
 * Shows one invitation and lets the player answer it. The row works out from the invitation and
 * the player's present team whether accepting is possible, and offers the matching buttons.
 * Accepting first goes to the shared steps as an action; if they answer with a step for this team,
 * AcceptStep takes the place of the buttons, asks for a deck or a confirmation and sends the join.
 * Step and busy are shared by the rows, so one running request disables the buttons of them all.
 */
import type { PlayerTeam, ReceivedTeamInvite } from '../../backend/teams/myTeam';
import { Button } from '../../kit/controls/Button';
import { SavedTeamLogo } from '../../kit/people/SavedTeamLogo';
import type { InviteStep, MyTeamAction, MyTeamState } from './myTeamSteps';
import { TeamStatusChip } from './TeamStatusChip';
import { TeamDeckChoice } from './TeamDeckChoice';
import { isInviteFull } from './teamRules';
import { endingText, leaveTeamWarningText, lockOf, titlesOf } from './teamTexts';
import { useDeckForEvent } from './useDeckForEvent';

type ReceivedInviteRowProps = {
  invite: ReceivedTeamInvite;
  mine: PlayerTeam | null;
  state: MyTeamState;
  take: (action: MyTeamAction) => void;
};

/** A team that wants the player, with what an answer means. */
export function ReceivedInviteRow({ invite, mine, state: { step, busy }, take }: ReceivedInviteRowProps) {
  const { team, invitedBy, role, events, checkedInEvents } = invite;
  // A lock outranks a full team: its warning replaces the note about fullness. Either one removes
  // the accept button, while declining stays possible.
  const lock = lockOf(mine, invite);
  const isFull = isInviteFull(invite);
  // One open event among several is enough to ask for a deck. This only chooses the wording here;
  // whether a deck is really picked is up to step.pick.
  const asksDeck = events.some(({ open }) => open);
  // Without a step the left side is undefined and matches no team id. As a constant, the
  // comparison also tells TypeScript that step isn't null where AcceptStep is drawn.
  const isOpen = step?.invite.team.id === team.id;
  // Used both by the plain row and by the opened step, so a player can still decline after having
  // begun to accept.
  const decline = () => take({ do: 'decline', invite, mine });
  return (
    <section className="kvt-slot">
      <div className="kvt-teamhead">
        <SavedTeamLogo url={team.logoUrl} name={team.name} size={40} />
        <div>
          <strong>{team.name}</strong>
          <span className="kvt-teamline">
            <TeamStatusChip team={team} />
            {invitedBy ? `invited by @${invitedBy}` : 'invitation'}
            {role === 'reserve' && ' · as reserve'}
          </span>
        </div>
      </div>
      {events.length > 0 && (
        <p className="kvt-slot__note">
          Pre-registered for {titlesOf(events)}
          {asksDeck && !lock && ' — accepting asks for your deck'}
        </p>
      )}
      {lock ? (
        <p className="kvt-teamwarn">
          You play for {lock.team} at {lock.titles} (checked in at the desk) — only the desk can change your team there,
          so you can't join {team.name} until that event is over.
        </p>
      ) : (
        isFull && (
          <p className="kvt-slot__note">
            {team.name} is full — {team.teamSize} players and a reserve already joined. You can decline.
          </p>
        )
      )}
      {checkedInEvents.length > 0 && (
        <p className="kvt-slot__note">
          Checked in at {titlesOf(checkedInEvents)} — joining now doesn't put you in that lineup; the desk adds you if
          needed.
        </p>
      )}
      {isOpen ? (
        <AcceptStep step={step} mine={mine} busy={busy} take={take} onDecline={decline} />
      ) : (
        <div className="bx-row">
          {!lock && !isFull && (
            <Button disabled={busy !== null} onClick={() => take({ do: 'accept', invite, mine })}>
              {busy === team.id ? '…' : asksDeck ? 'Accept & pick deck' : 'Accept'}
            </Button>
          )}
          <Button variant="secondary" disabled={busy !== null} onClick={decline}>
            Decline
          </Button>
        </div>
      )}
    </section>
  );
}

type AcceptStepProps = {
  step: InviteStep;
  mine: PlayerTeam | null;
  busy: string | null;
  take: (action: MyTeamAction) => void;
  onDecline: () => void;
};

/**
 * The second stage of accepting. The step decides what it contains: a move brings the warning,
 * pick brings the deck choice, and both can stand together.
 */
function AcceptStep({ step, mine, busy, take, onDecline }: AcceptStepProps) {
  // A move that isn't null names the team to be left at the event. It is also what makes call send
  // leaveEvent with the join.
  const { invite, title, pick, move, late } = step;
  // Hooks must run on each render, so this one is called even when no deck is asked for.
  const { playable, ...choice } = useDeckForEvent();
  const team = invite.team.name;
  // Without pick, a playable deck that the hook happens to offer is not sent along, and the join
  // goes out with null. With pick, null instead means that the choice is unfinished, and the
  // button stays disabled. On that button a move comes before a deck: a step with both reads 'Yes,
  // move me'.
  const deck = pick ? playable : null;
  return (
    <>
      {move !== null && (
        <p className="kvt-teamwarn">
          {leaveTeamWarningText({ team: move, title, checkedIn: late }, team, endingText(mine, move))}
        </p>
      )}
      {pick && (
        <div className="kvt-group">
          <h5>🧩 Step 2 · Pick your deck for {title}</h5>
          <p className="kvt-formnote">
            {team} is pre-registered — pick the deck you'll play (1 per player). You can change it on your team card
            until the desk checks your team in.
          </p>
          <TeamDeckChoice {...choice} />
        </div>
      )}
      <div className="bx-row">
        <Button
          disabled={busy !== null || (pick && !deck)}
          onClick={() => take({ do: 'send', command: { call: 'join', step, mine, deck } })}
        >
          {busy === invite.team.id
            ? '…'
            : move !== null
              ? 'Yes, move me'
              : pick
                ? 'Join with this deck'
                : 'Accept + join'}
        </Button>
        <Button variant="secondary" disabled={busy !== null} onClick={() => take({ do: 'back' })}>
          Back
        </Button>
        <Button variant="ghost" disabled={busy !== null} onClick={onDecline}>
          Decline
        </Button>
      </div>
    </>
  );
}
