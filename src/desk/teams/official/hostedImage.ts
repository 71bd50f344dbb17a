import { API_BASE_URL } from '../../../config';

/** A picture that was uploaded here: only those may become an official logo. */
export function isHostedImageUrl(url: string): boolean {
  if (url.length > 500) return false;
  const path = API_BASE_URL && url.startsWith(`${API_BASE_URL}/`) ? url.slice(API_BASE_URL.length) : url;
  return /^\/images\/[\w/.-]+$/.test(path);
}
