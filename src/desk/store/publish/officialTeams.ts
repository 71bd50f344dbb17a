/*
 * Reads how an event's entries stand in the server's team ranking and sends the desk's changes to
 * it. Calls go through `ask`, and their outcome lands in the shared `TopTeamsStore` as a status, a
 * note and the answers for created teams. Changes that depend on entries the server must know
 * first push the desk's ops with `syncNow`. After a change has succeeded the status is read again,
 * so the store shows the server's view and not a local guess.
 */
import { isRow, textOf, type Row } from '../../../backend/client/request';
import {
  parseCreatedTeams,
  parseLinkAnswers,
  parseTopTeamsStatus,
  parseUpdateAnswers,
  type CreatedTeam,
  type LinkAnswer,
  type TopTeamsRpcResult,
  type UpdateAnswer,
} from '../../../backend/teams/topTeams';
import { isOutOfEvent } from '../../../engine/model/findInEvent';
import { formatLockTime } from '../../../shared/dates';
import type { EventActor } from '../log/eventActor';
import type { TopTeamsStore } from './topTeamsStore';

/**
 * The most teams sent in one `create_official_teams` call: 300 teams go out as 128, 128 and 44.
 */
const MAX_ITEMS = 128;
/** A new team's ops may still be on their way to the server. */
const LINK_WAITS_MS = [300, 1200, 2500, 4000];
export const NO_RANKING_TEXT = 'Vud Odiro is not available yet.';

export type OfficialMember = {
  name: string;
  handle?: string;
  role: 'captain' | 'player' | 'reserve';
  /** Takes them from the team they are on. */
  move?: true;
};
export type NewOfficialTeam = { entryId: string; name: string; logoUrl?: string; members: OfficialMember[] };
/**
 * With `move` the link is taken over from the entry that holds it; `linkNewTeam` sets it only when
 * that entry has left the event.
 */
export type OfficialTeamLink = { entryId: string; teamId: string | null; move?: true };
export type OfficialTeamUpdate = {
  teamId: string;
  members: OfficialMember[];
  entryId: string;
  logoUrl?: string;
  name?: string;
};

export const withBlanks = (status: string) => status.replaceAll('_', ' ');
/**
 * The whole message must match, whatever its case or outer blanks: “ Not Authorized ” counts, a
 * longer sentence with these words does not.
 */
const isNotAuthorized = (message: string) => /^\s*not authorized\s*$/i.test(message);
/**
 * An `unavailable` answer carries no message, so it gets the general text.
 */
const messageOf = (answer: TopTeamsRpcResult) => ('message' in answer ? answer.message : NO_RANKING_TEXT);

