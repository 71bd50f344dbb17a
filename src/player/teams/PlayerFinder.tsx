/*
 * Searches players while somebody types and hands the chosen one to the caller. The typed text is
 * the sole state here: from it come the search term, which goes through useTypedSearch to
 * findPlayers, and the plain name that can be added without an account. Picking either empties the
 * field and then calls back; keeping the list, and passing it in as exclude, is up to the caller.
 */
import { useState } from 'react';
import { fetchPublicJson } from '../../backend/client/publicJson';
import { listOf } from '../../backend/client/request';
import { API_BASE_URL } from '../../config';
import { useTypedSearch } from '../../kit/hooks/useTypedSearch';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { pickRowStyle, textInputStyle } from '../../kit/style/styleTokens';
import { cutText } from '../../shared/cutText';
import type { PlayerSearchHit } from '../search/PlayerCommunitySearch';
import { cleanName } from './teamRules';

const MOST_HITS = 6;
/**
 * Limits the picked name. The field takes one character more, so that an @ fits in front of 40
 * others.
 */
const MAX_NAME = 40;

type PlayerFinderProps = {
  onPick: (player: { handle: string; name: string }) => void;
  /** For somebody without an account. */
  onPlain?: (name: string) => void;
  /** Handles that are listed already. */
  exclude?: readonly string[];
  busy?: boolean;
  placeholder?: string;
};

/**
 * The term is encoded because it is free text: an & in it would otherwise begin another query
 * parameter. The cut to six happens here, after the reply has come.
 */
async function findPlayers(term: string) {
  const rows = await fetchPublicJson(`/players?q=${encodeURIComponent(term)}`);
  return listOf<PlayerSearchHit>(rows).slice(0, MOST_HITS);
}

/** Finds a teammate by name or handle. */
export function PlayerFinder(props: PlayerFinderProps) {
  const { onPick, onPlain, exclude = [], busy = false, placeholder = 'Invite a player — name or @handle' } = props;
  const [query, setQuery] = useState('');
  const term = query.trim().replace(/^@+/, '');
  const { found, error, isSearching } = useTypedSearch(API_BASE_URL && term, findPlayers);
  // With an error, hits found earlier are dropped, so the list never stands beside the notice that
  // the search failed.
  const hits = (error === null && found) || [];
  const trouble = error !== null && "Couldn't search — check your connection.";
  const note = isSearching ? 'Searching…' : trouble;
  // Text that starts with @ is meant as a handle, so it isn't offered as a plain name; an empty
  // result hides that button as well.
  const plainName = query.trim().startsWith('@') ? '' : cleanName(query);
  // Case is ignored: 'Dino' in the list also blocks the hit 'dino'. Such a hit stays visible but
  // disabled, marked as listed.
  const isListed = ({ handle }: PlayerSearchHit) =>
    exclude.some((other) => other.toLowerCase() === handle.toLowerCase());

  return (
    <div className="bx-stack bx-stack--tight">
      <input
        aria-label="Find a player"
        placeholder={placeholder}
        maxLength={MAX_NAME + 1}
        autoComplete="off"
        style={textInputStyle}
        value={query}
        onChange={({ target }) => setQuery(target.value)}
        // In the form of a new team it would make the team, without the player who is being looked for.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      />
      {note && <p className="kvt-formnote">{note}</p>}
      {hits.map((hit) => {
        // An empty display name falls back to the handle too, which ?? would not do. The row shows
        // the full name, while onPick gets the cut one.
        const name = hit.display_name || hit.handle;
        return (
          <button
            key={hit.handle}
            type="button"
            disabled={busy || isListed(hit)}
            style={{ ...pickRowStyle, ...(isListed(hit) && { opacity: 0.5, cursor: 'default' }) }}
            onClick={() => {
              setQuery('');
              onPick({ handle: hit.handle, name: cutText(name, MAX_NAME) });
            }}
          >
            <AuraAvatar src={hit.avatar_url} name={name} aura={hit.aura_color} size={28} />
            <span style={{ minWidth: 0, overflowWrap: 'anywhere' }}>
              {name} <span style={{ color: 'var(--text-2)' }}>@{hit.handle}</span>
            </span>
            {isListed(hit) && <small style={{ marginLeft: 'auto' }}>on the list</small>}
          </button>
        );
      })}
      {onPlain && plainName && (
        <button
          type="button"
          className="kvt-textlink"
          style={{ margin: 0, textAlign: 'left' }}
          disabled={busy}
          onClick={() => {
            setQuery('');
            onPlain(plainName);
          }}
        >
          + Add “{plainName}” as a name (no Didovo ZE)
        </button>
      )}
    </div>
  );
}
