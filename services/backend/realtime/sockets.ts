/*
 * Accepts WebSocket upgrades on one path and speaks the channel protocol on each socket that
 * opens. Every socket keeps its own map from topic to the member it has put into the shared
 * `channels`. Text frames are dispatched by their event name, while binary ones are taken as
 * broadcasts. The map and `channels` must agree, so departures go through `leaveTopic`, whether
 * asked for, caused by joining again or started by the callback given to `listenTo`. Replies and
 * other members' messages leave through the same `send`.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { listenTo, sendThrough } from '../../traffic/connectSocket';
import type { Traffic } from '../../traffic/createTraffic';
import { endWhenGone } from '../../endWhenGone';
import { isTooLong } from '../../isTooLong';
import { callerAddress } from '../http/nodeBridge';
import type { Channels, Member } from './channels';
import {
  fitsBroadcast,
  isTopic,
  objectOf,
  readBroadcastPush,
  readFrame,
  writeFrame,
  type Frame,
  type Payload,
} from './frames';

const PATH = '/realtime/v1/websocket';
// A match list with rosters and decks takes hundreds of kilobytes.
const MAX_MESSAGE_BYTES = 1_000_000;
const MAX_TOPICS = 100;

/** The channels' WebSockets. Everybody may join: what a message may do is checked by the desk that gets it. */
export function createSockets(channels: Channels, traffic: Traffic) {
  // With `noServer` the library does not listen by itself: sockets come in only through `upgrade`.
  // A message above `maxPayload` ends its connection.
  const server = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES });
  return {
    /** True when the socket was meant for here. */
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer): boolean => {
      // `request.url` is only a path and query, so it needs some base to be parsed. On false the
      // socket is untouched and can be offered elsewhere.
      if (new URL(request.url ?? '/', 'http://backend').pathname !== PATH) return false;
      server.handleUpgrade(request, socket, head, (opened) => serve(opened, request, channels, traffic));
      return true;
    },
    close: () => {
      // Closing a server does not end connections that are already open, so they are cut first.
      for (const socket of server.clients) socket.terminate();
      server.close();
    },
  };
}

function serve(socket: WebSocket, request: IncomingMessage, channels: Channels, traffic: Traffic) {
  const address = callerAddress(request);
  const send = sendThrough(traffic, socket);
  const joined = new Map<string, Member>();

  const handlers: Record<string, (frame: Frame) => void> = {
    phx_join: join,
    phx_leave: leave,
    presence: track,
    broadcast: broadcastText,
    heartbeat: (frame) => answer(frame, 'ok'),
    // Channels are open to everybody, so a renewed token changes nothing.
    access_token: () => {},
  };

  endWhenGone(socket);
  listenTo(traffic, socket, request, take, () => [...joined.keys()].forEach(leaveTopic));

  function take(data: Buffer, isBinary: boolean) {
    if (isBinary) return broadcastBinary(data);
    const frame = readFrame(data.toString('utf8'));
    // The event name comes from the client: without `hasOwn`, "constructor" would find a function
    // inherited from the prototype.
    if (frame && Object.hasOwn(handlers, frame.event)) handlers[frame.event]!(frame);
  }

  function answer({ joinRef, ref, topic }: Frame, status: 'ok' | 'error', response: Payload = {}) {
    send(writeFrame({ joinRef, ref, topic, event: 'phx_reply', payload: { status, response } }));
  }

  function join(frame: Frame) {
    const { topic, joinRef } = frame;
    // Missing or malformed settings become empty objects, and only a real `true` switches an
    // option on.
    const config = objectOf(frame.payload.config);
    if (config.private === true) return answer(frame, 'error', { reason: 'This server has no private channels.' });
    const [broadcast, presence] = [objectOf(config.broadcast), objectOf(config.presence)];
    const presenceKey = typeof presence.key === 'string' && presence.key ? presence.key : randomUUID();
    if (!isTopic(topic) || isTooLong(presenceKey, joinRef ?? ''))
      return answer(frame, 'error', { reason: 'That name is too long.' });
    // Leaving first frees the place, so a socket with 100 channels can still rejoin one of them.
    // The refusals above come earlier and keep the old membership.
    leaveTopic(topic);
    if (joined.size >= MAX_TOPICS) return answer(frame, 'error', { reason: `${MAX_TOPICS} channels are enough.` });
    const member: Member = {
      address,
      joinRef,
      presenceKey,
      watches: presence.enabled === true,
      hearsItself: broadcast.self === true,
      wantsAnswers: broadcast.ack === true,
      meta: null,
      metaBytes: 0,
      deliver: send,
    };
    joined.set(topic, member);
    channels.join(topic, member);
    answer(frame, 'ok');
    if (!member.watches) return;
    // Taken after joining, so no later change is missed: it arrives as a `presence_diff`.
    send(writeFrame({ joinRef, ref: null, topic, event: 'presence_state', payload: channels.presenceState(topic) }));
  }

  function leave(frame: Frame) {
    // A page that joined anew may still say goodbye for its earlier join.
    if (joined.get(frame.topic)?.joinRef === frame.joinRef) leaveTopic(frame.topic);
    // Said even when nothing was left, since the page is out of that join either way.
    answer(frame, 'ok');
  }

  function leaveTopic(topic: string) {
    const member = joined.get(topic);
    joined.delete(topic);
    if (member) channels.leave(topic, member);
  }

  function track(frame: Frame) {
    const member = joined.get(frame.topic);
    if (!member) return answer(frame, 'error', { reason: 'Join the channel first.' });
    // Any event but `track` ends the presence. A `track` without an object still shows the member,
    // with an empty meta.
    const meta = frame.payload.event === 'track' ? objectOf(frame.payload.payload) : null;
    if (channels.track(frame.topic, member, meta)) answer(frame, 'ok');
    else answer(frame, 'error', { reason: 'That is too much to show.' });
  }

  function broadcastText(frame: Frame) {
    const { event, payload } = frame.payload;
    const member = joined.get(frame.topic);
    if (!member || typeof event !== 'string' || !fitsBroadcast(event)) return;
    // `JSON.stringify(undefined)` gives no text and `Buffer.from` would throw, so a missing
    // payload is sent as `{}`.
    const data = Buffer.from(JSON.stringify(payload ?? {}));
    channels.broadcast(frame.topic, { event, isJson: true, data }, member);
    if (member.wantsAnswers) answer(frame, 'ok');
  }

  function broadcastBinary(bytes: Buffer) {
    const push = readBroadcastPush(bytes);
    const member = push && joined.get(push.topic);
    if (!member) return;
    channels.broadcast(push.topic, push.broadcast, member);
    // `answer` reads only the refs and the topic; the empty event and payload just complete the
    // type.
    if (member.wantsAnswers) answer({ ...push, event: '', payload: {} }, 'ok');
  }
}
