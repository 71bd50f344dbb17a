import { PRODUCT_DOMAIN } from '../config';
import { isInApp } from './isInApp';
import { openPage } from './reloadPage';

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
  if (own) openPage(own);
  else window.open(link, '_blank', 'noopener');
}

/** The link of a plain press, which nobody has taken care of yet. */
function pressedLink(event: MouseEvent): HTMLAnchorElement | null {
  if (event.defaultPrevented || event.button !== 0) return null;
  if (event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return null;
  return event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href]') : null;
}

/** A link that takes this page's place waits for the network, as a button does. Ends with the function it returns. */
export function askBeforeLinks(): () => void {
  const pressed = (event: MouseEvent) => {
    const link = pressedLink(event);
    if (!link || link.target || link.download || !/^https?:$/.test(link.protocol)) return;
    event.preventDefault();
    openPage(link.href);
  };
  document.addEventListener('click', pressed);
  return () => document.removeEventListener('click', pressed);
}

/** The app's web view would hand links that open a new tab to the phone's browser, where nobody is signed in. */
export function keepSiteLinksInApp(): void {
  document.addEventListener(
    'click',
    (event) => {
      const link = pressedLink(event);
      const own = link ? ownSiteAddress(link.getAttribute('href') ?? '') : null;
      if (!own) return;
      event.preventDefault();
      openPage(own);
    },
    true,
  );
}
