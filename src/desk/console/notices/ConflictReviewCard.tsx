/*
 * Tells the desk where laptops clashed, sorted into crowns, match results and refused rounds.
 * Conflicts that this device has put away are filtered out first. The rest is split into settled
 * ones, which "Got it" hides, and open ones, which that button leaves standing. The ids put away
 * are stored on the device for each event, so they stay hidden after a reload.
 */
import { useState } from 'react';
import { resultLockOf } from '../../../engine/bracket/resultLock';
import type { EventState } from '../../../engine/model/event';
import { findEntry, findMatch } from '../../../engine/model/findInEvent';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { deviceTexts } from '../../../platform/pageStorage';
import { joinWithAnd } from '../../../shared/joinWithAnd';
import type { OpenConflict } from '../../store/log/eventFacts';
import { Notice } from './Notice';

/**
 * Limits the list under Details, not the counts in the text: 25 conflicts are counted as 25 and
 * listed as 20.
 */
const MOST_DETAILS = 20;

type ConflictReviewCardProps = { event: EventState; conflicts: readonly OpenConflict[]; championId: string | null };

/** What two laptops did not agree on, and whether somebody has to look. */
export function ConflictReviewCard({ event, conflicts, championId }: ConflictReviewCardProps) {
  const storageKey = `kvt_reviewed:${event.id}`;
  const [open, setOpen] = useState(false);
  // Read only when the card mounts. A card that went on to another event would keep the ids of the
  // first, so the parent has to mount it anew for each event.
  const [seen, setSeen] = useState(() => (deviceTexts.get(storageKey) ?? '').split(' '));
  const shown = conflicts.filter(({ opId }) => !seen.includes(opId));
  if (shown.length === 0) return null;

  /** Nothing is left to do about it but to know it. */
  function isSettled({ matchId, crownedId }: OpenConflict): boolean {
    // A crown is settled as soon as there is a champion, whoever that is.
    if (crownedId !== null) return championId !== null;
    const match = matchId === null ? undefined : findMatch(event, matchId);
    // A refused round has no match and counts as settled at once, as does a result whose match is
    // no longer in the event. A match that is found has to be locked.
    return !match || resultLockOf(event, match, championId) !== null;
  }
  const settled = shown.filter(isSettled);
  const results = shown.filter(({ matchId }) => matchId !== null);
  // A null crownedId becomes an empty list and drops out; the set names a player once even if two
  // crowns were refused.
  const crowned = new Set(shown.flatMap(({ crownedId }) => crownedId ?? []));
  const { entry } = createPairTexts(event);
  const champion =
    championId === null ? 'The champion has to be crowned again.' : `${entry(championId)} is the champion.`;
  // What has neither a match nor a crown is a refused round change.
  const rounds = shown.filter(({ matchId, crownedId }) => matchId === null && crownedId === null).length;

  function dismiss() {
    // Only settled conflicts are added, so open ones stay on the card. The ids are stored with
    // spaces between them, so an opId must not contain one. The filter drops the empty entry that
    // splitting an empty text leaves.
    const next = [...seen, ...settled.map(({ opId }) => opId)].filter(Boolean);
    setSeen(next);
    deviceTexts.set(storageKey, next.join(' '));
  }

  return (
    <Notice
      actions={
        <>
          <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
            {open ? 'Hide' : 'Details'}
          </Button>
          {settled.length > 0 && (
            <Button variant="secondary" size="sm" onClick={dismiss}>
              Got it
            </Button>
          )}
        </>
      }
    >
      <Badge tone="draw">Review</Badge>{' '}
      {crowned.size > 0 &&
        `${joinWithAnd([...crowned].map(entry))} ${crowned.size > 1 ? 'were' : 'was'} crowned, but another laptop had changed what that rested on. ${champion} `}
      {results.length > 0 &&
        `${results.length} result conflict${results.length > 1 ? 's' : ''} — two laptops entered different results for one match; the latest was kept. `}
      {!results.every(isSettled) && 'Re-open it and re-save to confirm. '}
      {rounds > 0 &&
        `${rounds} round change${rounds > 1 ? 's' : ''} from an out-of-date screen ${rounds > 1 ? 'were' : 'was'} refused. Nothing to fix unless a round looks missing.`}
      {open && (
        <ul className="desk-details">
          {shown.slice(0, MOST_DETAILS).map((conflict) => (
            <li key={conflict.opId}>
              {withNames(event, conflict.detail)}
              {conflict.matchId !== null &&
                isSettled(conflict) &&
                ' — it stands: a later round or the crown rests on it'}
            </li>
          ))}
        </ul>
      )}
    </Notice>
  );
}

/** The audit speaks of ids; the desk has to find the match. */
function withNames(event: EventState, detail: string): string {
  const texts = createPairTexts(event);
  // Words end at blanks and colons, so in "match m1: ben → ana" the id m1 is found without its
  // colon. Each word is tried as a match, then as an entry, and otherwise stays as it is, so plain
  // words and arrows pass through.
  return detail.replace(/[^\s:]+/g, (word) => {
    const match = findMatch(event, word);
    return match ? texts.pair(match) : findEntry(event, word) ? texts.entry(word) : word;
  });
}
