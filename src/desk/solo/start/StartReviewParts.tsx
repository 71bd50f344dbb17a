/*
 * Holds the building blocks of the start reviews: the card with its styles, rows and notes, the
 * warning about duplicates, and the buttons at the bottom. The parts draw what they are given and
 * keep no state of their own. StartActions carries the one real sequence: it fetches the newest
 * event, compares it with the one on screen, and only then saves and confirms. A review passes in
 * its own save and its synced action, so the buttons show the same busy state and refusal as the
 * rest of that review.
 */
import { useLayoutEffect, type ReactNode } from 'react';
import type { EventConfig, EventState } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { jsonEqual } from '../../../shared/jsonEqual';
import { CHANGED_TEXT } from '../../store/actions/guardAction';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import type { SyncedAction } from '../../views/useSyncedAction';
import { focusStepHead, StepTitle } from '../../views/stepHead';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import { duplicatePairText, type DuplicatePair } from './duplicatePairs';

/* What the three start reviews are made of. */

const SHEET = `
.bx-review { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-5); }
.bx-review p { max-width: 90ch; margin: 0; overflow-wrap: anywhere; }
.bx-review__section { display: grid; align-content: start; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); }
.bx-review__rows {
  display: grid; grid-template-columns: repeat(auto-fit, minmax(min(400px, 100%), 1fr)); gap: 0 var(--space-7); border-top: 1px solid var(--line);
}
.bx-review__row { display: flex; flex-wrap: wrap; justify-content: space-between; gap: 0 var(--space-4); padding: var(--space-3) 0; border-bottom: 1px solid var(--line); }
.bx-review__value { font-weight: 700; text-align: right; }
.bx-review__row .bx-review__note { flex-basis: 100%; }
.bx-review__note { color: var(--text-2); font-size: var(--text-sm); line-height: 1.5; }
.bx-review__note--warn { color: var(--draw); }
.bx-review__fields { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(240px, 100%), 1fr)); gap: var(--space-5); }
.bx-review__choices { display: flex; flex-wrap: wrap; gap: var(--space-2); }
/* What keeps the buttons from being pressed stands above them. */
.bx-review .bx-card__actions > [role='alert'] { flex-basis: 100%; max-width: none; }
.bx-review__warning {
  display: grid; gap: 6px; padding: var(--space-3) var(--space-4); border: 1px solid var(--draw); border-radius: var(--radius-md);
  background: var(--draw-soft); font-size: var(--text-sm); line-height: 1.5; overflow-wrap: anywhere;
}
.bx-review__warning strong { color: var(--draw); }
.bx-review__boxes { display: grid; grid-template-columns: repeat(auto-fill, minmax(min(230px, 100%), 1fr)); gap: var(--space-3); }
.bx-review__box { min-width: 0; padding: 10px 12px; border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised); font-size: var(--text-sm); }
/* One group of everybody fills the width. */
.bx-review__box:only-child { grid-column: 1 / -1; columns: 230px; }
.bx-review__box:only-child h4 { column-span: all; }
.bx-review__box h4 { margin: 0 0 6px; font-size: var(--text-sm); }
.bx-review__line { display: flex; align-items: baseline; gap: var(--space-2); min-height: 24px; }
.bx-review__line > :first-child { flex: none; min-width: 32px; color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-xs); }
.bx-review__line > :last-child { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
`;

export type StartReviewProps = {
  tournament: EventState;
  activeCount: number;
  onConfirm: () => void;
  onCancel: () => void;
  /**
   * Awaited when Start is pressed, to learn whether the event on screen is still current.
   */
  newestEvent: TournamentSession['newestEvent'];
  /**
   * Takes the whole config, so a caller has to spread the present one and change its own fields;
   * fields left out would be lost.
   */
  onUpdateConfig: (config: EventConfig) => void;
  onSetPhases: TournamentSession['setPhases'];
};

