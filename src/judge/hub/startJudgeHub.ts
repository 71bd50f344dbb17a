import type { PageTexts } from '../../platform/pageStorage';
import { resolveTimers, type Timers } from '../../shared/timers';
import { createAlarms } from '../channel/alarms';
import { createConnection, type Ear } from '../channel/createConnection';
import { hubHash, judgeChannelName, normalizeJudgeCode } from '../channel/judgeLink';
import { allMatches, type JudgeSnapshot } from '../channel/judgeSnapshot';
import {
  DESK_KEY,
  makeRunId,
  PHONE_EVENTS,
  presenceMetas,
  presentJudges,
  readDeskMessage,
  readPhoneMessage,
  type DeskEvent,
  type DeskMessages,
  type HubHash,
  type OrganizerPresence,
  type PhoneEvent,
  type PhoneMessages,
  type PresentJudge,
  type VoidReason,
} from '../channel/messages';
import type { Heartbeats, JudgeTransportFactory } from '../channel/transport';
import { createAdoptedHubs } from './adoptedHubs';
import { createOtherHubs, SILENT_AFTER_MS, type HubCensus } from './otherHubs';

const LIST_GAP_MS = 1000;
const LIST_TIMEOUT_MS = 5000;
const LIST_RETRIES_MS = [1000, 2000, 4000];
const TICK_MS = 15_000;
const HELLO_ANSWER_MS = 1500;
const ADOPTION_CHECK_MS = 4000;
const ALIVE_MS = 30_000;
const HEARTBEAT_ALIVE_MS = 60_000;
/** Ids in a tick that tells other desks of a new round. */
const TICK_IDS = 32;
/** What desks of an older version take: those publish no hash. */
const OLD_DESKS_TAKE: PhoneEvent[] = ['score', 'deckCheck', 'teamNote'];

/** The phone is answered once this is known, so that nothing answered can be lost. False: no answer, it asks again. */
type Taken = boolean | Promise<boolean>;

export type Final2Reply = {
  ack: () => void;
  /** The desk has another score than the one that was confirmed. */
  scoreIs: (a: number, b: number) => void;
  /** Received, but it will not count. `refused`: the round was paired twice. */
  ackVoid: (refused: boolean, reason?: VoidReason) => void;
};

/** What the hub asks of the desk that it serves, and what it tells it. */
export type JudgeHubHandlers = {
  getState: () => JudgeSnapshot;
  /** After every change of who is on the channel, desks included. */
  onJudges: (judges: PresentJudge[]) => void;
  onScore: (write: PhoneMessages['score']) => Taken;
  onTap: (write: PhoneMessages['tap']) => Taken;
  onFinal2: (write: PhoneMessages['final2'], reply: Final2Reply) => void;
  onDeckCheck: (write: PhoneMessages['deckCheck']) => Taken;
  onTeamNote: (write: PhoneMessages['teamNote']) => Taken;
  onClaim: (write: PhoneMessages['claim']) => void;
  onLive: (write: PhoneMessages['live']) => void;
} & Partial<{
  /** How far this desk's log goes. */
  tip: () => number | undefined;
  running: () => boolean;
  /** Another desk's log goes further; these matches may be new. */
  onBehind: (tip: number, matchIds: string[]) => void;
  /** Another desk took a round back. */
  onGone: (roundId: string) => void;
  onDenied: (judgeName: string, reason: 'token') => void;
  /** Another desk serves too; "stale": one of an older version. */
  onForeignHub: (kind: 'stale' | 'other') => void;
  /** A phone whose desk has fallen silent wrote here: `adopt` takes that desk's phones over. */
  onOrphan: (judgeName: string, hash: HubHash) => void;
  onAdopted: (hashes: HubHash[]) => void;
}>;

export type HubWorld = Partial<Timers> & {
  /** Null: no way to any phone. The hub then does nothing. */
  transport: JudgeTransportFactory | null;
  /** What this tab keeps. */
  texts: PageTexts;
  random?: () => number;
  heartbeats?: Heartbeats;
};

export type JudgeHub = ReturnType<typeof startJudgeHub>;

