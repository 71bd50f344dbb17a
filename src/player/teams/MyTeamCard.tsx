/*
 * Shows the player's own team, the form for a new one, or the button that opens that form, below
 * the invitations received. Clicks and outside requests become actions for myTeamStep, whose
 * commands run through call, and the outcome returns to it as a further action. Team data comes
 * from one read, which is repeated on feed changes. Requests from outside and leaving first fetch
 * the team themselves and put the result into that read, so decisions rest on the server's present
 * answer instead of what was on screen.
 */
import { useRef, useState } from 'react';
import { notifyFeedChanged } from '../../backend/events/eventFeed';
import { fetchMyTeam, peekMyTeam, type MyTeam } from '../../backend/teams/myTeam';
import {
  acceptTeamInviteForEvent,
  leaveTeam,
  respondTeamInvite,
  whenFound,
  type JoinReply,
} from '../../backend/teams/playerTeams';
import { TEAM_SIZES } from '../../engine/model/event';
import { teamSizeLabel } from '../../engine/team/teamSizeLabel';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { openInView } from '../app/keepPlace';
import { useReadOnFeedChange } from '../app/useReadOnFeedChange';
import { MakeTeamForm } from './MakeTeamForm';
import { deckPlaces, IDLE, myTeamStep, type MyTeamAction, type MyTeamCommand } from './myTeamSteps';
import { PlayerTeamSection } from './PlayerTeamSection';
import { ReceivedInviteRow } from './ReceivedInviteRow';
import { useTeamRequests, type TeamRequest } from './teamRequests';
import { TEAMS_SHEET } from './teamsSheet';
import { lockOf, teamRefusal } from './teamTexts';
import { useSteps } from './useSteps';

/**
 * Turns a command into its request. Leaving has no reply of interest, so it resolves to the fixed
 * word 'left'; what remains after the two early returns is a join, which carries its step. A join
 * without a deck sends null as the deck id.
 */
function call(command: MyTeamCommand): Promise<string | JoinReply> {
  if (command.call === 'leave') return leaveTeam(command.team.id).then(() => 'left');
  // The override goes out only with a command that carries leaves. Without it the server gets
  // false and can still object.
  const override = command.leaves !== undefined;
  if (command.call === 'respond') return respondTeamInvite(command.invite.team.id, command.accept, override);
  const { invite, eventId, move } = command.step;
  const leaveEvent = move !== null;
  return acceptTeamInviteForEvent(invite.team.id, eventId, command.deck?.id ?? null, { override, leaveEvent });
}