/**
 * The frame around a review. Its class scopes most of the styles, so the other parts are meant to
 * stand inside it.
 */
export function ReviewCard({ title, children }: { title: string; children: ReactNode }) {
  // Called on each render but keyed by its id, so that the sheet is added a single time.
  injectStyleOnce('bx-review-style', SHEET);
  // Before the warning about duplicates comes into view.
  useLayoutEffect(focusStepHead, []);
  return (
    <Card title={<StepTitle>{title}</StepTitle>}>
      <div className="bx-review">{children}</div>
    </Card>
  );
}

/** A note that begins with "⚠" warns. */
export function ReviewNote({ children }: { children: ReactNode }) {
  // JSX passes several children as an array and a lone one as itself. Only the first piece counts,
  // so a "⚠" further on in the text does not turn the note into a warning.
  const first = Array.isArray(children) ? children[0] : children;
  // An element in first place never warns, even if its own text begins with the sign; a warning
  // has to start with a plain string.
  const warns = typeof first === 'string' && first.startsWith('⚠');
  return <p className={`bx-review__note${warns ? ' bx-review__note--warn' : ''}`}>{children}</p>;
}

/**
 * A note that is null, missing or empty leaves the row with label and value alone. One that begins
 * with "⚠" gets the warning colour from ReviewNote.
 */
export function ReviewRow({ label, value, note }: { label: string; value: string; note?: string | null }) {
  return (
    <div className="bx-review__row">
      <span>{label}</span>
      <span className="bx-review__value">{value}</span>
      {note && <ReviewNote>{note}</ReviewNote>}
    </div>
  );
}

/** Possible duplicates never keep an event from starting. */
export function DuplicateWarning({ title, pairs, note }: { title: string; pairs: DuplicatePair[]; note: string }) {
  // Stands before the early return because React needs the same hooks in the same order on each
  // render, and the number of pairs can change while the review is open.
  const box = useInViewWhenOpen(true);
  if (pairs.length === 0) return null;
  return (
    <div ref={box} className="bx-review__warning">
      <strong>{title}</strong>
      {pairs.map((pair) => (
        <span key={`${pair.aDesk}-${pair.bDesk}`}>{duplicatePairText(pair)}</span>
      ))}
      <span>{note}</span>
    </div>
  );
}

type StartActionsProps = {
  review: StartReviewProps;
  action: SyncedAction;
  label: string;
  /**
   * Lets a review hold Start back for its own reasons, such as fewer than two players. Left out,
   * it counts as ready.
   */
  isReady?: boolean;
  /** Saves what was chosen here. */
  save: () => void;
};

/** What another laptop has just saved comes into the review before anything is started on it. */
export function StartActions({ review, action, label, isReady = true, save }: StartActionsProps) {
  const { tournament, newestEvent, onCancel, onConfirm } = review;
  // What counts as a change: the settings, the phases and the number of rounds. They are compared
  // by value, since the newest event may be a different object with the same content.
  const shown = ({ config, phases, rounds }: EventState) => [config, phases, rounds.length];
  const start = () =>
    action.run(async () => {
      // On a difference the text is returned as the refusal, and nothing is saved or started. Once
      // the review shows the new values, pressing Start again compares equal and goes through.
      if (!jsonEqual(shown(await newestEvent()), shown(tournament))) return CHANGED_TEXT;
      // Saved before confirming, so that the start comes after the choices made here. It must also
      // stay behind the comparison: save builds on the config on screen, and an outdated one would
      // overwrite another laptop's settings.
      save();
      onConfirm();
      return null;
    });
  return (
    <div className="bx-card__actions">
      <Refusal text={action.refusal} />
      <Button type="button" variant="secondary" onClick={onCancel}>
        ← Back to roster
      </Button>
      <Button type="button" disabled={!isReady || action.isBusy} onClick={start}>
        {action.isBusy ? 'Syncing every desk…' : label}
      </Button>
    </div>
  );
}
