/*
 * Lets a player make a team, alone or together with its sign-up for an event, and then shows a
 * receipt. The fields live in local state; submit packs them into a command for useSteps, whose
 * callback sends it and reports either 'made' or 'refused'. A request that ended offline may still
 * have reached the server, so its name is remembered and the player's team is looked up before
 * that name is sent again. Once a reply is there, the receipt replaces the form.
 */
import { useRef, useState } from 'react';
import { OFFLINE } from '../../backend/client/request';
import { notifyFeedChanged } from '../../backend/events/eventFeed';
import { fetchMyTeam } from '../../backend/teams/myTeam';
import {
  createTeam,
  createTeamAndRegister,
  type CreateTeamReply,
  type NewMember,
} from '../../backend/teams/playerTeams';
import { TEAM_SIZES, type TeamSize } from '../../engine/model/event';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { teamSizeLabel } from '../../engine/team/teamSizeLabel';
import { Button } from '../../kit/controls/Button';
import { Tabs } from '../../kit/controls/Tabs';
import { TextField } from '../../kit/fields/TextField';
import { useAskBeforeLeaving } from '../../kit/hooks/useAskBeforeLeaving';
import { iconButtonStyle } from '../../kit/style/styleTokens';
import { errorMessageText } from '../../shared/errorMessage';
import { OpenedTitle } from '../app/OpenedTitle';
import { mayDrop } from '../profile/useLeaveQuestion';
import { makeTeamStep, NOT_MADE, type MakeTeamAction, type MakeTeamCommand } from './makeTeamSteps';
import { PlayerFinder } from './PlayerFinder';
import { TeamDeckChoice } from './TeamDeckChoice';
import { cleanName, isTeamName } from './teamRules';
import { inviteStatusText } from './teamTexts';
import { useDeckForEvent } from './useDeckForEvent';
import { useSteps } from './useSteps';

/**
 * Tab ids are strings, so the sizes are turned into text here and read back with asTeamSize when a
 * tab is chosen.
 */
export const TEAM_SIZE_TABS = TEAM_SIZES.map((size) => ({ id: String(size), label: teamSizeLabel(size) }));

type MakeTeamFormProps = {
  /** Signs the team up for it in the same step. */
  event?: { id: string; title: string; reserveRequired: boolean; teamSize: TeamSize };
  /** The team that the player is on now. */
  currentTeam: string | null;
  /** Told the name that is sent; an empty one when that was refused, or got no answer. */
  onSend?: (name: string) => void;
  onClose: () => void;
  onDone: (text: string) => void;
};

/**
 * With an event the size isn't passed on, and leaveEvent counts only there. The command built by
 * submit carries neither override nor leaveEvent.
 */
function make({ name, members, size, event, override, leaveEvent }: MakeTeamCommand): Promise<CreateTeamReply> {
  return event
    ? createTeamAndRegister(event.id, name, members, event.deckId, { override, leaveEvent })
    : createTeam(name, members, size, override);
}

/** The team of a try that got no answer, when it was made all the same. */
async function findMade(name: string): Promise<CreateTeamReply | null> {
  // Asks for a fresh copy, as one fetched before the try couldn't contain the new team.
  const team = (await fetchMyTeam({ fresh: true }))?.team;
  // The comparison is exact, so the name has to be the cleaned one that was sent. A player still
  // on an older team gets null here, and the team counts as not made.
  if (team?.name !== name) return null;
  // The player is left out by position: the receipt lists the others only.
  const others = team.members.filter(({ pos }) => pos !== team.myPos);
  const members = [
    ...others.map(({ handle, name: called }) => ({ handle, name: called, status: 'added' })),
    ...team.invites.map(({ handle }) => ({ handle, name: handle, status: 'invited' })),
  ];
  // Rebuilt from the team alone, which doesn't tell what team was left, so the receipt leaves out
  // that sentence.
  return { status: 'created', teamName: name, members, leftTeam: null };
}

