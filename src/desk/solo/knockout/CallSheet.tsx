/*
 * Shows the pairs of round 1 as a searchable grid of cards, to call players from and to tick off.
 * The pairs are derived from the event and the round, the search narrows only what is listed, and
 * the ticks are kept by match id apart from both. The sheet draws one PairCard for each listed
 * pair, and that draws a Seat for the anchor and either a second Seat or a bye line. A tick
 * travels back up through onToggle.
 */
import { useMemo, useState, type ReactNode } from 'react';
import type { EventState, Round } from '../../../engine/model/event';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { Button } from '../../../kit/controls/Button';
import { TextField } from '../../../kit/fields/TextField';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { SeedChip } from '../../../kit/matches/SeedChip';
import { AuraFace } from '../../../kit/people/AuraFace';
import { classNames } from '../../../kit/style/classNames';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { mutedTextStyle } from '../../../kit/style/styleTokens';
import { StepTitle } from '../../views/stepHead';
import { callSheetPairs, findPairs, type CallSheetPair, type CallSheetSeat } from './callSheetPairs';
import { useCalledPairs } from './useCalledPairs';

/**
 * Some rules here depend on each other. The 51px before "vs" is the seat's 3px border, its 32px
 * number column, and its padding and gap of --space-2 each, so it lines up only while that token
 * is 8px. The ticked button repeats its colours for hover, since the plain hover rule is more
 * specific and would win otherwise. The min() in the grid columns keeps a card from growing wider
 * than a screen narrower than 360px.
 */
const SHEET = `
.bx-tcp__head { display: flex; flex-wrap: wrap; align-items: center; justify-content: flex-end; gap: var(--space-2); }
.bx-tcp__head > .bx-btn:last-child { margin-right: -13px; }
.bx-tcp__how { max-width: 110ch; margin: 0 0 var(--space-3); color: var(--text-2); font-size: var(--text-sm); }
.bx-tcp__grid {
  display: grid; grid-template-columns: repeat(auto-fill, minmax(min(360px, 100%), 1fr)); gap: var(--space-3);
  margin: var(--space-4) 0 0; padding: 0; list-style: none;
}
.bx-tcp__pair { min-width: 0; padding: var(--space-2) var(--space-3); border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--surface-raised); }
.bx-tcp__pair--called { border-color: var(--accent-line); background: var(--accent-soft); }
.bx-tcp__top { display: flex; align-items: center; gap: var(--space-2); color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
.bx-tcp__tick {
  display: inline-flex; align-items: center; gap: var(--space-2); min-height: 36px; margin: 0 -13px 0 auto; padding: 0 var(--space-3); border: 1px solid transparent;
  border-radius: var(--radius-md); background: none; color: var(--text-quiet); cursor: pointer;
  font-size: var(--text-sm); font-weight: 700;
}
.bx-tcp__box {
  display: inline-grid; place-items: center; width: 18px; height: 18px; border: 1px solid var(--text-quiet); border-radius: var(--radius-xs);
  font-size: var(--text-xs); line-height: 1;
}
.bx-tcp__tick--on .bx-tcp__box { border-color: var(--accent-text); background: var(--accent); color: var(--text-on-accent); }
.bx-tcp__tick:hover { border-color: var(--line-strong); color: var(--text-1); }
.bx-tcp__tick--on, .bx-tcp__tick--on:hover { border-color: var(--accent-text); background: var(--accent-soft); color: var(--accent-text); }
.bx-tcp__seat {
  display: flex; align-items: center; gap: var(--space-2); min-height: 42px; padding-left: var(--space-2); border-left: 3px solid transparent;
}
.bx-tcp__seat--anchor { border-left-color: var(--accent-text); }
.bx-tcp__seat--bye { color: var(--text-quiet); font-style: italic; }
.bx-tcp__seat .bx-seed { min-width: 48px; height: 30px; color: var(--text-1); font-size: 17px; }
.bx-tcp__seat .bx-seed--top { color: var(--accent-text); }
.bx-tcp__no { flex: none; width: 32px; color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-xs); }
/* Whoever calls a pair needs the whole name. */
.bx-tcp__name { flex: 1; min-width: 0; overflow-wrap: break-word; font-weight: 600; line-height: 1.2; }
.bx-tcp__record { color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-xs); font-variant-numeric: tabular-nums; }
.bx-tcp__vs { margin-left: 51px; color: var(--text-quiet); font-size: var(--text-2xs); line-height: 1; text-transform: uppercase; }
.bx-tcp__foot { display: flex; justify-content: flex-end; margin-top: var(--space-4); }
`;

type CallSheetProps = {
  tournament: EventState;
  round: Round;
  /**
   * Goes into the title and the seed sentence. Neither uses it when straight is set.
   */
  topCut: number;
  /** The round opens the event: there are no records and no Swiss finish. */
  straight?: boolean;
  onViewBracket: () => void;
  /**
   * Stands at the foot of the sheet, below the grid. Without it the foot is not drawn.
   */
  action?: ReactNode;
};

