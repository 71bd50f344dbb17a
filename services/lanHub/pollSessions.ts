import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Traffic } from '../traffic/createTraffic';
import type { Outgoing } from '../traffic/Outgoing';
import { replyGone, replyInParts } from './reply';
import type { Member, Rooms } from './rooms';

const MAX_SESSIONS = 50_000;
/** A hall may be one address. What is said goes to all in the room: tens of thousands would delay every tap. */
const MAX_OF_ADDRESS = 3000;

/** Phones that cannot open a socket: each keeps a session whose frames wait until the next poll has named them. */
export function createPollSessions(
  rooms: Rooms,
  traffic: Traffic,
  { silenceMs = 45_000, maxSessions = MAX_SESSIONS, maxOfAddress = MAX_OF_ADDRESS } = {},
) {
  const sessions = new Map<string, PollSession>();
  /** Those that never asked for anything. */
  const unused = new Set<PollSession>();
  /** Those that no poll waits for. Who was answered longest ago stands first. */
  const quiet = new Set<PollSession>();
  /** How many each address has. */
  const counts = new Map<string, number>();

  class PollSession {
    readonly id = randomUUID();
    private readonly frames = traffic.addReader(() => this.close());
    private readonly member: Member;
    /** The number of the last frame that the phone has got. */
    private lastGot = 0;
    private lastBatch = 0;
    /** To the latest poll. */
    private response: ServerResponse | null = null;
    /** The poll waits for something to be said. */
    private isHeld = false;
    private timer: NodeJS.Timeout | undefined;

    constructor(
      private readonly room: string,
      key: string,
      readonly address: string,
    ) {
      counts.set(address, countOf(address) + 1);
      this.member = { key, address, meta: null, metaBytes: 0, deliver: (message) => this.deliver(message) };
      sessions.set(this.id, this);
      this.awaitPoll();
      unused.add(this);
      rooms.join(room, this.member);
    }

    private deliver(message: Outgoing) {
      this.frames.add(message);
      if (this.isHeld) this.answer();
    }

    private awaitPoll() {
      this.isHeld = false;
      quiet.delete(this);
      quiet.add(this);
      clearTimeout(this.timer);
      this.timer = setTimeout(() => this.close(), silenceMs);
    }

    private answer() {
      const items = this.frames.waiting().flatMap(({ data }, at) => {
        return [`${at ? ',' : ''}{"s":${this.lastGot + at + 1},"m":`, data, '}'];
      });
      this.awaitPoll();
      replyInParts(this.response!, 200, ['{"msgs":[', ...items, ']}']);
    }

    /**
     * Whoever asks anew has the answer before, or has given it up: it would keep in memory what counts as got. That it
     * arrived is known a moment later here than there.
     */
    private endAnswer(response: ServerResponse | null) {
      if (response && !response.writableFinished)
        setTimeout(() => response.writableFinished || response.destroy(), 1000);
    }

    /** Answers with every frame above `after`, or with none when `waitMs` have passed. */
    poll(after: number, waitMs: number, response: ServerResponse) {
      if (this.isHeld) this.answer();
      else this.endAnswer(this.response);
      const got = Math.min(Math.max(after - this.lastGot, 0), this.frames.waiting().length);
      this.frames.remove(got);
      this.lastGot += got;

      this.response = response;
      this.isHeld = true;
      unused.delete(this);
      quiet.delete(this);
      clearTimeout(this.timer);
      this.timer = setTimeout(() => this.answer(), waitMs);
      if (this.frames.at(0)) this.answer();
      response.on('close', () => {
        if (this.isHeld && this.response === response) this.awaitPoll();
      });
    }

    /** A batch that is sent again, because its answer was lost, is delivered once. False when a frame is malformed. */
    send(batch: number, frames: unknown[]): boolean {
      if (batch <= this.lastBatch) return true;
      this.lastBatch = batch;
      return frames.map((frame) => rooms.receive(this.room, this.member, frame)).every(Boolean);
    }

    close() {
      if (!sessions.delete(this.id)) return;
      if (countOf(this.address) > 1) counts.set(this.address, countOf(this.address) - 1);
      else counts.delete(this.address);
      unused.delete(this);
      quiet.delete(this);
      clearTimeout(this.timer);
      this.frames.leave();
      rooms.leave(this.room, this.member);
      if (this.isHeld) replyGone(this.response!);
      else if (!this.response?.writableFinished) this.response?.destroy();
      this.isHeld = false;
    }
  }

  const countOf = (address: string) => counts.get(address) ?? 0;

  /** A phone that is in use asks again soon: of too many, one goes that does not. */
  function makeRoom(address: string) {
    const isFull = sessions.size >= maxSessions;
    if (!isFull && countOf(address) < maxOfAddress) return;
    for (const line of [unused, quiet]) {
      for (const session of line) if (isFull || session.address === address) return session.close();
    }
  }

  return {
    open(room: string, key: string, address: string): PollSession {
      makeRoom(address);
      return new PollSession(room, key, address);
    },
    find: (id: string) => sessions.get(id),
    closeAll: () => [...sessions.values()].forEach((session) => session.close()),
  };
}