/** The player's team, and the teams that want them. */
export function MyTeamCard() {
  injectStyleOnce('kvt-teams-style', TEAMS_SHEET);
  // A value peeked at beforehand lets the card draw at once; without one, data starts out
  // undefined and the short branch further down is drawn.
  const read = useRead(fetchMyTeam, peekMyTeam()?.value);
  useReadOnFeedChange(read.reload);
  /** The name of the team that is being made here; empty while none is sent. */
  const [making, setMaking] = useState<string | null>(null);
  /** A deck that was asked for from outside; each time anew. */
  const [wantedDeck, setWantedDeck] = useState({ event: '', n: 0 });
  // Both returns attach this ref, so a request that arrives before the first read can still scroll
  // to the card.
  const card = useRef<HTMLDivElement>(null);

  const [state, take] = useSteps(IDLE, myTeamStep, async (command, takeLate): Promise<MyTeamAction> => {
    try {
      return { do: 'replied', command, reply: await call(command) };
    } catch (error) {
      // An error need not be final: if whenFound comes up with the reply later, it enters the
      // steps as the same 'replied' action, after the refusal returned below.
      whenFound(error, (reply: string | JoinReply) => takeLate({ do: 'replied', command, reply }));
      return { do: 'refused', command, error };
    } finally {
      // Runs after failures too, since a request that got no answer may still have been carried
      // out. The notice makes this card read again.
      notifyFeedChanged();
    }
  });
  const say = (text: string, ok: boolean) => take({ do: 'say', ok, text });

  // Works on the team it has just fetched, not on read.data, which in this closure still holds the
  // value of the render that created it. If the fetch fails, the request ends with a message.
  async function answer(request: TeamRequest) {
    openInView(card.current, 'start');
    let my: MyTeam | null;
    try {
      // Who comes from a notice has not seen what it tells of.
      my = await fetchMyTeam({ fresh: 'show' in request });
    } catch (error) {
      return say(teamRefusal(error), false);
    }
    read.setData(() => my);
    const mine = my?.team ?? null;
    // Whoever asks for their team has done with the receipt of a new one, which would stand in its place.
    if (mine) setMaking(null);
    // The count makes a repeated request differ from the one before: asking for 'cup' twice gives
    // n 1 and then 2, and the section below mounts its deck card anew for each. An event that is
    // not among the deck places gets the message instead.
    if ('deck' in request) {
      const isMine = deckPlaces(mine).some(({ event }) => event === request.deck);
      if (isMine) return setWantedDeck(({ n }) => ({ event: request.deck, n: n + 1 }));
      return say(
        'That deck can only be changed at the desk now (your team is checked in, or the event changed).',
        false,
      );
    }
    // The read and the closed receipt above were all that was asked for. What goes on from here is
    // an accept request, matched by team id.
    if ('show' in request) return;
    const invite = my?.invites.find(({ team }) => team.id === request.accept);
    if (!invite) return say('That invitation is no longer open.', false);
    // Its row says why it can't be accepted.
    if (!lockOf(mine, invite)) take({ do: 'accept', invite, mine });
  }
  useTeamRequests((request) => void answer(request));

  /** Whoever is captain now, or the last player, is told what leaving does to the team. */
  async function leave() {
    try {
      const my = await fetchMyTeam({ fresh: true });
      read.setData(() => my);
      setMaking(null);
      // If the fresh read finds no team any more, nothing is left to leave, and the card simply
      // shows that.
      if (my?.team) take({ do: 'leave', team: my.team });
    } catch (error) {
      say(teamRefusal(error), false);
    }
  }

  const my = read.data;
  if (!my)
    return (
      <div ref={card}>
        {read.error !== null && <ReadTrouble read={read} text="Couldn't read your team — check your connection." />}
      </div>
    );
  const { team, invites } = my;
  // Its receipt stays until it is closed; whoever has joined another team sees that one.
  const isMaking = making !== null && (!team || (team.name === making && team.myRole === 'captain'));
  // Traced for a sent 'Quay Sharks': a read with that name and the captain role keeps the form and
  // its receipt, while 'Pier Owls' as player shows the team section. An opened form with nothing
  // sent holds an empty string, which is not null, so it stays while there is no team.
  return (
    <div ref={card} style={{ scrollMarginTop: 'var(--space-3)' }}>
      <Card title="⚑ My team">
        <div className="bx-stack">
          <ReadTrouble read={read} />
          {invites.map((invite) => (
            <ReceivedInviteRow key={invite.team.id} invite={invite} mine={team} state={state} take={take} />
          ))}
          {isMaking ? (
            <MakeTeamForm
              currentTeam={null}
              onSend={setMaking}
              onClose={() => setMaking(null)}
              onDone={(text) => {
                // Once the form is closed the card depends on its own read for the new team, so
                // the feed notice has to follow.
                setMaking(null);
                say(text, true);
                notifyFeedChanged();
              }}
            />
          ) : team ? (
            <PlayerTeamSection
              team={team}
              wantedDeck={wantedDeck}
              busy={state.busy}
              onLeave={leave}
              onChanged={(text, ok) => {
                // The section doesn't alter the team data it was given; the notice brings the
                // changed team back through the read.
                say(text, ok);
                notifyFeedChanged();
              }}
            />
          ) : (
            <>
              <p className="bx-hint">
                {invites.length > 0
                  ? 'Or start your own team.'
                  : `Make a ${TEAM_SIZES.map(teamSizeLabel).join(' or ')} team with players from any community — they join when they accept.`}
              </p>
              <Button variant={invites.length > 0 ? 'ghost' : 'primary'} onClick={() => setMaking('')}>
                Create a team
              </Button>
            </>
          )}
          {state.message && (
            <output key={state.message.text} className={classNames('kvt-said', state.message.ok && 'kvt-said--ok')}>
              {state.message.text}
            </output>
          )}
        </div>
      </Card>
    </div>
  );
}
