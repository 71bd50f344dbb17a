/*
 * Draws one match as a card: a line with round, court and status, then a row for each of the two
 * sides. `status` steers most of it, from the badge and the card's border to whether scores or
 * dashes show. Who won is worked out once, before the markup, and both the row's highlight and the
 * chip's result follow from it.
 */
import type { ComponentProps, ReactNode } from 'react';
import { pressable } from '../controls/pressable';
import { Badge } from '../layout/Badge';
import { TeamChip } from '../people/TeamChip';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';

const SHEET = `
.bx-match {
  min-width: 0; overflow: hidden; border: 1px solid var(--line); border-radius: var(--radius-lg);
  background: var(--surface-card); box-shadow: var(--shadow-sm);
}
.bx-match--interactive {
  cursor: pointer;
  transition: border-color var(--dur-base) var(--ease-out), transform var(--dur-base) var(--ease-out);
}
.bx-match--interactive:focus-visible { outline: none; box-shadow: var(--ring); }
@media (hover: hover) { .bx-match--interactive:hover { border-color: var(--accent-line); transform: translateY(-2px); } }
.bx-match--live { border-color: rgb(255 59 59 / 40%); box-shadow: var(--glow-live); }

.bx-match__meta {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-2); min-height: 36px; padding: 6px 12px;
  border-bottom: 1px solid var(--line); background: var(--ink-800); color: var(--text-quiet);
  font-family: var(--font-mono); font-size: 11px; line-height: 1.4;
}
.bx-match__meta-l { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.bx-match__court { color: var(--text-2); }

.bx-match__row {
  position: relative; display: flex; align-items: center; justify-content: space-between; gap: var(--space-3);
  min-height: 60px; padding: 9px 14px 9px 12px;
}
.bx-match__row + .bx-match__row { border-top: 1px solid var(--line); }
.bx-match__row--win { background: linear-gradient(90deg, var(--accent-soft), transparent 60%); }
.bx-match__row--win::before { content: ''; position: absolute; inset: 0 auto 0 0; width: 3px; background: var(--accent-text); }
.bx-match__score {
  flex: none; color: var(--text-quiet); font-family: var(--font-display); font-size: 26px; font-weight: var(--weight-bold);
  font-variant-numeric: tabular-nums; line-height: 1;
}
.bx-match__row--win .bx-match__score { color: var(--accent-text); }
.bx-match__score--pending, .bx-match__row--win .bx-match__score--pending { color: var(--text-quiet); font-size: 20px; }
`;

export type MatchCardSide = { name: string; src?: string | null; seed?: number | null; tag?: string };

export type MatchCardProps = Omit<ComponentProps<'div'>, 'children'> & {
  round?: ReactNode;
  court?: ReactNode;
  /**
   * "upcoming" hides the scores, "live" shows them without judging them, and only "final" lets
   * them decide the winner.
   */
  status?: 'upcoming' | 'live' | 'final';
  /** Replaces the word "Upcoming". */
  time?: ReactNode;
  teamA: MatchCardSide;
  teamB: MatchCardSide;
  /**
   * Left out, a score counts as 0, which shows once the match is live or final.
   */
  scoreA?: number;
  scoreB?: number;
  /** Needed only where the scores of a final match don't tell. */
  winner?: 'A' | 'B' | null;
  interactive?: boolean;
};

export function MatchCard({
  round,
  court,
  status = 'upcoming',
  time,
  teamA,
  teamB,
  scoreA = 0,
  scoreB = 0,
  winner,
  interactive = false,
  className,
  ...rest
}: MatchCardProps) {
  injectStyleOnce('bx-match-style', SHEET);
  const isFinal = status === 'final';
  // A row wins when `winner` names it or when the match is final and its score is higher. A final
  // 2–1 marks A without `winner`; a final 1–1 with `winner` "B" marks B. A live 2–1 marks nobody,
  // since the lead may still change. The fixed keys keep the rows apart even when both sides have
  // the same name.
  const rows = [
    { key: 'A', side: teamA, score: scoreA, won: winner === 'A' || (isFinal && scoreA > scoreB) },
    { key: 'B', side: teamB, score: scoreB, won: winner === 'B' || (isFinal && scoreB > scoreA) },
  ];
  // `pressable` gets the click handler only when the card is interactive, and `rest` follows it so
  // that the caller's own props win. The separator dot sits inside the court's span and vanishes
  // with it. The chip hears of a win or loss only in a final match, whereas the row's highlight
  // follows `won` in any status. An upcoming match gets a dash, so the default of 0 is not taken
  // for a result.
  return (
    <div
      className={classNames(
        'bx-match',
        interactive && 'bx-match--interactive',
        status === 'live' && 'bx-match--live',
        className,
      )}
      {...pressable(interactive && rest.onClick)}
      {...rest}
    >
      <div className="bx-match__meta">
        <span className="bx-match__meta-l">
          {round}
          {court && <span className="bx-match__court"> · {court}</span>}
        </span>
        <MatchStatusBadge status={status} time={time} />
      </div>
      <div className="bx-match__rows">
        {rows.map(({ key, side, score, won }) => (
          <div key={key} className={classNames('bx-match__row', won && 'bx-match__row--win')}>
            <TeamChip
              name={side.name}
              src={side.src}
              seed={side.seed}
              tag={side.tag}
              result={isFinal ? (won ? 'win' : 'loss') : undefined}
            />
            {status === 'upcoming' ? (
              <span className="bx-match__score bx-match__score--pending">–</span>
            ) : (
              <span className="bx-match__score">{score}</span>
            )}
          </div>
        ))}
      </div>
    </div>
  );
}

/**
 * `status` is optional here as in the card's props; anything but "live" and "final", `undefined`
 * included, ends at the last badge.
 */
function MatchStatusBadge({ status, time }: Pick<MatchCardProps, 'status' | 'time'>) {
  if (status === 'live') {
    return (
      <Badge tone="live" solid dot pulse>
        Live
      </Badge>
    );
  }
  if (status === 'final') return <Badge>Final</Badge>;
  // An empty `time` falls back to the word too. A live or final match ignores `time`.
  return <Badge tone="accent">{time || 'Upcoming'}</Badge>;
}
