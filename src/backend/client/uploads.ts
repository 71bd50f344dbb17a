import { API_BASE_URL, IMAGE_BASE_URL } from '../../config';
import { UPLOAD_IMAGE_TYPES } from '../../kit/fields/imageTypes';
import { currentAccessToken, REQUEST_TIMEOUT_MS } from './backendClient';
import { isRow, requireBackend, type Row } from './request';

const UPLOAD_TYPE_TEXT = 'That file is not a picture we can show — use a JPG, PNG, WebP or GIF.';
const PROFILE_PHOTO_TYPES = ['image/jpeg', 'image/jpg', 'image/png'];
const PROFILE_PHOTO_TEXT = 'Profile photos must be JPG or PNG.';

/** A picture takes its time on a hall's Wi-Fi. */
const UPLOAD_TIMEOUT_MS = 2 * REQUEST_TIMEOUT_MS;

const JPEG_QUALITY = 0.82;
const LONG_SIDE = 1600;
const SMALL_LONG_SIDE = 512;

/** A smaller copy of the picture, when that saves bytes; the picture itself when anything stands in the way. */
export async function downscaleImage(file: File, longSide = LONG_SIDE, quality = JPEG_QUALITY): Promise<Blob> {
  // An animated picture would lose its motion.
  if (!file.type.startsWith('image/') || file.type === 'image/gif') return file;
  try {
    const bitmap = await createImageBitmap(file);
    const scale = Math.min(1, longSide / Math.max(bitmap.width, bitmap.height));
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(bitmap.width * scale));
    canvas.height = Math.max(1, Math.round(bitmap.height * scale));
    const context = canvas.getContext('2d');
    if (!context) return file;
    context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    // JPEG has no transparency: a logo would get a black ground.
    const type = hasTransparentPixels(context, canvas) ? 'image/png' : 'image/jpeg';
    const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
    return smaller && smaller.size < file.size ? smaller : file;
  } catch {
    return file;
  }
}

function hasTransparentPixels(context: CanvasRenderingContext2D, { width, height }: HTMLCanvasElement): boolean {
  const { data } = context.getImageData(0, 0, width, height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha]! < 255) return true;
  return false;
}

const isIn = (folder: string, name: string) => folder === name || folder.startsWith(`${name}/`);

/** Stores the picture and answers with its public address. Refusals are sentences for the person who chose the file. */
export async function uploadImage(file: File, folder: string): Promise<string> {
  await requireBackend();
  const type = file.type.toLowerCase();
  const isProfilePhoto = isIn(folder, 'avatars') || isIn(folder, 'banners');
  if (isProfilePhoto && !PROFILE_PHOTO_TYPES.includes(type)) throw new Error(PROFILE_PHOTO_TEXT);
  if (!UPLOAD_IMAGE_TYPES.includes(type) && type !== 'image/jpg') throw new Error(UPLOAD_TYPE_TEXT);

  const isSmall = isIn(folder, 'avatars') || isIn(folder, 'teams');
  const image = await downscaleImage(file, isSmall ? SMALL_LONG_SIDE : LONG_SIDE);
  const reply = await postPicture(`/img?folder=${encodeURIComponent(folder)}`, image);
  if (typeof reply?.url !== 'string') throw new Error('Image upload failed');
  // The server doesn't know by which address the pages reach it.
  return reply.url.replace(/^\/images\//, () => IMAGE_BASE_URL);
}

/** What the server says of the picture; null when it did not take it. Why it has no room, it says itself. */
export async function postPicture(path: string, image: Blob): Promise<Row | null> {
  const token = await currentAccessToken();
  const response = await fetch(`${API_BASE_URL}${path}`, {
    method: 'POST',
    headers: { 'content-type': image.type || 'image/jpeg', ...(token && { authorization: `Bearer ${token}` }) },
    body: image,
    signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS),
  }).catch(() => null);
  const reply: unknown = await response?.json().catch(() => null);
  if (!response || !isRow(reply)) return null;
  if ([429, 507].includes(response.status) && typeof reply.error === 'string') throw new Error(reply.error);
  return response.ok ? reply : null;
}

/** A payment screenshot as a local address, which the caller releases. */
export async function fetchReceiptImage(postId: string, key: string): Promise<string> {
  const token = await currentAccessToken();
  const response = await fetch(`${API_BASE_URL}/receipt/${encodeURIComponent(postId)}/${encodeURIComponent(key)}`, {
    headers: token ? { authorization: `Bearer ${token}` } : {},
    signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS),
  }).catch(() => null);
  const image = response?.ok ? await response.blob().catch(() => null) : null;
  if (!image) {
    throw new Error(
      'Could not load the receipt — it may already be purged (images are kept ~15 days after the event).',
    );
  }
  return URL.createObjectURL(image);
}
