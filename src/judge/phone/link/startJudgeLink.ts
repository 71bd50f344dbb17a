import type { PageTexts } from '../../../platform/pageStorage';
import { createThrottle } from '../../../shared/createThrottle';
import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';
import { createConnection } from '../../channel/createConnection';
import { normalizeJudgeCode } from '../../channel/judgeCode';
import { hubHash, isKnownV2Hub, judgeChannelName, markV2Hub } from '../../channel/judgeLink';
import { allMatches, type JudgeSnapshot } from '../../channel/judgeSnapshot';
import {
  DESK_EVENTS,
  makeRunId,
  makeWriteId,
  readDeskMessage,
  type DeskEvent,
  type DeskMessages,
  type JudgePresence,
  type JudgeWire,
  type PhoneMessages,
  type PhoneWriteEvent,
  type Saying,
  type Speaker,
  type VoidReason,
  type WriteKind,
} from '../../channel/messages';
import type { Heartbeats, JudgeTransportFactory, PathStatus } from '../../channel/transport';
import { createDeskWatch, type NoHubReason } from './deskWatch';
import type { JudgeMirror } from './judgeMirror';
import { eventOf, highestCount, outboxKey, PLACES, type Pending, type StoredEvent } from './outbox';
import { createOutboxStore } from './outboxStore';
import { createOwnPresence } from './ownPresence';
import { createResends } from './resends';

const HELLO_GAP_MS = 5000;
const SEND_AGAIN_GAP_MS = 2500;
const SYNCING_AFTER_MS = 5000;
const DENIED_AFTER_MS = 4000;
const CLAIM_SETTLE_MS = 4000;
const RUNNING_SCORE_MS = 300;
const OWN_SETTLE_MS = 3000;
const ALIVE_MS = 30_000;

export type Judge = { id: string; name: string; /** Empty: joined by a typed code. */ token: string };
export type LinkStatus = 'connecting' | 'connected' | 'reconnecting';

type Score = Saying<'score'>;
type Tap = Saying<'tap'>;
type Live = Saying<'live'>;
/* A desk reads as absent what it can't use: what is required here is always sent. */
export type WholeScore = Pick<Score, 'matchId' | 'finA' | 'finB'> & Required<Pick<Score, 'a' | 'b' | 'final'>>;
export type TapWrite = Pick<Tap, 'matchId' | 'finish' | 'penalty' | 'bn' | 'ub'> & Required<Pick<Tap, 'side' | 'pts'>>;
type TapUndo = Required<Pick<Tap, 'matchId' | 'undoOf'>>;
type TeamNoteWrite = Pick<Saying<'teamNote'>, 'matchId' | 'lineup' | 'board' | 'nx'>;
type LiveBoardWrite = Pick<Live, 'matchId' | 'last'> & Required<Pick<Live, 'n' | 'a' | 'b' | 'pa' | 'pb'>>;
export type FinalWrite = Required<Pick<Saying<'final2'>, 'matchId' | 'expectA' | 'expectB'>>;

/** What the link tells the judge's page. It never waits for an answer. */
export type JudgeLinkHandlers = Partial<{
  onState: (list: JudgeSnapshot) => void;
  /** It starts as "connecting". */
  onStatus: (status: LinkStatus) => void;
  /** Writes of an earlier page or of another tab may have come to light. */
  onRestored: () => void;
  /** Whether a desk that takes this phone's writes is on the channel. */
  onOrganizer: (isPresent: boolean) => void;
  /** `queued`: writes are waiting for that desk. */
  onHubKey: (ok: boolean, trouble?: { why: NoHubReason; queued: boolean }) => void;
  /** `voided`: received, but it will not count; `refused`: because the round was paired twice. */
  onAck: (id: string, voided: boolean, refused: boolean, reason?: VoidReason) => void;
  /** The desk has another score than the one that was confirmed. */
  onScoreIs: (id: string, a: number, b: number) => void;
  /** The desk refuses this phone's key. `dropped`: there is no key, and the write is gone. */
  onDenied: (id: string, dropped: boolean) => void;
  /** Each write in the form in which the app around the page can send it too. */
  onWrite: (wire: JudgeWire) => void;
  onLive: (wire: JudgeWire) => void;
}>;

