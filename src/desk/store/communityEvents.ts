/*
 * Opens the event that a board post links to, or creates one from the post's format, saves it to
 * the cloud and links it. Running and preparing share this path and differ in whether the post
 * goes live. The steps depend on their order: the format is read before anything is created, and
 * the event is saved before it is linked. While the desk waits, the organizer may open something
 * else, so the event on screen is read again after the wait. Failures are rethrown as texts that
 * say what has happened so far and what to do next.
 */
import type { BoardPostFormat } from '../../backend/events/boardPosts';
import type { EventConfig } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import { randomDrawId } from '../../engine/pairing/randomDrawId';
import { defaultFormatKey, entryTypeOf } from '../../engine/presets/formatChoices';
import { formatChoiceToPlan, planEventFormat } from '../../engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { errorMessage } from '../../shared/errorMessage';
import { BOARD_WAITS_MS, tryAgain } from '../../shared/tryAgain';
import type { TeamEventChoice } from './actions/team/teamRoster';
import type { DeskContext } from './context/deskContext';
import { isEventOver } from './log/eventFacts';
import type { OpenEvent } from './openEvent';
import { postEditorPlace } from './publish/postEditorPlace';

/**
 * ops come with the plan, while team is applied in a separate step after the event has been
 * created.
 */
type NewEvent = { config: EventConfig; ops?: OpDraft[]; team?: TeamEventChoice };

/** What an event that is made for a board post starts from. */
export function configForBoardFormat(
  { teamSize, eventFormat }: Pick<BoardPostFormat, 'teamSize' | 'eventFormat'>,
  newDrawId: () => string,
): NewEvent {
  // A null size means single players. A post without a format gets the default for its kind of
  // entry.
  const size = teamSize === null ? null : asTeamSize(teamSize);
  const format = eventFormat ?? defaultFormatKey(entryTypeOf(size));
  const plan = planEventFormat(formatChoiceToPlan(format, size, defaultTournamentConfig())!, newDrawId);
  // A plan made of phases is returned as it stands, with or without teams. Otherwise a team size
  // is passed on beside the config: size 5 with 'single' ends as a knockout-only team event of 5.
  if (size === null || plan.kind === 'phases') return plan;
  return { config: plan.config, team: { size, koOnly: plan.kind === 'legacy-team-ko' } };
}

/**
 * tournamentId and status are what the caller last saw and may be outdated. Without a tournamentId
 * the board is asked.
 */
type PostRun = { postId: string; title: string; tournamentId?: string | null; status?: string | null };

type CommunityOptions = {
  context: DeskContext;
  openCloud: (id: string) => Promise<'ok' | 'deleted' | 'missing'>;
  create: (name: string, config: EventConfig, ops?: OpDraft[]) => OpenEvent;
  getCurrent: () => OpenEvent | null;
};

