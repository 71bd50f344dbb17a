import { COMMUNITY_HUB_URL, LIVE_SITE_URL, PUBLIC_SITE_URL } from '../config';

/*
 * Pages on the product's other sites, for links to them. Empty where there is no such site, or no name to find the page
 * by: then there is no link.
 */

const pageOn = (site: string, path: string, name: string | null | undefined) =>
  site && name ? `${site}${path}${encodeURIComponent(name)}` : '';

export const playerPage = (handle: string) => pageOn(COMMUNITY_HUB_URL, '/@', handle);
export const communityPage = (slug?: string | null) => pageOn(COMMUNITY_HUB_URL, '/c/', slug);
export const teamPage = (slug: string) => pageOn(COMMUNITY_HUB_URL, '/team/', slug);
/** Where an organizer runs their community. */
export const MODERATOR_PAGE = pageOn(COMMUNITY_HUB_URL, '/?tab=', 'moderator');

/** An event's rounds and results, while they are played and afterwards. */
export const livePage = (tournamentId?: string | null) => pageOn(LIVE_SITE_URL, '/?t=', tournamentId);
/** Where players sign up for a board post. */
export const signUpPage = (post: { id: string; slug?: string | null }) =>
  pageOn(PUBLIC_SITE_URL, '/ev/', post.slug || post.id);
