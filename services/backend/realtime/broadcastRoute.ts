/*
 * Takes broadcasts over plain HTTP: either one whose topic and event stand in the path, or a list
 * under "messages" in a JSON body. Both ways turn the payload into bytes and end in `say`, which
 * checks the message and hands it to the channels through the speaker. The answer is a 202 without
 * a body, once all of them have gone through.
 */
import type { Speaker } from '../../traffic/createSpeaking';
import { ApiError } from '../http/ApiError';
import { readBody, readJson } from '../http/readBody';
import type { Channels } from './channels';
import { fitsBroadcast, isTopic, objectOf, type Broadcast } from './frames';

/** Broadcasts from who is in no channel, as the app's background scorer. */
export function createBroadcastRoute(channels: Channels) {
  return async (request: Request, url: URL, path: string, speaker: Speaker): Promise<Response> => {
    // Matched before decoding, so a topic "a/b" that is sent as "a%2Fb" stays one part.
    const [, topic, event] = /^api\/broadcast\/([^/]+)\/events\/([^/]+)$/.exec(path) ?? [];
    if (request.method !== 'POST' || (path !== 'api/broadcast' && !topic)) {
      throw new ApiError(404, 'not_found', 'Broadcasts are sent with POST to api/broadcast.');
    }
    if (topic && event) {
      // Without a content type the body counts as JSON, and then has to be an object.
      const isJson = !(request.headers.get('content-type') ?? '').includes('octet-stream');
      const data = isJson ? Buffer.from(JSON.stringify(await readJson(request))) : await readBody(request);
      const broadcast = { event: decodeURIComponent(event), isJson, data };
      await say(speaker, decodeURIComponent(topic), broadcast, url.searchParams.get('private') === 'true');
    } else {
      const { messages } = await readJson(request);
      for (const message of Array.isArray(messages) ? messages.map(objectOf) : []) {
        const data = Buffer.from(JSON.stringify(message.payload ?? {}));
        // One after the other: if the third is refused, the first two have gone out already.
        await say(
          speaker,
          message.topic,
          { event: message.event as string, isJson: true, data },
          message.private === true,
        );
      }
    }
    return new Response(null, { status: 202 });
  };

  async function say(speaker: Speaker, topic: unknown, broadcast: Broadcast, isPrivate: boolean) {
    const channel = typeof topic === 'string' ? `realtime:${topic}` : '';
    const isNamed = isTopic(channel) && typeof broadcast.event === 'string' && fitsBroadcast(broadcast.event);
    if (!isNamed || isPrivate) throw new ApiError(422, 'bad_message', 'A message needs a public topic and an event.');
    // The size counts bytes, not characters.
    await speaker.say(broadcast.data.length, () => channels.broadcast(channel, broadcast));
  }
}
