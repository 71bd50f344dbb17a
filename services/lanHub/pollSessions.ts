import { randomUUID } from 'node:crypto';
import type { HubFrame, Member, Rooms } from './rooms';

const MAX_WAITING_BYTES = 8_000_000;

type Numbered = { s: number; m: HubFrame };

/** Phones that cannot open a socket: each keeps a session whose frames wait until the next poll has named them. */
export function createPollSessions(rooms: Rooms, silenceMs = 45_000) {
  const sessions = new Map<string, PollSession>();

  class PollSession {
    readonly id = randomUUID();
    private waiting: Numbered[] = [];
    private waitingBytes = 0;
    private lastNumber = 0;
    private lastBatch = 0;
    private answerPoll: (() => void) | null = null;
    private silence: NodeJS.Timeout;
    private readonly member: Member;

    constructor(
      private readonly room: string,
      key: string,
    ) {
      this.member = { key, meta: null, deliver: (frame) => this.queue(frame) };
      this.silence = setTimeout(() => this.close(), silenceMs);
      sessions.set(this.id, this);
      rooms.join(room, this.member);
    }

    private queue(frame: HubFrame) {
      this.waiting.push({ s: ++this.lastNumber, m: frame });
      this.waitingBytes += JSON.stringify(frame).length;
      if (this.waitingBytes > MAX_WAITING_BYTES) return this.close();
      this.answerPoll?.();
    }

    /** Answers with every frame above `after`, or with none when `waitMs` have passed or the caller went away. */
    poll(after: number, waitMs: number, callerGone: AbortSignal): Promise<Numbered[]> {
      this.answerPoll?.();
      clearTimeout(this.silence);
      this.waiting = this.waiting.filter((frame) => frame.s > after);
      this.waitingBytes = this.waiting.reduce((sum, frame) => sum + JSON.stringify(frame.m).length, 0);
      return new Promise((resolve) => {
        const answer = () => {
          clearTimeout(timer);
          callerGone.removeEventListener('abort', answer);
          this.answerPoll = null;
          if (sessions.has(this.id)) this.silence = setTimeout(() => this.close(), silenceMs);
          resolve([...this.waiting]);
        };
        const timer = setTimeout(answer, waitMs);
        callerGone.addEventListener('abort', answer);
        this.answerPoll = answer;
        if (this.waiting.length > 0) answer();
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
      this.answerPoll?.();
      clearTimeout(this.silence);
      rooms.leave(this.room, this.member);
    }
  }

  return {
    open: (room: string, key: string) => new PollSession(room, key),
    find: (id: string) => sessions.get(id),
    closeAll: () => [...sessions.values()].forEach((session) => session.close()),
  };
}
