/*
 * Carries out what staff change on an online team: the request goes to the server first, and the
 * answer's status becomes the text on screen. A new deck, name or logo is then copied to the
 * team's entry here, provided it is checked in and no round exists yet. These changes share run(),
 * which owns busy, error and result, takes the entry off the list when the answer carries
 * unchecked, and reads the view again at the end. Loading a member's saved decks stays outside
 * run() and shares just the error with it.
 */
import { useState } from 'react';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import {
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
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { cleanMemberDeck } from '../draft/memberDecks';
import { eventNow } from './applyOnlineDecks';
import { teamActionText } from './teamActionText';

const ROLE_WORDS = { captain: 'the ★ captain', reserve: 'the reserve', player: 'a player' };
/**
 * Whole sentences, because rename() puts no name in front. A status without a line here falls
 * through to teamActionText.
 */
const RENAME_TEXTS: Record<string, string> = {
  updated: 'Renamed ✓',
  name_taken: 'Another team already has that name.',
  name_invalid: 'The name needs at least 2 letters or digits.',
};

type Member = StaffTeamView['members'][number];
/**
 * What a change hands to run(). With unchecked set, the server has undone the check-in and run()
 * must follow here; deck, name and logo changes leave it out.
 */
type Change = { text: string; unchecked?: StaffTeamResult['unchecked'] };

type Options = {
  t: EventState;
  store: TournamentSession;
  postId: string;
  teamId: string;
  view: StaffTeamView;
  /** The team's entry here, if it is checked in. */
  entryId: string | null;
  /** "T7", once it has an entry. */
  label: string | null;
  index: PartsIndex;
  readAgain: () => Promise<void>;
  onChanged: (text: string) => void;
};

/** What staff change on a team that signed up online, and with it on its entry here while the roster is still open. */
export function useTeamChanges(options: Options) {
  const { t, store, postId, teamId, view, entryId, label, index, readAgain, onChanged } = options;
  const { team } = view;
  // The server's word, whereas entryId is what the desk knows. Either can hold without the other,
  // so both are looked at before an entry is touched.
  const checkedIn = view.checkedInAt !== null;
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [result, setResult] = useState<string | null>(null);
  // One member's decks at a time. The handle is kept beside them so that a late answer can be
  // matched to the picker that is open by then.
  const [picker, setPicker] = useState<{ handle: string; decks: DeckRef[] | null } | null>(null);

  // Asks for the event anew, because a server call has usually passed since t was rendered. Gives
  // undefined without an id, once a round exists, or when the entry is out of the event; callers
  // then leave the entry as it is, although the change online stands.
  async function findOpenEntry(id: string | null) {
    const event = id && (await eventNow(store, t));
    return event && event.rounds.length === 0 && !isOutOfEvent(event, id) ? findTeam(event, id) : undefined;
  }
  // For changes that are copied to the entry. run() calls findOpenEntry directly instead, as the
  // server may name an entry while this view does not count as checked in.
  const findCheckedInEntry = async () => (checkedIn ? findOpenEntry(entryId) : undefined);

  // A rejected change or re-read ends up in error, so callers need no catch of their own. When
  // just the re-read fails, result is already set and stands beside the error.
  async function run(change: () => Promise<Change>) {
    setBusy(true);
    setError(null);
    setResult(null);
    try {
      let { text: done, unchecked } = await change();
      if (unchecked) {
        // The entry the server names goes first; the one known here is the fallback.
        const unlisted = unchecked.entry ?? entryId;
        // A paired entry stays, since removal is for the time before the start. The assertion
        // holds because findOpenEntry finds nothing without an id.
        if (await findOpenEntry(unlisted)) store.team.removeBeforeStart(unlisted!);
        void store.officialTeams.refresh();
        done += ` ${team.name} is back in Pre-registered — check it in again when it is complete.`;
      }
      setResult(done);
      onChanged(done);
      // Awaited, so busy lasts until the fresh view has been read.
      await readAgain();
    } catch (reason) {
      setError(teamErrorMessage(reason));
    } finally {
      setBusy(false);
    }
  }

  // Must be asked before the request, because the server's answer may already have undone the
  // check-in. A team that is not checked in passes without a question. For "Storm" with label "T7"
  // the dialog says that Storm is checked in as T7 and that T7 comes off the Teams list.
  function mayUncheck(action: string): boolean {
    if (!checkedIn) return true;
    const as = label ? ` as ${label}` : '';
    // An entry that is already gone from the list must not be announced as coming off it.
    const isListed = entryId !== null && findTeam(t, entryId) !== undefined && !isOutOfEvent(t, entryId);
    const off = isListed ? ` ${label ?? 'its entry'} comes off the Teams list, and` : '';
    return window.confirm(
      `${team.name} is checked in${as}.\n\n${action} changes its members, so it goes back to Pre-registered:${off} it must be checked in again — complete, with everyone accepted.\n\nContinue?`,
    );
  }

  // Goes by the member's position, not the handle, so a member without a handle can be given a
  // role too.
  function setRole({ name, pos }: Member, role: TeamRole) {
    if (!mayUncheck(`Making ${name} ${ROLE_WORDS[role]}`)) return;
    void run(async () => {
      const { status, unchecked } = await staffSetTeamRole(postId, teamId, pos, role);
      const isDone = status === 'updated';
      const text = isDone ? `${name} is ${ROLE_WORDS[role]} now ✓ (told)` : `${name}: ${teamActionText(status)}`;
      return { text, unchecked };
    });
  }

  /** Whether the player is invited, or on the team. `direct`: without their acceptance. */
  async function invite({ handle, displayName }: AccountSummary, role: TeamRole, direct: boolean): Promise<boolean> {
    // A plain invitation leaves the members as they are until it is accepted, so just the direct
    // way needs the question.
    if (direct && !mayUncheck(`Adding ${displayName} (no acceptance)`)) return false;
    // run() returns nothing, so the outcome is carried out through this variable. It stays false
    // when the request fails, and keeps true when only the re-read afterwards does.
    let isDone = false;
    await run(async () => {
      const { status, unchecked, onTeam } = await staffInviteToTeam(postId, teamId, handle, role, direct);
      const invited = status === 'invited';
      isDone = invited || status === 'added';
      const moves = invited && onTeam ? ` They're on ${onTeam} now — accepting moves them.` : '';
      const late =
        invited && checkedIn
          ? ` (Checked in: when they accept they join the team, not ${label ?? 'its'} lineup — Edit ${label ?? 'the entry'} to add them.)`
          : '';
      return { text: `${displayName} (@${handle}): ${teamActionText(status)}${moves}${late}`, unchecked };
    });
    return isDone;
  }

  const takeBackInvite = (handle: string) =>
    void run(async () => {
      const { status, unchecked } = await staffCancelTeamInvite(postId, teamId, handle);
      return { text: `@${handle}: ${teamActionText(status)}`, unchecked };
    });

  // A second press on the same member closes the picker. This does not set busy, and an error from
  // here stays until the next run() clears it.
  async function toggleDecks(handle: string) {
    if (picker?.handle === handle) return setPicker(null);
    setPicker({ handle, decks: null });
    try {
      const decks = await listStaffTeamMemberDecks(postId, teamId, handle);
      // The picker may have been closed or switched to somebody else meanwhile; then this answer
      // is dropped.
      setPicker((now) => (now?.handle === handle ? { handle, decks } : now));
    } catch (reason) {
      setError(teamErrorMessage(reason));
      setPicker((now) => (now?.handle === handle ? null : now));
    }
  }

  // The server decides first: unless it answers "set", the picker stays open and the entry keeps
  // its old deck. Members are matched by canonical handle, so spelling differences between the two
  // lists don't matter.
  function setDeck(member: Member, deck: DeckRef) {
    const handle = canonHandle(member.handle ?? '');
    const isThis = (one: { handle?: string | null }) => canonHandle(one.handle ?? '') === handle;
    void run(async () => {
      const { status } = await staffSetTeamDeck(postId, teamId, handle, deck.id);
      if (status !== 'set') return { text: `${member.name}: ${teamActionText(status)}` };
      setPicker(null);
      // Read after the server's answer, because updateTeam below gets the whole member list and an
      // older one would bring back what has changed since.
      const entryMembers = (await findCheckedInEntry())?.members ?? [];
      const plays = entryMembers.some(isThis);
      if (plays) {
        const combos = cleanMemberDeck(deck.combos, index.integrated);
        const members = entryMembers.map((one) => (isThis(one) ? { ...one, deck: combos } : one));
        store.team.updateTeam(entryId!, { members });
      }
      const too = plays ? ` — on ${label ?? 'its entry'} too` : '';
      return { text: `${member.name} plays “${deck.name}” here ✓${too} (they were told)` };
    });
  }

  // The entry takes the name from the server's answer rather than the typed one, so both places
  // carry the same. Without a name in the answer the entry is left alone.
  const rename = (name: string) =>
    void run(async () => {
      const answer = await patchTeam(teamId, { name });
      if (answer.status === 'updated' && answer.name && (await findCheckedInEntry())) {
        store.team.updateTeam(entryId!, {}, answer.name);
      }
      return { text: RENAME_TEXTS[answer.status] ?? teamActionText(answer.status) };
    });

  const saveLogo = (logoUrl: string | null) =>
    void run(async () => {
      const { status } = await patchTeam(teamId, { logoUrl });
      if (status === 'updated' && (await findCheckedInEntry())) store.team.updateTeam(entryId!, { logoUrl });
      return { text: status === 'updated' ? 'Logo saved ✓' : teamActionText(status) };
    });

  return {
    busy,
    error,
    result,
    setRole,
    invite,
    takeBackInvite,
    /** The saved builds of the member whose picker is open; null while they load. */
    decksOf: ({ handle }: Member) => (picker && picker.handle === handle ? picker.decks : undefined),
    toggleDecks,
    setDeck,
    rename,
    saveLogo,
  };
}
