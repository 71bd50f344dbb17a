/*
 * Joins the judges' phones to one open event on this desk. The hub reports who is on the channel
 * and what they write; claims settle who holds each match, and from them come both the list for
 * the phones and the names on the desk's screens. Changes in the store flow the other way, through
 * `follow` to the hub. Most callbacks end in `publish` or `notify`, which drop the cached view
 * before listeners hear of it. `close` must be called when the event is left, as it also empties
 * the registries shared with the rest of the desk.
 */
import type { DeskStore, TournamentSession } from '../../../desk/store/deskStore';
import { isEventOver } from '../../../desk/store/log/eventFacts';
import { findMatch, isTeamEvent } from '../../../engine/model/findInEvent';
import type { PageTexts } from '../../../platform/pageStorage';
import { createCatchUpPuller } from '../../../shared/createCatchUpPuller';
import { createListeners } from '../../../shared/createListeners';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import { hubHash, judgeCodeForEvent, judgeKeyForEvent } from '../../channel/judgeLink';
import { DESK_KEY, type HubHash, type PresentJudge } from '../../channel/messages';
import type { Heartbeats, JudgeTransportFactory } from '../../channel/transport';
import { buildJudgeSnapshot } from '../buildJudgeSnapshot';
import { startJudgeHub, type JudgeHub } from '../startJudgeHub';
import { createJudgeWrites } from '../writes/createJudgeWrites';
import { createRoundSignalResender } from './createRoundSignalResender';
import { createMatchClaims } from './matchClaims';
import { matchJudges } from './matchJudges';
import { createNotices } from './notices';
import { absentLaptops, laptopLabel, otherLaptops } from './otherLaptops';
import { pruneLiveBoardPoints } from './pruneLiveBoardPoints';

const ROUND_SETTLES_MS = 3000;
const ROUND_LIST_MS = 10_000;
/** So long other laptops' judges must be without them before the card speaks of it. */
const LONG_ABSENT_MS = 300_000;

export type PanelWorld = Partial<Timers> & {
  store: Pick<DeskStore, 'getState' | 'subscribe'>;
  /** Null: no way to any phone. */
  transport: JudgeTransportFactory | null;
  heartbeats?: Heartbeats;
  random?: () => number;
  /** What this laptop keeps, and what this tab keeps. */
  device: PageTexts;
  /**
   * Claims, recent claim writes and the hub's own texts go here; the event's judge key comes from
   * `device`.
   */
  tab: PageTexts;
  imageBase: string;
};