export type LinkWorld = Partial<Timers> & {
  transport: JudgeTransportFactory;
  texts: PageTexts;
  mirror: JudgeMirror | null;
  random?: () => number;
  heartbeats?: Heartbeats;
  /** Calls when the page becomes visible or gets the focus, and when the phone is online again. */
  onWake?: (listener: () => void) => () => void;
};

export type JudgeLink = ReturnType<typeof startJudgeLink>;

/** The phone's end of an event's judge channel. Whatever a judge did waits here until a desk has answered it. */
export function startJudgeLink(code: string, judge: Judge, handlers: JudgeLinkHandlers, world: LinkWorld) {
  const { transport: makeTransport, texts, mirror, random = Math.random, heartbeats } = world;
  const timers = resolveTimers(world);
  const { now } = timers;
  const topic = judgeChannelName(normalizeJudgeCode(code));
  const linkId = makeRunId(random);
  const ownHash = hubHash(judge.token);
  const alarms = createAlarms<'runningScore' | 'syncing' | 'ownChanged' | 'hubGone' | `denied ${string}`>(timers);

  let hasLeft = false;
  let helloAt = -Infinity;
  let wokenAt = -Infinity;

  let list: { sv?: string; sq: number } = { sq: -1 };
  /** The desk's newest list when it answered each write, until a later one is here. */
  const answers = new Map<string, { sv?: string; sq: number }>();
  let confirmedAt = 0;
  let isV2Marked = isKnownV2Hub(code, ownHash, texts);
  /** Lists are numbered: one without a number comes from a console that is older than this phone's desk. */
  let isNumbered = isV2Marked;

  let openMatch: string | null = null;
  let claim: { matchId: string; at: number } | null = null;
  let lastScore: WholeScore | null = null;
  let isSyncing = false;
  let trackedOwn = false;
  let wireCount = 0;

  const outbox = createOutboxStore({
    ...timers,
    place: outboxKey(code, judge.id),
    ownPrefix: `${judge.id}:${linkId}:`,
    texts,
    mirror,
    onMirrorRead() {
      writeCount = Math.max(writeCount, highestCount(outbox.pending.keys()));
      if (!hasLeft) sendFound();
    },
  });
  let writeCount = highestCount(outbox.pending.keys());

  const desks = createDeskWatch({
    now,
    ownHash,
    wasSeenBefore: isV2Marked,
    alarms,
    onHub: (why) =>
      why ? handlers.onHubKey?.(false, { why, queued: outbox.pending.size > 0 }) : handlers.onHubKey?.(true),
  });
  const resends = createResends({ ...timers, random, isWaiting: () => outbox.pending.size > 0, sendAll });
  const presence = createOwnPresence({ ...timers, track });
  const live = createThrottle<JudgeWire>((wire) => connection.isUp() && send(wire), timers);
  const connection = createConnection({
    ...timers,
    random,
    make: () => makeTransport(topic, { presenceKey: judge.id }),
    listen(ear) {
      desks.connecting();
      for (const event of DESK_EVENTS) {
        ear.on(event, (payload) => {
          const message = readDeskMessage(event, payload);
          if (message) (heard[event] as (message: object) => void)(message);
        });
      }
      ear.onPresence(readPresence);
    },
    onUp() {
      handlers.onStatus?.('connected');
      presence.connected();
      hello(true);
      sendEverything();
      resends.restart();
    },
    onDown() {
      handlers.onStatus?.('reconnecting');
      handlers.onOrganizer?.(false);
    },
  });

  /* Sending */

  function send({ event, payload }: JudgeWire) {
    void connection.transport()?.send(event, payload);
  }

  const speaker: Speaker = { judgeId: judge.id, judgeName: judge.name, tok: judge.token };
  const signed = <Event extends PhoneWriteEvent>(event: Event, id: string, saying: Saying<Event>): JudgeWire => ({
    id,
    topic,
    event,
    payload: { ...saying, ...speaker },
  });
  const wireOf = (id: string, pending: Pending) => {
    const { was: _was, ...write } = pending.write;
    return signed(eventOf(pending), id, write as Saying<StoredEvent>);
  };
  const waitingWires = () => outbox.order().map((id) => wireOf(id, outbox.pending.get(id)!));

  function sendAll() {
    if (outbox.isReady() && connection.isUp()) waitingWires().forEach(send);
  }

  function sendFound() {
    handlers.onRestored?.();
    sendAll();
    resends.restart();
    watchSyncing();
  }

  /** Everything that the desk should know of this phone, after silence of whatever length. */
  function sendEverything() {
    if (lastScore && !lastScore.final) send(signed('score', '', lastScore));
    const renewed = claimWire();
    if (renewed) send(renewed);
    sendAll();
  }

  /** Stored first: a phone that dies now sends the write when it is opened again. */
  function store<Event extends StoredEvent>(event: Event, kind: WriteKind, saying: Saying<Event>, was?: object) {
    const id = makeWriteId(judge.id, linkId, kind, ++writeCount);
    const { list, idField } = PLACES[event];
    const { tok: _tok, ...from } = speaker;
    const pending: Pending = { list, write: { ...saying, [idField]: id, ...from, was } };
    outbox.add(id, pending);
    const wire = wireOf(id, pending);
    send(wire);
    resends.arm();
    watchSyncing();
    tell(() => handlers.onWrite?.(wire));
    return id;
  }

  function settle(...ids: string[]): boolean {
    const wasWaiting = outbox.settle(...ids);
    if (outbox.pending.size === 0) resends.stop();
    watchSyncing();
    return wasWaiting;
  }

  /** Rises with each team note of a judge, over reloads and wrong clocks: the desk keeps the newest. */
  function nextOrderStamp(): number {
    const place = `kvt_judge_o:${judge.id}`;
    const given = [...outbox.pending.values()].map(({ write }) => Number(write.o) || 0);
    const stamp = Math.max(now(), Math.max(Number(texts.get(place)) || 0, ...given) + 1);
    texts.set(place, String(stamp));
    return stamp;
  }

  /** The undo of a confirmation that came to nothing has nothing to undo. */
  const undosOf = (confirmId: string) =>
    [...outbox.pending].flatMap(([id, { write }]) => (write.reopen && write.uf === confirmId ? [id] : []));

  function watchSyncing() {
    if (outbox.pending.size > 0 && !isSyncing) {
      return alarms.set('syncing', SYNCING_AFTER_MS, () => {
        isSyncing = outbox.pending.size > 0;
        if (isSyncing) presence.ask();
      });
    }
    if (outbox.pending.size > 0) return;
    alarms.cancel('syncing');
    if (isSyncing) {
      isSyncing = false;
      presence.ask();
    }
  }

  function track() {
    if (!connection.isUp()) return;
    trackedOwn = desks.isPresent();
    const inMatches = [...outbox.pending.values()].flatMap(({ list, write }) =>
      list !== 'dc' && typeof write.matchId === 'string' ? [write.matchId] : [],
    );
    const meta: JudgePresence = {
      judgeId: judge.id,
      judgeName: judge.name,
      matchId: openMatch,
      j5: 1,
      at: now(),
      hk: ownHash,
      own: trackedOwn || undefined,
      syncing: isSyncing || undefined,
      pm: isSyncing ? [...new Set(inMatches)] : undefined,
    };
    connection.transport()?.track(meta);
  }

  function hello(isUrgent = false): boolean {
    const transport = connection.transport();
    if (!transport || (!isUrgent && now() - helloAt < HELLO_GAP_MS)) return false;
    helloAt = now();
    const greeting: PhoneMessages['hello'] = { judgeId: judge.id, hk: ownHash };
    void transport.send('hello', greeting);
    return true;
  }

  function claimWire(): JudgeWire | null {
    if (!claim || claim.matchId !== openMatch) return null;
    return signed('claim', `beat:${openMatch}`, { matchId: openMatch, re: true });
  }

  /* Hearing */

  const heard: { [Event in DeskEvent]: (message: DeskMessages[Event]) => void } = {
    matches(message) {
      if (desks.isForeign(message)) return;
      const { sv, sq, hk: _hk, hks: _hks, tip: _tip, ...snapshot } = message;
      if (sv !== undefined && sq !== undefined) {
        if (sv === list.sv && sq <= list.sq) return;
        list = { sv, sq };
        isNumbered = true;
        desks.note(message);
        if (!isV2Marked && ownHash && desks.isOurs(message) && (snapshot.v ?? 0) >= 2) {
          isV2Marked = true;
          markV2Hub(code, ownHash, texts);
        }
      } else if (isNumbered) return;
      confirmedAt = now();
      handlers.onState?.({ ...snapshot, matches: allMatches(snapshot) });
      for (const [id, then] of answers) if (then.sv !== list.sv || then.sq < list.sq) answers.delete(id);
    },
    tick(message) {
      if (!desks.isOurs(message)) return;
      desks.note(message);
      if (message.sv !== list.sv || (message.sq ?? -1) > list.sq) hello();
      else confirmedAt = now();
    },
    resync(message) {
      if (desks.isForeign(message)) return;
      desks.note(message);
      sendEverything();
    },
    ack(message) {
      if (ownHash && !desks.isOurs(message)) return;
      desks.note(message);
      const { cid } = message;
      alarms.cancel(`denied ${cid}`);
      if (!outbox.pending.has(cid)) return;
      const { sv, sq } = message;
      if (sq !== undefined) answers.set(cid, { sv, sq });
      const isVoid = message.sb === 1;
      settle(cid, ...(isVoid ? undosOf(cid) : []));
      handlers.onAck?.(cid, isVoid, isVoid && message.rp === 1, isVoid ? message.vr : undefined);
    },
    scoreIs(message) {
      if (ownHash && !desks.isOurs(message)) return;
      desks.note(message);
      const { cid, a, b } = message;
      alarms.cancel(`denied ${cid}`);
      if (outbox.pending.get(cid)?.list !== 'f2') return;
      settle(cid, ...undosOf(cid));
      handlers.onScoreIs?.(cid, a, b);
      hello(true);
    },
    denied(message) {
      const { cid } = message;
      if (desks.isForeign(message) || !outbox.pending.has(cid)) return;
      // Another laptop may have taken it all the same.
      alarms.set(`denied ${cid}`, DENIED_AFTER_MS, () => {
        if (!outbox.pending.has(cid)) return;
        if (!ownHash) settle(cid);
        handlers.onDenied?.(cid, !ownHash);
      });
    },
    nohub(message) {
      if (!ownHash || desks.isOurs(message) || !desks.isOursSilent() || !outbox.pending.has(message.cid)) return;
      handlers.onHubKey?.(false, { why: 'nohub', queued: true });
    },
  };

  function readPresence() {
    const isServed = desks.readPresence(connection.transport()?.presenceState() ?? {});
    if (presence.isHeld()) presence.endHold();
    else if (desks.isPresent() !== trackedOwn) {
      alarms.set('ownChanged', OWN_SETTLE_MS, () => {
        if (desks.isPresent() !== trackedOwn) presence.ask();
      });
    }
    handlers.onOrganizer?.(isServed);
  }

  /** A phone that slept may hold a connection that died without a word. */
  function wake() {
    if (!connection.isUp()) return connection.reconnect();
    const isAlive = connection.heardWithin(ALIVE_MS) || now() - (heartbeats?.lastOkAt() ?? 0) < ALIVE_MS;
    if (isAlive && desks.heardOwnWithin(ALIVE_MS)) return;
    hello();
    if (!isAlive) connection.probe();
  }

  const stopWaking = world.onWake?.(() => {
    wake();
    if (outbox.takeFromOtherTabs()) sendFound();
    if (outbox.pending.size === 0) return;
    if (connection.isUp() && now() - wokenAt >= SEND_AGAIN_GAP_MS) {
      wokenAt = now();
      sendEverything();
    }
    resends.arm();
  });

  // Whoever starts a link has it in hand before it says anything.
  queueMicrotask(connection.connect);
  watchSyncing();

  return {
    /** For desks that know no taps. The id of a confirmed score; a running one has none and is not kept. */
    sendScore(score: WholeScore): string | null {
      lastScore = score;
      if (!score.final) {
        alarms.set('runningScore', RUNNING_SCORE_MS, () => lastScore && send(signed('score', '', lastScore)));
        return null;
      }
      alarms.cancel('runningScore');
      return store('score', '', score);
    },
    sendDeckCheck: (check: Required<Pick<Saying<'deckCheck'>, 'matchId' | 'playerId' | 'swapped'>>) =>
      store('deckCheck', 'dc', check),
    sendTeamNote: ({ matchId, lineup, board, nx }: TeamNoteWrite) =>
      store('teamNote', 'n', { matchId, lineup, board, nx, tn: 1, o: nextOrderStamp() }),
    /** `uf`: the confirmation that is undone. */
    sendUndo: ({ matchId, a, b, uf }: Pick<WholeScore & Score, 'matchId' | 'a' | 'b' | 'uf'>) =>
      store('score', 'u', { matchId, a, b, final: false, reopen: true, uf: uf || undefined }),
    sendRelease: (matchId: string) => store('score', 'r', { matchId, a: 0, b: 0, final: false, release: true }),
    sendTap(tap: TapWrite): string {
      lastScore = null;
      return store('tap', 't', tap);
    },
    /** `was`: what the tap said, for this phone only: after a reload the undo still knows its points. */
    sendUndoTap(undo: TapUndo, was?: object): string {
      lastScore = null;
      return store('tap', 't', undo, was);
    },
    /** `was`: the pair, for this phone only: after a reload it still knows whose result this is. */
    sendFinal2({ matchId, expectA, expectB }: FinalWrite, was?: object): string {
      lastScore = null;
      const pend = [...outbox.pending].flatMap(([id, { list, write }]) =>
        list === 'tap' && write.matchId === matchId ? [id] : [],
      );
      return store('final2', 'f', { matchId, expectA, expectB, pend: pend.length > 0 ? pend : undefined }, was);
    },

    sendClaim(matchId: string) {
      claim = { matchId, at: now() };
      const wire = signed('claim', `claim:${matchId}:${++wireCount}`, { matchId });
      send(wire);
      tell(() => handlers.onWrite?.(wire));
    },
    /** The list says that another judge holds the match. One that is older than the claim says nothing. */
    dropClaim(matchId: string) {
      if (claim?.matchId === matchId && now() - claim.at > CLAIM_SETTLE_MS) claim = null;
    },
    /** What the app sends now and then while the page sleeps. */
    claimBeat: claimWire,
    sendLive(board: LiveBoardWrite) {
      if (hasLeft) return;
      const { matchId, n, a, b, pa, pb, last } = board;
      const wire = signed('live', `live:${matchId}:${++wireCount}`, { matchId, n, a, b, pa, pb, last, at: now() });
      tell(() => handlers.onLive?.(wire));
      live.offer(wire);
    },
    setMatch(matchId: string | null) {
      if (matchId !== openMatch) live.clear();
      openMatch = matchId;
      if (claim?.matchId !== matchId) claim = null;
      lastScore = null;
      presence.ask();
    },

    reconnect: connection.reconnect,
    wake,
    /** Asks for a match list; false when the last question was just now. */
    ask: () => hello(),
    /** What waits outlives this page. */
    isSaved: outbox.isSaved,
    /** No desk has answered the write. */
    isWaiting: (id: string) => outbox.pending.has(id),
    /** Whether the newest list holds the write. Undefined when that can't be told: another laptop made the list. */
    isInList(id: string): boolean | undefined {
      const then = answers.get(id);
      return then && then.sv === list.sv ? then.sq < list.sq : undefined;
    },
    /** When the list was last known to be the desk's newest; 0 before. */
    confirmedAt: () => confirmedAt,
    /** The desk takes taps, as far as this phone knows. */
    isV2: () => isV2Marked,
    unackedWires: (): JudgeWire[] => waitingWires(),
    /** The same as this phone keeps them. */
    waitingWrites: () => outbox.order().map((id) => ({ id, ...outbox.pending.get(id)! })),
    /** Matches whose result this judge took back, without an answer yet. */
    reopenPending: () =>
      [...outbox.pending.values()].flatMap(({ write }) =>
        write.reopen && typeof write.matchId === 'string' ? [write.matchId] : [],
      ),
    pathStatus: (): PathStatus[] | null => connection.transport()?.pathStatus?.(ownHash) ?? null,
    /** What is unanswered stays on the phone. */
    leave() {
      hasLeft = true;
      live.clear();
      alarms.cancelAll();
      resends.stop();
      presence.stop();
      stopWaking?.();
      connection.leave();
    },
  };
}

/** A listener's fault must not cost the judge a tap. */
function tell(call: () => void) {
  try {
    call();
  } catch (error) {
    console.error('[judge]', error);
  }
}