/** Turns a post of the events board into a running event: the one it links to, or a new one that it links from now on. */
export function createCommunityEvents({ context, openCloud, create, getCurrent }: CommunityOptions) {
  const { cloud, account, time, random } = context;
  // Posts that this desk is reading or creating an event for. The check and the add happen without
  // a wait between them, so a double click cannot get past both.
  const inFlight = new Set<string>();

  async function openLinked({ postId, title }: PostRun, tournamentId: string, goLive: boolean) {
    const outcome = await openCloud(tournamentId);
    if (outcome !== 'ok') {
      const reason =
        outcome === 'deleted'
          ? `The tournament linked to "${title}" was deleted — it can no longer be opened.`
          : `The tournament linked to "${title}" could not be loaded — check your connection and try again. If it keeps failing it may have been deleted.`;
      throw new Error(
        `${reason} Nothing was changed on the board. To start over, unlink it ${postEditorPlace(' (Moderator → Events → Edit → Link results → None)', ' (Edit → Link tournament → none)')}.`,
      );
    }
    // Read after the wait, because the event on screen may have changed since openCloud was
    // called.
    const event = getCurrent();
    // Something else was opened meanwhile: it must not take over this post.
    if (!goLive || event?.id !== tournamentId) return;
    // Whether the event is over can be told only from its log, so it has to be opened first.
    // Putting a decided event live would announce it as running.
    if (isEventOver(event.log.getFold())) {
      throw new Error(
        `"${title}" has already finished, so it was opened but NOT put live. To show it as finished on the board, set its status to completed ${postEditorPlace(' (Moderator → Events → Edit)', ' (Edit → Status → Finished)')}.`,
      );
    }
    try {
      await event.post.putPostLive(postId);
    } catch (error) {
      throw new Error(
        `"${title}" is open in the console, but its board post could not be put live — the board still shows it as upcoming. Press Run again, or set its status to live ${postEditorPlace(' (Moderator → Events)', ' (Edit → Status)')}. (${errorMessage(error)})`,
        { cause: error },
      );
    }
    // Comes after the board has accepted the change, so the desk does not show a live post when
    // the call failed.
    event.post.linked(postId, 'live');
  }

  /** A post can only link an event that the backend knows. */
  async function saveToCloud(event: OpenEvent) {
    const orgId = await account.ensureOrg();
    // Thrown inside the caller's try, so the organizer reads it in brackets behind the advice to
    // link the event later.
    if (!orgId) throw new Error('No organization for this session, so the event could not be saved to the cloud.');
    await cloud.upsertTournament(orgId, event.log.getRecord().base);
  }

  async function link(run: PostRun, event: OpenEvent, isRun: boolean) {
    const { postId, title } = run;
    let linked: Awaited<ReturnType<typeof cloud.linkBoardPost>>;
    try {
      // The repeated attempts send the same event id, so they ask for the same link and not for a
      // new event.
      linked = await tryAgain(time, BOARD_WAITS_MS, () => cloud.linkBoardPost(postId, event.id, isRun));
    } catch (error) {
      throw new Error(
        `"${title}" is ${isRun ? 'running' : 'open in the console'}, but it could not be linked to its board post, so the event page will not show the live feed and the check-in desk will not see who pre-registered. Fix it ${postEditorPlace(': Moderator → Events → Edit → Link results', ': Edit → Link tournament')}. (${errorMessage(error)})`,
        { cause: error },
      );
    }
    // Any other answer names the event that was linked first. If the post already has event A,
    // this desk opens A without putting it live, since its own run lost.
    if (linked === 'ok') return event.post.linked(postId, isRun ? 'live' : 'upcoming');
    await openLinked(run, linked.linkedTo, false).catch(() => {});
    const runNote = isRun ? ' — if it still says "Preparing", press its Run to go live' : '';
    throw new Error(
      `Another desk opened "${title}" at the same moment, so this console switched to that one (the event the board links to)${runNote}. An empty extra copy named "${title}" was also created here — delete it from your events list so the two don't get mixed up.`,
    );
  }

  async function start(run: PostRun, isRun: boolean) {
    const { postId, title, tournamentId, status } = run;
    // A known link skips the read of the board. Going live needs both a run and the status
    // 'upcoming', so a post that is live or completed is just opened.
    if (tournamentId) return openLinked(run, tournamentId, isRun && status === 'upcoming');
    if (inFlight.has(postId)) return;
    inFlight.add(postId);
    // Kept to notice after the read whether another event has been opened.
    const left = getCurrent();
    try {
      let format: BoardPostFormat | null;
      try {
        format = await cloud.fetchBoardPostFormat(postId);
      } catch (error) {
        throw new Error(
          `Couldn't read "${title}" from the board, so nothing was created. Check your connection and press ${isRun ? 'Run' : 'Open event'} again. (${errorMessage(error)})`,
          { cause: error },
        );
      }
      // Null is an answer, the post is gone, whereas a failed read throws above. Trying again
      // helps in that case but not in this one.
      if (!format) {
        throw new Error(
          `"${title}" is no longer on the board — it was deleted (or you can no longer edit it), so nothing was created. Reopen your events list to see the current posts.`,
        );
      }
      // Somebody linked the post since the caller last saw it. The await keeps the post in flight
      // until the event is open; a bare return would release it too early.
      if (format.tournamentId) return await openLinked(run, format.tournamentId, isRun && format.status === 'upcoming');

      // Somebody went on to another event meanwhile: a new one must not take its place on the screen.
      const now = getCurrent();
      // The same event still open, or none at all, lets the creation go on.
      if (now && now !== left) return;
      const { config, ops, team } = configForBoardFormat(format, () => randomDrawId(random));
      // From here on the event exists on this device, and a later failure does not remove it.
      const event = create(title, config, ops);
      if (team) event.actions.team.makeTeamEvent(config, team);
      try {
        await saveToCloud(event);
      } catch (error) {
        throw new Error(
          `"${title}" was created on this device but could not be saved to the cloud, so it is not linked to the board yet. Check your connection, then link it ${postEditorPlace(' with Edit → Link results', ' with Edit → Link tournament')}. (${errorMessage(error)})`,
          { cause: error },
        );
      }
      await link(run, event, isRun);
    } finally {
      // Runs after failures too, so pressing the button again starts a new attempt.
      inFlight.delete(postId);
    }
  }

  // Preparing hands over no status, and its false keeps the post from going live on either path.
  return {
    runCommunityEvent: (postId: string, title: string, tournamentId?: string | null, status?: string | null) =>
      start({ postId, title, tournamentId, status }, true),
    prepareCommunityEvent: (postId: string, title: string, tournamentId?: string | null) =>
      start({ postId, title, tournamentId }, false),
  };
}
