/*
 * Turns a ranking into a table, wide or compact, whose rows can open the match history of their
 * entry. The ranking is first split into sections, one per round-robin group, and each entry
 * becomes a flat set of values computed from its own standing and that of the entry below it. The
 * chosen row component draws those values and is memoised, so an update redraws only the rows
 * whose values changed. A press on a row stores its id in the table, which then shows the popup
 * for that id.
 */
import { Fragment, memo, useCallback, useMemo, useRef, useState } from 'react';
import { knockoutEntrants } from '../../engine/bracket/knockoutEntrants';
import { playerAura } from '../../engine/bracket/playerAura';
import { birdKingId } from '../../engine/bracket/swissKingId';
import type { EventState } from '../../engine/model/event';
import { hasKnockout } from '../../engine/model/findInEvent';
import { registrationNumbers } from '../../engine/roster/registrationNumbers';
import { explainTiebreak, type TiebreakReason } from '../../engine/standings/explainTiebreak';
import type { StandingsEntry } from '../../engine/standings/rankStandings';
import { isRoundRobinGroups } from '../../engine/standings/roundRobinGroups';
import { groupLetter } from '../../engine/team/groupLetter';
import { pressable } from '../../kit/controls/pressable';
import { StandingsHeader } from '../../kit/matches/StandingsHeader';
import { StandingsRow } from '../../kit/matches/StandingsRow';
import { AuraFrame } from '../../kit/people/AuraFrame';
import { auraPalette, GOLD_AURA } from '../../kit/people/auraPalette';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { formatTieValue } from './formatTieValue';
import { MatchHistoryPopup } from './MatchHistoryPopup';
import { titleFlair, type StandingsTitle } from './titleFlair';
import { useGlide } from './useGlide';

/**
 * The header and the rows of the full table are separate grids, so they share their column widths
 * through one custom property; the media queries change it for both at once. The compact table has
 * its own fixed template in bx-ls-row, used by its header as well.
 */
const SHEET = `
.bx-ls { --bx-ls-cols: 38px minmax(0, 1fr) 54px 42px 46px; }
@media (max-width: 480px) { .bx-ls { --bx-ls-cols: 30px minmax(0, 1fr) 36px 28px 36px; } }
/* Read from two metres away. */
@media (min-width: 1100px) {
  .bx-ls { --bx-ls-cols: 48px minmax(0, 1fr) 84px 72px 72px; }
  .bx-ls .bx-stand--head { font-size: var(--text-xs); }
  .bx-ls .bx-team__name { font-size: 18px; }
  .bx-ls .bx-team__sub { font-size: 12px; }
  .bx-ls .bx-seed { height: 26px; font-size: 15px; }
  .bx-ls .bx-stand__rank, .bx-ls .bx-stand__pts { font-size: 22px; }
  .bx-ls .bx-stand__record, .bx-ls .bx-stand__buch { font-size: 16px; }
}
.bx-ls .bx-stand--head { position: sticky; top: var(--warning-height); z-index: 3; background: var(--surface-card); }
.bx-ls-row--open { cursor: pointer; transition: background 0.12s; }
.bx-ls-row--open:focus-visible { outline: 2px solid var(--accent-text); outline-offset: -2px; }
@media (hover: hover) { .bx-ls-row--open:hover { background: rgb(255 255 255 / 4%); } }
.bx-ls-group {
  padding: 14px 16px 6px; color: var(--accent-text); font-family: var(--font-display); font-size: var(--text-xs);
  font-weight: var(--weight-bold); letter-spacing: var(--tracking-wider); text-transform: uppercase;
}
.bx-ls-row {
  display: grid; grid-template-columns: 30px minmax(0, 1fr) auto auto 50px; align-items: center; column-gap: 8px;
  min-height: 36px; padding: 5px 12px; border-bottom: 1px solid var(--line);
  font-size: var(--text-sm); font-variant-numeric: tabular-nums; line-height: 1.3;
}
.bx-ls-row--head {
  position: sticky; top: 0; z-index: 3; min-height: 32px; border-bottom-color: var(--line-strong); background: var(--surface-card);
  color: var(--text-quiet); font-family: var(--font-display); font-size: var(--text-2xs); font-weight: var(--weight-semibold);
  letter-spacing: 0.08em; text-transform: uppercase;
}
.bx-ls-row--leader { background: var(--accent-soft); }
.bx-ls-row__rank { font-family: var(--font-display); font-weight: var(--weight-bold); }
.bx-ls-row__name { display: flex; gap: 5px; min-width: 0; font-weight: var(--weight-semibold); }
.bx-ls-row__name > :first-child {
  display: -webkit-box; min-width: 0; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2;
  overflow-wrap: anywhere; line-height: 1.35; /* Less would show the dots of an "Ü" from the line that is cut off. */
}
.bx-ls-row__record { font-family: var(--font-mono); }
.bx-ls-row__record b { color: var(--win); }
.bx-ls-row__record s { color: var(--loss-300); text-decoration: none; }
.bx-ls-row__pts { min-width: 24px; font-family: var(--font-display); font-size: 15px; font-weight: var(--weight-bold); text-align: right; }
.bx-ls-row__tie { color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-2xs); text-align: right; white-space: nowrap; }
`;

