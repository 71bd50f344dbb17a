/*
 * Shows a player's public profile in a sheet, read from the backend by handle. The data of the
 * read tells three states apart: undefined while no answer is there, null when no such profile
 * exists, and otherwise a player whose fields are dealt out to the cards. Career and PublicBuilds
 * drop out by themselves when they have nothing to show. Picking a rival only passes that rival's
 * handle up through onOpenPlayer, so the owner of the sheet decides what opens next.
 */
import { useCallback } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { fetchPublicProfile, type PublicDeck, type PublicProfile } from '../../backend/players/publicProfile';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { playerPage } from '../../platform/sitePages';
import { FullSheet } from '../app/FullSheet';
import { DeckBeys } from '../builds/DeckBeys';
import { PlayerAwardsCard } from './AwardCards';
import { FollowButton } from './FollowButton';
import { MatchHistoryCard } from './MatchHistoryCard';
import { PlayerHead } from './PlayerHead';
import { RivalsCard } from './RivalsCard';
import { percent, StatTile, StatTiles } from './StatTile';

type PublicPlayerSheetProps = {
  handle: string;
  /**
   * With null there is nothing to compare the shown handle with, so a signed-in viewer gets the
   * follow button.
   */
  myHandle: string | null;
  onClose: () => void;
  onOpenPlayer: (handle: string) => void;
};

/** A player as everybody may see them. */
export default function PublicPlayerSheet({ handle, myHandle, onClose, onOpenPlayer }: PublicPlayerSheetProps) {
  // The callback stays the same function until the handle changes, so a mere render doesn't hand
  // useRead a new one.
  const read = useRead(useCallback(() => fetchPublicProfile(handle), [handle]));
  const player = read.data;
  // An empty display name falls through to the handle as well, which ?? would not do. Until the
  // profile is there, the handle that was asked for serves as title.
  const name = player?.display_name || player?.handle || handle;
  return (
    <FullSheet label={`Blader ${name}`} title={name} onClose={onClose}>
      <div className="bx-stack">
        <ReadTrouble read={read} />
        {player === undefined && read.isReading && !read.error && <p className="kvt-empty">Loading @{handle}…</p>}
        {player === null && <p className="kvt-empty">No public profile for @{handle}.</p>}
        {player && (
          <>
            <Identity player={player} name={name} myHandle={myHandle} />
            <Career player={player} />
            <PlayerAwardsCard results={player.results} other={player.other_awards} />
            <PublicBuilds decks={player.decks ?? []} name={name} />
            <RivalsCard rivals={player.rivals} onSelect={(rival) => onOpenPlayer(rival.handle)} />
            <MatchHistoryCard key={player.handle} matches={player.matches} title="Recent matches" initialLimit={5} />
          </>
        )}
      </div>
    </FullSheet>
  );
}

type IdentityProps = { player: PublicProfile; name: string; myHandle: string | null };

function Identity({ player, name, myHandle }: IdentityProps) {
  // Following needs a signed-in user and somebody else's profile. Capitals don't count: "Mia" and
  // "mia" are the same player, so no button appears on one's own profile.
  const canFollow = currentUserId() !== null && player.handle.toLowerCase() !== myHandle?.toLowerCase();
  const page = playerPage(player.handle);
  // The follow button is keyed by handle, so that going on to another player mounts a new one
  // instead of keeping the state of the last.
  return (
    <PlayerHead
      handle={player.handle}
      name={name}
      avatarUrl={player.avatar_url}
      bannerUrl={player.banner_url}
      auraColor={player.aura_color}
      tags={player.tags}
      community={player.community}
      tagline={player.tagline}
      // The button has a count of its own, which moves with it.
      followers={canFollow ? undefined : player.followers}
    >
      {player.signature_combo && (
        <p style={{ color: 'rgb(var(--hot))', fontWeight: 600 }}>⚙ {player.signature_combo}</p>
      )}
      <div className="bx-row">
        {canFollow && (
          <FollowButton key={player.handle} type="player" of={player.handle} initialCount={player.followers} />
        )}
        {page && (
          <a className="bx-btn bx-btn--ghost bx-btn--sm" href={page}>
            Full profile ↗
          </a>
        )}
      </div>
    </PlayerHead>
  );
}

function Career({ player: { stats, ladder } }: { player: PublicProfile }) {
  // Covers missing stats as well as a count of 0 events, so a newcomer gets no card full of zeros.
  if (!stats?.events) return null;
  // A place is shown only when it is final and present. A provisional entry, or one whose rank is
  // null, reads "Provisional" but still shows its points.
  const isRanked = ladder && !ladder.provisional && ladder.rank !== null;
  return (
    <Card>
      <div className="bx-stack">
        <StatTiles>
          <StatTile accent v={percent(stats.winRate)} l="Win rate" />
          <StatTile v={`${stats.wins ?? 0}–${stats.losses ?? 0}`} l="Record" />
          <StatTile v={stats.events} l="Events" />
          <StatTile v={stats.championships ?? 0} l="🥇 Titles" />
        </StatTiles>
        {ladder && (
          <p className="bx-hint">
            🏆 Top Bladers · <strong>{isRanked ? `#${ladder.rank}` : 'Provisional'}</strong> · {ladder.points} pts
          </p>
        )}
      </div>
    </Card>
  );
}

function PublicBuilds({ decks, name }: { decks: readonly PublicDeck[]; name: string }) {
  // Hooks must run in the same order on every render, so this one comes before the early return
  // and is told by its argument whether there are decks at all.
  const idx = usePartsIndex(decks.length > 0);
  if (decks.length === 0) return null;
  return (
    <Card title="🧩 Public builds">
      <div className="bx-stack">
        <p className="bx-hint">Decks {name} chose to make public — scout what beats what before you face them.</p>
        {decks.map((deck, index) => (
          <div key={index} className="bx-stack bx-stack--tight">
            <span>
              <strong>{deck.name}</strong>
              {Number(deck.likes) > 0 && ` · ❤️ ${deck.likes}`}
            </span>
            <DeckBeys combos={deck.combos} idx={idx} size={28} />
          </div>
        ))}
      </div>
    </Card>
  );
}
