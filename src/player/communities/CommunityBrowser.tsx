/*
 * Lists the communities in the order the server gives, with a search field over them, and hands
 * the slug of a pressed row to `onOpen`. The whole list is read once and searched in memory;
 * typing sends no request. Place, medal and bar come from the whole list and not from the hits, so
 * a row looks the same with or without a search.
 */
import { useState } from 'react';
import { boardRowsOf, fetchPublicJson } from '../../backend/client/publicJson';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { communityText } from '../../kit/style/accentContrast';
import { classNames } from '../../kit/style/classNames';
import { textInputStyle } from '../../kit/style/styleTokens';
import { barWidth, medalOf } from '../rankings/boardRows';
import { injectRankingStyle } from '../rankings/rankingSheet';
import { CommunityAvatar } from './CommunityAvatar';

/**
 * `competed` is the number shown at the right of a row and the one its bar is drawn from. The
 * fields that may be missing are each left out or replaced when a row is drawn.
 */
type CommunityListRow = {
  slug: string;
  name: string;
  tag?: string | null;
  location?: string | null;
  logo_url?: string | null;
  accent_color?: string | null;
  events: number;
  competed: number;
};

/**
 * Stands outside the component so that `useRead` is given the same function at every render.
 */
const readCommunities = async () => boardRowsOf<CommunityListRow>(await fetchPublicJson('/communities'));

export function CommunityBrowser({ onOpen }: { onOpen: (slug: string) => void }) {
  injectRankingStyle();
  const communities = useRead(readCommunities);
  const [search, setSearch] = useState('');
  const rows = communities.data;
  // No rows means that nothing has been read yet or that the read failed. Once there are rows, a
  // failed read is reported above them and the list stays.
  if (!rows) {
    return communities.error ? <ReadTrouble read={communities} /> : <p className="kvt-empty">Loading communities…</p>;
  }
  // Past this line `rows` has at least one entry, which the `rows[0]!` in the bar's width relies
  // on.
  if (rows.length === 0) return <p className="kvt-empty">No communities yet.</p>;

  // An empty query is part of every text, so nothing typed, or just spaces, shows the full list.
  // Name, tag and location are joined with spaces before the comparison, so "spin sc" finds a
  // community named Spin with the tag SC. If that is the third of the list, its `at` stays 2, and
  // it keeps its medal even as the single hit.
  const query = search.trim().toLowerCase();
  // The place is the one in the whole list, whatever is searched for.
  const shown = rows
    .map((row, at) => ({ row, at }))
    .filter(({ row }) => `${row.name} ${row.tag ?? ''} ${row.location ?? ''}`.toLowerCase().includes(query));
  return (
    <>
      <ReadTrouble read={communities} />
      <section className="kvt-section">
        <div className="kvt-section__head">
          <h2>Communities</h2>
        </div>
        <p className="bx-hint">Ranked by members who've actually battled — real competitors, not just sign-ups.</p>
      </section>
      <input
        type="search"
        aria-label="Search communities"
        placeholder="Search communities…"
        style={textInputStyle}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      {shown.length === 0 ? (
        <p className="kvt-empty">Nothing matches “{search.trim()}”.</p>
      ) : (
        <Card padded={false} style={{ overflow: 'hidden' }}>
          <ol className="kvt-list">
            {shown.map(({ row, at }) => {
              // `||` and not `??`: an empty colour must fall back as well, or the gradient and the
              // ring would get a value that is no colour.
              const accent = row.accent_color || 'var(--accent)';
              return (
                <li key={row.slug}>
                  <button type="button" className="kvt-line kvt-rank" onClick={() => onOpen(row.slug)}>
                    <span
                      className="kvt-rank__bar"
                      style={{
                        width: `${barWidth(row.competed, rows[0]!.competed, 8)}%`,
                        background: `linear-gradient(90deg, color-mix(in srgb, ${accent} 18%, transparent), transparent)`,
                      }}
                    />
                    <span className={classNames('kvt-rank__place', at < 3 && 'kvt-rank__place--medal')}>
                      {medalOf(at)}
                    </span>
                    <CommunityAvatar src={row.logo_url} name={row.name} size={40} ring={accent} />
                    <span className="kvt-line__text">
                      <span className="kvt-line__name">
                        {row.tag && <span style={{ color: communityText(row.accent_color) }}>{row.tag} · </span>}
                        {row.name}
                      </span>
                      <span className="kvt-line__note">
                        {row.events} {row.events === 1 ? 'event' : 'events'}
                        {row.location && ` · ${row.location}`}
                      </span>
                    </span>
                    <span className="kvt-line__value">
                      {row.competed}
                      <small>competed</small>
                    </span>
                  </button>
                </li>
              );
            })}
          </ol>
        </Card>
      )}
    </>
  );
}
