/*
 * Draws one match as a button that unfolds to its deck checks and either the score panel or a note
 * on a walkover. Which row is open is held outside, in the shared context, so opening one row
 * closes another. A press asks the context to change the open row, while the score panel reports
 * back through close, which also moves the focus on. The smaller components below draw a side, the
 * state at the right edge, the walkover note and a deck check.
 */
import type { EventState, Match, PlayerEntry } from '../../../engine/model/event';
import { hasKnockout } from '../../../engine/model/findInEvent';
import type { PairTexts } from '../../../engine/roster/pairTexts';
import type { DeckCheckItem } from '../../../engine/roster/roundOneDeckCheckInfo';
import { matchResult } from '../../../engine/standings/matchResult';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { SeedChip } from '../../../kit/matches/SeedChip';
import { AuraFace } from '../../../kit/people/AuraFace';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { buttonRowStyle, hintTextStyle, noticeBoxStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { DeskScorePanel } from '../../views/score/DeskScorePanel';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import type { SyncedAction } from '../../views/useSyncedAction';

const SHEET = `
.bx-mrow-box { container-type: inline-size; scroll-margin-block: var(--space-3); }
.bx-mrow {
  display: grid; grid-template: 'label pair state' / 44px minmax(0, 1fr) auto; align-items: center; column-gap: 10px;
  width: 100%; min-height: 44px; padding: 3px var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md);
  background: var(--surface-raised); color: var(--text-1); font-size: var(--text-md); text-align: left; cursor: pointer;
}
.bx-mrow--open { border-color: var(--accent-line); background: var(--accent-soft); }
@media (hover: hover) { .bx-mrow:hover { border-color: var(--accent-line); } }
.bx-mrow__label { grid-area: label; color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-2xs); }
/* Each side is at least as wide as its longest word. Two that don't fit beside each other stand below each other. */
.bx-mrow__pair { grid-area: pair; display: flex; flex-wrap: wrap; align-items: center; gap: 4px 6px; }
.bx-mrow__side { display: flex; flex: 1 1 0; align-items: center; gap: 6px; max-width: 100%; }
/* As wide as #128, so that numbers and names stand in columns. */
.bx-mrow__side .bx-seed { min-width: 46px; }
/* Whoever calls a pair needs the whole name. */
.bx-mrow__name { min-width: 0; overflow-wrap: break-word; font-weight: var(--weight-semibold); line-height: 1.2; }
.bx-mrow__name--ahead { color: var(--accent-text); }
/* Where the other names begin: behind the number and the face. */
.bx-mrow__bye { flex: 1 1 0; padding-left: 80px; color: var(--text-2); }
.bx-mrow__vs { color: var(--text-quiet); font-size: var(--text-xs); }
.bx-mrow__state { grid-area: state; display: flex; align-items: center; gap: 6px; }
.bx-mrow__score { font-family: var(--font-display); font-size: var(--text-xl); font-weight: var(--weight-bold); font-variant-numeric: tabular-nums; }

@container (min-width: 461px) and (max-width: 600px) { .bx-mrow__name { font-size: var(--text-base); } }
/* In a narrow column the two names stand below each other, under the label and the score. */
@container (max-width: 460px) {
  .bx-mrow { grid-template: 'label state' 'pair pair' / minmax(0, 1fr) auto; row-gap: 2px; }
  .bx-mrow__side, .bx-mrow__bye { flex-basis: 100%; }
  .bx-mrow__vs { display: none; }
}
`;

/** What all rows of the tab share. */
export type RowContext = {
  session: TournamentSession;
  event: EventState;
  texts: PairTexts;
  /**
   * By entry id; a row takes the picture and colour of a player from here, while names and numbers
   * come from texts.
   */
  entries: ReadonlyMap<string, PlayerEntry>;
  /**
   * Null when all rows are closed. One id for the whole tab means that two rows can't be open
   * together.
   */
  openId: string | null;
  /** False when the organizer stays at the open pair, whose correction is not saved yet. */
  setOpenId: (matchId: string | null) => boolean;
  /** After the last pair of the list there is nothing below: the way on stands at its top. */
  showWayOn: () => void;
  /**
   * An empty list means nothing to verify: the row then has no 🔀 mark and opens straight to the
   * score.
   */
  deckChecksOf: (match: Match) => DeckCheckItem[];
  isEditable: (match: Match) => boolean;
  /** Of the open pair. */
  correcting: SyncedAction;
};

/**
 * The hint is handed to the score panel unchanged, and a walkover, which has no panel, doesn't
 * show it.
 */
type MatchRowProps = { match: Match; label: string; context: RowContext; lockedHint?: string };

/** A pair; pressed, it opens to its deck checks and its score panel. */
export function MatchRow({ match, label, context, lockedHint }: MatchRowProps) {
  injectStyleOnce('bx-mrow-style', SHEET);
  const { event, openId, setOpenId } = context;
  const isOpen = openId === match.id;
  const deckChecks = context.deckChecksOf(match);
  // Null while nobody has won. The B side therefore tests for null before comparing: an empty side
  // has a null id as well, and null would equal null and mark it as ahead.
  const { winnerId } = matchResult(match, event.config.scoring);
  // Serves twice: the hook gets to know the row's element, and close finds the neighbouring rows
  // from it.
  const box = useInViewWhenOpen(isOpen);

  /** The panel goes, and a pair that was just decided goes with it: the focus moves to the one to score next. */
  function close(isDecided: boolean) {
    // The neighbours are looked up before setOpenId, since the change may take this row out of the
    // list.
    const { current: row } = box;
    // The status is the one this row was drawn with, so "not final" means that the pair was
    // decided just now. Then the row below gets the focus, or the one above if this was the last.
    // A corrected result was final before, and its row keeps the focus, as it does when the panel
    // closes without a decision.
    const next = isDecided && match.status !== 'final' ? (row?.nextElementSibling ?? row?.previousElementSibling) : row;
    // No neighbour at all means the list is done, so the way on is shown instead of losing the
    // focus. Scrolling is suppressed so that the page doesn't jump.
    if (next) next.querySelector('button')?.focus({ preventScroll: true });
    else context.showWayOn();
    setOpenId(null);
  }

  // The click count in detail is 0 for a press by keyboard and 1 for a single click, so both close
  // an open row; the second click of a double press has 2 and is ignored.
  return (
    <div ref={box} className="bx-mrow-box">
      <button
        type="button"
        className={isOpen ? 'bx-mrow bx-mrow--open' : 'bx-mrow'}
        aria-expanded={isOpen}
        // The second half of a double press doesn't close what the first has opened.
        onClick={({ detail }) => (isOpen ? detail < 2 && setOpenId(null) : setOpenId(match.id))}
      >
        <span className="bx-mrow__label">{label}</span>
        <span className="bx-mrow__pair">
          <RowSide id={match.playerAId} isAhead={winnerId === match.playerAId} context={context} />
          <span className="bx-mrow__vs">vs</span>
          {match.isBye ? (
            <span className="bx-mrow__bye">Bye</span>
          ) : (
            <RowSide
              id={match.playerBId}
              isAhead={winnerId !== null && winnerId === match.playerBId}
              context={context}
            />
          )}
        </span>
        <span className="bx-mrow__state">
          {deckChecks.length > 0 && (
            <span title="Round-1 deck check pending — open the row to verify at the desk">🔀</span>
          )}
          <RowState match={match} event={event} />
        </span>
      </button>
      {isOpen && (
        <div className="bx-stack bx-stack--tight" style={{ margin: 'var(--space-2) 0 var(--space-4)' }}>
          {deckChecks.map((item) => (
            <DeckCheck key={item.playerId} item={item} onAnswer={context.session.confirmRound1Decks} />
          ))}
          {match.wo ? (
            <WalkoverNote event={event} match={match} winnerId={winnerId} texts={context.texts} />
          ) : (
            <DeskScorePanel
              key={match.id}
              session={context.session}
              match={match}
              editable={context.isEditable(match)}
              lockedHint={lockedHint}
              correcting={context.correcting}
              onClose={close}
            />
          )}
        </div>
      )}
    </div>
  );
}

function RowSide({ id, isAhead, context }: { id: string | null; isAhead: boolean; context: RowContext }) {
  // A missing side or an unknown id leaves entry undefined, and the face is then drawn from the
  // name alone.
  const entry = id === null ? undefined : context.entries.get(id);
  const name = context.texts.name(id);
  return (
    <span className="bx-mrow__side">
      <SeedChip seed={context.texts.number(id).slice(1)} size="lg" />
      <AuraFace name={name} avatarUrl={entry?.avatarUrl} auraColor={entry?.auraColor} size={22} />
      <span className={isAhead ? 'bx-mrow__name bx-mrow__name--ahead' : 'bx-mrow__name'}>{name}</span>
    </span>
  );
}

function RowState({ match, event }: { match: Match; event: EventState }) {
  // Comes before the status checks, because a walkover has no played score to show, whatever its
  // status.
  if (match.wo) {
    return (
      <span className="bx-mrow__score" title="Walkover — the opponent dropped out">
        W/O
      </span>
    );
  }
  // Nothing is scored yet, so the row invites to do it instead of showing 0–0.
  if (match.status === 'upcoming') return <Badge tone="accent">Score</Badge>;
  const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
  const score = `${aGamePoints}–${bGamePoints}`;
  // A final score stands still. Any other status that gets this far is a match under way, whose
  // score pulses.
  if (match.status === 'final') return <span className="bx-mrow__score">{score}</span>;
  return (
    <Badge tone="live" solid dot pulse>
      {score}
    </Badge>
  );
}

type WalkoverNoteProps = { event: EventState; match: Match; winnerId: string | null; texts: PairTexts };

function WalkoverNote({ event, match, winnerId, texts }: WalkoverNoteProps) {
  // Relies on a walkover having a winner: the loser is simply the other side, and with a null
  // winnerId this would name player A.
  const loserId = winnerId === match.playerAId ? match.playerBId : match.playerAId;
  // The advice to re-add the player appears only in an event without a knockout.
  return (
    <div style={noticeBoxStyle}>
      <b>W/O — {texts.name(winnerId)} wins.</b> {texts.name(loserId)} dropped out of the round robin, so this match is a
      walkover: +1 match win, no game difference, nothing played. It cannot be scored.
      {!hasKnockout(event) &&
        ` Was it played after all? Press “Re-add” at ${texts.name(loserId)} on the Players tab first.`}
    </div>
  );
}

/**
 * The second argument is false when the player holds the deck named in the question, true when it
 * is the one of their other entry.
 */
type DeckCheckProps = { item: DeckCheckItem; onAnswer: (playerId: string, swapped: boolean) => void };

function DeckCheck({ item, onAnswer }: DeckCheckProps) {
  // Without otherDeckName there is nothing to switch with, so the second button goes and the text
  // below speaks of one deck instead of two entries.
  const { playerId, entryLabel, deckName, otherLabel, otherDeckName } = item;
  return (
    <div style={noticeBoxStyle}>
      🔀 <b>{entryLabel}</b> should be holding <b>{deckName}</b> — verify at the table.
      <div style={buttonRowStyle}>
        <Button type="button" variant="secondary" size="sm" onClick={() => onAnswer(playerId, false)}>
          ✓ Correct deck
        </Button>
        {otherDeckName && (
          <Button type="button" variant="secondary" size="sm" onClick={() => onAnswer(playerId, true)}>
            ⇄ Holding {otherDeckName} — switch with {otherLabel}
          </Button>
        )}
      </div>
      <p style={{ ...hintTextStyle, marginTop: 'var(--space-2)' }}>
        {otherDeckName
          ? 'Either answer locks both of their entries for the rest of the event.'
          : 'Confirming locks this deck for the event. Wrong deck? Correct the registration first.'}
      </p>
    </div>
  );
}
