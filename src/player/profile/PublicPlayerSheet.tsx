import { useCallback } from 'react';
import { currentUserId } from '../../backend/backendClient';
import { fetchPublicProfile } from '../../backend/publicProfile';
import { AuraAvatar } from '../../kit/AuraAvatar';
import { injectStyleOnce } from '../../kit/injectStyleOnce';
import { ReadTrouble } from '../../kit/ReadTrouble';
import { RoleTags } from '../../kit/RoleTags';
import { injectSpectrumRingStyle } from '../../kit/spectrumRing';
import { useRead } from '../../kit/useRead';
import { FollowButton } from './FollowButton';

const SHEET = `
.kvt-person { display: flex; flex-direction: column; align-items: center; gap: var(--space-3); text-align: center; }
.kvt-person h3 { margin: 0; font-family: var(--font-display); font-size: var(--text-2xl); font-weight: 700; line-height: 1.25; overflow-wrap: anywhere; }
.kvt-person p { margin: 0; color: var(--text-2); line-height: 1.5; }
.kvt-facts { display: grid; grid-template-columns: repeat(3, 1fr); gap: 1px; width: 100%; overflow: hidden; border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--line); }
.kvt-facts div { padding: var(--space-3) var(--space-2); background: var(--surface-card); }
.kvt-facts strong { display: block; font-family: var(--font-display); font-size: var(--text-xl); line-height: 1.3; }
.kvt-facts span { color: var(--text-2); font-size: var(--text-xs); }
`;

type PublicPlayerSheetProps = { handle: string; myHandle: string | null };

/** A player as everybody may see them. */
export default function PublicPlayerSheet({ handle, myHandle }: PublicPlayerSheetProps) {
  injectStyleOnce('kvt-person-style', SHEET);
  injectSpectrumRingStyle();
  const read = useRead(useCallback(() => fetchPublicProfile(handle), [handle]));
  const player = read.data;
  if (player === undefined) return read.error ? <ReadTrouble read={read} /> : <p className="kvt-empty">Loading…</p>;
  if (player === null) return <p className="kvt-empty">@{handle} has no public profile.</p>;

  const { stats = {}, ladder, community } = player;
  const facts = [
    [ladder?.rank ? `#${ladder.rank}` : '—', 'Top Bladers'],
    [stats.events ?? 0, 'Events'],
    [stats.championships ?? 0, 'Titles'],
    [stats.wins ?? 0, 'Wins'],
    [stats.losses ?? 0, 'Losses'],
    [`${Math.round((stats.winRate ?? 0) * 100)}%`, 'Win rate'],
  ];
  return (
    <div className="kvt-person">
      <ReadTrouble read={read} />
      <AuraAvatar
        src={player.avatar_url}
        name={player.display_name || player.handle}
        aura={player.aura_color || 'gold'}
        size={96}
      />
      <div>
        <h3>{player.display_name || player.handle}</h3>
        <p>
          @{player.handle}
          {community && ` · ${community.name}`}
        </p>
      </div>
      <RoleTags tags={player.tags} />
      {player.tagline && <p>{player.tagline}</p>}
      {currentUserId() && player.handle !== myHandle && (
        <FollowButton key={player.handle} type="player" of={player.handle} initialCount={player.followers} />
      )}
      <div className="kvt-facts">
        {facts.map(([value, label]) => (
          <div key={label}>
            <strong>{value}</strong>
            <span>{label}</span>
          </div>
        ))}
      </div>
    </div>
  );
}
