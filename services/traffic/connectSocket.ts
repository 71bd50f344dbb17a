import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { WebSocket } from 'ws';
import { callerAddress } from '../backend/http/nodeBridge';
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

/**
 * What the socket sends is taken in its order, and no more of it is read than can be said soon. It leaves after that:
 * whoever joined after leaving would stay for good.
 */
export function listenTo(
  traffic: Traffic,
  socket: WebSocket,
  request: IncomingMessage,
  take: (data: Buffer, isBinary: boolean) => void,
  leave: () => void,
) {
  const speaker = traffic.addSpeaker({ address: callerAddress(request), person: randomUUID() });
  /** Messages that wait to be said, and their bytes. */
  let waiting = 0;
  let complete = 0;
  /** Of a message that is still coming in. */
  let begun = 0;
  let latest = 0;
  let last = Promise.resolve();

  function hold() {
    try {
      speaker.hold(complete + begun);
    } catch {
      socket.terminate();
    }
  }

  request.socket.prependListener('data', ({ length }: Buffer) => {
    begun += length;
    latest = length;
    hold();
  });
  socket.on('close', () => {
    begun = 0;
    hold();
    last = last.then(leave);
  });
  socket.on('message', (data: Buffer, isBinary) => {
    // What is left belongs to the next message, and came with the latest bytes.
    begun = Math.min(begun - data.length, latest);
    complete += data.length;
    if (++waiting === 2) socket.pause();
    last = last
      .then(() => speaker.say(data.length, () => take(data, isBinary)))
      .catch(() => socket.terminate())
      .finally(() => {
        complete -= data.length;
        hold();
        if (--waiting === 0) socket.resume();
      });
  });
}
