/*
 * Lists the pending invitations of a team and lets its manager take one back or add another
 * player. Members and invitations together decide whether there is room and whether the next one
 * is the reserve. Each change goes through one runner, which blocks the controls while it works
 * and reports the outcome to the parent as a text with a success flag. The lists come from the
 * parent, so a change shows up here once it passes in new ones.
 */
import { useState } from 'react';
import { addTeamMember, cancelTeamInvite, whenFound } from '../../backend/teams/playerTeams';
import type { TeamRole } from '../../backend/teams/teamRegistrations';
import type { TeamSize } from '../../engine/model/event';
import { iconButtonStyle } from '../../kit/style/styleTokens';
import { PlayerFinder } from './PlayerFinder';
import { teamCapacity } from './teamRules';
import { asSentence, inviteStatusText, teamRefusal } from './teamTexts';

type PendingInvite = { handle: string; displayName: string | null; role: TeamRole };
/**
 * A member added as a plain name may have no handle; such entries are skipped when the finder is
 * told whom to exclude.
 */
type Member = { handle: string | null; role: TeamRole };

type TeamInviteManagerProps = {
  team: { id: string; status: string };
  size: TeamSize;
  members: readonly Member[];
  /** Those that wait for an answer. */
  invites: readonly PendingInvite[];
  /** Who accepts picks a deck for an event at once. */
  accepting?: boolean;
  onChanged: (text: string, ok: boolean) => void;
};

/**
 * Replies that count as success. Another status is turned into a sentence and reported as a
 * failure, so a new kind of success has to be added here.
 */
const SUCCESS = ['', 'invited', 'added', 'cancelled'];

export const PendingInviteText = ({ handle, displayName, role }: PendingInvite) => (
  <span>
    ⏳ {displayName || handle}{' '}
    <span className="kvt-formnote">
      @{handle} · not accepted yet{role === 'reserve' && ' · reserve'}
    </span>
  </span>
);

/** Who is asked to join a team, and whom else to ask. */
export function TeamInviteManager(props: TeamInviteManagerProps) {
  const { team, size, members, invites, accepting = false, onChanged } = props;
  const [isBusy, setBusy] = useState(false);
  // Pending invitations take up places like members do: four members and two invitations count as
  // six roles.
  const roles = [...members, ...invites].map(({ role }) => role);
  const { official, full, nextIsReserve } = teamCapacity(team.status, roles, size);
  const role = nextIsReserve ? 'reserve' : 'player';

  // `work` answers with a status or throws, and `done` is the text for success. After a throw the
  // parent may hear twice: first the refusal, then `done` with a success flag if `whenFound` calls
  // back. The parent must accept that second report, which can replace the first.
  async function run(work: () => Promise<string>, done: string) {
    setBusy(true);
    try {
      const status = await work();
      if (SUCCESS.includes(status)) onChanged(done, true);
      else onChanged(asSentence(inviteStatusText(status)), false);
    } catch (error) {
      onChanged(teamRefusal(error), false);
      whenFound(error, () => onChanged(done, true));
    }
    setBusy(false);
  }

  return (
    <div className="bx-stack bx-stack--tight">
      {invites.map((invite) => (
        <div key={invite.handle} className="kvt-member">
          <PendingInviteText {...invite} />
          <button
            type="button"
            aria-label={`Take back the invitation to @${invite.handle}`}
            disabled={isBusy}
            style={iconButtonStyle}
            onClick={() => {
              // The question comes before `run`, so saying no leaves the controls free and reports
              // nothing.
              if (!window.confirm(`Take back the invitation to @${invite.handle}?`)) return;
              void run(() => cancelTeamInvite(team.id, invite.handle), `Invitation to @${invite.handle} taken back.`);
            }}
          >
            ×
          </button>
        </div>
      ))}
      {full ? (
        <p className="kvt-formnote">
          {official
            ? 'The team is full (6 players, pending invites included)'
            : `The team is full — ${size} players and a reserve (pending invites count)`}{' '}
          — take an invitation back to swap.
        </p>
      ) : (
        <>
          <p className="kvt-formnote">
            {nextIsReserve ? 'Add the reserve' : 'Swap or add a player'} — they join when they accept
            {accepting && ' (and pick their deck)'}.
          </p>
          <PlayerFinder
            busy={isBusy}
            placeholder={nextIsReserve ? 'Invite the reserve — name or @handle' : undefined}
            exclude={[...members, ...invites].flatMap(({ handle }) => handle ?? [])}
            onPick={({ handle }) =>
              void run(
                () => addTeamMember(team.id, { handle, role }),
                `Invited @${handle} — they join when they accept.`,
              )
            }
            onPlain={(name) => void run(() => addTeamMember(team.id, { name, role }), `${name} added as a name.`)}
          />
        </>
      )}
    </div>
  );
}
