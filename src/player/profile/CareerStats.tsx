/*
 * Lays out a player's career from two inputs: totals for the tiles, and result rows for the event
 * history. The totals are shown as they come and are not computed from the rows, so the two can be
 * supplied independently. Each row works out its own place, marks and outcome text. Award chips
 * appear in the history only when the caller asks for them.
 */
import type { PublicProfileStats, PublicResultRow } from '../../backend/players/publicProfile';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { placeLineColor, placeTextColor } from '../../kit/style/styleTokens';
import { formatDay } from '../../shared/dates';
import { ordinal } from '../../shared/ordinal';
import { AwardChips } from './AwardCards';
import { percent, StatTile, StatTiles } from './StatTile';

/**
 * The left border has a width and style but no colour here, because each row sets its own by
 * place. The gap between rows replaces the dividing line, so the coloured edges stay apart.
 */
const SHEET = `
.kvt-career { display: flex; flex-direction: column; gap: var(--space-4); }
.kvt-career h4 { margin: 0 0 var(--space-2); font-family: var(--font-display); font-size: var(--text-base); font-weight: 700; }
.kvt-career .kvt-line { padding-inline: var(--space-3) 0; border-left: 3px solid; }
.kvt-career .kvt-list > li + li { border-top: 0; margin-top: 6px; }
.kvt-career__place { flex: none; width: 36px; text-align: center; font-family: var(--font-display); font-weight: 700; }
`;

type CareerStatsProps = { stats: PublicProfileStats; results: readonly PublicResultRow[]; showAwards: boolean };

/** What a player has done so far: figures, titles, finishes, and every event. */
export function CareerStats({ stats, results, showAwards }: CareerStatsProps) {
  injectStyleOnce('kvt-career-style', SHEET);
  // Label and count go in pairs, and a missing count shows as 0. The first label of a row also
  // serves as its React key, so neither row may be empty and their first labels must differ.
  const titles: [string, number | undefined][] = [
    ['🥇 Champion', stats.championships],
    ['🥈 Runner-up', stats.runnerUps],
    ['🥉 3rd place', stats.thirds],
    ['Top cuts', stats.topCuts],
    ['👑 Swiss King', stats.swissKings],
    ['⚔️ King Slayer', stats.kingSlayers],
  ];
  // Unlike the others, this tile is left out at 0 or when the count is missing.
  if (stats.birdKings) titles.push(['🐦 Bird King', stats.birdKings]);
  const finishes: [string, number | undefined][] = [
    ['🌀 Spin', stats.spinFinishes],
    ['🎯 Over', stats.overFinishes],
    ['💥 Burst', stats.burstFinishes],
    ['⚡ Xtreme', stats.xtremeFinishes],
  ];
  // A best placement of 0 or none shows a dash. The comparison with titles gives the wide layout
  // to that row alone, so the array must hold the same object, not a copy.
  return (
    <div className="kvt-career">
      <StatTiles>
        <StatTile hero accent v={percent(stats.winRate)} l="Win rate" />
        <StatTile hero v={`${stats.wins ?? 0}–${stats.losses ?? 0}`} l="Record" />
        <StatTile hero v={stats.events ?? 0} l="Events" />
        <StatTile hero v={stats.bestPlacement ? ordinal(stats.bestPlacement) : '—'} l="Best" />
      </StatTiles>
      {[titles, finishes].map((row) => (
        <StatTiles key={row[0]![0]} wide={row === titles}>
          {row.map(([label, count]) => (
            <StatTile key={label} v={count ?? 0} l={label} />
          ))}
        </StatTiles>
      ))}
      {results.length > 0 && (
        <section>
          <h4>Event history</h4>
          <ul className="kvt-list">
            {results.map((result, index) => (
              <ResultRow key={result.tournament_id || index} result={result} showAwards={showAwards} />
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}

/**
 * The number's colour counts an even score with the wins: 2–2 and 0–0 get the winning colour, 1–2
 * the quiet one.
 */
function ResultRow({ result, showAwards }: { result: PublicResultRow; showAwards: boolean }) {
  const { placement, wins, losses } = result;
  // The colour helpers are given a number, so a missing placement goes in as 0; the text beside it
  // shows a dash.
  const place = placement ?? 0;
  // React draws nothing for false, so unset marks leave no gap. Each mark brings its own leading
  // space.
  const crowns = [result.swiss_king && ' 👑', result.king_slayer && ' ⚔️', result.bird_king && ' 🐦'];
  // Empty parts are filtered out before joining, so a row without organizer and outcome reads
  // "date · location" with no stray dots.
  const line = [formatDay(result.event_date), result.org_name, result.location, outcomeOf(result)];
  return (
    <li className="kvt-line" style={{ borderLeftColor: placeLineColor(place) }}>
      <span className="kvt-career__place" style={{ color: placeTextColor(place) }}>
        {result.is_champion ? '🏆' : placement ? ordinal(placement) : '—'}
      </span>
      <div className="kvt-line__text bx-stack bx-stack--tight">
        <span>
          <span className="kvt-line__name">
            {result.event_name || 'Event'}
            {crowns}
          </span>
          <span className="kvt-line__note" style={{ whiteSpace: 'normal' }}>
            {line.filter(Boolean).join(' · ')}
          </span>
        </span>
        {showAwards && <AwardChips list={result.awards ?? []} />}
      </div>
      <span className="kvt-line__value" style={{ color: wins >= losses ? 'var(--win)' : 'var(--text-2)' }}>
        {wins}–{losses}
      </span>
    </li>
  );
}

/**
 * The order of the checks matters, as the first match wins: third place with the runner-up flag
 * gives "Runner-up", and a placed player who also made the cut gets the place. "Top cut" is left
 * for the cut without a top-three place; null adds nothing to the line.
 */
function outcomeOf({ placement, is_runner_up, made_cut }: PublicResultRow): string | null {
  if (placement === 1) return 'Champion';
  if (placement === 2 || is_runner_up) return 'Runner-up';
  if (placement === 3) return '3rd place';
  return made_cut ? 'Top cut' : null;
}
