import { deviceTexts } from '../../platform/pageStorage';
import { currentUserId } from '../client/backendClient';
import { callRpc, requireBackend } from '../client/request';
import { downscaleImage, postPicture } from '../client/uploads';
import { invalidateEventFeed } from './eventFeed';

const LONG_SIDE = 2400;
const QUALITY = 0.9;
const MAX_BYTES = 1_500_000;
const NO_PHOTO =
  'That file is not a photo the app can read — attach a JPG or PNG screenshot (HEIC photos are not supported).';
const TOO_LARGE = 'That image is too large — attach the screenshot itself rather than a full-resolution photo.';
const NOT_UPLOADED = 'Could not upload the screenshot — check your connection and try again.';

/** Stores a payment screenshot for an event and answers with its key. Refusals are sentences for the player. */
export async function uploadReceipt(file: File, postId: string): Promise<string> {
  await requireBackend();
  const type = file.type.toLowerCase();
  if (!type.startsWith('image/') || ['image/heic', 'image/heif'].includes(type)) throw new Error(NO_PHOTO);
  const image = await downscaleImage(file, LONG_SIDE, QUALITY);
  if (image.size > MAX_BYTES) throw new Error(TOO_LARGE);
  const reply = await postPicture(`/receipt?event=${encodeURIComponent(postId)}`, image);
  if (typeof reply?.key !== 'string') throw new Error(NOT_UPLOADED);
  return reply.key;
}

/* A screenshot that was uploaded but hangs on no registration yet. It waits on this device for the player who sent it:
   the next one who signs in here has not paid with it. */

const pendingKey = (postId: string) => `kvt:receipt:${currentUserId() ?? ''}:${postId}`;

export const readPendingReceiptKey = (postId: string) => deviceTexts.get(pendingKey(postId));

/** For the player's own sign-up: kept on this device until it is attached. */
export async function uploadMyReceipt(file: File, postId: string): Promise<string> {
  const key = await uploadReceipt(file, postId);
  deviceTexts.set(pendingKey(postId), key);
  return key;
}

export async function setMyReceipt(postId: string, key: string): Promise<void> {
  await callRpc('set_my_receipt', { p_event: postId, p_key: key });
  deviceTexts.set(pendingKey(postId), null);
  invalidateEventFeed();
}