/**
 * Resolves only inside an element with the class bx-ls, which the table sets for the full variant.
 */
const FULL_COLUMNS = 'var(--bx-ls-cols)';

type StandingsTableProps = {
  tournament: EventState;
  /** In rank order. */
  ranked: readonly StandingsEntry[];
  variant?: 'full' | 'compact';
  /** Lets every row open the matches of its entry; otherwise only those of entries added from an account do. */
  historyEnabled?: boolean;
};

/** What a row shows, in plain values: a row whose values stay the same is not drawn again. */
type RowFacts = {
  /**
   * Also the React key, the glide marker and the value handed back when the row is pressed.
   */
  id: string;
  name: string;
  rank: number;
  deskNumber: number | undefined;
  wins: number;
  losses: number;
  points: number;
  /** Game difference in a round robin, else Buchholz. */
  tieColumn: string;
  /**
   * Null when the next entry in the section has a different score, or when there is no next entry.
   */
  tieKey: TiebreakReason['key'] | null;
  tieText: string;
  tieTooltip: string;
  auraLevel: number;
  auraColor: string;
  title: StandingsTitle | null;
  leading: boolean;
  qualified: boolean;
  clickable: boolean;
};

/**
 * The heading is null for entries without a group, and no heading line is drawn then.
 */
type Section = { heading: string | null; rows: RowFacts[] };

/** The ranking before the knockout, with what put each entry above the next. */
export function StandingsTable({ tournament, ranked, variant = 'full', historyEnabled = false }: StandingsTableProps) {
  injectStyleOnce('bx-livestandings-style', SHEET);
  // Only the id is kept, so an open popup gets the current event and standing on each render, not
  // a copy from the moment of the press.
  const [openId, setOpenId] = useState<string | null>(null);
  // Keeps the same function between renders. A new one each time would change a prop of every row
  // and defeat the memo on the row components.
  const open = useCallback((id: string) => setOpenId(id), []);
  // Recomputed when one of these gets a new identity, so an event or ranking changed in place
  // would leave the old rows standing.
  const sections = useMemo(() => sectionsOf(tournament, ranked, historyEnabled), [tournament, ranked, historyEnabled]);
  const list = useRef<HTMLDivElement>(null);
  // The joined ids change when the order or the set of rows changes, but not when only a score
  // does. The ids match the data-glide attributes inside the list element.
  useGlide(list, sections.flatMap(({ rows }) => rows.map((row) => row.id)).join());

  // Both are defined at module level, so the component type stays the same between renders and
  // rows are not mounted anew until the variant changes.
  const Row = variant === 'full' ? FullRow : CompactRow;
  return (
    <div className={variant === 'full' ? 'bx-ls' : undefined}>
      {variant === 'full' ? <FullHeader isRoundRobin={isRoundRobinGroups(tournament)} /> : <CompactHeader />}
      <div ref={list} style={{ position: 'relative' }}>
        {sections.map(({ heading, rows }) => (
          <Fragment key={heading}>
            {heading && <div className="bx-ls-group">{heading}</div>}
            {rows.map((row) => (
              <div key={row.id} data-glide={row.id}>
                <Row {...row} onOpen={open} />
              </div>
            ))}
          </Fragment>
        ))}
      </div>
      {openId && (
        <MatchHistoryPopup
          tournament={tournament}
          playerId={openId}
          standing={ranked.find((row) => row.playerId === openId)}
          onClose={() => setOpenId(null)}
        />
      )}
    </div>
  );
}

