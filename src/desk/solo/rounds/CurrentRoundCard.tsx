/*
 * Shows the current round as a list of pairs to score, with a search field and the buttons that
 * undo a pairing. The round's matches are numbered first, then filtered by the search, then
 * divided into open and final ones, and each is drawn as a MatchRow. The search text, the open row
 * and the actions belong to the caller and come in through props and the shared row context. When
 * no pair is left to show, a sentence worked out from the rounds state tells the organizer what to
 * do next.
 */
import type { CSSProperties } from 'react';
import type { EventState, Match, Round } from '../../../engine/model/event';
import { activeEntryIds, eventGroups } from '../../../engine/pairing/drawGroups';
import type { PairTexts } from '../../../engine/roster/pairTexts';
import { groupLetter } from '../../../engine/team/groupLetter';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { hintTextStyle, subheadStyle, textButtonStyle, textInputStyle } from '../../../kit/style/styleTokens';
import type { PendingStepBack } from '../../store/log/eventFacts';
import { isCorrectionUnsaved } from '../../views/score/mayLeaveCorrection';
import { MatchRow, type RowContext } from './MatchRow';
import type { RoundsState } from './roundsState';

/**
 * Ties the input below to focusPairSearch, so the id may stand in the page just once.
 */
const SEARCH_FIELD_ID = 'swiss-find-pair';

/**
 * Goes through the document, so a caller needs no ref to the card; while the field isn't on the
 * page, nothing happens.
 */
export const focusPairSearch = () => document.getElementById(SEARCH_FIELD_ID)?.focus();

type CurrentRoundCardProps = {
  round: Round;
  state: RoundsState;
  context: RowContext;
  /**
   * Null unless a round was taken back. Its byMe flag changes both the placeholder of the search
   * and the text of the empty list.
   */
  pendingStepBack: PendingStepBack | null;
  search: string;
  onSearch: (text: string) => void;
  onReshuffle: () => void;
  /**
   * Locks the re-shuffle button and changes its label, so that a second press can't start another
   * one meanwhile.
   */
  isReshuffling: boolean;
  onStepBack: () => void;
};

/** The pairs that are still to be played; a search finds the scored ones too. */
export function CurrentRoundCard(props: CurrentRoundCardProps) {
  const { round, state, context, pendingStepBack, search, onSearch, onReshuffle, isReshuffling, onStepBack } = props;
  const { event, isRoundRobin } = state;
  const { texts, openId } = context;
  const n = round.roundNumber;

  // The index is taken before filtering, so a pair keeps its label during a search: if only the
  // fourth match of round 2 fits, it is still R2·M4 and not R2·M1.
  const found = round.matches
    .map((match, index) => ({ match, index }))
    // What is being corrected stays, whatever is searched meanwhile.
    .filter(
      ({ match: { id }, match }) => fitsSearch(match, search, texts) || (id === openId && isCorrectionUnsaved(id)),
    );
  const open = found.filter(({ match }) => match.status !== 'final');
  // Scored pairs are listed only during a search, which is how a wrong result is found again for
  // fixing.
  const done = search ? found.filter(({ match }) => match.status === 'final') : [];
  // Left out during a search, where the list answers one question and who rests is beside the
  // point.
  const resting = isRoundRobin && !search ? restingIds(event, round) : [];
  // With a single group its letter would tell nothing, so labels get an M instead.
  const hasGroups = isRoundRobin && eventGroups(event).length > 1;
  const letterOf = ({ g }: Match) => (hasGroups && g !== undefined ? groupLetter(g) : 'M');

  return (
    <Card
      title={`Round ${n} · to play`}
      action={
        <div className="bx-row bx-row--end">
          {state.isRoundOver && <Badge tone="win">Round complete</Badge>}
          {state.mayReshuffle && (
            <button
              type="button"
              style={linkStyle}
              title="Erase round 1 and re-pair it from the current roster"
              disabled={isReshuffling}
              onClick={onReshuffle}
            >
              {isReshuffling ? 'Syncing every desk…' : '↺ Re-shuffle round 1'}
            </button>
          )}
          {state.mayStepBack && (
            <button
              type="button"
              style={linkStyle}
              title={`Take Round ${n} back to fix a Round ${n - 1} result — only while nothing in Round ${n} is scored`}
              onClick={onStepBack}
            >
              ↩ Back to round {n - 1}
            </button>
          )}
        </div>
      }
    >
      <div className="bx-rounds__search">
        <input
          id={SEARCH_FIELD_ID}
          type="search"
          aria-label="Find a pair"
          placeholder={
            pendingStepBack?.byMe ? 'Find the result to fix (#12 or a name)' : 'Find a pair by number (#12) or name…'
          }
          value={search}
          style={textInputStyle}
          onChange={(change) => onSearch(change.target.value)}
        />
      </div>
      {resting.length > 0 && (
        <p style={{ ...hintTextStyle, marginBottom: 'var(--space-3)' }}>
          Resting this round (no match, no bye): {resting.map(texts.entry).join(', ')}
        </p>
      )}
      <div className="bx-rounds__list">
        {open.map(({ match, index }) => (
          <MatchRow key={match.id} match={match} label={`R${n}·${letterOf(match)}${index + 1}`} context={context} />
        ))}
        {done.length > 0 && <h4 style={subheadStyle}>Results</h4>}
        {done.map(({ match, index }) => (
          <MatchRow key={match.id} match={match} label={`R${n}·M${index + 1}`} context={context} />
        ))}
        {open.length + done.length === 0 && (
          <p style={{ margin: 0, color: 'var(--text-2)' }}>
            {search ? 'No pair matches that search.' : nothingToPlayText(state, pendingStepBack)}
          </p>
        )}
      </div>
    </Card>
  );
}

