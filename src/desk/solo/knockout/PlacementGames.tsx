/*
 * Lists the placement games by band of places and opens the score panel right under the pressed
 * game. The list holds the id of the one open game, and each row asks it to open or close. When a
 * panel closes, focus returns to its row first, and a saved result is then reported upwards, where
 * the page may lead on to the next step.
 */
import { useState } from 'react';
import type { Match, Round } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import { matchResult, matchWinner } from '../../../engine/standings/matchResult';
import { Badge } from '../../../kit/layout/Badge';
import { classNames } from '../../../kit/style/classNames';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { hintTextStyle, monoDigitsStyle, panelTitleStyle, subheadStyle } from '../../../kit/style/styleTokens';
import { ordinal } from '../../../shared/ordinal';
import type { TournamentSession } from '../../store/deskStore';
import { mayCloseMatch } from '../../views/score/mayLeaveCorrection';
import { useInViewWhenOpen } from '../../views/useInViewWhenOpen';
import { KnockoutScorePanel } from './KnockoutScorePanel';
import { placementBands, placementCaption } from './placementBands';

const SHEET = `
.desk-placement { display: grid; gap: var(--space-5); }
.desk-placement__match {
  display: flex; align-items: center; gap: var(--space-3); width: 100%; min-height: 48px; padding: var(--space-2) var(--space-3);
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--surface-raised); color: var(--text-1);
  font-size: var(--text-base); font-weight: 600; text-align: left; cursor: pointer;
}
.desk-placement__match:hover { border-color: var(--accent-line); }
.desk-placement__match--open { background: var(--accent-soft); }
.desk-placement__match:disabled { opacity: 0.55; cursor: default; }
.desk-placement__names { flex: 1; min-width: 0; overflow-wrap: anywhere; }
`;

type PlacementGamesProps = { session: TournamentSession; rounds: readonly Round[]; onSaved: () => void };

/** The games for the places below the final, scored where they stand. */
export function PlacementGames({ session, rounds, onSaved }: PlacementGamesProps) {
  injectStyleOnce('desk-placement-style', SHEET);
  // One id for all bands, so opening a game closes the one before. Each change first asks
  // mayCloseMatch about the game that is open now; if it declines, the id stays and so does the
  // panel.
  const [openId, setOpenId] = useState<string | null>(null);
  return (
    <div className="desk-placement">
      {placementBands(rounds).map(({ lo, hi, label, note, rounds: games }) => (
        <section key={games[0]!.id} className="bx-stack bx-stack--tight">
          <h4 style={panelTitleStyle}>{label ?? `${ordinal(lo)}–${ordinal(hi)} place`}</h4>
          <p style={hintTextStyle}>{note}</p>
          {games.map((round) => (
            <div key={round.id} className="bx-stack bx-stack--tight">
              <h5 style={subheadStyle}>{placementCaption(round)}</h5>
              {round.matches.map((match) => (
                <PlacementGame
                  key={match.id}
                  session={session}
                  match={match}
                  isOpen={match.id === openId}
                  setOpen={(isOpen) => mayCloseMatch(openId) && setOpenId(isOpen ? match.id : null)}
                  onSaved={onSaved}
                />
              ))}
            </div>
          ))}
        </section>
      ))}
    </div>
  );
}

type PlacementGameProps = {
  session: TournamentSession;
  match: Match;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
  onSaved: () => void;
};

function PlacementGame({ session, match, isOpen, setOpen, onSaved }: PlacementGameProps) {
  // The ref spans the row and its panel, so both the scrolling into view and the search for the
  // row's button work on the pair.
  const box = useInViewWhenOpen(isOpen);
  return (
    <div ref={box} className="bx-stack bx-stack--tight" style={{ scrollMarginBlock: 'var(--space-3)' }}>
      <MatchRow session={session} match={match} isOpen={isOpen} onPress={() => setOpen(!isOpen)} />
      {isOpen && (
        <KnockoutScorePanel
          session={session}
          match={match}
          onClose={(isSaved) => {
            // The first button in the box is the row itself. It takes the focus while the panel
            // still stands; once the panel is removed, focus inside it would be lost.
            // preventScroll keeps the page where it is.
            box.current?.querySelector('button')?.focus({ preventScroll: true });
            setOpen(false);
            // Comes last, so that a parent that moves on to the next step has the final say over
            // the focus. A panel closed without saving leaves the page alone.
            if (isSaved) onSaved();
          }}
        />
      )}
    </div>
  );
}

type MatchRowProps = { session: TournamentSession; match: Match; isOpen: boolean; onPress: () => void };

function MatchRow({ session, match, isOpen, onPress }: MatchRowProps) {
  const event = session.tournament;
  // Worked out anew on each render, so a corrected result moves the highlight to the other name.
  const winnerId = matchWinner(event, match);
  // A seat stays empty until an earlier match fills it. Until both are known the row is disabled
  // and no score can be entered.
  const isWaiting = !match.playerAId || !match.playerBId;
  // An empty seat, or an id without an entry, reads as a dash. The null check keeps an empty seat
  // from being highlighted when there is no winner either, since null would equal null.
  const name = (id: string | null) => (
    <span style={{ color: id !== null && id === winnerId ? 'var(--accent-text)' : undefined }}>
      {(id && findEntry(event, id)?.displayName) || '—'}
    </span>
  );
  return (
    <button
      type="button"
      className={classNames('desk-placement__match', isOpen && 'desk-placement__match--open')}
      aria-expanded={isOpen}
      disabled={isWaiting}
      onClick={onPress}
    >
      <span className="desk-placement__names">
        {name(match.playerAId)} <span style={{ color: 'var(--text-quiet)' }}>vs</span> {name(match.playerBId)}
      </span>
      {isWaiting ? 'Waiting…' : <ScoreMark match={match} session={session} />}
    </button>
  );
}

/**
 * Shows a call to score before the match, plain digits once it is final, and a pulsing badge for
 * any status in between.
 */
function ScoreMark({ session, match }: { session: TournamentSession; match: Match }) {
  if (match.status === 'upcoming') return <Badge tone="accent">Score</Badge>;
  // Game points depend on the scoring of the event, so the config goes in along with the match.
  const { aGamePoints, bGamePoints } = matchResult(match, session.tournament.config.scoring);
  const score = `${aGamePoints}–${bGamePoints}`;
  if (match.status === 'final') return <span style={monoDigitsStyle}>{score}</span>;
  return (
    <Badge tone="live" solid dot pulse>
      {score}
    </Badge>
  );
}
