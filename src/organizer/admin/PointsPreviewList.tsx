/*
 * Describes a points recalculation before it is made: the totals now and after, a move between
 * seasons, and a line for each player whose points change. The figures come ready in the preview,
 * and changesOf picks the lines to show and counts those that stay the same. pointsDiffText then
 * words each single line. Nothing is read or saved here.
 */
import type { PointsDiff } from '../../engine/stats/pointsAwards';
import { mutedTextStyle } from '../../kit/style/styleTokens';
import { formatPlayerCount, formatPoints } from '../../shared/texts';
import { changesOf, type PointsPreview } from './pointsPreview';

/** What a recalculation would change, player by player. */
export function PointsPreviewList({ preview }: { preview: PointsPreview }) {
  const { diff, seasonNow, seasonAfter, seasonMoves, membersUnknown } = preview;
  // When isNothing is set, one sentence replaces the whole list, including the count of players
  // who keep their points.
  const { changed, keepCount, isNothing } = changesOf(preview);
  // Without a season, the points are called casual only if somebody has any now. With 0 players
  // before there is nothing to place, so the addition is left out.
  const nowIn = seasonNow ? ` (${seasonNow})` : diff.beforePlayers > 0 ? ' (casual — no season)' : '';
  return (
    <>
      <p>
        <strong>Now:</strong> this event gives {formatPoints(diff.beforeTotal)} to{' '}
        {formatPlayerCount(diff.beforePlayers)}
        {nowIn}.
        <br />
        <strong>After recalculating:</strong> it would give {formatPoints(diff.afterTotal)} to{' '}
        {formatPlayerCount(diff.afterPlayers)}
        {seasonAfter && ` (${seasonAfter})`} — worked out from the results on this screen, today’s community members and
        today’s points rules.
      </p>
      {seasonMoves && (
        <p>
          The points move {seasonNow ? `out of ${seasonNow}` : 'off the casual board'} and{' '}
          {seasonAfter ? `into ${seasonAfter}` : 'onto the casual board (no season)'}.
        </p>
      )}
      {isNothing ? (
        <p>Nothing would change — these results already give exactly these points. There is nothing to recalculate.</p>
      ) : (
        <ul className="org-changes">
          {changed.map((line) => (
            <li key={line.handle}>
              <strong>@{line.handle}</strong>
              {pointsDiffText(line)}
            </li>
          ))}
          {keepCount > 0 && (
            <li style={mutedTextStyle}>
              {formatPlayerCount(keepCount)} {keepCount === 1 ? 'keeps' : 'keep'} the same points.
            </li>
          )}
        </ul>
      )}
      {membersUnknown && (
        <p>
          The community’s member list couldn’t be read, so “after” counts everyone linked — the server still pays
          approved members only.
        </p>
      )}
    </>
  );
}

/**
 * Words one player's change, starting with a colon because it follows the handle directly.
 */
export function pointsDiffText({ before, after, notMember }: PointsDiff['lines'][number]): string {
  // Must come before the general cases, which would show the same loss or zero without its reason.
  // Somebody marked as no member whose points stay above 0 is treated like the others.
  if (notMember && after === 0) {
    return before > 0
      ? `: ${formatPoints(before)} → nothing (not an approved member of the community now)`
      : ': nothing (not an approved member of the community)';
  }
  // From here on zero is a case of its own: nothing before reads as new, nothing after as a loss,
  // and neither gets a difference in brackets.
  if (before === 0) return `: new — ${formatPoints(after)}`;
  if (after === 0) return `: ${formatPoints(before)} → nothing`;
  // Subtracts the smaller from the larger and writes the sign itself: 10 to 15 gives "+5", 12 to 9
  // gives "−3".
  const change = after > before ? `+${after - before}` : `−${before - after}`;
  return `: ${formatPoints(before)} → ${formatPoints(after)} (${change})`;
}
