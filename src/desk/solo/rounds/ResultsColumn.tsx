/*
 * Lists the finished matches of the current round in a card, and below it the earlier rounds,
 * newest first, as sections that fold open. A section is open either because it was unfolded by
 * hand, which is kept here, or because it contains the match that is open in the shared `context`.
 * Folding therefore has to go through `setOpenId` first, which can refuse.
 */
import { useState } from 'react';
import type { Round } from '../../../engine/model/event';
import { Card } from '../../../kit/layout/Card';
import { pickRowStyle, subheadStyle } from '../../../kit/style/styleTokens';
import { MatchRow, type RowContext } from './MatchRow';

type ResultsColumnProps = {
  context: RowContext;
  /** Absent while a search shows its results elsewhere. */
  current: Round | undefined;
  /** Oldest first. */
  earlier: Round[];
  /** Why the results of an earlier round can't be changed, where there is more to say than usual. */
  lockHintOf: (round: Round) => string | undefined;
};

export function ResultsColumn({ context, current, earlier, lockHintOf }: ResultsColumnProps) {
  // Holds only the rounds unfolded by hand; a round that is open because of its match isn't
  // entered here.
  const [shownIds, setShownIds] = useState<readonly string[]>([]);
  const { openId, setOpenId } = context;

  return (
    <>
      {current?.matches.some((match) => match.status === 'final') && (
        <Card title={`Round ${current.roundNumber} · results`}>
          <div className="bx-rounds__list">
            {current.matches.map(
              (match, index) =>
                match.status === 'final' && (
                  <MatchRow key={match.id} match={match} label={`M${index + 1}`} context={context} />
                ),
            )}
          </div>
        </Card>
      )}
      {earlier.length > 0 && <h4 style={subheadStyle}>Completed rounds</h4>}
      {earlier.toReversed().map((round) => {
        // Whoever was correcting a result when another laptop paired on reads why it is locked now.
        const holdsOpen = round.matches.some((match) => match.id === openId);
        // Either reason is enough, so opening a match from outside this column also unfolds its
        // round.
        const isShown = holdsOpen || shownIds.includes(round.id);
        const toggle = () => {
          // A falsy return means that the open match was not put away, so its round stays unfolded
          // too.
          if (holdsOpen && !setOpenId(null)) return;
          // With round 1 unfolded by hand, a press filters its id out, and the next press appends
          // it again. If only the open match held it, the filter finds nothing, and closing the
          // match is what folds the round.
          setShownIds(isShown ? shownIds.filter((id) => id !== round.id) : [...shownIds, round.id]);
        };
        return (
          <div key={round.id} className="bx-rounds__list">
            <button type="button" aria-expanded={isShown} style={pickRowStyle} onClick={toggle}>
              <b style={{ flex: 1 }}>
                Round {round.roundNumber} · {round.matches.length}
              </b>
              <span style={{ color: 'var(--accent-text)', fontSize: 'var(--text-sm)' }}>
                {isShown ? 'Hide' : 'Show'}
              </span>
            </button>
            {isShown &&
              round.matches.map((match, index) => (
                <MatchRow
                  key={match.id}
                  match={match}
                  label={`M${index + 1}`}
                  context={context}
                  lockedHint={lockHintOf(round)}
                />
              ))}
          </div>
        );
      })}
    </>
  );
}
