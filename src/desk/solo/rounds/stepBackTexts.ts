/*
 * Words the outcomes of taking a round back and of pairing it again, and sorts them for the
 * dialogs. isStepBackOver decides whether the question may stay open, isCalmOutcome how loud the
 * box is. Both must fit the texts: an outcome that says “try again” may not count as over.
 */
import type { Match } from '../../../engine/model/event';
import type { PairRoundResult } from '../../store/actions/solo/soloPairing';
import type { StepBackResult } from '../../store/actions/solo/stepBackRound';
import { listWithRest, type PairTexts } from '../../../engine/roster/pairTexts';

/**
 * `action` is a bare verb that fits after “can”, such as 'pair'.
 */
const soloOfflineText = (action: string) =>
  `No connection right now. Only this laptop has ever written to this event, so it can ${action} on its own — only if no other laptop is running this event.`;
const STALE = 'This laptop is out of date — reload it first.';
const BUSY = 'A pairing or a step-back is already running on this laptop — wait for it, then try again.';

/** What came of taking round `n` back; null where the dialog's own questions say it. */
export function stepBackOutcomeText(
  outcome: StepBackResult,
  n: number,
  soloDesk: boolean,
  texts: PairTexts,
): string | null {
  // Objects without `scored` concern offline phones, old laptops or the wrong laptop, and the
  // dialog asks about those itself.
  if (typeof outcome === 'object') {
    if (!('scored' in outcome)) return null;
    // Names by match id, known only while the score is still pending on a phone. Otherwise the
    // empty record leaves the pairs without names.
    const judges: Record<string, string> = outcome.pending ? outcome.judges : {};
    const pairText = (match: Match) => texts.shortPair(match) + (judges[match.id] ? ` — ${judges[match.id]}` : '');
    const list = listWithRest(outcome.scored.map(pairText));
    return outcome.pending
      ? `Round ${n} is already being scored on a judge's phone (${list}), so it can't be taken back.`
      : `Round ${n} already has scores (${list}), so it can't be taken back.`;
  }
  switch (outcome) {
    // Success closes the dialog, so there is nothing to say.
    case 'sent':
      return null;
    case 'unsent':
      return `Round ${n} was taken back on this laptop, but the other laptops haven't received it yet. Keep this laptop online — it keeps retrying. Until then their judges still see Round ${n}.`;
    // Only a solo desk is told it can go back on its own; elsewhere an unseen score might be lost.
    case 'sync-failed':
      return soloDesk
        ? soloOfflineText('go back')
        : `Couldn't sync with the other laptops, so Round ${n} was NOT removed — a judge on another laptop may already have scored in it. Try again when the connection is back.`;
    case 'superseded':
      return `Round ${n} changed while syncing — paired or taken back elsewhere, or the event moved on. Nothing was removed. Check the rounds and try again.`;
    case 'stale-bundle':
      return STALE;
    case 'refused':
      return `Round ${n} couldn't be taken back — another laptop changed the rounds at the same moment. See the Review note.`;
    case 'already':
      return `Round ${n} was already taken back on another laptop — Round ${n - 1} is current again. That laptop fixes the result and pairs Round ${n} again; don't re-announce the old Round ${n} pairings.`;
    case 'repaired':
      return `Round ${n} was taken back and paired again on another laptop — use the new Round ${n}. Nothing was removed here.`;
    case 'busy':
      return BUSY;
  }
}

/** Whether there is nothing left to answer or to try again. */
export function isStepBackOver(outcome: StepBackResult): boolean {
  // A score ends the matter, while the other refusals can be answered with a tick or on another
  // laptop.
  if (typeof outcome === 'object') return 'scored' in outcome;
  // Busy passes and a failed sync can be repeated; the remaining codes are final for this request.
  return outcome !== 'busy' && outcome !== 'sync-failed';
}

/** Good or harmless news stands in a quiet box. */
export const isCalmOutcome = (outcome: StepBackResult | PairRoundResult | null) =>
  outcome === 'unsent' || outcome === 'busy' || outcome === 'already' || outcome === 'repaired';

/** Why round `n`, taken back before, was not paired again. */
export function pairAgainText(outcome: NonNullable<PairRoundResult>, n: number, soloDesk: boolean): string {
  // Each reason has its text, so the function returns a string without a default. A new reason
  // needs a case here as well as in PAIRING_TEXTS.
  switch (outcome) {
    case 'superseded':
      return 'The rounds changed while syncing — another laptop may have paired already. Check the rounds here.';
    case 'stale-bundle':
      return STALE;
    case 'busy':
      return BUSY;
    case 'sync-failed':
      return soloDesk
        ? soloOfflineText('pair')
        : `Couldn't sync with the other laptops, so Round ${n} can't be paired again yet — they may still show the old Round ${n}, and a fixed score may not be here. Try again when the connection is back.`;
  }
}
