import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Traffic } from './createTraffic';
import type { Outgoing } from './Outgoing';

/** One at a time would wait for each other on a busy laptop; of thousands each takes memory in the socket. */
const MESSAGES_AT_ONCE = 16;

/** Hands the socket a few messages at a time: what it has not taken yet waits with the readers. */
export function sendThrough(traffic: Traffic, socket: WebSocket): (message: Outgoing) => void {
  const reader = traffic.addReader(() => socket.terminate());
  let sending = 0;
  socket.on('close', () => reader.leave());

  function sendNext() {
    const message = reader.at(sending);
    if (!message || sending === MESSAGES_AT_ONCE) return;
    sending++;
    socket.send(message.data, { binary: !message.isText }, () => {
      sending--;
      reader.remove(1);
      sendNext();
    });
  }

  return (message) => {
    reader.add(message);
    sendNext();
  };
}

/** What the socket sends is taken in its order, and no more of it is read than can be said soon. */
export function listenTo(traffic: Traffic, socket: WebSocket, take: (data: Buffer, isBinary: boolean) => void) {
  const sender = randomUUID();
  let waiting = 0;
  let last = Promise.resolve();
  socket.on('message', (data: Buffer, isBinary) => {
    if (++waiting === 2) socket.pause();
    last = last
      .then(() => traffic.say(sender, data.length, () => take(data, isBinary)))
      .catch(() => socket.terminate())
      .finally(() => {
        if (--waiting === 0) socket.resume();
      });
  });
}
