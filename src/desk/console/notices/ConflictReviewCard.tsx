import { useState } from 'react';
import type { AuditRecord } from '../../../engine/fold/fold';
import type { EventState } from '../../../engine/model/event';
import { findEntry, findMatch } from '../../../engine/model/findInEvent';
import { Badge } from '../../../kit/Badge';
import { Button } from '../../../kit/Button';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { Notice } from './Notice';

const MOST_DETAILS = 20;

/** What two laptops did not agree on, and whether somebody has to look. */
export function ConflictReviewCard({ event, audit }: { event: EventState; audit: readonly AuditRecord[] }) {
  const [open, setOpen] = useState(false);
  const results = audit.filter((record) => record.action === 'result_conflict').length;
  const rounds = audit.filter((record) => record.action === 'structural_conflict').length;
  if (results + rounds === 0) return null;
  return (
    <Notice
      actions={
        <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
          {open ? 'Hide' : 'Details'}
        </Button>
      }
    >
      <Badge tone="draw">Review</Badge>{' '}
      {results > 0 &&
        `${results} result conflict${results > 1 ? 's' : ''} — two laptops entered different results for one match; the latest was kept. Re-open it and re-save to confirm. `}
      {rounds > 0 &&
        `${rounds} round change${rounds > 1 ? 's' : ''} from an out-of-date screen ${rounds > 1 ? 'were' : 'was'} refused. Nothing to fix unless a round looks missing.`}
      {open && (
        <ul className="desk-details">
          {audit
            .filter(({ action }) => action === 'result_conflict' || action === 'structural_conflict')
            .slice(0, MOST_DETAILS)
            .map(({ opId, action, detail }) => (
              <li key={`${opId} ${action}`}>{withNames(event, detail)}</li>
            ))}
        </ul>
      )}
    </Notice>
  );
}

/** The audit speaks of ids; the desk has to find the match. */
function withNames(event: EventState, detail: string): string {
  const texts = createPairTexts(event);
  return detail.replace(/[^\s:]+/g, (word) => {
    const match = findMatch(event, word);
    return match ? texts.pair(match) : findEntry(event, word) ? texts.entry(word) : word;
  });
}
