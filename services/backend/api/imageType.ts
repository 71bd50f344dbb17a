export type ImageType = 'jpg' | 'png' | 'webp' | 'gif';

export const CONTENT_TYPES: Record<ImageType, string> = {
  jpg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
};

/** What the bytes are, whatever the sender calls them. Null for everything that is no plain picture. */
export function imageType(bytes: Buffer): ImageType | null {
  const startsWith = (text: string, at = 0) => bytes.toString('latin1', at, at + text.length) === text;
  if (startsWith('\xff\xd8\xff')) return 'jpg';
  if (startsWith('\x89PNG\r\n\x1a\n')) return 'png';
  if (startsWith('GIF87a') || startsWith('GIF89a')) return 'gif';
  return startsWith('RIFF') && startsWith('WEBP', 8) ? 'webp' : null;
}
