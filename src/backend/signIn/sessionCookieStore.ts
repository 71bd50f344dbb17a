import { PRODUCT_DOMAIN } from '../../config';

const COOKIE_CHUNK_CHARS = 3000;
const COOKIE_MAX_CHUNKS = 24;
const SESSION_COOKIE_MAX_AGE_S = 31_536_000;
const AUTH_COOKIE_MAX_AGE_S = 2_592_000;

export type SessionStore = {
  getItem: (key: string) => string | null;
  setItem: (key: string, value: string) => void;
  removeItem: (key: string) => void;
};

/** Whether this page may set cookies that the product's other sites read too. */
export function isProductDomain(): boolean {
  if (!PRODUCT_DOMAIN || typeof location === 'undefined') return false;
  return location.hostname === PRODUCT_DOMAIN || location.hostname.endsWith(`.${PRODUCT_DOMAIN}`);
}

function writeProductCookie(name: string, encodedValue: string, maxAgeS: number): void {
  document.cookie = `${name}=${encodedValue}; domain=.${PRODUCT_DOMAIN}; path=/; max-age=${maxAgeS}; samesite=lax; secure`;
}

/** Tells the product's other sites who is signed in: by handle once the player's account was read, by email before. */
export function writeAuthCookie(who: string | null): void {
  if (!PRODUCT_DOMAIN || typeof document === 'undefined') return;
  writeProductCookie('kvt_auth', encodeURIComponent(who ?? ''), who ? AUTH_COOKIE_MAX_AGE_S : 0);
}

function readCookie(name: string): string | null {
  const found = document.cookie.split('; ').find((cookie) => cookie.startsWith(`${name}=`));
  return found === undefined ? null : found.slice(name.length + 1);
}

/**
 * The session in cookies of the product's domain, so that all its sites know who is signed in. One cookie holds about
 * 4 kB, so a long value is cut into "<key>.0", "<key>.1" and so on.
 */
export const sessionCookieStore: SessionStore = {
  getItem(key) {
    let value = readCookie(`${key}.0`);
    if (value === null) value = readCookie(key);
    else {
      for (let i = 1; i < COOKIE_MAX_CHUNKS; i++) {
        const chunk = readCookie(`${key}.${i}`);
        if (chunk === null) break;
        value += chunk;
      }
    }
    try {
      return value === null ? null : decodeURIComponent(value);
    } catch {
      return value;
    }
  },

  setItem(key, value) {
    const encoded = encodeURIComponent(value);
    if (encoded.length > COOKIE_CHUNK_CHARS * COOKIE_MAX_CHUNKS)
      throw new Error('The session is too long for cookies.');
    // A piece of an older, longer value would otherwise be read as part of this one.
    this.removeItem(key);
    if (encoded.length <= COOKIE_CHUNK_CHARS) return writeProductCookie(key, encoded, SESSION_COOKIE_MAX_AGE_S);
    for (let i = 0; i * COOKIE_CHUNK_CHARS < encoded.length; i++) {
      const chunk = encoded.slice(i * COOKIE_CHUNK_CHARS, (i + 1) * COOKIE_CHUNK_CHARS);
      writeProductCookie(`${key}.${i}`, chunk, SESSION_COOKIE_MAX_AGE_S);
    }
  },

  removeItem(key) {
    writeProductCookie(key, '', 0);
    for (let i = 0; i < COOKIE_MAX_CHUNKS; i++) writeProductCookie(`${key}.${i}`, '', 0);
  },
};
