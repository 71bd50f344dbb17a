/*
 * Checks the addresses built from three made-up site settings, including a name that needs
 * encoding, a missing slug and a site that is empty.
 */
import { expect, test, vi } from 'vitest';
import { communityPage, livePage, MODERATOR_PAGE, playerPage, signUpPage, teamPage } from './sitePages';

// Vitest lifts this mock above the imports, which MODERATOR_PAGE needs: it is computed once, while
// sitePages loads.
vi.mock('../config', () => ({
  COMMUNITY_HUB_URL: 'https://hub.example',
  LIVE_SITE_URL: '',
  PUBLIC_SITE_URL: 'https://example.com',
}));

test.each([
  [playerPage('ana'), 'https://hub.example/@ana'],
  [communityPage('pier'), 'https://hub.example/c/pier'],
  [teamPage('tide & co'), 'https://hub.example/team/tide%20%26%20co'],
  [MODERATOR_PAGE, 'https://hub.example/?tab=moderator'],
  [signUpPage({ id: '7', slug: 'harbour-cup' }), 'https://example.com/ev/harbour-cup'],
  [signUpPage({ id: '7', slug: null }), 'https://example.com/ev/7'],
  // Neither a page without a name nor one without a site.
  [communityPage(null), ''],
  [livePage('7'), ''],
])('a link leads to its page: %s', (page, address) => {
  expect(page).toBe(address);
});