/** Round 1 of the knockout in the order of the deck cases, to call the pairs to their stadiums. */
export function CallSheet({ tournament, round, topCut, straight = false, onViewBracket, action }: CallSheetProps) {
  injectStyleOnce('bx-topcut-pairs', SHEET);
  const [search, setSearch] = useState('');
  // Tied to the event's id and asked by match id, so a tick does not depend on where a pair stands
  // in the list or whether the search shows it.
  const [called, toggleCalled] = useCalledPairs(tournament.id);
  // Typing in the search renders the sheet again without building the pairs anew. They are rebuilt
  // only when the tournament or the round is a different object, so a change made inside the same
  // object would not show.
  const pairs = useMemo(() => callSheetPairs(tournament, round), [tournament, round]);
  const shown = findPairs(pairs, search);
  // Counts over all pairs and not over the shown ones, so a search leaves the badge alone. Going
  // through the pairs also leaves out ticks whose match is not in this round. With 16 pairs and 5
  // ticked it reads "5 / 16 called", at 16 the badge takes the win tone, and at 0 there is no
  // badge.
  const calledCount = pairs.filter((pair) => called.has(pair.matchId)).length;

  return (
    <Card
      title={<StepTitle>{straight ? 'Round 1 pairs' : `Top ${topCut} pairs`}</StepTitle>}
      action={
        <div className="bx-tcp__head">
          <Badge tone="accent">{pairs.length} matches</Badge>
          {calledCount > 0 && (
            <Badge tone={calledCount === pairs.length ? 'win' : 'neutral'}>
              {calledCount} / {pairs.length} called
            </Badge>
          )}
          <Button reads variant="ghost" size="sm" onClick={onViewBracket}>
            View bracket
          </Button>
        </div>
      }
    >
      <p className="bx-tcp__how">
        <b>In deck-case order.</b> The gold <b>#number</b> on top is the next case in your rack — find the one it plays
        and set them down together, then move to the next card. <b>S</b> is the{' '}
        {seedSentence(tournament, topCut, straight)} Tick each pair once both cases are at a stadium.
      </p>
      <TextField
        type="search"
        placeholder="Find a pair by number (#87) or name…"
        aria-label="Find a pair by number or name"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      {shown.length === 0 ? (
        <p style={{ ...mutedTextStyle, marginTop: 'var(--space-4)', fontSize: 'var(--text-sm)' }}>
          No pair matches that search.
        </p>
      ) : (
        <ul className="bx-tcp__grid">
          {shown.map((pair) => (
            <PairCard
              key={pair.matchId}
              pair={pair}
              isCalled={called.has(pair.matchId)}
              showsRecord={!straight}
              onToggle={() => toggleCalled(pair.matchId)}
            />
          ))}
        </ul>
      )}
      {action && <div className="bx-tcp__foot">{action}</div>}
    </Card>
  );
}

/**
 * Completes the help text that breaks off after "S is the", so each result has to continue that
 * sentence and bring its own full stop.
 */
function seedSentence(event: EventState, topCut: number, straight: boolean): string {
  if (straight) return 'bracket seed (any byes go to the top seeds, and seeds 1 and 2 can only meet in the final).';
  // Has to come before the Swiss wording, which is what remains for an event that is neither
  // straight nor a round robin.
  if (isRoundRobinGroups(event)) {
    return `round-robin seed (bracket winners first, then runners-up; seed 1 meets seed ${topCut}, and players of one bracket sit in opposite halves where possible).`;
  }
  // The two seeds of a pair add up to topCut + 1: with a top cut of 8, seed 1 meets seed 8 and
  // seed 2 meets seed 7.
  return `Swiss finish (seed 1 meets seed ${topCut}, seed 2 meets seed ${topCut - 1}, so the top two can only meet in the final).`;
}

/**
 * The card keeps no state of its own, so one that a search takes away and brings back still has
 * its tick.
 */
type PairCardProps = { pair: CallSheetPair; isCalled: boolean; showsRecord: boolean; onToggle: () => void };

/**
 * A pair without an opponent is a bye. It gets a badge and a line in place of the second seat, but
 * it can be ticked like the others and counts towards the total, so the badge turns to the win
 * tone only once the byes are ticked too.
 */
function PairCard({ pair, isCalled, showsRecord, onToggle }: PairCardProps) {
  return (
    <li className={classNames('bx-tcp__pair', isCalled && 'bx-tcp__pair--called')}>
      <div className="bx-tcp__top">
        {pair.label}
        {!pair.opponent && <Badge>Bye</Badge>}
        <button
          type="button"
          className={classNames('bx-tcp__tick', isCalled && 'bx-tcp__tick--on')}
          aria-pressed={isCalled}
          title={isCalled ? 'Mark as not yet called' : 'Mark this pair as called to a stadium'}
          onClick={onToggle}
        >
          <span className="bx-tcp__box">{isCalled && '✓'}</span> Called
        </button>
      </div>
      <Seat seat={pair.anchor} isAnchor showsRecord={showsRecord} />
      <div className="bx-tcp__vs">vs</div>
      {pair.opponent ? (
        <Seat seat={pair.opponent} showsRecord={showsRecord} />
      ) : (
        <div className="bx-tcp__seat bx-tcp__seat--bye">
          <span className="bx-tcp__no">—</span>
          Bye — advances
        </div>
      )}
    </li>
  );
}

type SeatProps = { seat: CallSheetSeat; isAnchor?: boolean; showsRecord: boolean };

/**
 * Two numbers meet here. The chip shows number, although its own prop is called seed, while seed
 * is printed in the narrow column with an S, such as S3. Both are compared with undefined, so a 0
 * would still be shown. Without a seed the column stays empty but keeps its width, and without an
 * entry the line shows a dash and no face.
 */
function Seat({ seat: { entry, number, seed, record }, isAnchor = false, showsRecord }: SeatProps) {
  return (
    <div className={classNames('bx-tcp__seat', isAnchor && 'bx-tcp__seat--anchor')}>
      <span className="bx-tcp__no">{seed !== undefined && `S${seed}`}</span>
      {number !== undefined && <SeedChip seed={number} top={isAnchor} size="lg" />}
      {entry && <AuraFace name={entry.displayName} avatarUrl={entry.avatarUrl} auraColor={entry.auraColor} size={22} />}
      <span className="bx-tcp__name" title={entry?.displayName}>
        {entry?.displayName ?? '—'}
      </span>
      {showsRecord && <span className="bx-tcp__record">{record}</span>}
    </div>
  );
}
