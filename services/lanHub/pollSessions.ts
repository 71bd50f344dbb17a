import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Traffic } from '../traffic/createTraffic';
import type { Outgoing } from '../traffic/Outgoing';
import { replyGone, replyInParts } from './reply';
import type { Member, Rooms } from './rooms';

/** Phones that cannot open a socket: each keeps a session whose frames wait until the next poll has named them. */
export function createPollSessions(rooms: Rooms, traffic: Traffic, silenceMs = 45_000) {
  const sessions = new Map<string, PollSession>();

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
      address: string,
    ) {
      this.member = { key, address, meta: null, metaBytes: 0, deliver: (message) => this.deliver(message) };
      sessions.set(this.id, this);
      this.awaitPoll();
      rooms.join(room, this.member);
    }

    private deliver(message: Outgoing) {
      this.frames.add(message);
      if (this.isHeld) this.answer();
    }

    private awaitPoll() {
      this.isHeld = false;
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

    /** Answers with every frame above `after`, or with none when `waitMs` have passed. */
    poll(after: number, waitMs: number, response: ServerResponse) {
      if (this.isHeld) this.answer();
      // Whoever asks anew has the answer before, or has given it up: it would keep in memory what counts as got.
      else if (!this.response?.writableFinished) this.response?.destroy();
      const got = Math.min(Math.max(after - this.lastGot, 0), this.frames.waiting().length);
      this.frames.remove(got);
      this.lastGot += got;

      this.response = response;
      this.isHeld = true;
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
      sessions.delete(this.id);
      clearTimeout(this.timer);
      this.frames.leave();
      rooms.leave(this.room, this.member);
      if (this.isHeld) replyGone(this.response!);
      else if (!this.response?.writableFinished) this.response?.destroy();
      this.isHeld = false;
    }
  }

  return {
    open: (room: string, key: string, address: string) => new PollSession(room, key, address),
    find: (id: string) => sessions.get(id),
    closeAll: () => [...sessions.values()].forEach((session) => session.close()),
  };
}
