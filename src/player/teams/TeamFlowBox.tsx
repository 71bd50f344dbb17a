/*
 * Asks for the final confirmation before a player registers their team, changes their deck or
 * accepts an invitation. The flow decides the title, whether a deck must be picked and which
 * command the main button sends. Nothing is sent from here directly: the buttons hand actions to
 * `take`, and the busy flag and the error come back in through the state. An acceptance that gives
 * up a place with another team also gets a warning, built from a fresh read of the player's team.
 */
import type { Deck } from '../../backend/players/playerDecks';
import type { EventTeamStatus } from '../../backend/teams/eventTeamStatus';
import { fetchMyTeam, peekMyTeam } from '../../backend/teams/myTeam';
import type { TeamSize } from '../../engine/model/event';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { OpenedTitle } from '../app/OpenedTitle';
import { TeamDeckChoice } from './TeamDeckChoice';
import {
  needsDeck,
  type AcceptFlow,
  type Flow,
  type PanelEvent,
  type TeamPreregAction,
  type TeamPreregCommand,
  type TeamPreregState,
} from './teamPreregSteps';
import { endingText, leaveTeamWarningText } from './teamTexts';
import { useDeckForEvent } from './useDeckForEvent';

type TeamFlowBoxProps = {
  flow: Flow;
  event: PanelEvent;
  size: TeamSize;
  mine: EventTeamStatus | null;
  state: Pick<TeamPreregState, 'isBusy' | 'error'>;
  take: (action: TeamPreregAction) => void;
};

/** The last look before a player's place at the event changes: with which deck, and what it costs. */
export function TeamFlowBox({ flow, event, size, mine, state: { isBusy, error }, take }: TeamFlowBoxProps) {
  // The hook runs for each flow, since hooks can't be called conditionally. If no deck is asked
  // for, its result is ignored and the command gets null instead.
  const { playable, ...choice } = useDeckForEvent(mine?.myDeckId);
  const isPicking = needsDeck(flow, event);
  // Copying `move` after the null check gives the object a type in which it is a string, as the
  // warning requires. Null here means that no other place is given up.
  const moves = flow.name === 'accept' && flow.move !== null ? { ...flow, move: flow.move } : null;
  const command = commandOf(flow, mine, isPicking ? playable : null);
  const texts = {
    register: [`Pre-register ${mine?.team?.name ?? 'your team'}`, 'Pre-register'],
    deck: ['Change your deck', 'Save deck'],
    accept: flow.name === 'accept' ? [`Join ${flow.team.name}`, 'Accept + join'] : [],
  };
  // A move has its own wording and goes before the table. The panel opens this box neither for
  // "idle" nor for "make", which have no entry in it.
  const [title, action] = moves
    ? [`Move to ${moves.team.name}`, 'Yes, move me']
    : texts[flow.name as keyof typeof texts];
  return (
    <div className="kvt-slot" style={moves ? { borderColor: 'var(--accent-line)' } : undefined}>
      <div className="kvt-slot__head">
        <OpenedTitle>{title}</OpenedTitle>
      </div>
      {moves && <MoveWarning {...moves} />}
      {isPicking && (
        <>
          <p className="kvt-slot__note">
            1 deck per player at a {size}v{size} event — you can change it until the desk checks your team in.
          </p>
          <TeamDeckChoice {...choice} />
        </>
      )}
      {error && (
        <p role="alert" className="kvt-said">
          {error}
        </p>
      )}
      <div className="bx-row">
        <Button
          disabled={isBusy || !command || (isPicking && !playable)}
          onClick={() => command && take({ do: 'send', command })}
        >
          {isBusy ? '…' : action}
        </Button>
        <Button variant="secondary" disabled={isBusy} onClick={() => take({ do: 'open', flow: { name: 'idle' } })}>
          Back
        </Button>
        {flow.name === 'accept' && (
          <Button variant="ghost" disabled={isBusy} onClick={() => take({ do: 'decline', team: flow.team })}>
            Decline
          </Button>
        )}
      </div>
    </div>
  );
}

/** Others may have left since it was read last. */
const readTeamNow = () => fetchMyTeam({ fresh: true });

function MoveWarning({ team, move, late, title }: AcceptFlow & { move: string }) {
  // The warning starts from the team that was peeked at, if there is one, so it has something to
  // show before the fresh read answers.
  const { data: my } = useRead(readTeamNow, peekMyTeam()?.value);
  const ending = endingText(my?.team ?? null, move);
  return (
    <p className="kvt-teamwarn">{leaveTeamWarningText({ team: move, title, checkedIn: late }, team.name, ending)}</p>
  );
}

function commandOf(flow: Flow, mine: EventTeamStatus | null, deck: Deck | null): TeamPreregCommand | null {
  // Accepting yields a command even without a deck, which is why the button checks separately that
  // a deck was picked when one is needed. The two other flows yield null until there is a deck,
  // and registering needs a team too.
  if (flow.name === 'accept') return { call: 'accept', team: flow.team, deck, leaveEvent: flow.move !== null };
  if (!deck) return null;
  if (flow.name === 'deck') return { call: 'deck', deck };
  return mine?.team ? { call: 'register', team: mine.team, deck } : null;
}
