/** What is said to one or many, written once: however many it waits for, it lies in memory once. */
export class Outgoing {
  readonly data: Buffer;
  readonly isText: boolean;
  readonly writtenAt = performance.now();
  /** How many have not got it yet. */
  waitingFor = 0;

  constructor(data: string | Buffer) {
    this.isText = typeof data === 'string';
    this.data = typeof data === 'string' ? Buffer.from(data) : data;
  }
}
