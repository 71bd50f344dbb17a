import type { Aura } from '../../engine/bracket/playerAura';

export type StandingsTitle = NonNullable<Aura['title']> | 'Bird King';

const FLAIRS: Record<StandingsTitle, { emoji: string; tooltip: string }> = {
  'Swiss King': { emoji: '👑', tooltip: 'Swiss King' },
  'King Slayer': { emoji: '⚔️', tooltip: 'King Slayer' },
  'Bird King': { emoji: '🐦', tooltip: 'Bird King — last of the Swiss' },
};

/** The little sign beside a name that holds a title, or leads while there is none. */
export function titleFlair({ title }: { title: StandingsTitle | null }, leading: boolean) {
  const flair = title ? FLAIRS[title] : leading ? { emoji: '👑', tooltip: 'Leading the Swiss' } : null;
  return flair && <span title={flair.tooltip}>{flair.emoji}</span>;
}
