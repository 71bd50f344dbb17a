/*
 * Warns when round 1 and the roster disagree, and shows nothing when they agree.
 * `roundOneMismatch` supplies the removed players who still hold a match, the players without one,
 * and whether the round was touched. That last fact, together with `onReshuffle`, decides between
 * a button that draws the round again and instructions for repairing it by hand.
 */
import type { EventState } from '../../../engine/model/event';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { isByeLike } from '../../../engine/salvage/stepBack';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { Button } from '../../../kit/controls/Button';
import { hintTextStyle, noticeBoxStyle, panelTitleStyle } from '../../../kit/style/styleTokens';
import { roundOneMismatch } from './roundOneMismatch';

/**
 * `onReshuffle` is null where no re-shuffle is on offer; `isReshuffling` disables the button and
 * changes its label while one runs.
 */
type RoundOneAlertProps = { event: EventState; onReshuffle: (() => void) | null; isReshuffling: boolean };

/** Says who is paired in round 1 without being on the roster, and the other way round. */
export function RoundOneAlert({ event, onReshuffle, isReshuffling }: RoundOneAlertProps) {
  // Worked out from the event on each render, so the alert goes away by itself once a re-shuffle
  // or a roster change settles the difference.
  const mismatch = roundOneMismatch(event);
  if (!mismatch) return null;
  // Both lists can be filled at once, and each has its own lines and its own advice. `isTouched`
  // rules out the button, because drawing again would erase scores or judge claims.
  const { removed, missing, isTouched } = mismatch;
  const texts = createPairTexts(event);

  // The scores in the advice follow the event's `firstTo`: with 4, a no-show is entered as 4–0 for
  // the opponent and a ghost bye as 0–4. The advice for a missing player depends on the format,
  // since in round-robin groups he has no match in later rounds either, while Swiss pairs him from
  // round 2.
  return (
    <div role="alert" style={{ ...noticeBoxStyle, borderColor: 'var(--draw)' }}>
      <h3 style={panelTitleStyle}>⚠ Round 1 doesn’t match the roster</h3>
      <ul style={{ margin: 'var(--space-2) 0', padding: 0, listStyle: 'none' }}>
        {removed.map(({ id, match }) => (
          <li key={id}>
            <b>{texts.entry(id)}</b> was removed, but still holds a round-1{' '}
            {isByeLike(match) ? 'bye — and its automatic win' : 'match'}.
          </li>
        ))}
        {missing.map((id) => (
          <li key={id}>
            <b>{texts.entry(id)}</b> is on the roster with no round-1 match — not even a bye — so they would sit this
            round out.
          </li>
        ))}
      </ul>
      <p style={hintTextStyle}>
        Usually a removal or re-add made at another desk that reached this laptop after round 1 was paired.
      </p>
      {onReshuffle && !isTouched ? (
        <>
          <Button
            type="button"
            size="sm"
            style={{ margin: 'var(--space-3) 0 var(--space-2)' }}
            disabled={isReshuffling}
            onClick={onReshuffle}
          >
            {isReshuffling ? 'Syncing every desk…' : '↺ Re-shuffle round 1'}
          </Button>
          <p style={hintTextStyle}>Nothing in round 1 is scored or claimed yet, so re-pairing loses nothing.</p>
        </>
      ) : (
        <div style={{ marginTop: 'var(--space-3)', fontSize: 'var(--text-sm)' }}>
          Round 1 already has scores or judge claims — re-shuffling would erase them all. Fix it by hand instead:
          {removed.length > 0 && (
            <div>
              • A removed player’s match: score it as a <b>no-show</b> — their opponent wins{' '}
              {event.config.scoring.firstTo}–0. A removed player’s ghost bye: re-score it so the Ghost wins (0–
              {event.config.scoring.firstTo}). They are not paired again.
            </div>
          )}
          {missing.length > 0 && (
            <div>
              •{' '}
              {isRoundRobinGroups(event)
                ? 'A player who is in no group has no match in any round, unless round 1 is drawn again'
                : 'A player with no match sits out round 1 (0 points) and is paired from round 2'}{' '}
              — or, if they shouldn’t be playing, <b>drop them again</b> on the Players tab.
            </div>
          )}
        </div>
      )}
    </div>
  );
}
