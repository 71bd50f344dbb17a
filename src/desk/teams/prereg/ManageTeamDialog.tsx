import { useCallback, useEffect, useState } from 'react';
import { uploadImage } from '../../../backend/client/uploads';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import {
  fetchStaffTeamView,
  listStaffTeamMemberDecks,
  patchTeam,
  staffCancelTeamInvite,
  staffInviteToTeam,
  staffSetTeamDeck,
  staffSetTeamRole,
  teamErrorMessage,
  type DeckRef,
  type StaffTeamResult,
  type StaffTeamView,
  type TeamRole,
} from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { usePartsIndex } from '../../../gear/usePartsIndex';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { ImageUrlField } from '../../../kit/fields/ImageUrlField';
import { TextField } from '../../../kit/fields/TextField';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import {
  errorTextStyle,
  noticeBoxStyle,
  positiveTextStyle,
  subheadStyle,
  warningTextStyle,
} from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { cleanMemberDeck } from '../draft/memberDecks';
import { PlayerSearchList } from '../search/PlayerSearchList';
import { useCachedAccountSearch, usePlayerSearch } from '../search/usePlayerSearch';
import { eventNow } from './applyOnlineDecks';
import { ManageMemberCard } from './ManageMemberCard';
import { teamActionText } from './teamActionText';

const SHEET = `
.bx-seats { display: grid; gap: var(--space-2); margin: 0; padding: 0; list-style: none; }
.bx-seat { display: grid; gap: 6px; padding: var(--space-3); border: 1px solid var(--line); border-left: 3px solid var(--line-strong); border-radius: var(--radius-md); }
.bx-seat--captain { border-left-color: var(--accent-text); }
.bx-seat--player { border-left-color: var(--steel); }
`;

const TOO_OLD_TEXT = 'Managing a team here needs the latest server update (0145).';
const ROLE_WORDS = { captain: 'the ★ captain', reserve: 'the reserve', player: 'a player' };

type ManageTeamDialogProps = {
  t: EventState;
  store: TournamentSession;
  postId: string;
  teamId: string;
  /** The entry that it is on the Teams list. */
  entry: string | null;
  onClose: () => void;
  onChanged: (text: string) => void;
};

