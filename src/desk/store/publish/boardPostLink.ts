import { OFFLINE } from '../../../backend/client/request';
import type { BoardPostLink, BoardPostPatch, EventFormat } from '../../../backend/events/boardPosts';
import type { EventRegistration, PreregDeskStatus } from '../../../backend/events/registrations';
import type { EventTeams, TeamCheckinOptions } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { boardShape } from '../../../engine/presets/boardShape';
import { errorMessage, errorMessageText } from '../../../shared/errorMessage';
import { jsonEqual } from '../../../shared/jsonEqual';
import { BOARD_WAITS_MS, tryAgain } from '../../../shared/tryAgain';
import type { EventActor } from '../log/eventActor';
import { isEventOver } from '../log/eventFacts';
import { postEditorPlace } from './postEditorPlace';
import { createUnsentCheckins } from './unsentCheckins';

const LOOKUP_AGE_MS = 5000;
const UPCOMING_AGE_MS = 30_000;
const FORMAT_WAITS_MS = [0, 1500];
const NOT_LINKED_TEXT = 'This event is not linked to a board post.';

/** The event's post on the events board: its state, its pre-registrations, and its format kept in step. */
export function createBoardPostLink(actor: EventActor, onChange: () => void) {
  const { cloud, time } = actor.context;
  let post: BoardPostLink | null = null;
  let lookup: { at: number; found: Promise<BoardPostLink | null> } | null = null;
  let lastPatch: string | null = null;
  /** What the board heard last: whether the event is over. */
  let toldOver: boolean | null = null;
  let isTelling = false;
  const unsentCheckins = createUnsentCheckins(actor.context.local, actor.id);
  /** Players who were checked in while nobody answered. */
  const missedCheckins = new Set<string>();

  function setPost(next: BoardPostLink) {
    const known = post?.id === next.id ? post : null;
    const changed = { ...known, ...next, accepting: next.accepting ?? known?.accepting ?? null };
    if (known && jsonEqual(known, changed)) return;
    post = changed;
    onChange();
    void keepInStep();
  }

  /** A found post stays known; a missing one, and one that can't be read, is asked for again. */
  function findPost(maxAgeMs = Infinity): Promise<BoardPostLink | null> {
    if (!lookup || time.now() - lookup.at > maxAgeMs) {
      const entry = { at: time.now(), found: cloud.findBoardPostStrict(actor.id) };
      lookup = entry;
      void entry.found
        .catch(() => null)
        .then((found) => {
          if (!found && lookup === entry) lookup = null;
        });
    }
    return lookup.found;
  }

  const postId = async () => (actor.isCloudActive() ? (post?.id ?? (await findPost())?.id ?? null) : null);

  async function requirePost(signInText: string, missingText: string): Promise<string> {
    if (!actor.isCloudActive()) throw new Error(signInText);
    const id = await postId();
    if (!id) throw new Error(missingText);
    return id;
  }

  /** False when the board could not be read. */
  async function refresh(maxAgeMs = LOOKUP_AGE_MS): Promise<boolean> {
    if (!actor.isCloudActive()) return false;
    const before = post;
    const found = await findPost(maxAgeMs).catch(() => undefined);
    // What this desk did to the post while it was read is newer.
    if (found) setPost({ ...found, ...(post !== before && post?.id === found.id && post) });
    else if (found === null && post !== null && post === before) {
      post = null;
      onChange();
    }
    return found !== undefined;
  }

  function formatPatch(event: EventState): BoardPostPatch {
    if (!post || post.teamSize === undefined) return {};
    const shape = boardShape(event);
    const differs = (usual: EventFormat) => post!.eventFormat !== undefined && (post!.eventFormat ?? usual) !== shape;
    if (!event.format) return post.teamSize === null && differs('swiss') ? { eventFormat: shape } : {};
    const { teamSize } = event.format;
    if (post.teamSize === null) return { teamSize, eventFormat: shape };
    return { ...(post.teamSize !== teamSize && { teamSize }), ...(differs('groups') && { eventFormat: shape }) };
  }

  /** The board shows the team size and format that the event really has. */
  async function keepInStep() {
    const { tournament, championId } = actor.log.getFold();
    if (!actor.isCloudActive() || actor.log.isDeleted() || championId || !post || post.status === 'completed') return;
    const patch = formatPatch(tournament);
    const key = JSON.stringify([post.id, patch]);
    if (Object.keys(patch).length === 0 || key === lastPatch) return;
    lastPatch = key;
    const { id } = post;
    try {
      await tryAgain(time, FORMAT_WAITS_MS, () => cloud.updateBoardPost(id, patch));
      const { teamSize, eventFormat } = patch;
      setPost({
        ...post,
        ...(teamSize !== undefined && { teamSize }),
        ...(eventFormat !== undefined && { eventFormat }),
      });
    } catch {
      if (lastPatch === key) lastPatch = null;
    }
  }

  /** The board has yet to hear that the event is over, or that it goes on. */
  const isBehind = () => actor.maySpeakForEvent() && toldOver !== isEventOver(actor.log.getFold());

  /**
   * The event's posts end with it, and go on when it does. Only for a desk that has just synced: another laptop may have
   * added a round. What this desk knows of one post says nothing of a second one, so each desk tells it once.
   */
  async function tellWhetherOver() {
    if (isTelling || !isBehind()) return;
    isTelling = true;
    const isOver = isEventOver(actor.log.getFold());
    try {
      await (isOver ? cloud.markBoardPostCompleted(actor.id) : cloud.markBoardPostResumed(actor.id));
      lookup = null;
      if (await refresh()) toldOver = isOver;
      onChange();
    } catch {
      // The next sync tells it.
    } finally {
      isTelling = false;
    }
  }

  async function checkinExpected(handle: string) {
    try {
      const id = await postId();
      if (id) await cloud.checkinRegistrant(id, handle);
    } catch (error) {
      if (errorMessageText(error) === OFFLINE) missedCheckins.add(handle);
      throw error;
    }
  }

  const putPostLive = (id: string) =>
    tryAgain(time, BOARD_WAITS_MS, () => cloud.updateBoardPost(id, { status: 'live' }));

  const requireTeamPost = () =>
    requirePost('Team pre-registration lives on the cloud board — sign in first.', NOT_LINKED_TEXT);

  return {
    getPost: () => post,
    refresh: () => refresh(),
    /** Another laptop may have put the event live: this one would go on saying that it is not. */
    async refreshUpcoming() {
      if (post?.status === 'upcoming') await refresh(UPCOMING_AGE_MS);
    },
    keepInStep,
    isBehind,
    tellWhetherOver,
    putPostLive,
    /** The event was deleted, and its post with it. */
    forget() {
      lookup = null;
      post = null;
      void refresh();
    },
    /** The event was just linked: whatever was known before is old. */
    linked(id: string, status: BoardPostLink['status']) {
      lookup = null;
      setPost({ id, status, accepting: null });
      void refresh();
    },

    async goLive() {
      const missingText = `This event is not linked to a board post. Link it ${postEditorPlace(': Moderator → Events → Edit → Link results', ': Edit → Link tournament')}.`;
      const id = await requirePost('Going live updates the board post — sign in first.', missingText);
      try {
        await putPostLive(id);
      } catch (error) {
        await refresh(0);
        // Another laptop has deleted it.
        if (!post) throw new Error(missingText, { cause: error });
        throw new Error(
          `Couldn't put this event live — the board still shows it as upcoming. Check your connection and try again. (${errorMessage(error)})`,
          { cause: error },
        );
      }
      setPost({ id, status: 'live', accepting: null });
    },

    async listExpected(): Promise<EventRegistration[]> {
      const id = await postId();
      return id ? cloud.listEventRegistrations(id) : [];
    },
    checkinExpected,
    /** With the next sync their phones hear that they are checked in. */
    sendMissedCheckins() {
      const handles = [...missedCheckins];
      missedCheckins.clear();
      for (const handle of handles) checkinExpected(handle).catch(() => {});
    },
    async preregStatus(): Promise<PreregDeskStatus | null> {
      const id = await postId();
      const status = id ? await cloud.fetchPreregDeskStatus(id) : null;
      if (status && status.tournamentId === actor.id) {
        setPost({ id: id!, status: status.status as BoardPostLink['status'], accepting: status.accepting });
      }
      return status;
    },
    async setPreregLock(locked: boolean): Promise<PreregDeskStatus> {
      const id = await requirePost(
        'Pre-registration lives on the cloud board — sign in to change it.',
        'This event is not linked to a board post, so there is no pre-registration to lock.',
      );
      return cloud.setPostPreregLock(id, locked);
    },
    /** Once round 1 is paired nobody may join online any more. Best effort: pairing never waits for it. */
    lockPreregistration() {
      void postId()
        .then((id) => (id ? cloud.setPostPreregLock(id, true) : null))
        .catch(() => {});
    },

    eventTeams: {
      /** A post that could not be read is an error here, not "no post". */
      async listStrict(): Promise<EventTeams | null> {
        const id = await postId();
        return id ? cloud.listEventTeams(id) : null;
      },
      /** Stands as unsent until the server has it; players who were to move come along with the next try. */
      async checkin(team: string, entryId: string, handles: string[], options: TeamCheckinOptions = {}) {
        const move = [...new Set([...(unsentCheckins.ofEntry(entryId)?.move ?? []), ...(options.move ?? [])])];
        unsentCheckins.remember({ entryId, team, move });
        const id = await requireTeamPost();
        const result = await cloud.checkinTeamRegistration(id, team, entryId, handles, { ...options, move });
        unsentCheckins.forgetEntry(entryId);
        return result;
      },
      getUnsentCheckins: unsentCheckins.getAll,
      move: async (handle: string, toLabel: string) =>
        cloud.moveTeamEventPlayer(await requireTeamPost(), handle, toLabel),
      async drop(team: string) {
        await cloud.cancelTeamEntry(await requireTeamPost(), team);
        unsentCheckins.forgetTeam(team);
      },
      markPaid: async (team: string, paid: boolean) => cloud.markTeamPaid(await requireTeamPost(), team, paid),
      async undo(team: string) {
        await cloud.undoTeamCheckin(await requireTeamPost(), team);
        unsentCheckins.forgetTeam(team);
      },
    },
  };
}

export type BoardPostLinkOfEvent = ReturnType<typeof createBoardPostLink>;
