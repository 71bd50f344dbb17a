/*
 * Lists scored battles that don't count, grouped under the heading that explains them, until the
 * user dismisses them. Each battle has a key from notCountedKey; the dismissed keys live in state
 * and in the device's storage under the event's id. The notice hides only while every current key
 * is among them. Headings and advice come from notCountedExplanation, names from createPairTexts.
 */
import { useState } from 'react';
import type { EventState } from '../../../engine/model/event';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import type { SalvagedResult } from '../../../engine/salvage/salvageOrphanedResults';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { deviceTexts } from '../../../platform/pageStorage';
import { notCountedKey } from '../../../shared/texts';
import { notCountedExplanation } from './notCountedExplanation';
import { Notice } from './Notice';

/**
 * Missing, unparsable or non-list content gives an empty set, so a bad entry shows the notice
 * again instead of stopping the render.
 */
function readDismissed(storageKey: string): ReadonlySet<unknown> {
  try {
    const stored: unknown = JSON.parse(deviceTexts.get(storageKey) ?? '[]');
    return new Set(Array.isArray(stored) ? stored : []);
  } catch {
    return new Set();
  }
}

type NotCountedNoticeProps = { tournament: EventState; rows: readonly SalvagedResult[] };

/** Battles that were scored and count nowhere. Needs a key: what was dismissed belongs to one event. */
export function NotCountedNotice({ tournament, rows }: NotCountedNoticeProps) {
  const storageKey = `kvt_notcounted:${tournament.id}`;
  // The initializer runs on mount only. With another event's id in the same instance, the old
  // event's set would stay, which is why the component needs a key.
  const [dismissed, setDismissed] = useState(() => readDismissed(storageKey));
  const [open, setOpen] = useState(false);
  const keys = rows.map(notCountedKey);
  // One unknown key brings back the whole list, including battles dismissed earlier. An empty list
  // passes every() and shows nothing.
  if (keys.every((key) => dismissed.has(key))) return null;

  function dismiss() {
    // The current keys replace the earlier ones instead of being added, so keys of battles that
    // have gone don't pile up in storage.
    setDismissed(new Set(keys));
    deviceTexts.set(storageKey, JSON.stringify(keys));
  }

  const texts = createPairTexts(tournament);
  const side = (id: string | null) => (id ? texts.entry(id) : '—');

  // The heading is the group key: two kinds or rounds merge only when their headings are the same
  // text. A Map keeps insertion order, so sections follow the first battle of each group.
  const groups = new Map<string, SalvagedResult[]>();
  for (const row of rows) {
    const { heading } = notCountedExplanation(row.kind, row.roundNumber);
    groups.set(heading, [...(groups.get(heading) ?? []), row]);
  }
  const sections = [...groups.values()].map((battles) => {
    // A group is created together with its first battle, so index 0 exists. Its kind and round
    // speak for the whole group, because they produced the shared heading.
    const { kind, roundNumber } = battles[0]!;
    return { battles, ...notCountedExplanation(kind, roundNumber) };
  });

  const [roundOne, ...later] = tournament.rounds;
  // The advice needs a battle of kind round1 and an event whose only round is a Swiss one. As soon
  // as a second round exists, later is not empty and the advice goes.
  const isElsewhere = rows.some(({ kind }) => kind === 'round1') && later.length === 0 && roundOne?.stage === 'swiss';

  return (
    <Notice
      tone="loss"
      actions={
        <>
          <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
            {open ? 'Hide' : 'Details'}
          </Button>
          <Button variant="secondary" size="sm" onClick={dismiss}>
            Got it
          </Button>
        </>
      }
    >
      {sections.map(({ battles, heading, cause, next }, index) => (
        <section key={heading}>
          <Badge tone="blade" solid>
            Not counted
          </Badge>{' '}
          <strong>{heading}</strong>
          <p style={{ margin: '4px 0 0' }}>
            {battles.length === 1 ? '1 battle was' : `${battles.length} battles were`} {cause}, so they don’t count.
          </p>
          {open && (
            <ul style={{ margin: '4px 0', paddingLeft: 'var(--space-5)' }}>
              {battles.map((battle) => (
                <li key={notCountedKey(battle)}>
                  {side(battle.playerAId)} vs {side(battle.playerBId)} — {battle.final && 'confirmed '}
                  {battle.a}–{battle.b}
                  {judgesText(battle.judges)}
                </li>
              ))}
            </ul>
          )}
          {/* Said once where it holds for the following round, too. */}
          {next !== sections[index + 1]?.next && <p className="bx-hint">{next}</p>}
        </section>
      ))}
      {isElsewhere && (
        <p>
          <b>Should the rounds that the other laptop played count instead?</b> Press “Re-shuffle round 1”: then they can
          come back, and what was played in the new round 1 doesn’t count.
        </p>
      )}
    </Notice>
  );
}

function judgesText(judges: readonly string[]): string {
  if (judges.length === 0) return '';
  // The two general labels stand as they are, while a judge's name becomes a phone: "Mika" turns
  // into "Mika's phone".
  const names = judges.map((name) => (name === 'a phone judge' || name === 'a laptop desk' ? name : `${name}'s phone`));
  return ` (${names.join(', ')})`;
}