/** Quiet: it undoes the pairing, and the pairs below are what is waited for. */
const linkStyle: CSSProperties = { ...textButtonStyle, padding: 0, color: 'var(--text-2)' };

/** "#12" and "12" find the desk number, every text finds names. */
function fitsSearch({ playerAId, playerBId }: Match, search: string, texts: PairTexts): boolean {
  const text = search.trim().toLowerCase();
  // One leading "#" goes for the number test alone; names are still compared with the text as
  // typed.
  const digits = text.replace(/^#/, '');
  // Number() drops leading zeros, so "#007" becomes "#7". The comparison is for the whole number:
  // "12" finds #12 but not #128, though it also finds a name that contains 12. Text with anything
  // but digits gives null and is left to the names.
  const number = /^\d+$/.test(digits) ? `#${Number(digits)}` : null;
  // A side without a player has a null id and fits nothing. An empty search fits any side that has
  // a player, since every name includes the empty text.
  const fits = (id: string | null) =>
    id !== null && (texts.number(id) === number || texts.name(id).toLowerCase().includes(text));
  return fits(playerAId) || fits(playerBId);
}

/** Group members without a match, in a group of an odd size or one that is through. */
function restingIds(event: EventState, { matches }: Round): string[] {
  // A bye puts its player in here as well, so whoever has one is not called resting. The null of
  // an empty side does no harm, because it equals no entry id.
  const playing = new Set(matches.flatMap(({ playerAId, playerBId }) => [playerAId, playerBId]));
  // Keeps group members who are no longer active from being announced as resting.
  const active = new Set(activeEntryIds(event));
  return eventGroups(event)
    .flat()
    .filter((id) => active.has(id) && !playing.has(id));
}

function nothingToPlayText(
  { isRoundRobin, isAllPaired, leftOpen, leadsToKnockout, activeCount }: RoundsState,
  pendingStepBack: PendingStepBack | null,
): string {
  // The order of the checks matters, as the first that holds gives the text. An open match of an
  // earlier round comes before all else, and the end of the phase before a lack of players.
  if (leftOpen) return 'A match of an earlier round is still open — it is named above.';
  if (isAllPaired) {
    const phase = isRoundRobin ? 'round-robin' : 'Swiss';
    return leadsToKnockout
      ? `All ${phase} rounds done. Head to the Knockout tab.`
      : `All ${phase} rounds done. The ${phase} standings decide the event — see Standings.`;
  }
  if (activeCount < 2) {
    return `Fewer than 2 players are left, so no other round can be paired.${isRoundRobin ? ' “Re-add” on the Players tab brings back who was dropped.' : ''}`;
  }
  // From here on the list is empty because its matches are scored, so the next step is to pair,
  // unless a round was taken back.
  if (!pendingStepBack) return 'Every match scored — pair the next round above.';
  const n = pendingStepBack.roundNumber;
  // Only the laptop that took the round back is told to fix and pair; any other is told to wait,
  // so that two desks don't both act.
  return pendingStepBack.byMe
    ? `Round ${n} was taken back — find the wrong result (search above or the Results list), fix it, then press Pair Round ${n}.`
    : `Round ${n} was taken back on another laptop to fix scores. That laptop pairs Round ${n} again — wait for it.`;
}