/** Changes of a team that signed up online, as its event's staff may make them. */
export function ManageTeamDialog(props: ManageTeamDialogProps) {
  const { t, store, postId, teamId, onClose, onChanged } = props;
  injectStyleOnce('bx-seats-style', SHEET);
  const [view, setView] = useState<StaffTeamView | null | undefined>();
  const [error, setError] = useState<string | null>(null);
  const [result, setResult] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const [picker, setPicker] = useState<{ handle: string; decks: DeckRef[] | null } | null>(null);
  const [name, setName] = useState('');
  const [logo, setLogo] = useState('');
  const [text, setText] = useState('');
  const [picked, setPicked] = useState<AccountSummary | null>(null);
  const index = usePartsIndex();
  const hits = usePlayerSearch(text, useCachedAccountSearch(store.cloudEnabled ? store.searchAccounts : null));

  const read = useCallback(
    () =>
      fetchStaffTeamView(postId, teamId).then(
        (found) => {
          setView(found);
          if (!found) return;
          setName(found.team.name);
          setLogo(found.team.logoUrl ?? '');
        },
        (reason: unknown) => {
          setError(teamErrorMessage(reason));
          setView((known) => known ?? null);
        },
      ),
    [postId, teamId],
  );
  useEffect(() => void read(), [read]);

  if (!view) {
    return (
      <ModalDialog title="Manage team" width={720} onClose={onClose}>
        {view === undefined ? (
          <p className="bx-hint">Loading the team…</p>
        ) : (
          <p style={errorTextStyle}>{error ?? TOO_OLD_TEXT}</p>
        )}
      </ModalDialog>
    );
  }

  const { team, admin, teamSize, members, pendingInvites } = view;
  const entryId = view.entryId ?? props.entry;
  const isListed = entryId !== null && findTeam(t, entryId) !== undefined && !isOutOfEvent(t, entryId);
  const no = entryId === null ? undefined : registrationNumbers(t.players).get(entryId);
  const label = no ? `T${no}` : null;
  const checkedIn = view.checkedInAt !== null;
  const locked = view.round1 || view.finished || t.rounds.length > 0;
  const official = team.status === 'active';
  const seats = official ? 6 : teamSize + 1;
  const taken = members.length + pendingInvites.length;
  /** What changes on the server changes here too, while the roster is still open. */
  async function findOpenEntry(id: string | null) {
    const event = id && (await eventNow(store, t));
    return event && event.rounds.length === 0 && !isOutOfEvent(event, id) ? findTeam(event, id) : undefined;
  }
  const findCheckedInEntry = async () => (checkedIn ? findOpenEntry(entryId) : undefined);

  async function run(change: () => Promise<{ text: string; unchecked?: StaffTeamResult['unchecked'] }>) {
    setBusy(true);
    setError(null);
    setResult(null);
    try {
      let { text: done, unchecked } = await change();
      if (unchecked) {
        const unlisted = unchecked.entry ?? entryId;
        if (await findOpenEntry(unlisted)) store.team.removeBeforeStart(unlisted!);
        void store.officialTeams.refresh();
        done += ` ${team.name} is back in Pre-registered — check it in again when it is complete.`;
      }
      setResult(done);
      onChanged(done);
      await read();
    } catch (reason) {
      setError(teamErrorMessage(reason));
    } finally {
      setBusy(false);
    }
  }

  function mayUncheck(action: string): boolean {
    if (!checkedIn) return true;
    const as = label ? ` as ${label}` : '';
    const off = isListed ? ` ${label ?? 'its entry'} comes off the Teams list, and` : '';
    return window.confirm(
      `${team.name} is checked in${as}.\n\n${action} changes its members, so it goes back to Pre-registered:${off} it must be checked in again — complete, with everyone accepted.\n\nContinue?`,
    );
  }

  function setRole(member: StaffTeamView['members'][number], role: TeamRole) {
    if (!mayUncheck(`Making ${member.name} ${ROLE_WORDS[role]}`)) return;
    void run(async () => {
      const { status, unchecked } = await staffSetTeamRole(postId, teamId, member.pos, role);
      const done = status === 'updated';
      const said = done
        ? `${member.name} is ${ROLE_WORDS[role]} now ✓ (told)`
        : `${member.name}: ${teamActionText(status)}`;
      return { text: said, unchecked };
    });
  }

  function invite(role: TeamRole, direct = false) {
    if (!picked || (direct && !mayUncheck(`Adding ${picked.displayName} (no acceptance)`))) return;
    const { handle, displayName } = picked;
    void run(async () => {
      const { status, unchecked, onTeam } = await staffInviteToTeam(postId, teamId, handle, role, direct);
      const invited = status === 'invited';
      if (invited || status === 'added') {
        setPicked(null);
        setText('');
      }
      const moves = invited && onTeam ? ` They're on ${onTeam} now — accepting moves them.` : '';
      const late =
        invited && checkedIn
          ? ` (Checked in: when they accept they join the team, not ${label ?? 'its'} lineup — Edit ${label ?? 'the entry'} to add them.)`
          : '';
      return { text: `${displayName} (@${handle}): ${teamActionText(status)}${moves}${late}`, unchecked };
    });
  }

  async function openDecks(handle: string) {
    if (picker?.handle === handle) return setPicker(null);
    setPicker({ handle, decks: null });
    try {
      const decks = await listStaffTeamMemberDecks(postId, teamId, handle);
      setPicker((now) => (now?.handle === handle ? { handle, decks } : now));
    } catch (reason) {
      setError(teamErrorMessage(reason));
      setPicker((now) => (now?.handle === handle ? null : now));
    }
  }

  function setDeck(member: StaffTeamView['members'][number], deck: DeckRef) {
    const handle = canonHandle(member.handle ?? '');
    void run(async () => {
      const { status } = await staffSetTeamDeck(postId, teamId, handle, deck.id);
      if (status !== 'set') return { text: `${member.name}: ${teamActionText(status)}` };
      setPicker(null);
      const entryMembers = (await findCheckedInEntry())?.members ?? [];
      const plays = entryMembers.some((one) => canonHandle(one.handle ?? '') === handle);
      if (plays) {
        const combos = cleanMemberDeck(deck.combos, index.integrated);
        store.team.updateTeam(entryId!, {
          members: entryMembers.map((one) =>
            canonHandle(one.handle ?? '') === handle ? { ...one, deck: combos } : one,
          ),
        });
      }
      const too = plays ? ` — on ${label ?? 'its entry'} too` : '';
      return { text: `${member.name} plays “${deck.name}” here ✓${too} (they were told)` };
    });
  }

  const rename = () =>
    void run(async () => {
      const answer = await patchTeam(teamId, { name: name.trim() });
      if (answer.status === 'updated' && answer.name && (await findCheckedInEntry())) {
        store.team.updateTeam(entryId!, {}, answer.name);
      }
      return { text: RENAME_TEXTS[answer.status] ?? teamActionText(answer.status) };
    });

  const saveLogo = () =>
    void run(async () => {
      const logoUrl = logo.trim() || null;
      const { status } = await patchTeam(teamId, { logoUrl });
      if (status === 'updated' && (await findCheckedInEntry())) store.team.updateTeam(entryId!, { logoUrl });
      return { text: status === 'updated' ? 'Logo saved ✓' : teamActionText(status) };
    });

  const noteFor = ({ handle }: AccountSummary) => {
    const is = (one: { handle: string | null }) => canonHandle(one.handle ?? '') === canonHandle(handle);
    if (members.some(is)) return { text: 'already on this team', block: true };
    return pendingInvites.some(is) ? { text: 'already invited', block: true } : null;
  };
  function pick(account: AccountSummary) {
    setPicked(account);
    setText(`${account.displayName} @${account.handle}`);
  }

  return (
    <ModalDialog title={`Manage team · ${team.name}`} width={720} onClose={onClose}>
      <div className="bx-stack">
        <p className="bx-hint">
          {official ? 'Official community team' : 'Player team'} ·{' '}
          {checkedIn ? `checked in${label ? ` as ${label}` : ''}` : 'pre-registered'} ·{' '}
          {admin ? 'you are an admin' : 'you are staff of this event'}
        </p>
        {locked && (
          <p style={warningTextStyle}>
            {view.finished
              ? 'This event is finished — its records are locked.'
              : `Round 1 has started — change players with Edit on ${label ?? 'its entry'} (a substitution).`}
          </p>
        )}
        {!locked && checkedIn && (
          <p className="bx-hint">
            Checked in: a deck change keeps it checked in. Changing the ★, the reserve or adding a player sends it back
            to Pre-registered (you are asked first).
          </p>
        )}
        {error && <p style={errorTextStyle}>{error}</p>}
        {result && <p style={positiveTextStyle}>{result}</p>}
        {view.canRename && !locked && (
          <section className="bx-stack bx-stack--tight" style={noticeBoxStyle}>
            <h4 style={subheadStyle}>{admin ? 'Admin · name and logo' : "Your community's team · name"}</h4>
            <TextField
              label="Team name"
              maxLength={40}
              value={name}
              onChange={(event) => setName(event.target.value)}
            />
            <div>
              <Button
                size="sm"
                variant="secondary"
                disabled={busy || !name.trim() || name.trim() === team.name}
                onClick={rename}
              >
                Rename
              </Button>
            </div>
            {admin ? (
              <>
                <ImageUrlField label="Logo" folder="teams" value={logo} uploadImage={uploadImage} onChange={setLogo} />
                <div>
                  <Button
                    size="sm"
                    variant="secondary"
                    disabled={busy || (logo.trim() || null) === team.logoUrl}
                    onClick={saveLogo}
                  >
                    Save logo
                  </Button>
                </div>
                {team.logoFollowsOrg && (
                  <p className="bx-hint">Its logo follows its community until you set another.</p>
                )}
              </>
            ) : (
              <p className="bx-hint">The team page link stays the same. Only an admin changes the logo.</p>
            )}
          </section>
        )}
        <h4 style={subheadStyle}>
          Members · {taken}/{seats} seats{!official && ` (${teamSize} players + 1 reserve)`}
        </h4>
        <ul className="bx-seats">
          {members.map((member) => (
            <ManageMemberCard
              key={member.pos}
              member={member}
              checkedIn={checkedIn}
              locked={locked}
              label={label}
              busy={busy}
              index={index}
              onRole={(role) => setRole(member, role)}
              onDeckPicker={() => void openDecks(member.handle!)}
              decks={picker && picker.handle === member.handle ? picker.decks : undefined}
              onDeck={(deck) => setDeck(member, deck)}
            />
          ))}
        </ul>
        {pendingInvites.map(({ handle, displayName, role }) => (
          <div key={handle} className="bx-row">
            <strong>{displayName || handle}</strong> @{handle}
            <span style={warningTextStyle}>⏳ invited{role === 'reserve' && ' as the reserve'} — not accepted</span>
            {!locked && (
              <Button
                size="sm"
                variant="ghost"
                disabled={busy}
                onClick={() =>
                  void run(async () => {
                    const { status, unchecked } = await staffCancelTeamInvite(postId, teamId, handle);
                    return { text: `@${handle}: ${teamActionText(status)}`, unchecked };
                  })
                }
              >
                Take back
              </Button>
            )}
          </div>
        ))}
        {!locked && (
          <section className="bx-stack bx-stack--tight">
            <h4 style={subheadStyle}>{admin ? 'Invite or add a player' : 'Invite a player'}</h4>
            {taken >= seats ? (
              <p className="bx-hint">
                The team is full ({official ? '6 seats' : `${teamSize} players + a reserve`}). Take an invitation back
                to invite someone else.
              </p>
            ) : (
              <>
                <input
                  className="bx-input"
                  aria-label="Find a player"
                  placeholder="Find a player by name or @handle…"
                  autoComplete="off"
                  value={text}
                  onChange={(event) => {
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
                    <Button size="sm" disabled={busy} onClick={() => invite('player')}>
                      Invite as a player
                    </Button>
                    <Button size="sm" variant="secondary" disabled={busy} onClick={() => invite('reserve')}>
                      Invite as the reserve
                    </Button>
                    {admin && (
                      <>
                        <Button size="sm" variant="ghost" disabled={busy} onClick={() => invite('player', true)}>
                          Add as a player (admin · no acceptance)
                        </Button>
                        <Button size="sm" variant="ghost" disabled={busy} onClick={() => invite('reserve', true)}>
                          Add as the reserve (admin)
                        </Button>
                      </>
                    )}
                  </div>
                )}
              </>
            )}
            <p className="bx-hint">
              An invited player joins when they accept (and picks their deck).
              {admin && ' Adding directly skips the acceptance — admins only.'}
            </p>
          </section>
        )}
        <div className="bx-card__actions">
          <span />
          <Button onClick={onClose}>Done</Button>
        </div>
      </div>
    </ModalDialog>
  );
}

const RENAME_TEXTS: Record<string, string> = {
  updated: 'Renamed ✓',
  name_taken: 'Another team already has that name.',
  name_invalid: 'The name needs at least 2 letters or digits.',
};
