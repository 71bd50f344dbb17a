/*
 * Shows a search box that looks for players and communities at once and lists the hits below it.
 * The typed text is trimmed and goes through useTypedSearch to findBoth, which asks both lists and
 * cuts them to size. Whether the list shows depends on two things together: the box is open, and
 * the query is long enough to ask. A row either calls back to the parent or is a plain link,
 * depending on the props.
 */
import { useEffect, useId, useRef, useState, type ReactNode } from 'react';
import { fetchPublicJson } from '../../backend/client/publicJson';
import { listOf } from '../../backend/client/request';
import { API_BASE_URL } from '../../config';
import { useTypedSearch } from '../../kit/hooks/useTypedSearch';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { textInputStyle } from '../../kit/style/styleTokens';
import { communityPage, playerPage } from '../../platform/sitePages';

/**
 * Handed to useTypedSearch as its pause, in milliseconds.
 */
const PAUSE_MS = 220;
/**
 * The requests carry no limit, so both caps are applied to the replies in findBoth. The list has
 * 14 rows at most: 6 communities, then 8 players.
 */
const MOST_PLAYERS = 8;
const MOST_COMMUNITIES = 6;

const SHEET = `
.kvt-search { position: relative; min-width: 0; }
.kvt-search__hits {
  position: absolute; z-index: 20; top: calc(100% + 6px); left: 0; right: 0; max-height: min(420px, 60vh); overflow-y: auto;
  border: 1px solid var(--line-strong); border-radius: var(--radius-lg); background: var(--surface-raised); box-shadow: var(--shadow-lg);
}
.kvt-search__hit {
  display: flex; align-items: center; gap: var(--space-3); width: 100%; min-height: 56px; padding: 8px 14px; border: 0; background: none;
  color: var(--text-1); cursor: pointer; text-align: left; text-decoration: none; font-size: var(--text-base); line-height: 1.3;
}
.kvt-search__hit:hover, .kvt-search__hit:focus-visible { background: var(--ink-500); }
.kvt-search__hit small { display: block; color: var(--text-2); font-size: var(--text-xs); }
.kvt-search p { margin: 0; padding: var(--space-4); color: var(--text-2); font-size: var(--text-sm); }
`;

/**
 * Only the handle is certain. A row without a display name shows the handle in its place, and the
 * handle is also the row's key and what a pick reports.
 */
export type PlayerSearchHit = {
  handle: string;
  display_name?: string | null;
  avatar_url?: string | null;
  aura_color?: string | null;
};
type CommunityHit = { slug: string; name?: string | null; logo_url?: string | null; accent_color?: string | null };

type PlayerCommunitySearchProps = {
  /** Without them every row is a link to the community's site. */
  onPickPlayer?: (handle: string) => void;
  /**
   * Works apart from onPickPlayer: with just one of the two given, the rows of the other kind stay
   * links.
   */
  onPickCommunity?: (slug: string) => void;
};

/**
 * Promise.any rejects only when both requests fail, and that rejection leaves this function, so a
 * dead connection isn't mistaken for a search without hits.
 */
async function findBoth(query: string) {
  const find = (path: string) => fetchPublicJson(`${path}?q=${encodeURIComponent(query)}`);
  const asked = [find('/players'), find('/organizations')];
  // One list alone is an answer, too.
  await Promise.any(asked);
  // Waits for the slower request too. One that failed becomes null here instead of rejecting the
  // whole search, so the other list still gets through.
  const [players, communities] = await Promise.all(asked.map((list) => list.catch(() => null)));
  return {
    players: listOf<PlayerSearchHit>(players).slice(0, MOST_PLAYERS),
    communities: listOf<CommunityHit>(communities).slice(0, MOST_COMMUNITIES),
  };
}

export function PlayerCommunitySearch({ onPickPlayer, onPickCommunity }: PlayerCommunitySearchProps) {
  injectStyleOnce('kvt-search-style', SHEET);
  const [text, setText] = useState('');
  const [isOpen, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const listId = useId();
  const query = text.trim();
  // Counted after trimming: " a " is one character and asks nothing, "ab" asks. Below two
  // characters the hook is given an empty query and the list isn't rendered, even while the box is
  // open.
  const isAsking = query.length >= 2 && API_BASE_URL !== '';
  const { found, error, isSearching } = useTypedSearch(isAsking ? query : '', findBoth, PAUSE_MS);
  // An error hides what was found, so the error text can show instead of rows from another query.
  const hits = error === null ? found : null;

  // Listens on the document only while the list is open, and the cleanup takes the listener off
  // again. A press inside the box has to leave the list alone: closing it on pointerdown would
  // remove the row before its click arrives.
  useEffect(() => {
    if (!isOpen) return;
    const pressed = ({ target }: PointerEvent) => !box.current?.contains(target as Node) && setOpen(false);
    document.addEventListener('pointerdown', pressed);
    return () => document.removeEventListener('pointerdown', pressed);
  }, [isOpen]);

  // Returns a handler rather than running at once, because it is called during rendering. The list
  // closes before the parent hears of the choice.
  const pick = (choose: () => void) => () => {
    setOpen(false);
    choose();
  };
  const isEmpty = !hits || hits.players.length + hits.communities.length === 0;
  return (
    <div ref={box} className="kvt-search">
      <input
        type="search"
        role="combobox"
        aria-expanded={isOpen && isAsking}
        aria-controls={listId}
        aria-label="Find a player or community"
        placeholder="🔍 Find a player or community…"
        style={textInputStyle}
        value={text}
        onFocus={() => setOpen(true)}
        onKeyDown={({ key }) => key === 'Escape' && setOpen(false)}
        onChange={(event) => {
          setText(event.target.value);
          // Typing opens the list again after Escape or a pick, when the field may still have the
          // focus and no new focus event comes.
          setOpen(true);
        }}
      />
      {isOpen && isAsking && (
        <div id={listId} className="kvt-search__hits">
          {isEmpty && (
            <p>
              {isSearching
                ? 'Searching…'
                : error !== null
                  ? "Couldn't search — check your connection."
                  : 'No players or communities found.'}
            </p>
          )}
          {hits?.communities.map(({ slug, name, logo_url, accent_color }) => (
            <SearchResultRow
              key={slug}
              href={communityPage(slug)}
              onPick={onPickCommunity && pick(() => onPickCommunity(slug))}
            >
              <AuraAvatar src={logo_url} name={name} aura={accent_color} size={34} />
              <span>
                🛡 {name}
                <small>Community</small>
              </span>
            </SearchResultRow>
          ))}
          {hits?.players.map(({ handle, display_name, avatar_url, aura_color }) => (
            <SearchResultRow
              key={handle}
              href={playerPage(handle)}
              onPick={onPickPlayer && pick(() => onPickPlayer(handle))}
            >
              <AuraAvatar src={avatar_url} name={display_name || handle} aura={aura_color} size={34} />
              <span>
                {display_name || handle}
                <small>@{handle}</small>
              </span>
            </SearchResultRow>
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Without onPick the row is a real link that opens in a new tab, so the page with the search stays
 * as it was.
 */
function SearchResultRow({ href, onPick, children }: { href: string; onPick?: () => void; children: ReactNode }) {
  return onPick ? (
    <button type="button" className="kvt-search__hit" onClick={onPick}>
      {children}
    </button>
  ) : (
    <a className="kvt-search__hit" href={href} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  );
}
