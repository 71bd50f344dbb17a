/*
 * Lists the awards that follow from the event's results and lets the user put them on player
 * profiles one by one. Three sources are compared: awardRows for what the results give, the
 * accounts behind the typed handles, and the awards already stored for the event. A save sends one
 * line to confirmTeamAward and then reads the stored awards back, so the badges show what the
 * backend holds and not what was clicked. The hooks stand before the early returns because React
 * needs them to run in the same order on every render.
 */
import { useCallback, useState, type ReactNode } from 'react';
import { resolveHandles } from '../../../backend/players/playerAccounts';
import { confirmTeamAward, fetchEventTeamAwards, type TeamAwardOnProfile } from '../../../backend/players/playerAwards';
import type { EventState } from '../../../engine/model/event';
import { AWARD_CATALOG, type AwardKey } from '../../../engine/stats/awardCatalog';
import { STATS_RULES_VERSION } from '../../../engine/stats/statsModel';
import { Button } from '../../../kit/controls/Button';
import { useRead } from '../../../kit/hooks/useRead';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { monoDigitsStyle } from '../../../kit/style/styleTokens';
import { Refusal } from '../../views/Refusal';
import { accountOf, awardFailureText, awardRows, handleText, isSameAward, staleAwards } from './awardRows';

const SHEET = `
.bx-profile-awards { margin: 0; padding: 0; list-style: none; }
.bx-profile-awards li {
  display: grid; grid-template-columns: minmax(0, 1fr) minmax(0, 1fr) 250px; align-items: center; gap: 2px var(--space-3); min-height: 48px;
  padding: 6px 0; border-top: 1px solid var(--line); overflow-wrap: anywhere;
}
.bx-profile-awards__actions { justify-content: flex-end; }
@media (max-width: 720px) {
  .bx-profile-awards li { grid-template-columns: minmax(0, 1fr); }
  .bx-profile-awards__actions { justify-content: flex-start; }
}
`;

/**
 * The value must be a number here, while a stored award may have none; the rows for stale awards
 * pass 0 in that case.
 */
type AwardLine = Pick<TeamAwardOnProfile, 'handle' | 'award' | 'provisional'> & { value: number };

/** Whose accounts the handles are today; `handles` are joined by commas. */
const useAccounts = (handles: string) =>
  useRead(useCallback(() => resolveHandles(handles.split(','), { missingOk: true }), [handles])).data;

