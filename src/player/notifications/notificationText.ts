import type { PlayerNotification } from '../../backend/players/notifications';
import { acceptedCountSuffix } from '../../engine/presets/acceptedCountSuffix';

type Writer = (notice: PlayerNotification, say: (field: string, or?: string) => string) => string;

/** " — Harbour Cup"; nothing without the text. */
const after = (lead: string, text: string, end = '') => (text ? `${lead}${text}${end}` : '');

/** One sentence for each kind of notice; `say` gives a text that came with it, or what stands for a missing one. */
const WRITERS: Record<string, Writer> = {
  follow: (notice) => `${actorOf(notice)} started following you`,
  like: (notice, say) => `${actorOf(notice)} liked your build${after(' “', say('deckName'), '”')}`,
  team_invite: (notice, say) => `${actorOf(notice)} invited you to join ${say('team', 'their team')}`,
  team_join: (notice, say) => `${actorOf(notice)} joined ${say('team', 'your team')}`,
  team_added: (_, say) => `You were added to ${say('team', 'a team')}`,
  team_moved: (_, say) => `You were moved to ${say('team', 'another team')}${after(' (from ', say('from'), ')')}`,
  team_member_moved: ({ meta }, say) =>
    `${say('name', 'A player')} was moved from ${say('team', 'your team')}${after(' to ', say('to'))}` +
    `${meta.desk ? ' at the desk' : ''}${after(' — ', say('eventTitle'))}`,
  team_removed: (_, say) => `You were taken off ${say('team', 'a team')}`,
  team_invite_declined: (_, say) => `${say('name', 'A player')} declined your invite to ${say('team', 'your team')}`,
  // For a team with 2 players, size 3 and 4 needed, the suffix adds " (2/3 accepted + reserve)".
  team_member_left: ({ meta }, say) =>
    `${say('name', 'A player')} ${meta.self ? 'left' : 'is no longer on'} ${say('team', 'your team')}` +
    `${after(' for ', say('to'))}${after(' — ', say('eventTitle'))}${acceptedCountSuffix(meta)}`,
  team_event_registered: (_, say) =>
    `${say('by', 'A teammate')} pre-registered ${say('team', 'your team')} for ${say('eventTitle', 'an event')} — pick your deck for it`,
  team_event_complete: (_, say) =>
    `${say('team', 'Your team')} is ready for ${say('eventTitle', 'the event')} — everyone accepted ✓`,
  team_event_deck_set: ({ meta }, say) => {
    // Set when the deck was chosen for the player. With slot 2 the sentence says "Deck 2"; without
    // a numeric slot it says "newest build".
    if (meta.auto) {
      const which = typeof meta.slot === 'number' ? `Deck ${meta.slot}` : 'newest build';
      return `You didn't pick a deck for ${say('eventTitle', 'the event')} — your ${which} “${say('deck', 'deck')}” was used. Ask the desk to change it.`;
    }
    const deck = say('deck') ? `: “${say('deck')}”` : ' (cleared)';
    return `${say('by', 'The desk')} set your deck${after(' for ', say('eventTitle'))}${deck}`;
  },
  team_captain_set: ({ meta }, say) => {
    const who = meta.you ? 'You are now' : `${say('name', 'A teammate')} is now`;
    return `${who} ★ captain of ${say('team', 'your team')}${after(' (set by ', say('by'), ')')}`;
  },
  team_role_set: ({ meta }, say) =>
    `You are now ${meta.role === 'reserve' ? 'the reserve' : 'a player'} on ${say('team', 'your team')}${after(' (set by ', say('by'), ')')}`,
  team_event_cancelled: ({ meta }, say) => {
    // A disbanded team is reason enough, so whoever did it is not named then.
    const why = meta.disbanded ? ' (the team was disbanded)' : after(' by ', say('by'));
    return `${say('team', 'Your team')}'s pre-registration for ${say('eventTitle', 'an event')} was cancelled${why}`;
  },
  pairing: ({ meta }, say) => {
    const title = after(' — ', say('title'));
    // A bye has neither table nor opponent, so it returns before those are put together.
    if (meta.bye) return `${say('round', 'Next round')}: you have a bye${title}`;
    // Either part may be missing. Table 4 and Mika give ": Table 4 vs Mika"; with neither, the
    // colon goes too.
    const where = [typeof meta.table === 'number' && `Table ${meta.table}`, after('vs ', say('vs'))].filter(Boolean);
    return `Your match is up — ${say('round', 'next round')}${after(': ', where.join(' '))}${title}`;
  },
  event: (_, say) => `${say('orgName', 'A community you follow')} posted ${say('title', 'a new event')}`,
};

/**
 * An empty name counts as missing, and a handle gets its @ so that it doesn't pass for a name.
 */
function actorOf({ actorName, actorHandle }: PlayerNotification): string {
  return actorName || (actorHandle ? `@${actorHandle}` : 'Someone');
}

export function notificationText(notice: PlayerNotification): string {
  const say = (field: string, or = '') => {
    const text = notice.meta[field];
    // Numbers and flags count as missing here, which is why writers read fields such as table,
    // slot and bye from meta directly.
    return typeof text === 'string' && text ? text : or;
  };
  // A plain lookup would also find what every object inherits, so a type called "toString" would
  // run a method that is no writer.
  const write = Object.hasOwn(WRITERS, notice.type) ? WRITERS[notice.type] : undefined;
  return write ? write(notice, say) : `${actorOf(notice)} · ${notice.type}`;
}

/** "just now", "5m", "3h", "2d", "4w"; nothing for a time that can't be read. */
export function notificationAge(createdAt: string, now = Date.now()): string {
  const time = Date.parse(createdAt);
  // An unreadable time parses to NaN, which is falsy and would otherwise end up in the text.
  if (!time) return '';
  // A time slightly in the future, from a clock that differs, becomes 0 and reads "just now".
  const minutes = Math.max(0, Math.round((now - time) / 60_000));
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m`;
  // Each unit is rounded from the rounded one before it, so 59.6 minutes become 60 and then "1h",
  // and "60m" can't appear.
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours}h`;
  const days = Math.round(hours / 24);
  // Weeks are the largest unit: 10 days round to "1w", and older notices just count more weeks.
  return days < 7 ? `${days}d` : `${Math.round(days / 7)}w`;
}
