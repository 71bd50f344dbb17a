/*
 * Shows the awards of an event as cards, with notes on how complete the data is and, outside team
 * events, a table of all players that can be folded out. The panel computes the statistics from
 * the event and the champion, looks up the winners by key and hands each card its own award. The
 * title depends on the mode and the badge on how many awards are provisional. An event without
 * awards gets a short hint in place of cards, notes and table. Small text functions word the
 * figures, and one list of columns drives both the head and the cells of the table.
 */
import { useMemo, useState } from 'react';
import { topCutSize } from '../../engine/bracket/topCutSize';
import { FINISH_TYPES, type EventState } from '../../engine/model/event';
import { findEntry, isTeamEvent } from '../../engine/model/findInEvent';
import { AWARD_CATALOG } from '../../engine/stats/awardCatalog';
import { eventStats } from '../../engine/stats/eventStats';
import { formatAverage } from '../../engine/stats/formatAverage';
import type { AwardResult, EventStats, StatsPlayer } from '../../engine/stats/statsModel';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import {
  hintTextStyle,
  mutedTextStyle,
  numberCellStyle,
  tableCellStyle,
  tableHeadStyle,
  textButtonStyle,
} from '../../kit/style/styleTokens';
import { isolateName } from '../../shared/isolateName';
import { awardSourceText, awardValueText } from './awardTexts';

/**
 * A column takes at least 30% of the width, so no more than three stand side by side, and at least
 * 220px, so a narrow card has fewer. Long names may break anywhere to stay inside their card.
 */
const SHEET = `
.bx-awards { display: grid; grid-template-columns: repeat(auto-fill, minmax(max(220px, 30%), 1fr)); gap: var(--space-3); }
.bx-award {
  display: flex; flex-direction: column; gap: 6px; min-width: 0; padding: var(--space-3) var(--space-4);
  border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised);
}
.bx-award--provisional { border-color: var(--draw); }
.bx-award__title {
  display: flex; flex-wrap: wrap; align-items: center; gap: 6px; min-height: 22px; margin: 0; color: var(--text-2);
  font-family: var(--font-display); font-size: var(--text-xs); font-weight: var(--weight-bold);
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
}
.bx-award__name { overflow-wrap: anywhere; font-size: var(--text-md); line-height: 1.3; }
.bx-award__value { color: var(--accent-text); font-family: var(--font-display); font-size: var(--text-lg); font-weight: var(--weight-bold); }
`;

/**
 * "final" has no entry because its title also depends on whether the awards are shown on the live
 * feed.
 */
const MODE_TITLES = { race: 'Award race', preview: 'Awards · on the live feed once crowned' };

type AwardsPanelProps = {
  t: EventState;
  /** The decided or crowned champion. */
  championId: string | null;
  /** "preview": decided, but not crowned. */
  mode: 'race' | 'preview' | 'final';
};

/**
 * Works from the event alone and stores nothing: a corrected score changes the cards with the next
 * render.
 */
export function AwardsPanel({ t, championId, mode }: AwardsPanelProps) {
  injectStyleOnce('bx-awards-style', SHEET);
  const stats = eventStats(t, { championId });
  // Awards name their winners by key, and this map turns the keys into players.
  const players = useMemo(() => new Map(stats.players.map((player) => [player.key, player])), [stats]);

  // The title of a final event mentions the live feed for team events and for those with a top
  // cut.
  const isShownLive = stats.team || topCutSize(t) > 0;
  const title = mode === 'final' ? (isShownLive ? 'Awards · on the live feed' : 'Awards') : MODE_TITLES[mode];
  const provisionalCount = stats.awards.filter((award) => award.provisional).length;
  // One provisional award is enough to replace "Confirmed" by the count. With no awards at all
  // this is false, and no badge is drawn.
  const badge =
    provisionalCount > 0 ? (
      <Badge tone="draw">{provisionalCount} provisional</Badge>
    ) : (
      stats.awards.length > 0 && <Badge tone="win">Confirmed</Badge>
    );

  // This return has to stay below useMemo, since React needs the same hooks in the same order on
  // every render.
  if (stats.awards.length === 0) {
    return (
      <Card title={title} action={badge}>
        <p style={{ margin: 0 }}>No battle points recorded yet.</p>
        <p style={hintTextStyle}>
          {stats.team
            ? 'Every board scored on a judge phone, or recorded at the desk (open a match → Boards), adds to these.'
            : 'Every scored match adds to these.'}
        </p>
      </Card>
    );
  }
  // A winner's key that isn't among the players is dropped, so its card lacks that name but still
  // renders. The player table is left out for team events.
  return (
    <Card title={title} action={badge}>
      <div className="bx-awards">
        {stats.awards.map((award) => (
          <AwardCard
            key={award.key}
            award={award}
            event={t}
            winners={award.winners.flatMap((key) => players.get(key) ?? [])}
          />
        ))}
      </div>
      <AwardNotes stats={stats} />
      {!stats.team && <PlayerStats players={stats.players} />}
    </Card>
  );
}