/** The desk's end of phone judging for its open event, for as long as that is open. Screens read it and press in it. */
export function startJudgesPanel(opened: TournamentSession, world: PanelWorld) {
  const { store, device, tab, imageBase } = world;
  const eventId = opened.tournament.id;
  const timers = resolveTimers(world);
  const alarms = createAlarms<'round' | 'roundList' | 'longAbsent'>(timers);
  const listeners = createListeners();
  const code = judgeCodeForEvent(eventId);
  const key = judgeKeyForEvent(eventId, device);
  const ownHash = hubHash(key);
  /** The last session of this event: what is still under way when the desk goes on to another reads no other. */
  let own = opened;
  function session() {
    const now = store.getState();
    if (now.tournament && now.tournament.id === eventId) own = now;
    return own;
  }
  // Unlike `event()`, which goes on answering with the last known state, this turns false once the
  // desk opens another event.
  const isOpen = () => store.getState().tournament?.id === eventId;
  const event = () => session().tournament;
  const { judges: registries, races, liveNow, deviceId } = opened;

  // Null until `startJudgeHub` returns. The claims and callbacks made before that reach it through
  // this variable, hence the `?.` at each use.
  let hub: JudgeHub | null = null;
  let present: PresentJudge[] = [];
  let adopted: HubHash[] = [];
  // Set by the first write with this desk's key and never reset: phones that fall asleep don't
  // make the desk a spare one.
  let isWrittenTo = false;
  let absent = '';
  let isLongAbsent = false;
  // Names stay after their judges leave the channel, so a match scored by somebody absent can
  // still be named.
  const names = new Map<string, string>();
  const notices = createNotices(timers, notify);

  let view: JudgesView | null = null;
  function notify() {
    view = null;
    listeners.notify();
  }

  /* Who judges here */

  const isOwnHub = (hash: HubHash | undefined) => !hash || hash === ownHash || adopted.includes(hash);
  // Judges without a hub hash count as this desk's own, not as elsewhere.
  const elsewhere = () => present.filter(({ hk }) => !isOwnHub(hk));
  // Here a judge without a hash is not enough: it takes a write with the key, or somebody present
  // under this desk's hash or an adopted one.
  const isServed = () => isWrittenTo || present.some(({ hk }) => hk !== undefined && isOwnHub(hk));
  const isServing = () => isServed() || adopted.length > 0;
  const isRunning = () => event().rounds.length > 0 && !session().completed;

  /** Phones say only now and then where they are: until they do, a judge is at the match of their newest claim. */
  const claimedSince = new Map<string, { matchId: string; at: number | undefined }>();
  // `at` is compared with its value when the claim came. Say it was 100 and the phone said "no
  // match": the judge is put on the claimed match. Once the phone reports anew and `at` is 130,
  // its own word counts again. The override also ends when the claim has gone to somebody else.
  function atTheirClaims(): PresentJudge[] {
    return present.map((judge) => {
      const claim = claimedSince.get(judge.judgeId);
      if (!claim || claim.at !== judge.at || claims.claimedBy(claim.matchId)?.id !== judge.judgeId) return judge;
      return { ...judge, matchId: claim.matchId };
    });
  }

  /** Whoever typed the code can say to be on a match. Without this desk's key it takes a claim that had it. */
  function seated(): PresentJudge[] {
    const judges = atTheirClaims();
    if (!key) return judges;
    // Somebody without a hash who says "m1" while Ann has claimed it stays in the list, but on no
    // match. If the claim is their own, they keep the place.
    return judges.map((judge) => {
      const { hk, judgeId, matchId } = judge;
      return hk || !matchId || claims.claimedBy(matchId)?.id === judgeId ? judge : { ...judge, matchId: null };
    });
  }

  // The phones' list and the desk's screens both name the holders, so both are renewed.
  function claimsChanged() {
    hub?.changed();
    publish();
  }

  const claims = createMatchClaims(eventId, { ...timers, texts: tab, onChange: claimsChanged });

  /** Tells the rest of the desk who judges what, and whether anybody does. */
  function publish() {
    // Judges of other laptops count as well: being offline means being absent from the whole
    // channel.
    const onChannel = new Set(present.map(({ judgeId }) => judgeId));
    for (const { judgeId, judgeName } of present) names.set(judgeId, judgeName);
    registries.setMatchJudges(
      matchJudges(event(), {
        judges: seated(),
        claims: claims.claimed(),
        nameOf: (judgeId) => names.get(judgeId),
        isOffline: (matchId, judgeId) => claims.isOffline(matchId, judgeId, onChannel.has(judgeId)),
      }),
    );
    registries.setServingJudges(isServing() && isRunning());
    notify();
  }

  // `present` has to be replaced first, because `seated` reads it. The check for a stale list
  // prunes no claims, so a new list is asked for only when a holder differs from the last one.
  function judgesChanged(list: PresentJudge[]) {
    present = list.filter(({ judgeId }) => judgeId !== DESK_KEY);
    if (claims.isListStale(seated())) hub?.changed();
    watchAbsentLaptops();
    publish();
  }

  function watchAbsentLaptops() {
    // The hashes come sorted and without repeats, so equal text means the same laptops. Any change
    // starts the five minutes again: if one has been absent for four minutes and a second joins
    // it, the wait begins at zero.
    const now = absentLaptops(elsewhere()).join();
    if (now === absent) return;
    absent = now;
    isLongAbsent = false;
    alarms.cancel('longAbsent');
    if (!absent) return;
    alarms.set('longAbsent', LONG_ABSENT_MS, () => {
      isLongAbsent = true;
      notify();
    });
  }

  // The order matters: making the list settles the claims, the holders then decide which board
  // points may stay, and the version of the live points is read after that.
  function makeList() {
    const tournament = event();
    const holders = claims.holdersForList(seated());
    pruneLiveBoardPoints(liveNow, tournament, (matchId) => holders.get(matchId)?.id);
    return buildJudgeSnapshot(tournament, {
      holders,
      raceOverrideOf: races.getRaceOverride,
      liveNowVersion: isTeamEvent(tournament) ? liveNow.liveNowVersion(eventId) : 0,
      isOver: isEventOver(session()),
      imageBase,
    });
  }

  /* What judges write, and what other desks say */

  const writes = createJudgeWrites({
    ...timers,
    session,
    isOpen,
    claims,
    resync: () => hub?.resync(),
    onKeyedWrite() {
      // One such write is enough to prove that phones use this desk, so later ones publish
      // nothing.
      if (isWrittenTo) return;
      isWrittenTo = true;
      publish();
    },
    onOldPage: (name, why) => notices.put('oldPage', { name, why }),
    onLineupWarning: (text) => notices.put('lineup', { text }),
  });

  const catchUp = createCatchUpPuller({
    ...timers,
    // The first try is an ordinary pull; later tries go deep.
    pull: (tryNumber) => writes.pull({ deep: tryNumber > 1 }),
    tip: () => session().tip,
    // A match that was once paired and then taken back counts as known, so its id alone is no sign
    // of being behind.
    knows: (matchId) => findMatch(event(), matchId) !== undefined || session().matchEverPaired(matchId),
  });

  const pullingFor = new Set<string>();
  // Another desk says that a round was taken back. If it still stands here after a deep pull, one
  // more follows. Both checks are needed, as the event may have moved on during the wait.
  async function roundGone(roundId: string) {
    const isStillHere = () => isServing() && event().rounds.some(({ id }) => id === roundId);
    if (!isStillHere()) return;
    await writes.pull({ deep: true });
    if (!isStillHere() || pullingFor.has(roundId)) return;
    // Several signals for one round may wait for the first pull together. The mark lets one of
    // them make the second pull.
    pullingFor.add(roundId);
    await writes.pull({ deep: true });
    pullingFor.delete(roundId);
  }

  hub = startJudgeHub(
    code,
    key,
    {
      ...writes,
      // Has to stand after the spread of `writes`, whose `onClaim` it wraps. The claim is noted
      // before it is passed on, so that whatever the write sets off already finds the judge at the
      // match.
      onClaim(write) {
        const { judgeId, matchId } = write;
        const at = present.find((judge) => judge.judgeId === judgeId)?.at;
        if (judgeId && matchId) claimedSince.set(judgeId, { matchId, at });
        writes.onClaim(write);
      },
      getState: makeList,
      onJudges: judgesChanged,
      tip: () => session().tip,
      running: isRunning,
      // A spare laptop doesn't chase what others have; one that serves judges does.
      onBehind: (tip, ids) => {
        if (isServing()) catchUp.behind(tip, ids);
      },
      onGone: (roundId) => void roundGone(roundId),
      onDenied: (name) => notices.put('noKey', { name: name || 'A phone' }),
      onForeignHub(kind) {
        // "stale" outlasts "other" while it is fresh: a stale console followed within a minute by
        // another kind still shows as stale, and its minute starts again.
        const isStale = kind === 'stale' || notices.fresh('console')?.kind === 'stale';
        notices.put('console', { kind: isStale ? 'stale' : 'other' });
      },
      onOrphan: (name, hash) => notices.put('orphan', { name: name || 'A judge', hash }),
      onAdopted(hashes) {
        adopted = hashes;
        publish();
      },
    },
    { ...timers, transport: world.transport, texts: tab, random: world.random, heartbeats: world.heartbeats },
  );

  registries.setJudgeNames(names);
  const signalGone = (roundId: string) => hub?.gone(roundId);
  const signals = createRoundSignalResender({ ...timers, me: deviceId, send: signalGone });
  registries.setRoundGoneHandler(signalGone);
  // Asked for at the moment of reading, so it gives the present state. Without a census it reports
  // no other hubs.
  registries.setHubStatusSource(() => ({ meServing: isServing(), ...(hub?.census() ?? NO_OTHERS) }));

  /* The event moves on */

  let known = event();
  let lastRound = roundSignature();
  // The id is there beside the number: a last round that is replaced by one with another id counts
  // as a change, though there are as many rounds as before.
  function roundSignature() {
    const { rounds } = event();
    return `${rounds.length} ${rounds.at(-1)?.id}`;
  }

  // Runs on each change of the store, and does nothing once another event is open.
  function follow() {
    if (!isOpen()) return;
    const { tournament, lastStepBack } = session();
    // A new tournament object means that the event changed. Otherwise screens are still told,
    // since their view also reads session fields such as `completed`.
    if (tournament !== known) {
      known = tournament;
      writes.eventChanged();
      claimsChanged();
    } else notify();
    signals.observe(lastStepBack);
    if (roundSignature() === lastRound) return;
    lastRound = roundSignature();
    // A further round change starts both waits again. Rounds that change at 0 s and at 2 s lead to
    // one `roundChanged` at 5 s and one new list at 12 s.
    alarms.cancel('round');
    alarms.cancel('roundList');
    alarms.set('round', ROUND_SETTLES_MS, () => hub?.roundChanged());
    alarms.set('roundList', ROUND_LIST_MS, () => hub?.changed());
  }

  signals.observe(session().lastStepBack);
  // Claims kept from before a reload reach the desk's screens at once, before any phone has been
  // heard.
  publish();
  const stops = [
    store.subscribe(follow),
    races.subscribeRaceOverrides(() => hub?.changed()),
    liveNow.subscribeLiveNow((kind) => {
      if (kind !== 'board') return;
      hub?.changed();
      notify();
    }),
  ];

  /* What screens show */

  function readView() {
    const tournament = event();
    const census = hub?.census();
    const orphan = notices.fresh('orphan');
    // The laptop is back when one of its judges says that they reach it. The notice may still be
    // fresh then, but is no longer shown.
    const isBack = elsewhere().some(({ hk, own }) => own && hk === orphan?.hash);
    const judges = seated().filter(({ hk }) => isOwnHub(hk));
    const lanJudges = hub?.lanJudgeIds();
    return {
      teamSize: isTeamEvent(tournament) ? tournament.format.teamSize : null,
      hasRounds: tournament.rounds.length > 0,
      isServed: isServed(),
      /** Not a spare laptop, and not one that only stood in for another. */
      isOwnHub: hub?.isOwnKeySeen() ?? false,
      isActive: isServing() && isRunning(),
      ownLabel: ownHash ? laptopLabel(ownHash) : null,
      judges: judges.map(({ judgeId, judgeName, matchId }) => ({ judgeId, judgeName, matchId })),
      /** How many of them come through the hall's Wi-Fi; null where that isn't known. */
      overWifi: lanJudges ? judges.filter(({ judgeId }) => lanJudges.includes(judgeId)).length : null,
      elsewhere: elsewhere().length,
      isLongAbsent,
      otherLaptops: census?.otherServing ? otherLaptops(elsewhere()) : [],
      isOtherServing: census?.otherServing ?? false,
      adopted: adopted.length,
      orphan: orphan && !isBack && !adopted.includes(orphan.hash) ? orphan : null,
      otherConsole: notices.fresh('console')?.kind ?? null,
      /** `fresh`: these come up over the other tabs, too. */
      noKey: notices.last('noKey'),
      oldPage: notices.last('oldPage'),
      lineup: notices.last('lineup'),
      fresh: {
        noKey: notices.fresh('noKey'),
        oldPage: notices.fresh('oldPage'),
        lineup: notices.fresh('lineup'),
      },
    };
  }
  type JudgesView = ReturnType<typeof readView>;

  return {
    judgeKey: key,
    // The same object comes back until `notify` drops it, so readers can compare by identity.
    getView: (): JudgesView => (view ??= readView()),
    subscribe: listeners.subscribe,
    /** Takes over the phones of a laptop that left. False: none of them has written here lately. */
    takeOver(hash: HubHash): boolean {
      // If the hub refuses, the orphan notice stays up.
      const isTaken = hub?.adopt(hash) ?? false;
      if (isTaken) notices.clear('orphan');
      return isTaken;
    },
    /** The page is seen again, or online again. */
    wake: () => hub?.wake(),
    /** The page may end now. */
    flush: claims.flush,
    close() {
      // The sources stop first, so no change of the store reaches a hub that has left.
      // `claims.close` then stores any write that was still waiting to be saved.
      for (const stop of stops) stop();
      hub?.leave();
      writes.close();
      catchUp.stop();
      signals.stop();
      claims.close();
      notices.close();
      alarms.cancelAll();
      // The registries belong to the session, not to the panel: left filled, they would go on
      // naming judges and calling into a closed hub.
      registries.setRoundGoneHandler(null);
      registries.setHubStatusSource(null);
      registries.setServingJudges(false);
      registries.setMatchJudges(new Map());
      registries.setJudgeNames(new Map());
    },
  };
}

export type JudgesPanel = ReturnType<typeof startJudgesPanel>;
export type JudgesView = ReturnType<JudgesPanel['getView']>;

const NO_OTHERS = {
  otherServing: false,
  otherServingHubs: 0,
  oldConsoles: 0,
  oldFinalConsoles: 0,
  oldJudges: 0,
  silentHubs: [],
};
