/*
 * Lists recent event winners in a card, each row leading to the event's results where livePage
 * gives an address and to the player otherwise. Both kinds of row share the same content.
 */
import { boardRowsOf, fetchJsonCached } from '../../backend/client/publicJson';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { livePage } from '../../platform/sitePages';

type RecentChampion = {
  event_id: string;
  tournament_id?: string | null;
  title: string;
  org_name?: string | null;
  event_date?: string | null;
  champion_handle: string;
  champion_name?: string | null;
  champion_avatar?: string | null;
  champion_aura?: string | null;
};

const readChampions = async () => boardRowsOf<RecentChampion>(await fetchJsonCached('/recent'));

/**
 * Expects a plain day such as 2024-03-09. On its own that would be parsed as midnight UTC and show
 * as Mar 8 west of Greenwich; with a time and no zone it is local noon, which stays on Mar 9. The
 * wording follows the user's locale.
 */
const shortDay = (day: string) =>
  new Date(`${day}T12:00:00`).toLocaleString(undefined, { month: 'short', day: 'numeric' });

/** Who won lately. A card of its own needs something to show: without champions it is not there. */
export function RecentChampions({ onOpenPlayer }: { onOpenPlayer: (handle: string) => void }) {
  const { data: champions } = useRead(readChampions);
  // Covers missing data as well as an empty list, so neither loading nor a failed first read
  // leaves an empty card.
  if (!champions?.length) return null;
  return (
    <Card title="🏆 Recent champions" padded={false}>
      <ul className="kvt-list">
        {champions.map((row) => {
          const name = row.champion_name || row.champion_handle;
          // Missing parts drop out together with their separator: organizer and day give "Org ·
          // Mar 9", the day alone "Mar 9". With neither, the text is empty and the row ends after
          // the title.
          const where = [row.org_name, row.event_date && shortDay(row.event_date)].filter(Boolean).join(' · ');
          const content = (
            <>
              <AuraAvatar src={row.champion_avatar} name={name} aura={row.champion_aura ?? 'gold'} size={40} />
              <span className="kvt-line__text">
                <span className="kvt-line__name">
                  <span aria-hidden>🏆 </span>
                  {name}
                </span>
                <span className="kvt-line__note">{`won ${row.title}${where && ` · ${where}`}`}</span>
              </span>
            </>
          );
          // Without a page there is nothing to link to, so the row becomes a button for the
          // champion's profile.
          const page = livePage(row.tournament_id);
          return (
            <li key={row.event_id}>
              {page ? (
                <a className="kvt-line" href={page} target="_blank" rel="noopener noreferrer">
                  {content}
                  Results →
                </a>
              ) : (
                <button type="button" className="kvt-line" onClick={() => onOpenPlayer(row.champion_handle)}>
                  {content}
                </button>
              )}
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