/** The teams that an event's entries are in the Vud Odiro ranking, and what the desk may change about it. */
export function createOfficialTeams(actor: EventActor, store: TopTeamsStore, sendResults: () => void) {
  const { context, sync, id } = actor;
  const ofEvent = { p_tournament_id: id };
  const ask = (name: string, args: Row) => context.cloud.callTopTeamsRpc(name, args);
  // The reading that is under way, shared by all who ask meanwhile; null when none is.
  let reading: Promise<void> | null = null;

  // Leaves one of three states in `status`: an object when the ranking was read, null when there
  // is none for this server or account, and the previous value when the reading failed. That last
  // case is marked by `offline`, so a short network failure doesn't wipe what was known.
  async function read() {
    store.patch({ loading: true });
    let answer = await ask('team_event_status', ofEvent);
    // A refusal for lack of rights would not change after a sync, so only other refusals get a
    // second try, and just one.
    if (answer.kind === 'refused' && !isNotAuthorized(answer.message)) {
      // The server doesn't know the event yet.
      await sync.syncNow();
      answer = await ask('team_event_status', ofEvent);
    }
    if (answer.kind === 'ok') {
      store.patch({ status: parseTopTeamsStatus(answer.data), loading: false, offline: false });
    } else if (answer.kind === 'unavailable' || (answer.kind === 'refused' && isNotAuthorized(answer.message))) {
      // Null counts as known: `ensure` won't ask again, while `refresh` still does.
      store.patch({ status: null, loading: false, offline: false });
    } else store.patch({ loading: false, offline: true });
  }

  // Callers during a reading get the same promise. It is cleared on success and on failure alike,
  // or a later load would be handed the old result.
  const load = () => (reading ??= read().finally(() => (reading = null)));

  /** What was asked before a change says nothing of it. */
  async function reload() {
    // Calling `load` at once would join a reading begun before the change, so that one is left to
    // end first.
    await reading;
    await load();
  }

  /** Null when it failed: then the note says why. */
  async function write(name: string, args: Row, failure = 'Not saved'): Promise<{ data: unknown } | null> {
    const answer = await ask(name, args);
    if (answer.kind === 'ok') return answer;
    store.patch({ note: answer.kind === 'unavailable' ? NO_RANKING_TEXT : `${failure}: ${answer.message}` });
    return null;
  }

  // Gives the server's answer for the links, or null when the call itself failed. A refused link
  // is still an answer and must be looked up by its status.
  async function link(links: OfficialTeamLink[]): Promise<LinkAnswer[] | null> {
    await sync.syncNow();
    const answer = await write('link_official_teams', { ...ofEvent, p_links: links });
    if (!answer) return null;
    const answers = parseLinkAnswers(answer.data);
    // Matches `linked` and `unlinked` but not `unchanged`. Where the link changed, the stored
    // creation answer with its warnings is out of date and is dropped; the others stay.
    const changed = answers.flatMap(({ entryId, status }) => (/^(un)?linked$/.test(status) ? [entryId] : []));
    const kept = Object.entries(store.getState().created).filter(([entryId]) => !changed.includes(entryId));
    store.patch({ created: Object.fromEntries(kept), note: null });
    await reload();
    return answers;
  }

  return {
    load,
    /** Reads the state unless it is known. */
    async ensure() {
      if (store.getState().status === undefined) await load();
    },
    /** The state as the server has it now. */
    async refresh() {
      await reload();
      return store.getState();
    },
    link,

    /** For an entry that was just added from a saved team. */
    async linkNewTeam(entryId: string, team: { id: string; name: string }): Promise<boolean> {
      let status = '';
      let isLeftBehind = false;
      // Waits before each try, so the tries start about 300, 1500, 4000 and 8000 ms in, plus the
      // time the calls take.
      for (const wait of LINK_WAITS_MS) {
        await new Promise<void>((resolve) => void context.time.setTimer(resolve, wait));
        const answers = await link([{ entryId, teamId: team.id, ...(isLeftBehind && { move: true }) }]);
        // The call failed, and `write` has already left the reason in the note.
        if (!answers) return false;
        status = answers[0]?.status ?? '';
        // Set when the server names another entry as holder of the team. If that entry is out of
        // the event, the next try asks for a move. The flag can't stay true twice running: should
        // the move get the same answer, it turns false and the loop ends.
        const before = answers[0]?.otherEntryId;
        // The entry that the team was before has been taken off the list: the link comes over.
        isLeftBehind = !isLeftBehind && Boolean(before && isOutOfEvent(actor.getEvent(), before));
        if (!isLeftBehind && status !== 'not_a_team_entry') break;
      }
      // `unchanged` means the link already stood, which is as good as a new one.
      const isLinked = status === 'linked' || status === 'unchanged';
      // Must come after the last `link`, which sets the note to null when its call succeeds.
      store.patch({ note: isLinked ? linkedText(team.name) : notLinkedText(status, team.name) });
      return isLinked;
    },

    async create(teams: NewOfficialTeam[]): Promise<CreatedTeam[] | null> {
      await sync.syncNow();
      const answers: CreatedTeam[] = [];
      // The batches go one after another, and their answers are gathered before the store is
      // touched.
      for (let from = 0; from < teams.length; from += MAX_ITEMS) {
        const p_teams = teams.slice(from, from + MAX_ITEMS);
        const answer = await write('create_official_teams', { ...ofEvent, p_teams });
        if (!answer) return null;
        answers.push(...parseCreatedTeams(answer.data));
      }
      // Only new teams are counted for the note, but answers with any status are stored under
      // their entry, replacing an older answer for it. One team gives “1 team made official.”,
      // none gives no note.
      const made = answers.filter(({ status }) => status === 'created').length;
      store.patch({
        created: { ...store.getState().created, ...Object.fromEntries(answers.map((one) => [one.entryId, one])) },
        note: made > 0 ? `${made} team${made === 1 ? '' : 's'} made official.` : null,
      });
      await reload();
      return answers;
    },

    /** Turns a player's team into an official one. */
    async makeOfficial(team: { id: string; name: string }): Promise<boolean> {
      // Uses `ask` and not `write`, because the message may begin with a code that people
      // shouldn't see: “needs_request: Ask first” becomes “Not made official: Ask first”.
      const answer = await ask('set_team_official', { ...ofEvent, p_team: team.id });
      if (answer.kind !== 'ok') {
        const message = messageOf(answer).replace(/^(not_linked|needs_request):\s*/, '');
        store.patch({ note: answer.kind === 'unavailable' ? message : `Not made official: ${message}` });
        return false;
      }
      const status = textOf(isRow(answer.data) ? answer.data.status : null) ?? '';
      // A team that already was official is a success too, so repeating the action does no harm to
      // the answer.
      const isOfficial = status === 'official' || status === 'already_official';
      store.patch({
        note: isOfficial ? `“${team.name}” is official now.` : `Not made official (${withBlanks(status)}).`,
      });
      await reload();
      return isOfficial;
    },

    async update(items: OfficialTeamUpdate[]): Promise<UpdateAnswer[] | null> {
      // Handles and moves refer to people the server may not have yet. Items with neither, such as
      // a new logo, go out without waiting for a sync.
      if (items.some(({ members }) => members.some(({ move, handle }) => move || handle))) await sync.syncNow();
      // This call takes the event with each item and not as `p_tournament_id`.
      const p_items = items.map((item) => ({ ...item, tournamentId: id }));
      const answer = await write('update_official_teams', { p_items });
      if (!answer) return null;
      await reload();
      return parseUpdateAnswers(answer.data);
    },

    /** A practice event is saved, and never counts. */
    async setRanked(ranked: boolean): Promise<boolean> {
      const answer = await write('set_team_event_ranked', { ...ofEvent, p_ranked: ranked }, 'Not changed');
      // A failed write changed nothing in the known status, so it is read again only after a
      // success.
      if (answer) await reload();
      return answer !== null;
    },

    /** Locked results follow the desk again for some hours. */
    async reopenResults(hours = 1): Promise<boolean> {
      const args = { ...ofEvent, p_hours: hours, p_reason: 'reopened from the desk' };
      // Success needs its own handling: the answer carries the time from which results are locked
      // again, and that goes into the note.
      const answer = await ask('admin_reopen_team_results', args);
      if (answer.kind !== 'ok') {
        store.patch({ note: `Not reopened: ${messageOf(answer)}` });
        return false;
      }
      const until = formatLockTime(textOf(isRow(answer.data) ? answer.data.locked_from : null));
      store.patch({ note: `Reopened until ${until} — fixes now update the results again.` });
      // What was corrected while they were locked.
      sendResults();
      await reload();
      return true;
    },

    /** Warnings that were dealt with. */
    dismissWarnings(entryId: string, codes: readonly string[]) {
      // Changes the store alone; nothing is sent. An entry without a stored answer is ignored, and
      // new objects are built so that the old state stays as it was.
      const { created } = store.getState();
      const answer = created[entryId];
      if (!answer) return;
      const warnings = answer.warnings.filter(({ code }) => !codes.includes(code));
      store.patch({ created: { ...created, [entryId]: { ...answer, warnings } } });
    },
    clearNote: () => store.patch({ note: null }),
  };
}

export type OfficialTeams = ReturnType<typeof createOfficialTeams>;

const linkedText = (name: string) => `Linked to the saved team “${name}” — this event's result shows on its page.`;

/**
 * Known statuses get a sentence of their own. Others are shown with blanks for underscores, so
 * `some_new_word` reads “Not linked (some new word).”
 */
function notLinkedText(status: string, name: string): string {
  switch (status) {
    case 'team_linked_elsewhere':
      return `Not linked: “${name}” is already another entry here (one entry per team).`;
    case 'team_not_active':
      return `Not linked: “${name}” was disbanded.`;
    case 'not_a_team_entry':
      return 'Not linked yet: the new team has not reached the server — use “Link existing…” on its row in a moment.';
    default:
      return `Not linked (${withBlanks(status)}).`;
  }
}
