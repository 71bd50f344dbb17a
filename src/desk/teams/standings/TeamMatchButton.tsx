/*
 * Draws one match as a wide button: side A, the score, side B and a line of notes below.
 * Everything is worked out on render from the event and the match, except the judge's name, which
 * comes from a subscription to the store's judges. Legality and status choose the border, the game
 * points and the status choose the score text. The button changes nothing itself and only calls
 * onOpen.
 */
import { useSyncExternalStore } from 'react';
import type { EventState, Match, Stage } from '../../../engine/model/event';
import { matchBoardRules, matchGamePoints, teamResultLegality } from '../../../engine/team/teamScoreLegality';
import { classNames } from '../../../kit/style/classNames';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { EntryLabel } from '../../views/EntryLabel';
import { teamMatchNotes } from './teamMatchNotes';

/**
 * Side A and side B are styled as the first and third child, so the order of the children is part
 * of the layout. The outer box is there because a container query can't match against the element
 * it styles.
 */
const SHEET = `
.bx-tmrow-box { container-type: inline-size; }
.bx-tmrow {
  display: grid; grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr); align-items: center; gap: 4px var(--space-3);
  width: 100%; min-height: 56px; padding: var(--space-2) var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md);
  background: var(--surface-raised); color: var(--text-1); font-size: var(--text-base); line-height: 1.3; text-align: left; cursor: pointer;
}
.bx-tmrow--final { border-color: var(--line-strong); }
.bx-tmrow--live { border-color: var(--accent-text); }
.bx-tmrow--short { border-color: var(--draw); }
.bx-tmrow--invalid { border-color: var(--loss); }
.bx-tmrow--hit { box-shadow: 0 0 0 2px var(--accent-text); }
.bx-tmrow:focus-visible { outline: 2px solid var(--accent-text); outline-offset: 2px; }
@media (hover: hover) { .bx-tmrow:hover { background: var(--ink-500); } }
.bx-tmrow > :nth-child(1) { justify-self: end; }
.bx-tmrow__winner { color: var(--accent-text); }
.bx-tmrow__score { min-width: 52px; font-family: var(--font-display); font-size: var(--text-xl); font-weight: var(--weight-bold); font-variant-numeric: tabular-nums; text-align: center; white-space: nowrap; }
.bx-tmrow__score--open { color: var(--text-quiet); font-size: var(--text-sm); }
.bx-tmrow__notes { grid-column: 1 / -1; color: var(--text-quiet); font-size: var(--text-xs); text-align: center; overflow-wrap: anywhere; }
.bx-tmrow__note--accent { color: var(--accent-text); }
.bx-tmrow__note--amber { color: var(--draw); }
.bx-tmrow__note--loss, .bx-tmrow__note--wrong { color: var(--loss-300); }
.bx-tmrow__note--wrong { font-weight: var(--weight-bold); }
/* In a narrow column the two names stand below each other, beside the score. */
@container (max-width: 460px) {
  .bx-tmrow { grid-template: 'a score' auto 'b score' auto 'notes notes' auto / minmax(0, 1fr) auto; }
  .bx-tmrow > :nth-child(1) { grid-area: a; justify-self: start; }
  .bx-tmrow > :nth-child(3) { grid-area: b; }
  .bx-tmrow__score { grid-area: score; }
  .bx-tmrow__notes { grid-area: notes; text-align: left; }
}
`;

type TeamMatchButtonProps = {
  t: EventState;
  match: Match;
  regNo: ReadonlyMap<string, number>;
  /** For the judge of the match. */
  store: TournamentSession;
  /** Found by the search: ringed. */
  hit?: boolean;
  onOpen: () => void;
  /**
   * Counts as 'swiss' when left out. Both the notes and the legality are worked out for this
   * stage, so a match of another stage has to pass its own.
   */
  stage?: Stage;
};

/** One match of a round; pressed, it opens. */
export function TeamMatchButton(props: TeamMatchButtonProps) {
  injectStyleOnce('bx-team-match-row-style', SHEET);
  const { t, match, regNo, store, hit = false, onOpen, stage = 'swiss' } = props;
  const { judges } = store;
  // The snapshot is the name alone, a string or undefined, so a change to another match's judge
  // doesn't draw this row again.
  const judgeName = useSyncExternalStore(
    judges.subscribeMatchJudges,
    () => judges.getMatchJudges().get(match.id)?.name,
  );
  const rules = matchBoardRules(t, match.id);
  // A name on the match's own claim goes before the one from the judges' store, which is used only
  // when the claim has none.
  const notes = teamMatchNotes(t, match, stage, match.claimedBy?.name ?? judgeName);
  const legality = teamResultLegality(rules, stage, t, match);
  const { a, b, winnerId } = matchGamePoints(t, match);
  const isFinal = match.status === 'final';
  // Points count even while the status is still upcoming: 1–0 is shown as a score, and 0–0 reads
  // "vs" only before the match has started.
  const isUnplayed = match.status === 'upcoming' && a + b === 0;
  // Just these two verdicts replace the status: a final match judged 'short' gets the short border
  // instead of the final one, and any other verdict leaves the status in charge.
  const look = legality === 'invalid' || legality === 'short' ? legality : match.status;

  const side = (id: string | null) => {
    // Without the null check, an empty side would equal a missing winner in a final match and be
    // marked as having won.
    const hasWon = isFinal && winnerId !== null && winnerId === id;
    return (
      <span className={hasWon ? 'bx-tmrow__winner' : undefined}>
        <EntryLabel t={t} id={id} regNo={regNo} strong={hasWon} />
      </span>
    );
  };

  // The score text is chosen in this order: nothing for a bye, then W/O, then "vs", then the
  // points. A bye still puts an empty span in place of side B, so that the notes remain the fourth
  // child and the grid keeps its columns.
  return (
    <div className="bx-tmrow-box">
      <button
        type="button"
        className={classNames('bx-tmrow', `bx-tmrow--${look}`, hit && 'bx-tmrow--hit')}
        onClick={onOpen}
      >
        {side(match.playerAId)}
        <span className={classNames('bx-tmrow__score', isUnplayed && 'bx-tmrow__score--open')}>
          {match.isBye ? '' : match.wo ? 'W/O' : isUnplayed ? 'vs' : `${a}–${b}`}
        </span>
        {match.isBye ? <span /> : side(match.playerBId)}
        <span className="bx-tmrow__notes">
          {notes.map(({ text, tone }, index) => (
            <span key={text}>
              {index > 0 && ' · '}
              <span className={tone && `bx-tmrow__note--${tone}`}>{text}</span>
            </span>
          ))}
        </span>
      </button>
    </div>
  );
}