/** A new team with the player as its captain. */
export function MakeTeamForm({ event, currentTeam, onSend, onClose, onDone }: MakeTeamFormProps) {
  // The name of the last try that ended offline. A ref is enough, since nothing on screen depends
  // on it. Another name doesn't match it and goes straight to make.
  const unanswered = useRef<string | null>(null);
  const [{ isBusy, error, made }, take] = useSteps(NOT_MADE, makeTeamStep, async (command): Promise<MakeTeamAction> => {
    onSend?.(command.name);
    try {
      // After an unanswered try with the same name, sending at once could be refused because the
      // team exists already. If the lookup finds none, the team is made as usual.
      const known = unanswered.current === command.name ? await findMade(command.name) : null;
      return { do: 'made', command, reply: known ?? (await make(command)) };
    } catch (reason) {
      // Only a lost connection leaves the outcome open; any other error is taken as the answer and
      // goes on to 'refused'.
      if (errorMessageText(reason) === OFFLINE) {
        unanswered.current = command.name;
        // The connection may still be down, so a failing lookup counts as "not found". The
        // original error is then reported, and the next press tries the lookup again.
        const known = await findMade(command.name).catch(() => null);
        if (known) return { do: 'made', command, reply: known };
      }
      // Takes back the name announced before the try.
      onSend?.('');
      return { do: 'refused', command, error: reason };
    } finally {
      // Not everybody presses "Done" before looking at the events.
      notifyFeedChanged();
    }
  });
  const [typed, setTyped] = useState('');
  const [chosenSize, setChosenSize] = useState<TeamSize>(3);
  // Entries may be a name without a handle, so a row is removed by object identity. Two entries
  // with the same name can therefore be removed one at a time.
  const [players, setPlayers] = useState<NewMember[]>([]);
  const [reserve, setReserve] = useState<NewMember | null>(null);
  const { playable, ...deckChoice } = useDeckForEvent();

  // The event's size wins over the chosen one, and the size tabs are shown only without an event.
  const size = event?.teamSize ?? chosenSize;
  // The captain is player 1 and isn't in the list: a team of 3 has 2 places to fill. The reserve
  // doesn't take one of them.
  const places = size - 1;
  const members = reserve ? [...players, reserve] : players;
  // Drops entries that have only a name. The handles keep picked players out of both finders and
  // decide whether the button speaks of invites.
  const listed = members.flatMap(({ handle }) => handle ?? []);
  // An event also needs a playable deck. Empty places or a missing reserve don't hold the team
  // back, as they can be filled later.
  const canSend = isTeamName(typed) && (!event || playable !== null) && !isBusy;

  // Once the team is made, leaving loses nothing, so the question stops. A changed size or deck
  // alone doesn't count as a change.
  const hasChanges = made === null && (typed !== '' || members.length > 0);
  useAskBeforeLeaving(hasChanges);

  // Has to stay below the hooks: React needs the same hooks in the same order on each render, also
  // after the form gives way to the receipt.
  if (made) return <MadeTeam event={event} size={size} made={made} onDone={onDone} />;

  const submit = () =>
    take({
      do: 'send',
      command: {
        name: cleanName(typed),
        members,
        size,
        event: event && playable ? { id: event.id, deckId: playable.id } : null,
      },
    });

  return (
    <form
      className="kvt-slot"
      onSubmit={(pressed) => {
        // Stops the browser from submitting the form itself, which would reload the page and lose
        // what was typed.
        pressed.preventDefault();
        if (canSend) submit();
      }}
    >
      <div className="kvt-slot__head">
        <OpenedTitle>{event ? 'Make a team' : 'Create a team'}</OpenedTitle>
      </div>
      {event && (
        <p className="kvt-slot__note">
          For {event.title} — {size} players
          {event.reserveRequired ? ' + a reserve (this event needs one)' : ' (+ an optional reserve)'}. You're player 1
          (★); the others join when they accept, and pick their own deck then.
        </p>
      )}
      <TextField
        label="Team name"
        hint="Unique across Korvanta — capitals, spaces and accents don’t count."
        placeholder="e.g. Harbour Spinners"
        maxLength={40}
        autoComplete="off"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      {!event && (
        <div className="kvt-group">
          <h5>Team size</h5>
          <Tabs
            items={TEAM_SIZE_TABS}
            value={String(size)}
            onChange={(id) => {
              // A size changed while a request is under way would no longer match what was sent.
              if (isBusy) return;
              setChosenSize(asTeamSize(id));
              // Cuts players who no longer fit, from the end: at size 3 the first two stay. The
              // reserve is kept.
              setPlayers(players.slice(0, asTeamSize(id) - 1));
            }}
          />
          <p className="kvt-formnote">
            {size} players + a reserve — for {size}v{size} events. A team signs up for events of its own size; you can
            switch it later while it fits.
          </p>
        </div>
      )}
      <div className="kvt-group">
        <h5>
          Invite players ({players.length}/{places}){!event && ' — optional'}
        </h5>
        <p>
          ★ You <span className="kvt-formnote">· player 1 (the captain)</span>
        </p>
        {players.map((player, at) => (
          <PickedPlayerRow
            key={at}
            p={player}
            onRemove={() => setPlayers(players.filter((other) => other !== player))}
          />
        ))}
        {players.length < places && (
          <PlayerFinder
            exclude={listed}
            busy={isBusy}
            onPick={(player) => setPlayers([...players, { ...player, role: 'player' }])}
            onPlain={(name) => setPlayers([...players, { name, role: 'player' }])}
          />
        )}
      </div>
      <div className="kvt-group">
        <h5>Reserve ({event?.reserveRequired ? 'required' : 'optional'})</h5>
        {reserve ? (
          <PickedPlayerRow p={reserve} onRemove={() => setReserve(null)} />
        ) : (
          <>
            <PlayerFinder
              placeholder="Find the reserve — name or @handle"
              exclude={listed}
              busy={isBusy}
              onPick={(player) => setReserve({ ...player, role: 'reserve' })}
              onPlain={(name) => setReserve({ name, role: 'reserve' })}
            />
            <p className="kvt-formnote">
              {event?.reserveRequired
                ? 'This event needs a reserve before the team is complete — invite one now, or later.'
                : `A ${size + 1}th player who can sub in — now or later.`}
            </p>
          </>
        )}
      </div>
      {event && (
        <div className="kvt-group">
          <h5>Your deck (1 per player)</h5>
          <TeamDeckChoice {...deckChoice} />
        </div>
      )}
      {currentTeam && (
        <p className="kvt-formnote">
          You're on {currentTeam}. A player is on one team at a time — making this one asks you first, then takes you
          off it.
        </p>
      )}
      {error && (
        <p role="alert" className="kvt-formnote kvt-formnote--error">
          {error}
        </p>
      )}
      <div className="bx-row">
        <Button type="submit" disabled={!canSend}>
          {isBusy
            ? '…'
            : event
              ? `Make + pre-register${listed.length > 0 ? ' + invite' : ''}`
              : listed.length > 0
                ? 'Create + send invites'
                : 'Create the team'}
        </Button>
        <Button type="button" variant="ghost" disabled={isBusy} onClick={() => (!hasChanges || mayDrop()) && onClose()}>
          Cancel
        </Button>
      </div>
    </form>
  );
}

