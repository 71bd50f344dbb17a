import { PRODUCT_DOMAIN } from '../config';
import { isInApp } from './isInApp';

/** The product's domain with its subdomains, and whatever host served this page (a laptop on the Wi-Fi has no domain). */
export function isOwnSiteUrl({ hostname }: URL): boolean {
  if (hostname === location.hostname) return true;
  return PRODUCT_DOMAIN !== '' && (hostname === PRODUCT_DOMAIN || hostname.endsWith(`.${PRODUCT_DOMAIN}`));
}

function ownSiteAddress(link: string): string | null {
  try {
    const url = new URL(link, location.href);
    return /^https?:$/.test(url.protocol) && isOwnSiteUrl(url) ? url.href : null;
  } catch {
    return null;
  }
}

/** Opens a page beside this one; in the app, the product's own pages open in place. */
export function openLink(link: string): void {
  const own = isInApp ? ownSiteAddress(link) : null;
  if (own) location.assign(own);
  else window.open(link, '_blank', 'noopener');
}

/** The app's web view would hand links that open a new tab to the phone's browser, where nobody is signed in. */
export function keepSiteLinksInApp(): void {
  document.addEventListener(
    'click',
    (event) => {
      if (event.defaultPrevented || event.button !== 0) return;
      if (event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return;
      const link = event.target instanceof Element && event.target.closest('a[href]');
      const own = link ? ownSiteAddress(link.getAttribute('href') ?? '') : null;
      if (!own) return;
      event.preventDefault();
      location.assign(own);
    },
    true,
  );
}