/** The handles of a team's roster were typed at the desk: each award goes on a profile only when somebody confirms it. */
export function TeamAwardsToProfiles({ t, championId }: { t: EventState; championId: string }) {
  injectStyleOnce('bx-profile-awards-style', SHEET);
  const rows = awardRows(t, championId);
  // One string instead of an array: a string compares by content, so useAccounts keeps the same
  // callback while the handles stay the same. Sorting makes the order of the rows irrelevant, and
  // duplicates and missing handles drop out: ben, ana, ben becomes "ana,ben".
  const typed = [...new Set(rows.map((row) => row.typed).filter(Boolean))].toSorted().join();
  const stored = useRead(useCallback(() => fetchEventTeamAwards(t.id), [t.id]));
  const accounts = useAccounts(typed);
  // Handle and award of the line being saved, or null when idle. Any value disables all the action
  // buttons, so a second save cannot be started from here meanwhile.
  const [saving, setSaving] = useState<string | null>(null);
  const [failure, setFailure] = useState<string | null>(null);

  // With `on` true the award is put on the profile or updated; with false it is removed.
  async function save({ handle, award, value, provisional }: AwardLine, on: boolean) {
    setSaving(`${handle} ${award}`);
    setFailure(null);
    const answer = await confirmTeamAward({
      tournamentId: t.id,
      handle,
      award,
      value,
      provisional,
      rulesVersion: STATS_RULES_VERSION,
      on,
    });
    // A refusal does not end the save: the stored awards are read again below either way, since
    // they may differ from what the screen shows.
    if (!answer.ok) setFailure(awardFailureText(answer.reason, handle));
    const now = await fetchEventTeamAwards(t.id);
    // An empty answer keeps the list as it was. Storing null would replace the whole card with the
    // hint for people who are not the organizer.
    if (now) stored.setData(() => now);
    // Comes after the re-read, so the buttons unlock only when the new state has been handed over.
    setSaving(null);
  }
  // Only the buttons that put or update change to "Saving…". A removal keeps its label while it
  // runs, though it is disabled like the rest.
  const action = (line: AwardLine, text: string, on: boolean) => (
    <Button variant={on ? 'secondary' : 'ghost'} size="sm" disabled={saving !== null} onClick={() => save(line, on)}>
      {on && saving === `${line.handle} ${line.award}` ? 'Saving…' : text}
    </Button>
  );

  // undefined shows nothing, while null below shows a hint. Both checks have to come before
  // `verified` and `rows` are read.
  if (stored.data === undefined) return null;
  const card = (children: ReactNode) => <Card title="Awards on player profiles">{children}</Card>;
  if (stored.data === null) {
    return card(
      <p className="bx-hint">
        Only this event's organizer, signed in and online, can put team awards on profiles (and only for an event saved
        to the cloud).
      </p>,
    );
  }
  if (!stored.data.verified) {
    return card(
      <p className="bx-hint">
        Awards reach player profiles from verified communities' events only, like career stats.
      </p>,
    );
  }

  const onProfiles = stored.data.rows;
  return card(
    <div className="bx-stack">
      <p className="bx-hint">
        Team rosters' @handles are typed at the desk, so each award goes on a profile only when you confirm it. Check
        the name the handle belongs to first.
      </p>
      <ul className="bx-profile-awards">
        {rows.map((row) => {
          const { award, name, typed: handleTyped, value, provisional } = row;
          // Without an account there is no "Put on profile" button, only the text of handleText.
          const handle = accountOf(row, accounts);
          const known = onProfiles.find((one) => isSameAward(one, handle, award));
          // Either difference is enough. If the profile holds 12 and the results now give 15,
          // "Update" appears next to "Remove"; the same happens when a provisional award becomes
          // definite.
          const isOutdated = known && (known.value !== value || known.provisional !== provisional);
          const line = { handle: handle ?? '', award, value, provisional };
          return (
            <li key={`${award} ${name} ${handleTyped}`}>
              <span>
                {AWARD_CATALOG[award].emoji} <b>{name}</b> · {AWARD_CATALOG[award].title}{' '}
                {provisional && <Badge tone="draw">Provisional</Badge>}
              </span>
              <span style={{ ...monoDigitsStyle, fontSize: 'var(--text-sm)' }}>{handleText(row, accounts)}</span>
              <span className="bx-row bx-profile-awards__actions">
                {handle && !known && action(line, 'Put on profile', true)}
                {known && <Badge tone="win">On profile ✓</Badge>}
                {isOutdated && action(line, 'Update', true)}
                {known && action(line, 'Remove', false)}
              </span>
            </li>
          );
        })}
        {staleAwards(onProfiles, rows, accounts).map((one) => {
          // A stored award may have a key that the catalog does not know, which the cast hides
          // from the compiler. It then shows a medal and the raw key, and can still be removed.
          const { emoji, title } = AWARD_CATALOG[one.award as AwardKey] ?? { emoji: '🏅', title: one.award };
          return (
            <li key={`${one.award} ${one.handle}`}>
              <span>
                {emoji} <span style={monoDigitsStyle}>@{one.handle}</span>
              </span>
              <span>{title} — on their profile, but no longer a winner here</span>
              <span className="bx-row bx-profile-awards__actions">
                {action({ ...one, value: one.value ?? 0 }, 'Remove', false)}
              </span>
            </li>
          );
        })}
      </ul>
      <Refusal text={failure} />
    </div>,
  );
}
