/*
 * Reads the match records between pairs of communities and shows each pair as one HeadToHead line
 * inside a card. While there is no data the card is absent, but an empty list still shows it, with
 * a hint on how to get on the board.
 */
import { boardRowsOf, fetchJsonCached } from '../../backend/client/publicJson';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { communityText } from '../../kit/style/accentContrast';
import { HeadToHead } from './HeadToHead';

type CommunityRivalry = {
  a_slug: string;
  a_name: string;
  a_accent?: string | null;
  a_wins: number;
  b_slug: string;
  b_name: string;
  b_accent?: string | null;
  b_wins: number;
  matches: number;
  draws: number;
};

/**
 * Defined outside the component, so useRead is handed the same function on every render.
 */
const readRivalries = async () => boardRowsOf<CommunityRivalry>(await fetchJsonCached('/rivalries'));

export function CommunityRivalries() {
  const rivalries = useRead(readRivalries);
  // The board above says that nothing can be reached.
  if (!rivalries.data) return null;
  // The note under the score leaves draws out when there are none: 1 match reads "1 match", 5
  // matches with 2 draws read "5 matches · 2d".
  return (
    <Card title="⚔️ Community rivalries">
      {rivalries.data.length === 0 ? (
        <p className="bx-hint">
          No cross-community battles on record yet. When bladers from different communities meet at the same event, the
          head-to-head shows up here — travel, and put your community on the board.
        </p>
      ) : (
        rivalries.data.map((row) => (
          <HeadToHead
            key={`${row.a_slug}~${row.b_slug}`}
            a={{ name: row.a_name, wins: row.a_wins, color: communityText(row.a_accent) }}
            b={{ name: row.b_name, wins: row.b_wins, color: communityText(row.b_accent) }}
            note={`${row.matches} match${row.matches === 1 ? '' : 'es'}${row.draws > 0 ? ` · ${row.draws}d` : ''}`}
          />
        ))
      )}
    </Card>
  );
}
