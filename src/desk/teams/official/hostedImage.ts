import { IMAGE_BASE_URL } from '../../../config';

/** A picture that was uploaded here: only those may become an official logo. */
export function isHostedImageUrl(url: string): boolean {
  if (url.length > 500) return false;
  return [IMAGE_BASE_URL, '/images/'].some((base) => url.startsWith(base) && /^[\w/.-]+$/.test(url.slice(base.length)));
}
