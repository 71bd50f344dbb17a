/*
 * Sums up a match in a row of badges and remarks, followed by one warning line for each problem
 * found in its lineup and boards. Nothing is stored here: the points, the legality of the result
 * and the warnings are worked out again from the event on each render. The legality depends on the
 * stage as well as on the board rules. Without a note there are no lineup warnings.
 */
import type { EventState, Match, TeamNote } from '../../../engine/model/event';
import { lineupWarnings } from '../../../engine/team/lineupRules';
import { matchBoardRules, matchGamePoints, teamResultLegality } from '../../../engine/team/teamScoreLegality';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle, mutedTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { memberName } from './lineupOfMatch';
import type { MatchPlace } from './locateMatch';
import { LINEUP_WARNING_TEXTS, skippedBoardsText } from './teamMatchTexts';

type MatchNotesProps = { t: EventState; place: MatchPlace; note: TeamNote | undefined; judgeName: string | undefined };

/** Where the match stands, and what is wrong with it. */
export function MatchNotes({ t, place: { match, stage }, note, judgeName }: MatchNotesProps) {
  const rules = matchBoardRules(t, match.id);
  const { a, b } = matchGamePoints(t, match);
  const legality = teamResultLegality(rules, stage, t, match);
  // Tells a legal result with unplayed boards from a full one: at 2–0 with three boards, 2 + 0 is
  // less than 3. A forfeit is left out because it has a badge of its own with the reason.
  const hasEndedEarly = legality === 'ok' && stage === 'swiss' && a + b < rules.boards && !note?.forfeit;
  return (
    <>
      <div className="bx-row" style={{ justifyContent: 'center' }}>
        <StatusBadge match={match} />
        {match.status !== 'final' && (
          <span style={mutedTextStyle}>{judgeName ? `📱 Judge: ${judgeName}` : 'No judge yet'}</span>
        )}
        {note?.forfeit && <Badge tone="loss">Forfeit · {note.forfeit.reason}</Badge>}
        {legality === 'invalid' && <span style={errorTextStyle}>Invalid result — re-enter it below.</span>}
        {legality === 'short' && (
          <span style={warningTextStyle}>
            Only {a + b} of {rules.boards} boards played — in the round robin every board is played.
          </span>
        )}
        {hasEndedEarly && <Badge>{skippedBoardsText(a, b, rules.boards)}</Badge>}
        {rules.repick && <Badge tone="accent">Final · best of 5</Badge>}
      </div>
      {note &&
        lineupWarnings(t, match, note).map(({ n, side, mid, kind }) => (
          <p key={`${n}${side}`} style={warningTextStyle}>
            ⚠ Board {n}: {memberName(t, side === 'a' ? match.playerAId : match.playerBId, mid)}{' '}
            {LINEUP_WARNING_TEXTS[kind]}
          </p>
        ))}
    </>
  );
}

function StatusBadge({ match: { status } }: { match: Match }) {
  if (status === 'final') return <Badge solid>Final</Badge>;
  if (status === 'upcoming') return <Badge>Not started</Badge>;
  // Whatever is neither final nor upcoming is shown as live, so a new status would land here too.
  return (
    <Badge tone="live" dot pulse>
      Live
    </Badge>
  );
}
