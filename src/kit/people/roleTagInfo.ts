import { createListeners } from '../../shared/createListeners';

/** How a player's tag shows: its hue is "#" and six hex digits. */
export type RoleTagInfo = { label: string; emoji: string; hue: string };
export type RoleTagRow = RoleTagInfo & { slug: string };

/** The order in which the switches of an administrator list them. */
export const ROLE_TAG_ORDER = ['developer', 'admin', 'celebrity', 'vip', 'staff', 'og'] as const;

export const BUILTIN_ROLE_TAGS: Record<(typeof ROLE_TAG_ORDER)[number], RoleTagInfo> = {
  developer: { label: 'Developer', emoji: '🛠', hue: '#4C8DFF' },
  admin: { label: 'Admin', emoji: '🛡', hue: '#FF5A5A' },
  celebrity: { label: 'Celebrity', emoji: '⭐', hue: '#F5B524' },
  vip: { label: 'VIP', emoji: '💎', hue: '#B77BFF' },
  staff: { label: 'Staff', emoji: '🎫', hue: '#8AA0B6' },
  og: { label: 'OG', emoji: '🏅', hue: '#E08A46' },
};

/** The tags that this site defined for itself. */
let customRoleTags: readonly RoleTagRow[] = [];
const { notify, subscribe } = createListeners();

/** Replaces all custom tags with those the server knows. They may arrive after the players who wear them. */
export function setCustomRoleTags(rows: readonly RoleTagRow[]): void {
  customRoleTags = rows.filter((row) => row?.slug);
  notify();
}

export const listCustomRoleTags = () => customRoleTags;
export const subscribeRoleTags = subscribe;

/** A built-in tag keeps its look, whatever the site defines under its name. */
export function roleTagInfo(slug: string): RoleTagInfo {
  if (Object.hasOwn(BUILTIN_ROLE_TAGS, slug)) return BUILTIN_ROLE_TAGS[slug as keyof typeof BUILTIN_ROLE_TAGS];
  return (
    customRoleTags.find((tag) => tag.slug === slug) ?? {
      label: slug.charAt(0).toUpperCase() + slug.slice(1),
      emoji: '🏷',
      hue: '#8AA0B6',
    }
  );
}
