/*
 * Shows a button that folds out a ranking explanation built from the event's own config. The
 * tiebreaker chain sets the order of the list, and its keys look up name, abbreviation and
 * explanation in three shared tables. The size of the cut decides whether the closing paragraph
 * about the knockout appears. The open state is local, so the text starts folded whenever the
 * component is mounted anew.
 */
import { useState } from 'react';
import type { EventState } from '../../engine/model/event';
import { TIEBREAK_ABBREVIATIONS, TIEBREAK_EXPLANATIONS, TIEBREAK_NAMES } from '../../engine/standings/tiebreakValue';
import { hintTextStyle, monoDigitsStyle, textButtonStyle } from '../../kit/style/styleTokens';

/** Folds out to the event's tiebreakers, explained in their order. */
export function TiebreakExplainer({ tournament }: { tournament: EventState }) {
  // The folded text is not rendered at all while this is false, rather than merely hidden.
  const [isOpen, setOpen] = useState(false);
  // The keys of the chain also serve as React keys, so no tiebreaker may stand in it twice. A
  // `topCut` of 8 reads "top 8"; with 0 the whole knockout paragraph is left out.
  const { tiebreakerChain, topCut } = tournament.config;
  // Undefined for an empty chain, in which case the sample note below falls back to a fixed
  // abbreviation.
  const [firstKey] = tiebreakerChain;

  return (
    <div style={{ borderTop: '1px solid var(--line)' }}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        style={{
          ...textButtonStyle,
          display: 'flex',
          alignItems: 'center',
          gap: 'var(--space-2)',
          width: '100%',
          minHeight: 44,
          padding: '0 var(--space-4)',
          color: 'var(--text-2)',
          textAlign: 'left',
        }}
      >
        <span aria-hidden="true">ⓘ</span>
        <span style={{ flex: 1 }}>How seeding & tiebreakers work</span>
        <span style={{ color: 'var(--accent-text)' }}>{isOpen ? 'Hide' : 'Show'}</span>
      </button>
      {isOpen && (
        <div style={{ ...hintTextStyle, padding: '0 var(--space-4) var(--space-4)', color: 'var(--text-2)' }}>
          <p style={{ margin: 0 }}>
            Players are ranked by <b>match points</b> first — a win is worth more than a loss, so the most wins rises to
            the top. When two players are <b>tied on points</b>, these tiebreakers decide who ranks higher, in order:
          </p>
          <ol style={{ margin: 'var(--space-3) 0', padding: 0, listStyle: 'none' }}>
            {tiebreakerChain.map((key, index) => (
              <li key={key} style={{ marginTop: 'var(--space-2)' }}>
                {index + 1}. <b style={{ color: 'var(--text-1)' }}>{TIEBREAK_NAMES[key]}</b> (
                {TIEBREAK_ABBREVIATIONS[key]})
                <br />
                {TIEBREAK_EXPLANATIONS[key]}
              </li>
            ))}
          </ol>
          {topCut > 0 && (
            <p style={{ margin: 0 }}>
              The <b style={{ color: 'var(--accent-text)' }}>top {topCut}</b> after the final Swiss round advance to the
              knockout bracket. On the standings, a{' '}
              <span style={monoDigitsStyle}>▸ {firstKey ? TIEBREAK_ABBREVIATIONS[firstKey] : 'Buch'}</span> note on a
              row means that tiebreaker is what put that player ahead of the one right below them.
            </p>
          )}
        </div>
      )}
    </div>
  );
}
