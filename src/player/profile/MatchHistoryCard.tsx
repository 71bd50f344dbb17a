/*
 * Lists matches in the order they come; nothing is sorted here. The card decides how many rows are
 * shown and whether they can be pressed, and the line component turns one match into result,
 * opponent, event and decks. The wording and colours of a result come from the helpers that the
 * match sheet uses too, so both say the same of a match.
 */
import { useState } from 'react';
import type { MatchHistoryItem } from '../../backend/players/publicProfile';
import type { EntryDeck } from '../../engine/model/event';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { formatMonthDayYear } from '../../shared/dates';
import { matchEventLine, opponentOf, resultChip } from './matchTexts';
import { Versus } from './RivalsCard';

const SHEET = `
.kvt-result { display: flex; flex: none; align-items: center; justify-content: center; width: 30px; height: 30px; border-radius: var(--radius-sm); font-family: var(--font-display); font-weight: 700; }
.kvt-result__word { flex: none; font-family: var(--font-display); font-size: var(--text-xs); font-weight: 700; letter-spacing: var(--tracking-wide); text-align: right; text-transform: uppercase; }
.kvt-result__word small { display: block; color: var(--text-quiet); font-family: var(--font-sans); font-size: 11px; font-weight: 500; line-height: 1.6; letter-spacing: 0; text-transform: none; }
`;

type MatchHistoryCardProps = {
  matches: readonly MatchHistoryItem[] | undefined;
  /**
   * Other callers can show the same list under their own heading.
   */
  title?: string;
  /** More than these hide behind "Show all". */
  initialLimit?: number;
  /**
   * Given this, each row becomes a button; without it, a plain line that cannot be focused or
   * pressed.
   */
  onSelect?: (match: MatchHistoryItem) => void;
};

/** A player's matches, newest first, with the decks that both sides brought. */
export function MatchHistoryCard(props: MatchHistoryCardProps) {
  // Without a limit the comparison is with Infinity, so no list is ever cut.
  const { matches = [], title = 'Matches', initialLimit = Infinity, onSelect } = props;
  injectStyleOnce('kvt-matches-style', SHEET);
  injectSpectrumRingStyle();
  const [isExpanded, setExpanded] = useState(false);
  // Must stay below useState: React needs the same hooks in each render, also when the list is
  // empty at first and filled later.
  if (matches.length === 0) return null;
  // With 12 matches and a limit of 5, five rows and "Show all 12 matches" appear; with exactly 5
  // there is no button. Once expanded, the list stays so until the card is mounted anew.
  const isCut = !isExpanded && matches.length > initialLimit;
  return (
    <Card title={title} padded={false}>
      <ul className="kvt-list">
        {(isCut ? matches.slice(0, initialLimit) : matches).map((match, index) => (
          <li key={index}>
            {onSelect ? (
              <button type="button" className="kvt-line" onClick={() => onSelect(match)}>
                <MatchLine match={match} />
              </button>
            ) : (
              <div className="kvt-line">
                <MatchLine match={match} />
              </div>
            )}
          </li>
        ))}
      </ul>
      {isCut && (
        <Button variant="ghost" block onClick={() => setExpanded(true)}>
          Show all {matches.length} matches ↓
        </Button>
      )}
    </Card>
  );
}

function MatchLine({ match }: { match: MatchHistoryItem }) {
  // The chip is hidden from screen readers because the label at the end of the line gives the
  // result in words.
  const { chip, label, color, fill } = resultChip(match);
  const opponent = opponentOf(match);
  // A side without named decks gives an empty string and is filtered out, so one known side stands
  // alone without a separator.
  const decks = [deckNames('You', match.my_deck), deckNames('Them', match.opponent_deck)].filter(Boolean);
  // The markup here is spans rather than blocks, since the line may sit inside a button, which may
  // hold only inline content.
  return (
    <>
      <span className="kvt-result" style={{ color, background: fill }} aria-hidden="true">
        {chip}
      </span>
      <AuraAvatar src={match.opponent_avatar} name={opponent} aura={match.opponent_aura} size={34} />
      <span className="kvt-line__text">
        <span className="kvt-line__name">
          <Versus /> {opponent}
        </span>
        <span className="kvt-line__note">{matchEventLine(match)}</span>
        {decks.length > 0 && <span className="kvt-line__note">{decks.join(' · ')}</span>}
      </span>
      <span className="kvt-result__word" style={{ color }}>
        {label}
        {/* Beside the event's name a long one would push it out of sight. */}
        <small>{formatMonthDayYear(match.played_at)}</small>
      </span>
    </>
  );
}

/**
 * Decks without a name are skipped: "Alpha", "" and "Beta" give "You: Alpha + Beta". Null, an
 * empty list and nothing but nameless decks all give the empty string that the caller filters out.
 */
function deckNames(whose: string, decks: readonly EntryDeck[] | null | undefined): string {
  const names = (decks ?? []).map(({ name }) => name).filter(Boolean);
  return names.length > 0 ? `${whose}: ${names.join(' + ')}` : '';
}