/**
 * The winners arrive already resolved from their keys. The event is needed for the name of a
 * winner's team.
 */
type AwardCardProps = {
  award: AwardResult;
  event: EventState;
  winners: StatsPlayer[];
};

/**
 * Lists each winner with name and figures, then the value they share. A provisional card also
 * names the sources that leave it open and what the desk can do about them.
 */
function AwardCard({ award, event, winners }: AwardCardProps) {
  // Decides what a seed means on the card: "#3" beside a player's own name, or "T3" before the
  // team's name on a line of its own.
  const team = isTeamEvent(event);
  const { title, emoji } = AWARD_CATALOG[award.key];
  return (
    <section className={award.provisional ? 'bx-award bx-award--provisional' : 'bx-award'}>
      <h4 className="bx-award__title">
        <span aria-hidden="true">{emoji}</span>
        {title}
        {award.provisional && (
          <Badge tone="draw" title="Untyped points or unrecorded boards could still change the winner">
            Provisional
          </Badge>
        )}
      </h4>
      {winners.map((player) => (
        <div key={player.key}>
          <div className="bx-award__name">
            <b>{isolateName(player.name)}</b>
            {!team && player.seed !== null && <span style={{ color: 'var(--text-quiet)' }}> #{player.seed}</span>}
          </div>
          {team && (
            <div
              style={mutedTextStyle}
            >{`T${player.seed ?? '?'} ${findEntry(event, player.teamId ?? '')?.displayName ?? ''}`}</div>
          )}
          <div style={mutedTextStyle}>{figuresText(player, award)}</div>
        </div>
      ))}
      <div className="bx-award__value">{awardValueText(award)}</div>
      {award.basis && <p style={hintTextStyle}>{basisText(award.basis)}</p>}
      {award.provisional && (
        <div style={hintTextStyle}>
          {award.sources.map((source, index) => (
            <div key={index}>{awardSourceText(source, team)}</div>
          ))}
          {team
            ? 'Open the match → Boards to record the board, the player and the finishes.'
            : 'While the match can still be corrected, re-score it with finish taps.'}
        </div>
      )}
    </section>
  );
}

/**
 * Words one winner's record, such as "4 battles · 1.00 avg" for 4 typed points in 4 battles.
 * Points without a finish type are left out of the average.
 */
function figuresText({ all, ko }: StatsPlayer, { line }: AwardResult): string {
  // An award on the "ko" line uses the top cut figures if the player has them. Other awards use
  // the figures of the whole event.
  const { battles, typed } = (line === 'ko' && ko) || all;
  const figures = `${battles} ${battles === 1 ? 'battle' : 'battles'} · ${formatAverage(typed, battles)} avg`;
  return line === 'ko' ? `top cut · ${figures}` : figures;
}

/**
 * The total is added only if it differs: 3 counted of 5 gives "3 matches with boards (5 in all)",
 * while 3 of 3 gives just "3 matches with boards".
 */
function basisText({ counted, total }: { counted: number; total: number }): string {
  const matches = counted === 1 ? 'match' : 'matches';
  const ofAll = total === counted ? '' : ` (${total} in all)`;
  return `Played at least half of the champion's ${counted} ${matches} with boards${ofAll}.`;
}

/**
 * Explains below the cards what the numbers rest on. The closing note is shown in any case, the
 * others only if their count is above zero.
 */
function AwardNotes({ stats }: { stats: EventStats }) {
  const { points, known, forfeitBoards, missingBoards, unnamedBoards } = stats;
  // Conditions that fail leave false in the list, and the filter removes it so that the join gets
  // texts alone. One missing board and two unnamed sides give "1 board not recorded · 2 board
  // sides with no player named".
  const gaps = [
    missingBoards > 0 && `${missingBoards} ${missingBoards === 1 ? 'board' : 'boards'} not recorded`,
    unnamedBoards > 0 && `${unnamedBoards} board ${unnamedBoards === 1 ? 'side' : 'sides'} with no player named`,
  ].filter(Boolean);
  // The share of typed points is left out while there are no points, as a percentage of nothing
  // says nothing. At 57 it reads "57% of points have a finish type — the rest count as points,
  // never as a finish."
  const notes = [
    points > 0 &&
      `${known}% of points have a finish type${known < 100 ? ' — the rest count as points, never as a finish.' : '.'}`,
    forfeitBoards > 0 &&
      `${forfeitBoards} ${forfeitBoards === 1 ? 'board' : 'boards'} given without battles (player missing): no points for either player.`,
    gaps.length > 0 && `${gaps.join(' · ')}.`,
    'One player can win several awards. They follow any later score correction.',
  ];
  // False entries are skipped. The text itself is the key, so two notes must not read the same.
  return (
    <div style={{ ...hintTextStyle, marginTop: 'var(--space-3)' }}>
      {notes.map((note) => note && <div key={note}>{note}</div>)}
    </div>
  );
}

/**
 * Gives S, O, B and X as column heads. These heads are also React keys, so two finish types with
 * the same first letter would clash.
 */
const finishLetter = (type: string) => type.charAt(0).toUpperCase();

/**
 * The table is built only while it is open. Its state lives here, so it starts closed and closes
 * again whenever this component is unmounted.
 */
function PlayerStats({ players }: { players: StatsPlayer[] }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        style={{ ...textButtonStyle, marginTop: 'var(--space-2)', padding: 0 }}
        onClick={() => setOpen(!isOpen)}
      >
        {isOpen ? '▾' : '▸'} All player stats ({players.length})
      </button>
      {isOpen && (
        <div style={{ overflowX: 'auto' }}>
          <table style={{ width: '100%', borderCollapse: 'collapse' }}>
            <thead>
              <tr>
                <th style={tableHeadStyle}>Rank</th>
                <th style={tableHeadStyle}>Player</th>
                {numberColumns.map(({ head, tooltip }) => (
                  <th key={head} title={tooltip} style={{ ...tableHeadStyle, textAlign: 'right' }}>
                    {head}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {players.map((player) => (
                <tr key={player.key}>
                  <td style={tableCellStyle}>{player.rank ?? '—'}</td>
                  <td style={{ ...tableCellStyle, minWidth: 130, overflowWrap: 'anywhere' }}>
                    #{player.seed ?? '?'} {player.name}
                  </td>
                  {numberColumns.map(({ head, cell }) => (
                    <td key={head} style={{ ...numberCellStyle, fontWeight: head === 'Pts' ? 700 : undefined }}>
                      {cell(player)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
    </>
  );
}

/**
 * The head is label and React key in one and has to be unique. The table also compares it with
 * "Pts" to set that column in bold, so renaming that head means changing the comparison too.
 */
type NumberColumn = { head: string; tooltip?: string; cell: (player: StatsPlayer) => number | string };

/**
 * Read from left to right as the table shows it. Untyped and penalty points of 0 become an empty
 * cell, so that the exceptions stand out.
 */
const numberColumns: NumberColumn[] = [
  { head: 'M', tooltip: 'Matches played', cell: ({ all }) => all.units },
  { head: 'Battles', tooltip: 'Battles won = finishes won', cell: ({ all }) => all.battles },
  { head: 'Pts', cell: ({ all }) => all.points },
  { head: 'Untyped', tooltip: 'Points with no finish type', cell: ({ all }) => all.untyped || '' },
  ...FINISH_TYPES.map((type) => ({
    head: finishLetter(type),
    tooltip: `${type} finishes`,
    // Unlike untyped and penalty points, a finish count of 0 is printed.
    cell: ({ all }: StatsPlayer) => all.fin[type],
  })),
  { head: 'Pen', tooltip: 'Penalty points awarded (not a finish)', cell: ({ all }) => all.penalty || '' },
  { head: 'Avg', cell: ({ all }) => formatAverage(all.typed, all.battles) },
  {
    head: `${FINISH_TYPES.map(finishLetter).join('/')} %`,
    tooltip: 'Spin / Over / Burst / Xtreme share of battles won',
    // Uses the same order of types as the head "S/O/B/X %", so each number matches its letter:
    // four spins and nothing else give 100/0/0/0. A player without shares gets a dash.
    cell: ({ pct }) => (pct ? FINISH_TYPES.map((type) => pct[type]).join('/') : '—'),
  },
];
