/*
 * Carries a roster change that is already saved at the desk over to the online sign-ups and turns
 * the outcome into one status text. There is a path for a registration being checked in, one for
 * an edited entry and one for players taken onto a walk-in team; the edit path falls back to the
 * walk-in path when no registration belongs to the entry. Failures are caught and reported, mostly
 * with a retry that repeats the same step. All paths share the sign-ups handed in at creation,
 * which are not read again here.
 */
import { parseRpcErrorCode } from '../../../backend/client/backendErrors';
import { teamErrorMessage, type EventTeams, type TeamCheckinResult } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import { jsonEqual } from '../../../shared/jsonEqual';
import type { TournamentSession } from '../../store/deskStore';
import { deckHasParts, deckKey } from '../draft/memberDecks';
import type { RosterMoves, ServerFollowUp } from '../roster/saveTeamDraft';
import { applyOnlineDecks } from './applyOnlineDecks';
import { sendLineup } from './checkInEntry';
import { movedByDesk } from './onlineSeats';

/** What the Teams tab says about the server's part of a change; the roster itself stands already. */
export type ServerStatus = { ok: boolean; text: string; retry?: { label: string; run: () => void } };

type FollowUpParts = {
  t: EventState;
  store: TournamentSession;
  index: PartsIndex;
  /** The sign-ups as they were last read. */
  registered: EventTeams | null;
  /** Ends with a new look at the sign-ups when the server was asked. */
  report: (status: ServerStatus, asked?: 'asked') => void;
};

/**
 * Each note brings its own leading space, so the result can be appended to a finished sentence;
 * without notes it is empty.
 */
const notesText = ({ notes }: RosterMoves) => notes.map((note) => ` ${note}`).join('');
const movedText = (moved: TeamCheckinResult['moved']) =>
  moved.length > 0
    ? ` Moved ${moved.map(({ handle, team }) => `@${handle} from ${team}`).join(', ')} — that team's ★ captain and registrant were told.`
    : '';
/**
 * Starts directly with the handles and has no empty case, so callers check that there are
 * conflicts first.
 */
const conflictText = (conflicts: TeamCheckinResult['conflicts']) =>
  `${conflicts.map(({ handle, team }) => `@${handle} (on ${team})`).join(', ')} could not be put on its lineup: they play for another team here.`;

