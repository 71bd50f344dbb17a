/*
 * A search field for finding a player, followed by buttons that invite the picked account in a
 * role. Typing feeds the search, picking a hit fills the field and brings up the buttons, and a
 * button hands the account to onInvite. Field and pick are emptied only when the caller reports
 * success.
 */
import { useState } from 'react';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import type { StaffTeamView, TeamRole } from '../../../backend/teams/teamRegistrations';
import { Button } from '../../../kit/controls/Button';
import { canonHandle } from '../../../shared/canonHandle';
import { PlayerSearchList } from '../search/PlayerSearchList';
import { useCachedAccountSearch, usePlayerSearch, type SearchAccounts } from '../search/usePlayerSearch';

type InviteToTeamProps = {
  view: StaffTeamView;
  search: SearchAccounts | null;
  busy: boolean;
  /** Whether it was done: the field is then free for the next one. */
  onInvite: (account: AccountSummary, role: TeamRole, direct: boolean) => Promise<boolean>;
};

/** Finds a player and invites them; an administrator may add them without their acceptance. */
export function InviteToTeam({ view, search, busy, onInvite }: InviteToTeamProps) {
  const { admin, members, pendingInvites } = view;
  const [text, setText] = useState('');
  // Set only while the field still shows the picked player; the buttons below depend on it.
  const [picked, setPicked] = useState<AccountSummary | null>(null);
  const hits = usePlayerSearch(text, useCachedAccountSearch(search));

  const noteFor = ({ handle }: AccountSummary) => {
    // Both handles go through canonHandle, so two spellings with the same canonical form count as
    // the same player.
    const is = (one: { handle: string | null }) => canonHandle(one.handle ?? '') === canonHandle(handle);
    // Membership is tested before open invitations, so someone found in both lists is shown as
    // being on the team.
    if (members.some(is)) return { text: 'already on this team', block: true };
    return pendingInvites.some(is) ? { text: 'already invited', block: true } : null;
  };
  // Setting the text from here doesn't trigger the input's change handler, so the pick isn't
  // cleared again and no new search is started.
  function pick(account: AccountSummary) {
    setPicked(account);
    setText(`${account.displayName} @${account.handle}`);
  }
  async function invite(role: TeamRole, direct = false) {
    // The buttons exist only while an account is picked, which is what the assertion relies on.
    // After a false answer both the text and the pick stay, so the invitation can be tried again
    // without a new search.
    if (!(await onInvite(picked!, role, direct))) return;
    setPicked(null);
    setText('');
  }
  // The list and the keyboard handler both use noteFor, so they judge an account by the same rule.
  // Only the two administrator buttons pass direct as true, which adds the player without an
  // acceptance.
  return (
    <>
      <input
        className="bx-input"
        aria-label="Find a player"
        placeholder="Find a player by name or @handle…"
        autoComplete="off"
        value={text}
        onChange={(event) => {
          // Any edit drops the pick; otherwise the buttons could invite the earlier player while
          // the field names someone else.
          setText(event.target.value);
          setPicked(null);
          hits.onType(event.target.value);
        }}
        onKeyDown={(event) => hits.onKeyDown(event, pick, (account) => !noteFor(account)?.block)}
        onFocus={hits.reopen}
        onBlur={hits.close}
      />
      <PlayerSearchList s={hits} onPick={pick} noteFor={noteFor} noMatchText="No Korvanta player matches." />
      {picked && (
        <div className="bx-row">
          <Button size="sm" disabled={busy} onClick={() => void invite('player')}>
            Invite as a player
          </Button>
          <Button size="sm" variant="secondary" disabled={busy} onClick={() => void invite('reserve')}>
            Invite as the reserve
          </Button>
          {admin && (
            <>
              <Button size="sm" variant="ghost" disabled={busy} onClick={() => void invite('player', true)}>
                Add as a player (admin · no acceptance)
              </Button>
              <Button size="sm" variant="ghost" disabled={busy} onClick={() => void invite('reserve', true)}>
                Add as the reserve (admin)
              </Button>
            </>
          )}
        </div>
      )}
    </>
  );
}