function FullHeader({ isRoundRobin }: { isRoundRobin: boolean }) {
  if (!isRoundRobin) return <StandingsHeader cols={FULL_COLUMNS} />;
  // Only the heading changes here; the cells below get the matching game difference through
  // tieColumn.
  return <StandingsHeader cols={FULL_COLUMNS} buchLabel="GD" buchTitle="Game difference: points won − points lost" />;
}

/**
 * Its five cells must stay in the same order and number as those of CompactRow, since both fill
 * the same grid template.
 */
function CompactHeader() {
  return (
    <div className="bx-ls-row bx-ls-row--head">
      <span>#</span>
      <span>Player</span>
      <span>W–L</span>
      <span className="bx-ls-row__pts" style={{ font: 'inherit' }}>
        Pts
      </span>
      <span style={{ textAlign: 'right' }} title="The tiebreaker that decides a tie on points">
        Tie
      </span>
    </div>
  );
}

type RowProps = RowFacts & { onOpen: (id: string) => void };

/**
 * The memo compares props one by one, which works because the table spreads the row's values into
 * separate props. Passing the row as one object would redraw it whenever the sections are rebuilt.
 */
const FullRow = memo(function FullRow(row: RowProps) {
  // Outside a round robin the Buchholz value already stands in the last column, so a tie decided
  // by it gets no tag. Any other tiebreaker is named beside the entry.
  const hasTag = row.tieKey !== null && row.tieKey !== 'buchholz';
  return (
    <AuraFrame level={row.auraLevel} color={row.auraColor} radius={0}>
      <StandingsRow
        {...rowPress(row)}
        className={classNames(row.clickable && 'bx-ls-row--open')}
        cols={FULL_COLUMNS}
        rank={row.rank}
        rankColor={auraTextColor(row)}
        name={row.name}
        seed={row.deskNumber}
        flair={titleFlair(row, row.leading)}
        tag={hasTag && <span title={row.tieTooltip}>▸ {row.tieText}</span>}
        wins={row.wins}
        losses={row.losses}
        points={row.points}
        buchholz={row.tieColumn}
        qualified={row.qualified}
        highlight={isPlainLeader(row)}
      />
    </AuraFrame>
  );
});

const CompactRow = memo(function CompactRow(row: RowProps) {
  // An aura colour comes first, then the accent for the top three, then the ordinary text colour.
  const rankColor = auraTextColor(row) ?? (row.rank <= 3 ? 'var(--accent-text)' : 'var(--text-2)');
  return (
    <AuraFrame level={row.auraLevel} color={row.auraColor} radius={0}>
      <div
        {...rowPress(row)}
        className={classNames(
          'bx-ls-row',
          isPlainLeader(row) && 'bx-ls-row--leader',
          row.clickable && 'bx-ls-row--open',
        )}
      >
        <span className="bx-ls-row__rank" style={{ color: rankColor }}>
          {row.rank}
        </span>
        <span className="bx-ls-row__name">
          <span>{row.name}</span>
          {titleFlair(row, row.leading)}
        </span>
        <span className="bx-ls-row__record">
          <b>{row.wins}</b>–<s>{row.losses}</s>
        </span>
        <span className="bx-ls-row__pts">{row.points}</span>
        <span className="bx-ls-row__tie" title={row.tieTooltip}>
          {row.tieText}
        </span>
      </div>
    </AuraFrame>
  );
});

/**
 * A row that cannot be opened gets no handlers and no title at all, so it does not present itself
 * as a control. The click handler is set after the spread and so takes precedence over one from
 * pressable.
 */
function rowPress({ id, clickable, onOpen }: RowProps) {
  if (!clickable) return {};
  const onClick = () => onOpen(id);
  return { ...pressable(onClick), onClick, title: 'View match history' };
}

/**
 * The leader's highlight is left out when an aura already frames the row, so the two never lie on
 * top of each other.
 */
const isPlainLeader = (row: RowFacts) => row.rank === 1 && row.auraLevel === 0;

/**
 * Gives undefined at level 0, which leaves the choice of colour to the caller. A colour that
 * auraPalette has no entry for falls back to gold.
 */