/** Tells the server what the desk did with a team, and the organizer how that went. */
export function createServerFollowUp({ t, store, index, registered, report }: FollowUpParts): ServerFollowUp {
  const { eventTeams, officialTeams, topTeams, cloudEnabled } = store;

  // Checks the team in, then starts the link, then takes over online deck changes, and reports
  // once at the end. The check-in comes first because the later steps build on it.
  async function onRegSaved(saved: Parameters<ServerFollowUp['onRegSaved']>[0]): Promise<void> {
    const { teamId, entryId, handles, name, moves, linkName, decks } = saved;
    // Only decks that the desk really chose count. A deck still equal to its prefilled key came
    // from online and is left out; one that was changed, or had no prefill, is named if it has
    // parts.
    const deskDecked = decks.sent
      .filter(({ handle, deck }) => deckHasParts(deck) && deckKey(deck) !== decks.prefill[canonHandle(handle)])
      .map(({ handle }) => handle);
    try {
      const { lineup } = moves;
      // Adds players whom the desk moved earlier to the moves of this save, so that the server is
      // told about both.
      const move = [...moves.move, ...movedByDesk(registered)];
      const result = await eventTeams.checkin(teamId, entryId, handles, { move, lineup, deskDecked });
      // Not awaited: the check-in stands already, and its report shouldn't wait for the link.
      if (linkName) void officialTeams.linkNewTeam(entryId, { id: teamId, name: linkName });
      // Passing the form's decks as known lets picks made online while the form was open be told
      // apart from those that the desk changed.
      const deckText = result.decks ? await applyOnlineDecks({ store, t, entryId, result, index, known: decks }) : '';
      const { conflicts, moved } = result;
      report(
        conflicts.length > 0
          ? {
              ok: false,
              text: `${name} is checked in — but ${conflictText(conflicts)}${movedText(moved)}${deckText}`,
            }
          : { ok: true, text: `${name} checked in ✓${movedText(moved)}${notesText(moves)}${deckText}` },
        'asked',
      );
    } catch (error) {
      const message = teamErrorMessage(error);
      // Sending the same roster again can't cure a team that is not ready, so this case gets
      // instructions instead of a retry button.
      const isIncomplete = parseRpcErrorCode(error).code === 'not_ready';
      const text = isIncomplete
        ? `${name} was added to the Teams list, but the server did not check it in: ${message} Fix it with Edit on its entry, then “Mark checked in” on its pre-registered row — or Remove the entry.`
        : `${name} was added to the Teams list, but its check-in did not reach the server (${message}) — tap “Mark checked in” on its pre-registered row (not Check in or Drop).`;
      const retry = { label: 'Try again', run: () => void onRegSaved(saved) };
      report({ ok: false, text, ...(!isIncomplete && { retry }) }, 'asked');
    }
  }

  async function onWalkInMoves(moves: RosterMoves, name: string): Promise<void> {
    // With nobody to move the server isn't asked. Notes are still shown, and without notes nothing
    // is reported.
    if (moves.move.length === 0) {
      if (moves.notes.length > 0) report({ ok: true, text: moves.notes.join(' ') });
      return;
    }
    const saved = { ok: true, text: `${name} saved ✓${notesText(moves)}` };
    // Nobody signed up online: there is no lineup to take the players from.
    const hasPost = cloudEnabled && (await eventTeams.listStrict().catch(() => 'unread')) !== null;
    // A failed read yields 'unread', which is not null, so the moves are still tried. Only a null
    // answer or a disabled cloud ends here with the plain saved text.
    if (!hasPost) return report(saved);

    // Each move catches its own error, so one failure neither rejects the whole batch nor hides
    // the moves that worked.
    const answers = await Promise.all(
      moves.move.map(async (handle) => {
        try {
          return { handle, ...(await eventTeams.move(handle, name)) };
        } catch (error) {
          return { handle, failure: teamErrorMessage(error) };
        }
      }),
    );
    // Only moves that name the team left behind are listed; other answers without an error count
    // as done but go unmentioned.
    const moved = answers.flatMap((answer) =>
      'status' in answer && answer.status === 'moved' && answer.from
        ? [{ handle: answer.handle, team: answer.from }]
        : [],
    );
    const failed = answers.flatMap((answer) => ('failure' in answer ? [answer] : []));
    if (failed.length === 0) {
      return report({ ok: true, text: `${name} saved ✓${movedText(moved)}${notesText(moves)}` }, 'asked');
    }
    const who = failed.map(({ handle }) => `@${handle}`);
    const text = `${name} saved — but ${who.join(', ')} ${who.length === 1 ? 'is' : 'are'} still on the online lineup of the pre-registered team they came from (${failed[0]!.failure}).${movedText(moved)}${notesText(moves)}`;
    const again = { ...moves, move: failed.map(({ handle }) => handle), notes: [] };
    report({ ok: false, text, retry: { label: 'Retry move', run: () => void onWalkInMoves(again, name) } }, 'asked');
  }

  // Looks for the registered team behind the entry: first a checked-in registration tied by entry
  // or link, then a check-in that is still unsent. If neither exists, the entry is handled as a
  // walk-in.
  async function onEntryEdited(entryId: string, name: string, moves: RosterMoves): Promise<void> {
    const linked = topTeams.status?.links.find((link) => link.entryId === entryId)?.team.id;
    const registration = registered?.teams.find(
      ({ checkedInAt, entryId: entry, team }) => checkedInAt && (entry === entryId || team.id === linked),
    );
    const unsent = eventTeams.getUnsentCheckins().find((one) => one.entryId === entryId);
    const teamId = registration?.team.id ?? unsent?.team;
    if (!teamId) return onWalkInMoves(moves, name);

    // Also what an earlier save could not bring there goes out now.
    const isKnown = registration && !unsent && jsonEqual(registration.lineup, moves.lineup);
    // The server has this very lineup and nobody moves, so nothing is sent; the walk-in path then
    // only shows notes.
    if (isKnown && moves.move.length === 0) return onWalkInMoves(moves, name);
    try {
      // Members of a lineup that was saved online count as settled and get no deck filled in
      // later. With an unsent check-in or an unsaved lineup the list is empty, so members without
      // a deck can still receive their online pick.
      const known = registration?.lineupSaved && !unsent ? registration.lineup : [];
      const seated = known.map(({ handle }) => canonHandle(handle ?? ''));
      const sent = await sendLineup({ t, store, index, registered, teamId, entryId, move: moves.move, seated });
      const { conflicts, moved, deckText } = sent;
      if (conflicts.length > 0) {
        report(
          { ok: false, text: `${name} saved — but ${conflictText(conflicts)}${movedText(moved)}${deckText}` },
          'asked',
        );
      } else report({ ok: true, text: `${name} saved ✓${movedText(moved)}${notesText(moves)}${deckText}` }, 'asked');
    } catch (error) {
      const text = `${name} saved, but its pre-registered lineup did not update (${teamErrorMessage(error)}) — save the team again in a moment.`;
      // Starts from the top with the same arguments, so the unsent check-ins are looked up afresh.
      const run = () => void onEntryEdited(entryId, name, moves);
      report({ ok: false, text, retry: { label: 'Try again', run } }, 'asked');
    }
  }

  // The promises are dropped on purpose: callers don't wait, and the outcome arrives through
  // report.
  return {
    onRegSaved: (saved) => void onRegSaved(saved),
    onEntryEdited: (...edited) => void onEntryEdited(...edited),
    onWalkInMoves: (...moved) => void onWalkInMoves(...moved),
  };
}