/** The desk's end of an event's judge channel. It knows who may write and who must hear; the event itself it doesn't. */
export function startJudgeHub(code: string, key: string, handlers: JudgeHubHandlers, world: HubWorld) {
  const { transport: makeTransport, texts, random = Math.random, heartbeats } = world;
  const timers = resolveTimers(world);
  const { now } = timers;
  const ownHash = hubHash(key);
  const sv = makeRunId(random);
  const alarms = createAlarms<'list' | `list ${number}` | 'tick' | 'hello' | 'adoptionCheck'>(timers);
  const others = createOtherHubs(now);
  const adopted = createAdoptedHubs(normalizeJudgeCode(code), ownHash, texts);
  const orphanKeys = new Map<HubHash, string>();

  const connection = createConnection({
    ...timers,
    random,
    make: () =>
      makeTransport?.(judgeChannelName(normalizeJudgeCode(code)), { presenceKey: DESK_KEY, ack: true }) ?? null,
    listen,
    onUp,
    onDown: () => alarms.cancel('adoptionCheck'),
  });
  let connectedSince = 0;
  let hasLeft = false;

  let sq = 0;
  let listAt = -Infinity;
  let tickAt = -Infinity;
  /** The newest greeting of a phone: a list from before it may have arrived nowhere. */
  let greetedAt = -Infinity;
  let isOwnKeySeen = false;
  let isResyncSent = false;
  /** After a new connection: another desk may hold the adopted phones by now. */
  let isCheckingAdopted = false;

  const adoptedHashes = () => (isCheckingAdopted ? [] : adopted.hashes());
  const isServing = () => isOwnKeySeen || adoptedHashes().length > 0;

  /* Sending */

  function sender(): DeskMessages['resync'] {
    const hks = adoptedHashes();
    return { hk: ownHash, hks: hks.length > 0 ? hks : undefined };
  }

  function send<Event extends DeskEvent>(event: Event, payload: DeskMessages[Event]) {
    void connection.transport()?.send(event, { ...sender(), ...payload });
  }

  async function sendList(attempt = 0) {
    const mine = ++sq;
    listAt = now();
    const number: DeskMessages['tick'] = { sv, sq, tip: handlers.tip?.() };
    const list: DeskMessages['matches'] = { ...handlers.getState(), ...sender(), ...number };
    const result = await connection.transport()?.send('matches', list, { timeout: LIST_TIMEOUT_MS });
    if (result === 'ok' || hasLeft) return;
    const delay = LIST_RETRIES_MS[attempt];
    if (delay === undefined) {
      const size = Math.round(JSON.stringify(list).length / 1024);
      console.warn(
        `[judge hub] match list (${size} KB) was not accepted after ${attempt + 1} tries (${result}) — phones get it on the next change, tick or hello.`,
      );
      return;
    }
    alarms.set(`list ${mine}`, delay, () => {
      if (mine === sq && connection.isUp() && isServing()) void sendList(attempt + 1);
    });
  }

  /** At most one list a second; the last one carries everything. */
  function changed() {
    if (alarms.isSet('list')) return;
    const sendDue = () => void (connection.isUp() && isServing() && sendList());
    const wait = listAt + LIST_GAP_MS - now();
    if (wait <= 0) sendDue();
    else alarms.set('list', wait, sendDue);
  }

  function sendListAndResync() {
    isResyncSent = true;
    void sendList();
    send('resync', {});
  }

  /** Once for each connection: the phones send what they hold. */
  function resyncWhenDue() {
    if (connection.isUp() && isServing() && !isResyncSent) sendListAndResync();
  }

  function tick() {
    if (!connection.isUp() || !isServing() || sq === 0 || !handlers.running?.()) return;
    if (now() - Math.max(listAt, tickAt) < TICK_MS) return;
    tickAt = now();
    send('tick', { sv, sq });
  }

  function keepTicking() {
    alarms.set('tick', TICK_MS, () => {
      tick();
      keepTicking();
    });
  }

  function track() {
    if (!connection.isUp()) return;
    const meta: OrganizerPresence = {
      judgeId: DESK_KEY,
      judgeName: 'Organizer',
      matchId: null,
      sb: 1,
      fb: 1,
      ...sender(),
      at: now(),
    };
    connection.transport()?.track(meta);
  }

  /* Who may write */

  function seeOwnKey() {
    isOwnKeySeen = true;
    resyncWhenDue();
  }

  const isAdoptedKey = (tok: string) => !isCheckingAdopted && adopted.holds(tok);

  function mayWrite(event: PhoneEvent, { tok, judgeName }: { tok: string; judgeName: string }, id?: string) {
    if (tok && tok === key) {
      seeOwnKey();
      return true;
    }
    if (tok && isAdoptedKey(tok)) return true;
    if (tok) {
      const hash = hubHash(tok);
      if (!hash || !isOrphaned(hash, event)) return false;
      orphanKeys.set(hash, tok);
      handlers.onOrphan?.(judgeName, hash);
      if (id && event !== 'score') send('nohub', { cid: id });
      return false;
    }
    if (id) send('denied', { cid: id, reason: 'token' });
    handlers.onDenied?.(judgeName, 'token');
    return false;
  }

  /** Nobody has heard the desk of these phones for a while. One without a hash may be theirs, where it takes such writes. */
  function isOrphaned(hash: HubHash, event: PhoneEvent): boolean {
    const state = connection.transport()?.presenceState() ?? {};
    for (const meta of presenceMetas(state, DESK_KEY)) {
      if (meta.hk === hash || meta.hks?.includes(hash)) others.hear({ hk: hash });
      if (!meta.hk) others.hearKeyless();
    }
    if (presentJudges(state).some(({ own, hk }) => own && hk === hash)) others.hear({ hk: hash });
    const isListeningLongEnough = now() - connectedSince > SILENT_AFTER_MS;
    if (OLD_DESKS_TAKE.includes(event) && !others.isKeylessSilent()) return false;
    return isListeningLongEnough && others.isSilent(hash);
  }

  async function answerWhenTaken(cid: string | undefined, taken: Taken) {
    try {
      if ((await taken) && cid) send('ack', { cid, sv, sq });
    } catch (error) {
      // No answer: the phone keeps the write and sends it again.
      console.error('[judge hub]', error);
    }
  }

  const fromPhones: { [Event in PhoneEvent]: (write: PhoneMessages[Event]) => void } = {
    score(write) {
      if (mayWrite('score', write, write.cid)) void answerWhenTaken(write.cid, handlers.onScore(write));
    },
    tap(write) {
      if (mayWrite('tap', write, write.tapId)) void answerWhenTaken(write.tapId, handlers.onTap(write));
    },
    final2(write) {
      const { cid } = write;
      if (!mayWrite('final2', write, cid) || !cid) return;
      handlers.onFinal2(write, {
        ack: () => send('ack', { cid, sv, sq }),
        scoreIs: (a, b) => send('scoreIs', { cid, a, b }),
        ackVoid: (refused, reason) => send('ack', { cid, sb: 1, rp: refused ? 1 : undefined, vr: reason }),
      });
    },
    claim(write) {
      if (mayWrite('claim', write)) handlers.onClaim(write);
    },
    deckCheck(write) {
      if (mayWrite('deckCheck', write, write.cid)) void answerWhenTaken(write.cid, handlers.onDeckCheck(write));
    },
    teamNote(write) {
      if (mayWrite('teamNote', write, write.cid)) void answerWhenTaken(write.cid, handlers.onTeamNote(write));
    },
    live(write) {
      if (write.tok && (write.tok === key || isAdoptedKey(write.tok))) handlers.onLive(write);
    },
    hello({ hk }) {
      if (hk && hk === ownHash) seeOwnKey();
      else if (hk ? !adoptedHashes().includes(hk) : !isServing()) return;
      greetedAt = now();
      alarms.set('hello', HELLO_ANSWER_MS, () => {
        if (listAt < greetedAt) changed();
      });
    },
  };

  /* The other desks */

  function saveAdopted() {
    adopted.save();
    track();
    handlers.onAdopted?.(adopted.hashes());
  }

  /** A desk that is back takes its phones back. Of two that took over the same phones, the lower hash keeps them. */
  function meetHub({ hk, hks = [] }: { hk?: HubHash; hks?: HubHash[] }) {
    others.hear({ hk, hks });
    if (!hk || hk === ownHash) return;
    if (adopted.drop(ownHash && hk < ownHash ? [hk, ...hks] : [hk])) saveAdopted();
  }

  function compareLogs(message: DeskMessages['matches'] | DeskMessages['tick'], matchIds: string[]) {
    const { tip, hk } = message;
    if (tip === undefined || !message.sv || (hk === ownHash && message.sv === sv)) return;
    const mine = handlers.tip?.();
    if (mine !== undefined && tip > mine) handlers.onBehind?.(tip, matchIds);
  }

  function hearList(message: DeskMessages['matches']) {
    meetHub(message);
    if (!message.sv) {
      others.hearKeyless();
      handlers.onForeignHub?.('stale');
    } else if (message.hk !== ownHash) handlers.onForeignHub?.('other');
    compareLogs(
      message,
      allMatches(message).map(({ id }) => id),
    );
  }

  function hearTick(message: DeskMessages['tick']) {
    meetHub(message);
    compareLogs(message, message.ids ?? []);
    if (message.gone) handlers.onGone?.(message.gone);
  }

  function readPresence() {
    const state = connection.transport()?.presenceState() ?? {};
    for (const meta of presenceMetas(state, DESK_KEY)) {
      if (!meta.hk) others.hearKeyless();
      meetHub(meta);
    }
    const judges = presentJudges(state);
    const served = judges.flatMap(({ judgeId, hk, own }) => (judgeId !== DESK_KEY && hk ? { hk, own } : []));
    const elsewhere = served.filter(({ hk }) => hk !== ownHash);
    for (const { hk } of elsewhere) others.seeThroughJudge(hk);
    const back = elsewhere.flatMap(({ hk, own }) => (own ? hk : []));
    others.hear({ hks: back });
    if (adopted.drop(back) && !isCheckingAdopted) saveAdopted();
    if (served.length > elsewhere.length) seeOwnKey();
    handlers.onJudges(judges);
  }

  /* The connection */

  function listen(ear: Ear) {
    connectedSince = now();
    isResyncSent = false;
    isCheckingAdopted = adopted.hashes().length > 0;
    for (const event of PHONE_EVENTS) {
      ear.on(event, (payload) => {
        const write = readPhoneMessage(event, payload);
        if (write) (fromPhones[event] as (write: object) => void)(write);
      });
    }
    ear.on('matches', (payload) => {
      const message = readDeskMessage('matches', payload);
      if (message) hearList(message);
    });
    ear.on('tick', (payload) => {
      const message = readDeskMessage('tick', payload);
      if (message) hearTick(message);
    });
    ear.onPresence(readPresence);
  }

  function onUp() {
    if (adopted.hashes().length > 0) {
      isCheckingAdopted = true;
      alarms.cancel('adoptionCheck');
      alarms.set('adoptionCheck', ADOPTION_CHECK_MS, endAdoptionCheck);
    }
    isResyncSent = false;
    track();
    resyncWhenDue();
  }

  function endAdoptionCheck() {
    const desks = presenceMetas(connection.transport()?.presenceState() ?? {}, DESK_KEY);
    adopted.drop(desks.flatMap(({ hk, hks = [] }) => (hk === ownHash ? [] : hks)));
    isCheckingAdopted = false;
    saveAdopted();
    if (adopted.hashes().length > 0) sendListAndResync();
  }

  /** A laptop that slept may hold a connection that died without a word. */
  function wake() {
    if (!connection.isUp()) return connection.reconnect();
    if (connection.heardWithin(ALIVE_MS) || now() - (heartbeats?.lastOkAt() ?? 0) < HEARTBEAT_ALIVE_MS) return;
    track();
    connection.probe();
  }

  connection.connect();
  if (adopted.hashes().length > 0) handlers.onAdopted?.(adopted.hashes());
  keepTicking();
  const stopHeartbeats = heartbeats?.subscribe(() => tick());

  return {
    /** The match list changed. */
    changed,
    /** A desk that serves nobody still lets the others know that they have something to fetch. */
    roundChanged() {
      if (isServing()) return changed();
      const ids = allMatches(handlers.getState()).map(({ id }) => id);
      const tip = handlers.tip?.();
      if (connection.isUp() && tip !== undefined && ids.length > 0) {
        send('tick', { sv, sq, tip, ids: ids.slice(-TICK_IDS) });
      }
    },
    /** This desk took a round back. */
    gone(roundId: string) {
      if (connection.isUp() && roundId) send('tick', { sv, sq, tip: handlers.tip?.(), gone: roundId });
    },
    resync: () => send('resync', {}),
    /** Takes over the phones of a desk that fell silent. */
    adopt(hash: HubHash): boolean {
      const orphanKey = orphanKeys.get(hash);
      if (hasLeft || hash === ownHash || orphanKey === undefined) return false;
      alarms.cancel('adoptionCheck');
      isCheckingAdopted = false;
      adopted.add(hash, orphanKey);
      saveAdopted();
      sendListAndResync();
      return true;
    },
    /** A phone that scanned this desk's code was here: also while all of them sleep. */
    isOwnKeySeen: () => isOwnKeySeen,
    /** The page became visible, or the laptop is online again. */
    wake,
    reconnect: connection.reconnect,
    /** Null where there is no way through the hall's Wi-Fi. */
    lanJudgeIds(): string[] | null {
      const lan = connection
        .transport()
        ?.pathRosters?.()
        .find(({ kind }) => kind === 'lan');
      return lan ? Object.keys(lan.state).filter((id) => id !== DESK_KEY) : null;
    },
    census(): HubCensus | null {
      const transport = connection.transport();
      return transport && others.census(transport.presenceState(), (hash) => hash === ownHash || adopted.has(hash));
    },
    leave() {
      hasLeft = true;
      alarms.cancelAll();
      stopHeartbeats?.();
      connection.leave();
    },
  };
}
