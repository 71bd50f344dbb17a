/*
 * Draws the rounds of one knockout bracket as a tree of columns that can be dragged, pinched and
 * zoomed. The rounds are first turned into columns of cells. For each cell the two sides are
 * resolved to entry, picture, desk number and search hit, and then passed to a compact or a full
 * card. The lines between matches are pure CSS: classes on column and cell say which way and in
 * what shape they run. A click on a card goes up through onSelect with the match id, and the
 * component itself keeps no selection.
 */
import { useRef, type CSSProperties, type ReactNode } from 'react';
import type { EventState, Match, PlayerEntry, Round } from '../../engine/model/event';
import { findTeam } from '../../engine/model/findInEvent';
import { registrationNumbers } from '../../engine/roster/registrationNumbers';
import { matchResult, matchWinner } from '../../engine/standings/matchResult';
import { ZoomControl } from '../../kit/controls/ZoomControl';
import { useDragScroll } from '../../kit/hooks/useDragScroll';
import { useFitWidth } from '../../kit/hooks/useFitWidth';
import { useMaxWidth } from '../../kit/hooks/useMaxWidth';
import { Badge } from '../../kit/layout/Badge';
import { MatchCard } from '../../kit/matches/MatchCard';
import { useBracketZoom } from '../../kit/matches/useBracketZoom';
import { AuraFace } from '../../kit/people/AuraFace';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { mutedTextStyle } from '../../kit/style/styleTokens';
import { bracketColumns, type BracketCell, type BracketColumn } from './bracketColumns';
import { STEP_HEAD } from './stepHead';

/* Cells of one column are equally high, so every match stands in the middle of the two that feed it. A line between two
   columns is drawn in halves: one by the cell it leaves, one by the cell it reaches. */
