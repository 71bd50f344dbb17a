import { Outgoing } from '../../traffic/Outgoing';
import { isTooLong } from '../../isTooLong';
import { parseMessage } from '../../parseMessage';

/**
 * What sockets carry. Text frames are lists [joinRef, ref, topic, event, payload]; broadcasts are binary, so that
 * they can hold bytes and are passed on unread.
 */
export type Frame = { joinRef: string | null; ref: string | null; topic: string; event: string; payload: Payload };

export type Payload = Record<string, unknown>;

/** `data` holds JSON, or plain bytes when `isJson` is false. */
export type Broadcast = { event: string; isJson: boolean; data: Buffer };

export type BroadcastPush = { joinRef: string; ref: string; topic: string; broadcast: Broadcast };

const PUSH = 3;
const DELIVERY = 4;
const LONGEST_NAME = 255;

export function readFrame(text: string): Frame | null {
  const list = parseMessage(text);
  if (!Array.isArray(list)) return null;
  const [joinRef, ref, topic, event, payload] = list as unknown[];
  if (typeof topic !== 'string' || typeof event !== 'string') return null;
  return { joinRef: textOrNull(joinRef), ref: textOrNull(ref), topic, event, payload: objectOf(payload) };
}

export function writeFrame({ joinRef, ref, topic, event, payload }: Frame): Outgoing {
  return new Outgoing(JSON.stringify([joinRef, ref, topic, event, payload]));
}

/** Kind, five lengths of a byte each, encoding, then the texts and the data. */
export function readBroadcastPush(bytes: Buffer): BroadcastPush | null {
  if (bytes[0] !== PUSH || bytes.length < 7) return null;
  const texts: string[] = [];
  let at = 7;
  for (const length of bytes.subarray(1, 6)) texts.push(bytes.toString('utf8', at, (at += length)));
  if (at > bytes.length) return null;
  const [joinRef = '', ref = '', topic = '', event = ''] = texts;
  const [isJson, data] = [bytes[6] === 1, bytes.subarray(at)];
  // A broken message would throw in the page of everybody who gets it.
  return isJson && !holdsObject(data) ? null : { joinRef, ref, topic, broadcast: { event, isJson, data } };
}

function holdsObject(data: Buffer): boolean {
  const value = parseMessage(data.toString('utf8'));
  return value === objectOf(value);
}

export function writeBroadcast(topic: string, { event, isJson, data }: Broadcast): Outgoing {
  const [topicBytes, eventBytes] = [Buffer.from(topic), Buffer.from(event)];
  const head = Buffer.from([DELIVERY, topicBytes.length, eventBytes.length, 0, isJson ? 1 : 0]);
  return new Outgoing(Buffer.concat([head, topicBytes, eventBytes, data]));
}

/** Names longer than this cannot be written into a broadcast. */
export function fitsBroadcast(name: string): boolean {
  return Buffer.byteLength(name) <= LONGEST_NAME;
}

export const isTopic = (topic: string): boolean =>
  topic !== '' && fitsBroadcast(topic) && !isTooLong(topic.replace('realtime:', ''));

export function objectOf(value: unknown): Payload {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Payload) : {};
}

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);
