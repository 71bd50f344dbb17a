import { parseUrl } from './parseUrl';

/** An address that somebody typed, when it may become a link: a "javascript:" one would run on whoever taps it. */
export function webAddress(text: string | null | undefined): string | null {
  const url = parseUrl(text ?? '');
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.href : null;
}

export const WRONG_ADDRESS_TEXT = 'A link begins with https:// or http://';

/** An address as it is stored: "shop.example" means a site. Null for what leads to none, an empty text stays empty. */
export function completeAddress(typed: string): string | null {
  const text = typed.trim();
  if (!text) return '';
  const address = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(text) ? text : `https://${text}`;
  return webAddress(address) && address;
}
