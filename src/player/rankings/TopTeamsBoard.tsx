/*
 * Shows the team leaderboard with its explainer on top. Rows kept from an earlier read are offered
 * to useRead beside the fetch, so the board need not start empty. Places, medals and bars follow
 * the order in which the rows arrive, and a team links to its page where there is one.
 */
import { boardRowsOf, fetchJsonCached, peekJson } from '../../backend/client/publicJson';
import { isRow } from '../../backend/client/request';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { SavedTeamLogo } from '../../kit/people/SavedTeamLogo';
import { classNames } from '../../kit/style/classNames';
import { teamPage } from '../../platform/sitePages';
import { barWidth, medalOf, playedLine } from './boardRows';
import { TopTeamsExplainer } from './TopTeamsExplainer';

/**
 * Only slug and name are certain; the slug is also the React key and what teamPage turns into an
 * address.
 */
type TopTeamRow = {
  slug: string;
  name: string;
  logo_url?: string | null;
  community_name?: string | null;
  events?: number;
  titles?: number;
  points?: number;
};

/**
 * Fetching and peeking must use the very same path, or the kept answer would not be found.
 */
const PATH = '/leaderboard?metric=teams&v=2';
/**
 * Serves both as the error thrown for a wrong answer and as the text handed to ReadTrouble.
 */
const UNAVAILABLE = 'Vud Odiro is unavailable right now — try again in a minute.';

/**
 * An answer for another metric is turned into an error. Its rows would otherwise be listed as if
 * they were teams.
 */
async function fetchTopTeams(): Promise<TopTeamRow[]> {
  const body = await fetchJsonCached(PATH);
  // An older server answers with another board.
  if (!isRow(body) || body.metric !== 'teams') throw new Error(UNAVAILABLE);
  return boardRowsOf(body);
}

/** The last rows of this page, however old. */
const cachedTopTeams = () => {
  // Undefined means that nothing is kept and is passed on as such; turned into an empty list, it
  // would show "No ranked team events yet" before the first answer came.
  const body = peekJson(PATH);
  return body === undefined ? undefined : boardRowsOf<TopTeamRow>(body);
};

export function TopTeamsBoard() {
  const board = useRead(fetchTopTeams, cachedTopTeams());
  const rows = board.data;
  // The leader's points are the measure for the bars; 0 stands in while there are no rows or the
  // first has no points. Rows are not sorted here, so the server has to send the leader first.
  const first = rows?.[0]?.points ?? 0;
  return (
    <>
      <TopTeamsExplainer />
      <ReadTrouble read={board} text={UNAVAILABLE} />
      {!rows && !board.error && <p className="kvt-empty">Loading…</p>}
      {rows?.length === 0 && <p className="kvt-empty">No ranked team events yet this year.</p>}
      {rows && rows.length > 0 && (
        <Card padded={false} style={{ overflow: 'hidden' }}>
          <ol className="kvt-list">
            {rows.map((row, at) => {
              const { points = 0 } = row;
              // Built once for both wrappers below, so linked and unlinked teams look the same
              // inside.
              const content = (
                <>
                  <span
                    className="kvt-rank__bar"
                    style={{
                      width: `${barWidth(points, first, 8)}%`,
                      background: `linear-gradient(90deg, rgb(255 165 50 / ${at === 0 ? 20 : 12}%), rgb(255 165 50 / 2%))`,
                    }}
                  />
                  <span className={classNames('kvt-rank__place', at < 3 && 'kvt-rank__place--medal')}>
                    {medalOf(at)}
                  </span>
                  <SavedTeamLogo url={row.logo_url} name={row.name} size={34} />
                  <span className="kvt-line__text">
                    <span className="kvt-line__name">{row.name}</span>
                    <span className="kvt-line__note">
                      {[row.community_name, playedLine(row)].filter(Boolean).join(' · ')}
                    </span>
                  </span>
                  <span className={classNames('kvt-line__value', points < 0 && 'kvt-rank__negative')}>
                    {points}
                    <small>pts</small>
                  </span>
                </>
              );
              // A team without a page gets a plain div, so it does not pose as something to tap.
              const page = teamPage(row.slug);
              return (
                <li key={row.slug}>
                  {page ? (
                    <a className="kvt-line kvt-rank" href={page}>
                      {content}
                    </a>
                  ) : (
                    <div className="kvt-line kvt-rank">{content}</div>
                  )}
                </li>
              );
            })}
          </ol>
        </Card>
      )}
    </>
  );
}
