/*
 * Stands in for the organizer's end of a judge channel, over a real WebSocket to the hub. Taps and
 * notes are stored as they come in, and scores are worked out from them anew for every list that
 * goes out. A message that passes the checks in hear first changes the stored state, then gets its
 * reply, and last triggers a fresh list. A test puts matches on with pair and reads what came of
 * them in finals, heard and notes.
 */
import ws from 'ws';
import type { Side } from '../../src/engine/model/event';
import { hubHash, judgeChannelName } from '../../src/judge/channel/judgeLink';
import type { JudgeMatch } from '../../src/judge/channel/judgeSnapshot';
import { readPhoneMessage, type PhoneMessages } from '../../src/judge/channel/messages';
import { lanSocketFactory } from '../../src/judge/channel/lanSocketChannel';

type Tap = PhoneMessages['tap'];

/**
 * A desk for tests that are about the phone: it is on the hall's hub, takes what one judge does, and answers as the real
 * one does. `heard` counts how often each write came in.
 */
export async function openScriptedDesk(address: string, code: string, key: string) {
  const desk = lanSocketFactory(address.replace('http', 'ws'), {
    openSocket: (url) => new ws(url) as unknown as WebSocket,
  })(judgeChannelName(code), { presenceKey: 'organizer' });
  const hk = hubHash(key);
  const open = new Map<string, JudgeMatch>();
  const finals = new Map<string, string>();
  const taps = new Map<string, Tap>();
  const heard = new Map<string, number>();
  const notes: PhoneMessages['teamNote'][] = [];
  let sq = 0;

  const say = (event: string, payload: object) => void desk.send(event, { hk, ...payload });

  function scored(match: JudgeMatch): JudgeMatch {
    const made = [...taps.values()].filter(({ matchId }) => matchId === match.id);
    const undone = new Set(made.map(({ undoOf }) => undoOf));
    // An undo is itself a tap, so both it and the tap it names drop out. With t1 worth 2, t2 worth
    // 1 and t3 undoing t1, the side has 1 point.
    const standing = made.filter(({ undoOf, tapId }) => !undoOf && !undone.has(tapId));
    const points = (side: Side) =>
      standing.filter((tap) => tap.side === side).reduce((sum, tap) => sum + (tap.pts ?? 0), 0);
    // Undos are listed here too, and a repeated tap keeps its first place, because setting a known
    // key doesn't move it in the Map.
    const recentTaps = made.slice(-12).map(({ tapId }) => tapId!);
    // Keyed by board number: a later note on the same board replaces the earlier one entirely, and
    // one with clear takes the board off the list below.
    const boards = new Map(
      notes.flatMap(({ matchId, board }) => (board && matchId === match.id ? [[board.n, board]] : [])),
    );
    const bd = [...boards.values()].flatMap(({ n, a = '', b = '', pa, pb, winner: w, clear }) =>
      clear ? [] : [{ n, a, b, pa, pb, w }],
    );
    return {
      ...match,
      aScore: points('a'),
      bScore: points('b'),
      ...(made.length > 0 && { recentTaps }),
      ...(match.tb && { bd }),
    };
  }

  function sendList() {
    const matches = [...open.values()].map(scored);
    const finishPoints = { spin: 1, over: 2, burst: 2, xtreme: 3 };
    say('matches', { tournamentName: 'Friday Cup', finishPoints, matches, v: 2, sv: 'desk01', sq: ++sq });
  }

  function hear<Event extends keyof PhoneMessages>(event: Event, take: (write: PhoneMessages[Event]) => void) {
    desk.on(event, (payload) => {
      const write = readPhoneMessage(event, payload);
      // A write that can't be read or carries another token gets no reply and no new list.
      if (!write || ('tok' in write && write.tok !== key)) return;
      take(write);
      sendList();
    });
  }
  const count = (id: string) => void heard.set(id, (heard.get(id) ?? 0) + 1);

  hear('hello', () => {});
  hear('claim', ({ matchId, judgeId, judgeName }) => {
    const match = open.get(matchId!);
    if (match) open.set(match.id, { ...match, judgedBy: judgeName, judgedById: judgeId });
  });
  hear('tap', (tap) => {
    count(tap.tapId!);
    // A tap sent twice is counted twice in heard but scores once, since the id is the key.
    taps.set(tap.tapId!, tap);
    say('ack', { cid: tap.tapId });
  });
  hear('teamNote', (note) => {
    count(note.cid!);
    notes.push(note);
    say('ack', { cid: note.cid });
  });
  hear('final2', ({ matchId, expectA, expectB, cid }) => {
    count(cid!);
    const match = open.get(matchId!);
    if (match) {
      const { aScore: a, bScore: b } = scored(match);
      // The judge confirmed another score than the one held here, say 3–2 against 4–2: the match
      // stays open and the reply carries 4 and 2 instead of an ack.
      if (a !== expectA || b !== expectB) return say('scoreIs', { cid, a, b });
      finals.set(match.id, `${a}–${b}`);
      open.delete(match.id);
    }
    // Also reached when the match is no longer open, so a repeated confirmation is acknowledged
    // without touching finals.
    say('ack', { cid });
  });

  await new Promise<void>((resolve) => {
    // Registered before connect so that the first status isn't missed. Later ones announce the
    // desk again; resolving twice has no effect.
    desk.onStatus(() => {
      desk.track({ judgeId: 'organizer', judgeName: 'Organizer', matchId: null, sb: 1, fb: 1, hk, at: Date.now() });
      resolve();
    });
    desk.connect();
  });

  return {
    finals,
    heard,
    /** What judges told of lineups and boards. */
    notes,
    pair(id: string, aName: string, bName: string, more: Partial<JudgeMatch> = {}) {
      // The zero scores are overwritten by scored whenever a list goes out. Pairing a known id
      // again drops its claim but keeps its taps.
      open.set(id, { id, aName, bName, aScore: 0, bScore: 0, firstTo: 4, stage: 'swiss', done: false, ...more });
      sendList();
    },
    close: () => desk.close(),
  };
}