function PickedPlayerRow({ p: { name, handle }, onRemove }: { p: NewMember; onRemove: () => void }) {
  return (
    <div className="kvt-member">
      <span>
        {name} <span className="kvt-formnote">{handle ? `@${handle}` : '· name only'}</span>
      </span>
      <button type="button" aria-label={`Remove ${name}`} style={iconButtonStyle} onClick={onRemove}>
        ×
      </button>
    </div>
  );
}

type MadeTeamProps = Pick<MakeTeamFormProps, 'event' | 'onDone'> & { size: TeamSize; made: CreateTeamReply };

function MadeTeam({ event, size, made, onDone }: MadeTeamProps) {
  const name = made.teamName || 'Your team';
  // For a size of 3 with a required reserve this reads "3 players and a reserve".
  const accepted = event?.reserveRequired ? `${size} players and a reserve` : `${size} players`;
  return (
    <div className="kvt-slot">
      <div className="kvt-slot__head">
        <OpenedTitle>{event ? 'Team pre-registered' : 'Team created'}</OpenedTitle>
      </div>
      <p className="kvt-slot__note">
        <strong>{name}</strong>
        {event
          ? ` is made and pre-registered for ${event.title} — you're the ★ captain. It is complete once ${accepted} have accepted; each one picks their deck when they accept.`
          : " is yours — you're the ★ captain. Invited players join when they accept."}
        {made.leftTeam && ` You left ${made.leftTeam}.`}
      </p>
      {made.members.map((member, at) => (
        <div key={at} className="kvt-member">
          <span>{member.handle ? `@${member.handle}` : member.name}</span>
          <span style={{ color: ['invited', 'added'].includes(member.status) ? 'var(--win)' : 'var(--text-2)' }}>
            {inviteStatusText(member.status)}
          </span>
        </div>
      ))}
      <Button
        onClick={() =>
          onDone(event ? `${name} is pre-registered — complete once your invites are accepted.` : `${name} is made.`)
        }
      >
        Done
      </Button>
    </div>
  );
}
