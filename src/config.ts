/*
 * Where this page finds what lies outside it.
 *
 * A page that `npm start` serves carries the anonymous key of its installation in its head; its backend is the address
 * it was opened at, by whatever name. A page built for other hosting takes the VITE_ settings of its build instead;
 * built without VITE_BACKEND_URL it runs in local mode, without accounts.
 */
const build = import.meta.env;

const servedKey =
  typeof document === 'undefined'
    ? null
    : document.querySelector('meta[name="korvanta-backend"]')?.getAttribute('content') || null;
const servedFrom = servedKey === null ? null : location.origin;

/** One laptop's own server: it has no redirect sign-in and links no accounts. */
export const BACKEND_IS_LOCAL = servedFrom !== null;
export const BACKEND_URL: string = servedFrom ?? build.VITE_BACKEND_URL ?? '';
/** Public by design: it names the installation and gives a visitor's rights. */
export const BACKEND_ANON_KEY: string = servedKey ?? build.VITE_BACKEND_ANON_KEY ?? '';
/** The product's HTTP API: uploads, receipts and public JSON. No "/" at the end. */
export const API_BASE_URL: string = servedFrom ?? build.VITE_API_BASE_URL ?? '';
/**
 * Where pictures are handed out, with "/" at the end. A laptop's own address changes with the Wi-Fi, so it has no part in
 * what is stored.
 */
export const IMAGE_BASE_URL: string =
  servedFrom === null ? build.VITE_IMAGE_BASE_URL || `${API_BASE_URL}/images/` : '/images/';

/** Sessions are shared by all pages of this domain and its subdomains. Empty: every page keeps its own. */
export const PRODUCT_DOMAIN: string = build.VITE_PRODUCT_DOMAIN ?? '';
/** Accounts that sign in by username have an address here. No mailbox can exist under ".invalid". */
export const HANDLE_LOGIN_DOMAIN: string = build.VITE_HANDLE_LOGIN_DOMAIN ?? 'handle.korvanta.invalid';
/** Empty: no Google sign-in is offered. */
export const GOOGLE_WEB_CLIENT_ID: string = build.VITE_GOOGLE_WEB_CLIENT_ID ?? '';

/** Sites beside this page. An empty one has no link leading to it. */
export const PUBLIC_SITE_URL: string = build.VITE_PUBLIC_SITE_URL ?? '';
export const COMMUNITY_HUB_URL: string = build.VITE_COMMUNITY_HUB_URL ?? '';
/** Where a player finds their decks and their check-in code, as the desk tells them. */
export const PLAYERS_PLACE = COMMUNITY_HUB_URL ? 'on the hub' : 'in the player app';
export const LIVE_SITE_URL: string = build.VITE_LIVE_SITE_URL ?? '';
export const SOCIAL_PAGE_URL: string = build.VITE_SOCIAL_PAGE_URL ?? '';
/** The current Android app, and the same address in a form short enough to type. */
export const APP_DOWNLOAD_URL: string = build.VITE_APP_DOWNLOAD_URL ?? '';
export const APP_DOWNLOAD_SHORT_URL: string = build.VITE_APP_DOWNLOAD_SHORT_URL ?? '';

/** The build's time in milliseconds, as text: "/version.json" names the newest one. */
export const BUILD_ID: string = build.VITE_BUILD_ID ?? '';