const SHEET = `
.bx-bk-toolbar { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); margin-bottom: var(--space-3); }
.bx-bk-viewport {
  overflow-x: auto; overflow-y: hidden; overscroll-behavior-x: contain; cursor: grab; touch-action: pan-x pan-y;
  scrollbar-color: var(--ink-400) transparent;
}
.bx-bk-viewport:active { cursor: grabbing; }

.bx-bracket {
  --bk-gap: 44px; --bk-col: 236px; --bk-cell: 56px; --bk-line: 2px solid var(--ink-400);
  display: flex; gap: var(--bk-gap); width: max-content; min-width: 100%; padding: 3px 3px 10px;
}
.bx-bracket--compact { --bk-gap: 32px; --bk-col: 150px; --bk-cell: 48px; }
.bx-bracket--wide { --bk-gap: 40px; --bk-col: 194px; --bk-cell: 54px; }
.bx-bracket--mirror { --bk-gap: 26px; justify-content: center; }
/* A bracket of 32 needs the whole wall screen, not only the column of the page. */
@media (min-width: 1400px) {
  .bx-card:has(.bx-bk-col:nth-child(6)) { margin-inline: calc((100% - min(var(--screen-width), 2200px)) / 2 + 24px); }
}
.bx-bracket--mirror.bx-bracket--compact:not(.bx-bracket--wide) { --bk-gap: 20px; }

.bx-bk-col { display: flex; flex: none; flex-direction: column; width: max-content; min-width: var(--bk-col); max-width: calc(var(--bk-col) * 1.4); }
.bx-bracket--mirror .bx-bk-col { max-width: var(--bk-col); }
.bx-bk-label {
  position: sticky; top: 0; z-index: 2; padding: 4px 0 10px; color: var(--text-2); text-align: center; white-space: nowrap;
  font-family: var(--font-display); font-size: var(--text-xs); font-weight: var(--weight-bold);
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
}
.bx-bk-cells { display: grid; flex: 1; grid-auto-rows: minmax(var(--bk-cell), 1fr); grid-template-columns: minmax(0, 1fr); }
.bx-bk-cell { position: relative; display: grid; align-items: center; padding-block: 5px; }

.bx-bk-cell::before, .bx-bk-cell::after { position: absolute; width: calc(var(--bk-gap) / 2); pointer-events: none; }
.bx-bk-col--fed .bx-bk-cell::before { content: ''; top: calc(50% - 1px); right: 100%; border-top: var(--bk-line); }
.bx-bk-col--pairs .bx-bk-cell::after, .bx-bk-col--single .bx-bk-cell::after, .bx-bk-col--final .bx-bk-cell::after {
  content: ''; top: calc(50% - 1px); left: 100%; border-top: var(--bk-line);
}
.bx-bk-col--pairs .bx-bk-cell::after { height: calc(50% + 1px); border-right: var(--bk-line); border-top-right-radius: 6px; }
.bx-bk-col--pairs .bx-bk-cell:nth-child(even)::after {
  top: auto; bottom: calc(50% - 1px); border-top: 0; border-bottom: var(--bk-line); border-radius: 0 0 6px;
}
.bx-bk-col--right.bx-bk-col--fed .bx-bk-cell::before { right: auto; left: 100%; }
.bx-bk-col--right .bx-bk-cell::after { right: 100%; left: auto; }
.bx-bk-col--right.bx-bk-col--pairs .bx-bk-cell::after { border-right: 0; border-left: var(--bk-line); border-radius: 6px 0 0; }
.bx-bk-col--right.bx-bk-col--pairs .bx-bk-cell:nth-child(even)::after { border-radius: 0 0 0 6px; }
.bx-bk-col:not(.bx-bk-col--final) .bx-bk-won::after { z-index: 1; border-color: var(--accent-text); }

.bx-bk-card {
  min-width: 0; overflow: hidden; border: 1px solid var(--line-strong); border-radius: var(--radius-sm); background: var(--surface-raised);
}
.bx-bk-card--open { width: 100%; padding: 0; color: inherit; text-align: left; cursor: pointer; }
.bx-bk-card--live { border-color: var(--accent-text); }
.bx-bk-card:focus-visible { outline: none; box-shadow: var(--ring); }
@media (hover: hover) { .bx-bk-card--open:hover { border-color: var(--accent-line); } }
.bx-bk-row { display: flex; align-items: center; gap: 6px; min-height: 28px; padding: 1px 5px; font-size: 15px; }
.bx-bk-row + .bx-bk-row { border-top: 1px solid var(--line); }
.bx-bk-row--win { background: var(--accent-soft); color: var(--accent-text); }
.bx-bk-row--lost { opacity: 0.5; }
/* Half a name can be anybody's: a long one takes a second line. */
.bx-bk-name {
  display: -webkit-box; flex: 1; min-width: 0; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2;
  overflow-wrap: anywhere; font-weight: var(--weight-semibold); line-height: 1.25;
}
.bx-bk-cell .bx-team__name { white-space: normal; overflow-wrap: anywhere; }
.bx-bk-score { font-family: var(--font-display); font-weight: var(--weight-bold); font-variant-numeric: tabular-nums; }
.bx-bk-bye { color: var(--text-quiet); font-size: 11px; letter-spacing: var(--tracking-wide); }
.bx-bracket--wide .bx-bk-row { min-height: 32px; padding: 1px 9px; font-size: 16px; }
.bx-bracket--wide .bx-bk-score { font-size: 18px; }
/* A bracket of 32 is drawn at 60 % on a laptop. Narrow gaps make room for names that can be read there. */
.bx-bracket--wide:has(> :nth-child(8)) { --bk-gap: 12px; --bk-col: 206px; }
.bx-bracket--wide:has(> :nth-child(8)) .bx-bk-col { max-width: var(--bk-col); }
.bx-bracket--wide:has(> :nth-child(8)) .bx-bk-row { padding-inline: 7px; font-size: 20px; }
.bx-bracket--wide:has(> :nth-child(8)) .bx-bk-name { line-height: 1.15; }
.bx-bracket--wide:has(> :nth-child(8)) .bx-bk-score { font-size: 24px; }
.bx-bracket--wide:has(> :nth-child(8)) .bx-bk-label { font-size: 17px; }

.bx-bk-byebar {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-2); padding: 10px 12px;
  border: 1px dashed var(--line-strong); border-radius: var(--radius-md);
}
.bx-bk-hit > :first-child { outline: 2px solid var(--accent-text); outline-offset: 2px; box-shadow: 0 0 14px var(--accent-glow); }
.bx-bk-name--hit { color: var(--accent-text); }
`;

/**
 * The whole event is needed besides the rounds, because names, desk numbers, logos and scoring
 * rules come from it.
 */
type BracketViewProps = {
  tournament: EventState;
  /** Of one bracket: the winners, the losers or the grand final. */
  rounds: readonly Round[];
  /**
   * Called with the match id by a click on a card. Byes don't call it.
   */
  onSelect: (matchId: string) => void;
  /** Rings the matches of a desk number ("#12", "12") or of names that contain it. */
  query?: string;
};

