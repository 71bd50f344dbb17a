import { createListeners } from '../../shared/createListeners';
import type { LocalEventRecord } from './device/eventRecord';
import { createActionLock } from './actions/actionLock';
import { createAwardsRecorder } from './publish/awardsRecorder';
import { createBoardPostLink } from './publish/boardPostLink';
import type { DeskContext } from './context/deskContext';
import { createEventActor } from './log/eventActor';
import { createEventLog } from './log/eventLog';
import { createEventKnockout } from './actions/eventKnockout';
import { createEventOperations } from './actions/eventOperations';
import { createEventOwner } from './log/eventOwner';
import { createEventSync, type EventSync } from './log/eventSync';
import { createFailureBanner, STATS_GAVE_UP_TEXT, TOP_TEAMS_GAVE_UP_TEXT } from './publish/failureBanner';
import { createBringRoundsBack } from './actions/solo/bringRoundsBack';
import { createFormatSwitches } from './actions/solo/formatSwitches';
import { createResultsWriter } from './publish/resultsWriter';
import { createRoundNotifier } from './publish/roundNotifier';
import { createSnapshotPublisher } from './publish/snapshotPublisher';
import { createSoloKnockout } from './actions/solo/soloKnockout';
import { createSoloPairing } from './actions/solo/soloPairing';
import { createStepBack } from './actions/solo/stepBackRound';
import { createTeamEventActions } from './actions/team/teamEventActions';
import { createTopTeamsRecorder } from './publish/topTeamsRecorder';
import { createOfficialTeams } from './publish/officialTeams';
import { createTopTeamsStore } from './publish/topTeamsStore';

/**
 * Everything that belongs to one event while this desk holds it: its log, its way to the other desks, its public
 * document, its results, and the actions that change it. Left, it lives on until all of that has gone out.
 */
export function createOpenEvent(record: LocalEventRecord, context: DeskContext) {
  const { notify, subscribe } = createListeners();

  const log = createEventLog(record, context);
  const owner = createEventOwner(log, context, notify);
  const publisher = createSnapshotPublisher({ log, owner, sync: () => sync, context });
  const sync: EventSync = createEventSync({
    log,
    owner,
    context,
    onPulled: ({ pulledAny, pulledNew }) => {
      publisher.request({ pulled: true, now: !pulledAny });
      if (pulledAny) publisher.afterMerge(pulledNew);
      // A laptop that was opened without network could not look for the post.
      if (sync.getLastOkAt() === 0) void post.refresh();
      else void post.refreshUpcoming();
      void post.keepInStep();
      void post.tellWhetherOver();
      post.sendMissedCheckins();
    },
  });
  const actor = createEventActor({ log, owner, sync, context, onAppended: () => publisher.request({ local: true }) });

  const isTeam = () => log.getEvent().format !== undefined;
  const banner = createFailureBanner(context, () => (isTeam() ? TOP_TEAMS_GAVE_UP_TEXT : STATS_GAVE_UP_TEXT), notify);
  const results = createResultsWriter({ actor, banner, awards: createAwardsRecorder(actor) });
  const topTeamsStore = createTopTeamsStore(notify);
  const topTeams = createTopTeamsRecorder(actor, banner, topTeamsStore);
  const officialTeams = createOfficialTeams(actor, topTeamsStore, topTeams.sendAgain);
  const notifier = createRoundNotifier(actor);
  const post = createBoardPostLink(actor, notify);

  const lock = createActionLock();
  const { crown, ...operations } = createEventOperations(actor);
  const pairing = createSoloPairing({ actor, lock, lockPreregistration: post.lockPreregistration });
  const switches = createFormatSwitches({
    actor,
    updateConfig: operations.updateConfig,
    lockPreregistration: post.lockPreregistration,
  });

  /** What follows from a change, after the screens have seen it. */
  function followUp() {
    void results.check();
    void topTeams.check();
    notifier.check();
    void post.keepInStep();
  }

  /** Whoever may send the event from now on learns at once what the others did, and writes what waited for them. */
  const findSender = () => (owner.isCloudActive() ? context.account.getState().userId : null);
  let sender = findSender();
  function followAccount() {
    const before = sender;
    sender = findSender();
    if (sender && sender !== before) {
      results.forget();
      topTeams.forget();
      void sync.sync();
      void post.refresh();
    }
    followUp();
  }

  const unsubscribe = [
    log.subscribe(() => {
      notify();
      followUp();
    }),
    sync.subscribe(notify),
    context.account.subscribe(followAccount),
  ];
  followUp();

  return {
    id: record.base.id,
    log,
    sync,
    whose: owner.whose,
    getOrgId: owner.getOrgId,
    askWhose: owner.ask,
    publisher,
    banner,
    results,
    getTopTeams: topTeamsStore.getState,
    officialTeams,
    post,
    actor,
    actions: {
      ...operations,
      ...pairing,
      ...createSoloKnockout({ actor, lock }),
      ...createEventKnockout({ actor, lock, crown }),
      ...switches,
      stepBackRound: createStepBack({ actor, lock }),
      bringRoundsBack: createBringRoundsBack({ actor, lock }),
      team: createTeamEventActions({ actor, updateConfig: operations.updateConfig, crown }),
    },
    subscribe,
    /** Whether everything entered so far outlives this page: it is on the laptop or, on a full disk, in the cloud. */
    async whenStored(): Promise<boolean> {
      if (log.isDeleted()) return false;
      if (await context.device.whenStored(record.base.id)) return true;
      return (await sync.syncNow()) && sync.getRefusedOps().length === 0;
    },
    /** Ops, public document and results are where they belong: the event may be let go. */
    isSettled() {
      if (log.isDeleted()) return true;
      // Changes of an event that others know wait for the next sign-in.
      if (!owner.isCloudActive()) {
        // Until a first pass has ended nobody knows which ops were sent: then only the public document tells.
        const hasUnsent = sync.getLastOkAt() > 0 && sync.isBehind();
        return log.getRecord().base.orgId === 'local' || (!publisher.isBehind() && !hasUnsent);
      }
      return ![sync, publisher, results, topTeams, post].some((part) => part.isBehind());
    },
    /** What a guest made goes into the account that is signed in. */
    saveInAccount() {
      log.setUser(context.account.getState().userId);
      followAccount();
    },
    /** The event was deleted in the cloud and is to be there again, with everything that belongs to it. */
    sendEverythingAgain(options: { withSlug: boolean }) {
      sync.sendEverythingAgain(options);
      results.forget();
      topTeams.forget();
      post.forget();
      log.setDeletedAt(null);
      log.setCursor(0);
      publisher.publishAgain();
      // Locked results are open again.
      if (topTeamsStore.getState().status) void officialTeams.refresh();
    },
    dispose() {
      log.close();
      sync.stop();
      publisher.stop();
      banner.stop();
      for (const stop of unsubscribe) stop();
    },
  };
}

export type OpenEvent = ReturnType<typeof createOpenEvent>;
