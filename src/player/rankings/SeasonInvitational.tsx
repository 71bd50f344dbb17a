/*
 * Shows who would currently qualify for the invitational, grouped by community. The server sends
 * one flat list; it is split here into a section per community, in which each player is a button
 * that opens the profile.
 */
import { boardRowsOf, fetchJsonCached } from '../../backend/client/publicJson';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { communityText } from '../../kit/style/accentContrast';

/**
 * The community's name and accent are repeated on every one of its rows. Within a community the
 * handle serves as the React key, so it must occur there only once.
 */
type InvitationalQualifier = {
  org_slug: string;
  org_name: string;
  org_accent?: string | null;
  handle: string;
  name?: string | null;
  avatar_url?: string | null;
  aura_color?: string | null;
  rnk: number;
  points: number;
};

const readQualifiers = async () => boardRowsOf<InvitationalQualifier>(await fetchJsonCached('/qualifiers'));

/** Who would go to the season's invitational today; not there while nobody would. */
export function SeasonInvitational({ onOpenPlayer }: { onOpenPlayer: (handle: string) => void }) {
  const { data: rows } = useRead(readQualifiers);
  // Nothing is shown while loading or after a failed read either, since data is then missing.
  if (!rows?.length) return null;
  // A Set keeps the order of first appearance, so communities stay in the order the server chose,
  // and so do the players within each. Rows of communities x, y, x become two groups: both x rows,
  // then the y row. Rows of one community need not stand next to each other.
  const communities = [...new Set(rows.map(({ org_slug }) => org_slug))].map((slug) =>
    rows.filter(({ org_slug }) => org_slug === slug),
  );
  return (
    <Card title="🎟 Season Invitational" padded={false}>
      <p className="bx-hint" style={{ padding: 'var(--space-4) var(--pad-card) 0' }}>
        Who'd qualify today — the top 2 of every community's season ladder. Champions collide face to face, the only
        true answer to "who's the strongest".
      </p>
      {communities.map((qualifiers) => {
        // A group is never empty, because its slug was taken from one of the rows. The heading
        // uses the first row's name and accent for the whole group.
        const { org_slug, org_name, org_accent } = qualifiers[0]!;
        return (
          <section key={org_slug} style={{ paddingTop: 'var(--space-4)' }}>
            <strong
              style={{ padding: '0 var(--pad-card)', color: communityText(org_accent), fontSize: 'var(--text-sm)' }}
            >
              {org_name}
            </strong>
            <ul className="kvt-list">
              {qualifiers.map(({ handle, name, avatar_url, aura_color, rnk, points }) => (
                <li key={handle}>
                  <button type="button" className="kvt-line" onClick={() => onOpenPlayer(handle)}>
                    <AuraAvatar src={avatar_url} name={name || handle} aura={aura_color || 'gold'} size={32} />
                    {/* A long name must not push the seed out of sight. */}
                    <span className="kvt-line__text" style={{ display: 'flex', whiteSpace: 'pre' }}>
                      <span className="kvt-line__name">{name || handle}</span> · seed {rnk}
                    </span>
                    <span className="kvt-line__value">{points} pts</span>
                  </button>
                </li>
              ))}
            </ul>
          </section>
        );
      })}
    </Card>
  );
}