/** Knockout rounds as a tree that can be dragged and zoomed; a click or a tap on a match selects it. */
export function BracketView({ tournament, rounds, onSelect, query = '' }: BracketViewProps) {
  injectStyleOnce('bx-bracket-style', SHEET);
  const isNarrow = useMaxWidth();
  // The zoom can change by the buttons, by pinching on the viewport and by fitting the tree to the
  // width. All three go through this one hook.
  const { zoom, dec, inc, reset, pinch, fit } = useBracketZoom();
  const viewport = useDragScroll(pinch);
  // Points to the zoomed tree, not to the viewport around it that scrolls.
  const bracket = useRef<HTMLDivElement>(null);

  // With mirror set, the tree is folded around its final and the columns of its right half run
  // outwards again.
  const { mirror, columns } = bracketColumns(tournament, rounds);
  // The 0 covers an empty list of rounds, for which Math.max would otherwise return -Infinity.
  const maxMatches = Math.max(0, ...rounds.map((round) => round.matches.length));
  // More than four matches in a round, or a narrow screen, call for the small cards. A round of
  // exactly four keeps the full ones on a wide screen.
  const isCompact = maxMatches > 4 || isNarrow;
  // Small cards on a wide screen get both classes, "compact" and "wide". The wide rules come later
  // in the sheet and replace the compact sizes: columns of 194px where a narrow screen has 150px.
  const isWide = isCompact && !isNarrow;
  // The list holds what changes the shape of the tree: the number of rounds, the fullest round,
  // the card size and the folding. A new score is not part of it.
  useFitWidth(bracket, fit, [rounds.length, maxMatches, isNarrow, mirror]);

  const entries = new Map(tournament.players.map((entry) => [entry.id, entry]));
  // Numbered over all players of the event, not only those in this bracket, so a number matches
  // the one used elsewhere at the desk.
  const deskNumbers = registrationNumbers(tournament.players);
  // A query of nothing but spaces becomes empty and rings no match.
  const search = query.trim().toLowerCase();
  // Gathers what a card shows of one side. A place that isn't filled yet has a null id and ends up
  // without entry or number, and it can't be a hit.
  const sideOf = (id: string | null): BracketSide => {
    const entry = id === null ? undefined : entries.get(id);
    const deskNumber = id === null ? undefined : deskNumbers.get(id);
    // Names match on any part, but a number must match as a whole: "#12" and "12" both find desk
    // number 12, while "1" does not. A "#" is removed for the number only, not for the name.
    const isHit =
      search !== '' &&
      entry !== undefined &&
      (entry.displayName.toLowerCase().includes(search) || String(deskNumber) === search.replace(/^#/, ''));
    // The entry's own picture goes first. The logo is the fallback where the id is that of a team.
    const picture = entry?.avatarUrl ?? findTeam(tournament, id ?? '')?.logoUrl;
    return { id, entry, picture, deskNumber, isHit };
  };

  // One side that is hit is enough to ring the whole match.
  const drawCell = ({ match, number }: BracketCell) => {
    const sides: [BracketSide, BracketSide] = [sideOf(match.playerAId), sideOf(match.playerBId)];
    const isHit = sides.some((side) => side.isHit);
    const winnerId = matchWinner(tournament, match);
    // Both cards take the same props, so either can be put in below.
    const Cell = isCompact ? CompactCard : FullCard;
    // A bye can have a winner, but it isn't marked as won, so its line to the next round stays
    // neutral. The card has to remain the first child of this element, because the ring of a hit
    // is drawn on that child.
    return (
      <div
        key={match.id}
        className={classNames(
          'bx-bk-cell',
          !match.isBye && winnerId !== null && 'bx-bk-won',
          isHit && 'bx-bk-hit',
          isHit && match.status !== 'final' && 'bx-bk-hit-active',
        )}
      >
        <Cell event={tournament} {...{ match, number, sides, winnerId, onSelect }} />
      </div>
    );
  };

  // The toolbar appears from four matches in a round, one earlier than the compact cards. The zoom
  // is set on the inner element, so the viewport keeps its size and scrolls what doesn't fit.
  return (
    <div>
      {maxMatches >= 4 && (
        <div className="bx-bk-toolbar">
          <span style={mutedTextStyle}>{isNarrow ? <PanHint /> : 'Drag to pan'}</span>
          <ZoomControl zoom={zoom} onDec={dec} onInc={inc} onReset={reset} />
        </div>
      )}
      <div ref={viewport} className="bx-bk-viewport">
        <div
          ref={bracket}
          className={classNames(
            'bx-bracket',
            isCompact && 'bx-bracket--compact',
            isWide && 'bx-bracket--wide',
            mirror && 'bx-bracket--mirror',
          )}
          style={{ zoom } as CSSProperties}
        >
          {columns.map((column) => (
            <div key={column.key} className={columnClass(column)}>
              {/* Of the round that is played now. */}
              <div className="bx-bk-label" {...(column.cells.some(isOpen) && STEP_HEAD)}>
                {column.label}
              </div>
              <div className="bx-bk-cells">{column.cells.map(drawCell)}</div>
            </div>
          ))}
        </div>
      </div>
    </div>
  );
}

/**
 * The arrows are decoration and hidden from screen readers, which get the words alone.
 */
function PanHint(): ReactNode {
  return (
    <>
      <span aria-hidden="true">← </span>swipe · pinch/zoom<span aria-hidden="true"> →</span>
    </>
  );
}

/**
 * Upcoming and live matches both count as open. In a folded tree each half of a round is a column
 * of its own, so one half can lose its highlight before the other.
 */
const isOpen = ({ match }: BracketCell) => match.status !== 'final';

/**
 * The values of side and feeds become part of the class names and must agree with the sheet. A
 * right-hand column that joins pairs gets "bx-bk-col--right bx-bk-col--pairs", which turns its
 * lines to the left.
 */
const columnClass = ({ side, feeds, hasFeeders }: BracketColumn) =>
  classNames('bx-bk-col', `bx-bk-col--${side}`, `bx-bk-col--${feeds}`, hasFeeders && 'bx-bk-col--fed');

/**
 * Worked out once per side in sideOf, so that the cards need no lookups of their own.
 */
type BracketSide = {
  id: string | null;
  /**
   * Undefined while the place is open, or when the id belongs to no entry.
   */
  entry: PlayerEntry | undefined;
  /** The player's, or the team's logo. */
  picture: string | undefined;
  deskNumber: number | undefined;
  isHit: boolean;
};

/**
 * Shared by both cards. The compact one makes no use of the number.
 */
type CardProps = {
  event: EventState;
  match: Match;
  /** Its place in the round, from 1. */
  number: number;
  sides: [BracketSide, BracketSide];
  /** Null until the match is final: a lead is not a win. */
  winnerId: string | null;
  onSelect: (matchId: string) => void;
};

/**
 * The dash keeps the row of an open place from being empty.
 */
const nameOf = ({ entry }: BracketSide) => entry?.displayName ?? '—';

/**
 * Two short rows in one button, the winner's highlighted and the loser's faded.
 */
function CompactCard({ event, match, sides, winnerId, onSelect }: CardProps) {
  // The player with the bye is taken from the first side. The card is a plain box and no button,
  // as there is no match to open.
  if (match.isBye) {
    return (
      <div className="bx-bk-card">
        <div className="bx-bk-row bx-bk-row--win">
          <span className="bx-bk-name">{nameOf(sides[0])}</span>
          <span className="bx-bk-bye">BYE</span>
        </div>
      </div>
    );
  }
  // The points depend on the scoring rules of the event, not on the match alone.
  const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
  // The rows are spans because a button may not contain block elements. They are keyed by
  // position, as both ids can be null at once. Without a winner neither row is marked, so a lead
  // shows in the score only. An upcoming match shows "·" and not 0, which would look like a score.
  return (
    <button
      type="button"
      className={classNames('bx-bk-card', 'bx-bk-card--open', match.status === 'live' && 'bx-bk-card--live')}
      onClick={() => onSelect(match.id)}
    >
      {sides.map((side, index) => (
        <span
          key={index}
          className={classNames(
            'bx-bk-row',
            winnerId !== null && (side.id === winnerId ? 'bx-bk-row--win' : 'bx-bk-row--lost'),
          )}
        >
          {side.entry && (
            <AuraFace
              name={side.entry.displayName}
              avatarUrl={side.picture}
              auraColor={side.entry.auraColor}
              size={18}
            />
          )}
          <span className={classNames('bx-bk-name', side.isHit && 'bx-bk-name--hit')}>{nameOf(side)}</span>
          <span className="bx-bk-score">
            {match.status === 'upcoming' ? '·' : index === 0 ? aGamePoints : bGamePoints}
          </span>
        </span>
      ))}
    </button>
  );
}

/**
 * Used while no round has more than four matches and the screen isn't narrow. It has room for the
 * match number, such as "M3", and for the desk numbers.
 */
function FullCard({ event, match, number, sides, winnerId, onSelect }: CardProps) {
  if (match.isBye) {
    return (
      <div className="bx-bk-byebar">
        <b>{nameOf(sides[0])}</b>
        <Badge tone="accent">Bye</Badge>
      </div>
    );
  }
  const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
  // Translates a side into the names MatchCard expects: the desk number goes in as its seed.
  const cardSide = (side: BracketSide) => ({
    name: nameOf(side),
    seed: side.deskNumber,
    src: side.picture,
  });
  // The winner's id becomes a letter: null stays null, the id of player A gives "A" and any other
  // id "B".
  return (
    <MatchCard
      interactive
      round={`M${number}`}
      status={match.status}
      teamA={cardSide(sides[0])}
      teamB={cardSide(sides[1])}
      scoreA={aGamePoints}
      scoreB={bGamePoints}
      winner={winnerId === null ? null : winnerId === match.playerAId ? 'A' : 'B'}
      onClick={() => onSelect(match.id)}
    />
  );
}