function auraTextColor({ auraLevel, auraColor }: RowFacts): string | undefined {
  return auraLevel > 0 ? `rgb(${(auraPalette(auraColor) ?? GOLD_AURA).rgb})` : undefined;
}

/** One section for each group of a round robin, and one for everybody elsewhere. */
function sectionsOf(event: EventState, ranked: readonly StandingsEntry[], historyEnabled: boolean): Section[] {
  // Made once for all sections, so the lookups over the whole event are not repeated for each row.
  const factsOf = createFacts(event, historyEnabled);
  // Infinity stands for "no group" and sorts last: groups 1, none and 0 become 0, 1, Infinity. The
  // Set keeps a single Infinity, so the subtraction never meets two of them and yields NaN.
  const groups = [...new Set(ranked.map((row) => row.group ?? Infinity))].sort((a, b) => a - b);
  const isGrouped = groups.some((group) => group !== Infinity);
  return groups.map((group) => {
    const rows = ranked.filter((row) => (row.group ?? Infinity) === group);
    // Sorting in place is fine because filter has made a new array; the caller's ranking keeps its
    // order. Without groups the rows stay in the order in which they came.
    if (isGrouped) rows.sort((a, b) => (a.groupRank ?? 0) - (b.groupRank ?? 0));
    // The neighbour is taken from the same section, so a tie is explained against the next entry
    // of the group and not against the next one overall. The last row gets undefined.
    return {
      heading: group === Infinity ? null : `Bracket ${groupLetter(group)}`,
      rows: rows.map((row, index) => factsOf(row, rows[index + 1])),
    };
  });
}

/** Looks up once what all rows of an event share. */
function createFacts(event: EventState, historyEnabled: boolean) {
  // A Map keeps the last value set for a key, so reversing the list first lets the earliest entry
  // win if an id occurs twice.
  const entries = new Map(event.players.toReversed().map((entry) => [entry.id, entry]));
  const deskNumbers = registrationNumbers(event.players);
  const birdId = birdKingId(event);
  const entrants = knockoutEntrants(event);
  const isRoundRobin = isRoundRobinGroups(event);
  const isKnockoutStarted = hasKnockout(event);

  // The neighbour below is needed only for the tiebreak; all other values come from the entry
  // itself and the shared lookups.
  return ({ playerId: id, ...row }: StandingsEntry, next: StandingsEntry | undefined): RowFacts => {
    const entry = entries.get(id);
    // The rank within the group wins over the overall rank, so each bracket counts from 1 and has
    // its own leader.
    const rank = row.groupRank ?? row.rank;
    const { wins, losses, score, gamePointsFor, gamePointsAgainst } = row.standing;
    const aura = playerAura(event, id);
    // Explained only when the next entry has the same score. With scores 2, 2, 1 the first row
    // gets a reason and the second gets none; in the last row the missing neighbour gives
    // undefined, which equals no score.
    const tie = next?.standing.score === score ? explainTiebreak(event, id, next.playerId) : null;
    // The zeros only keep the formatter supplied when there is no tie; both texts go unused then.
    const [higher, lower] = [formatTieValue(tie?.higher ?? 0), formatTieValue(tie?.lower ?? 0)];
    const { buchholz } = row.tiebreakers;
    // In a round robin the tie column is points won minus points lost, so 4–1 gives "3". Elsewhere
    // a missing Buchholz becomes a dash, while 0 is still formatted as a number. A title from the
    // aura takes precedence over "Bird King", and nobody is marked as leading once the event has a
    // knockout.
    return {
      id,
      name: entry?.displayName ?? id,
      rank,
      deskNumber: deskNumbers.get(id),
      wins,
      losses,
      points: score,
      tieColumn: isRoundRobin
        ? String(gamePointsFor - gamePointsAgainst)
        : buchholz === undefined
          ? '—'
          : formatTieValue(buchholz),
      tieKey: tie?.key ?? null,
      tieText: tie ? `${tie.abbr} ${higher}` : '',
      tieTooltip: tie ? `Ahead of the next player on ${tie.label} (${higher} vs ${lower})` : '',
      auraLevel: aura.level,
      auraColor: aura.color,
      title: aura.title ?? (id === birdId ? 'Bird King' : null),
      leading: !isKnockoutStarted && rank === 1,
      qualified: entrants.has(id),
      clickable: historyEnabled || entry?.registered === true,
    };
  };
}
