/*
 * Lets the organizer settle brackets, draw and second phase of a round robin, and shows what
 * follows from them before round 1 is paired. Choices about phases go straight to the session and
 * come back through the event, from which the groups and all the counts are worked out again on
 * each render. Only the knockout's size is held here as a draft. It is written by save, which the
 * shared start buttons call after their check for changes, or by pickKnockout when the knockout is
 * first switched on.
 */
import { findEntry } from '../../../engine/model/findInEvent';
import { clampGroupCount, eventGroups } from '../../../engine/pairing/drawGroups';
import { randomDrawId } from '../../../engine/pairing/randomDrawId';
import { maxRoundRobinRounds } from '../../../engine/pairing/roundRobinSchedule';
import { PHASE2_LABELS } from '../../../engine/presets/formatChoices';
import { formatOutcomeText } from '../../../engine/presets/formatOutcomeText';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { TIEBREAK_NAMES } from '../../../engine/standings/tiebreakValue';
import { groupLetter } from '../../../engine/team/groupLetter';
import { Button } from '../../../kit/controls/Button';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { panelTitleStyle } from '../../../kit/style/styleTokens';
import { useSyncedAction } from '../../views/useSyncedAction';
import type { DuplicatePair } from './duplicatePairs';
import { DuplicateWarning, ReviewCard, ReviewNote, StartActions, type StartReviewProps } from './StartReviewParts';

const BRACKET_COUNTS = [1, 2, 3, 4, 6, 8];
const KNOCKOUT_SIZES = [4, 8, 16, 32];
const ADVANCE_COUNTS = [1, 2, 3, 4];

/** The last look before round 1 of a 1v1 round robin. All but the knockout's size is saved as soon as it is picked. */
export function RoundRobinStartCheck({ dupPairs, ...review }: StartReviewProps & { dupPairs: DuplicatePair[] }) {
  const { tournament, activeCount, newestEvent, onUpdateConfig, onSetPhases } = review;
  const { config, phases, name, players } = tournament;
  // A stored cut of 0 means that no size is set, so the draft opens at 8 instead.
  const [koSize, setKoSize] = useDraftFromProp(config.topCut > 0 ? config.topCut : 8);
  // One action serves both pickKnockout and the start buttons, so Start is disabled while a picked
  // size is still being saved, and a refusal of either shows in the same place.
  const action = useSyncedAction();

  const hasKnockout = phases?.ko === true;
  const groups = eventGroups(tournament);
  // At least 1, because the suggested number of qualifiers is divided by it.
  const groupCount = Math.max(1, groups.length);
  const rounds = maxRoundRobinRounds(groups);
  // The 0 covers an event without groups, where Math.max of nothing would be -Infinity.
  const largest = Math.max(0, ...groups.map((group) => group.length));
  // A player meets everyone else in the bracket once: 5 in the largest bracket make 4 matches.
  // Smaller brackets play fewer, hence "up to" in the text.
  const matches = Math.max(0, largest - 1);
  // One odd bracket is enough for the note about resting.
  const isOdd = groups.some((group) => group.length % 2 === 1);
  // Offers only the counts that the clamp lets through for the present number of players.
  const bracketCounts = BRACKET_COUNTS.filter((count) => count <= clampGroupCount(activeCount, 16));
  // A saved choice wins. Otherwise the knockout's size is spread over the brackets and rounded up,
  // so that they can fill it: a top 8 from 3 brackets suggests the top 3 of each.
  const advance = phases?.advance ?? Math.ceil(koSize / groupCount);
  // A bracket cannot send more players than it has. With brackets of 5, 5 and 2 and the top 3 of
  // each, 3 + 3 + 2 make 8 qualifiers, not 9.
  const qualifiers = groups.reduce((total, group) => total + Math.min(group.length, advance), 0);
  const numbers = registrationNumbers(players);
  // An empty chain joins to an empty string, and the text then names the seed.
  const chain = config.tiebreakerChain.map((key) => TIEBREAK_NAMES[key]).join(' → ') || 'seed';

  // With a knockout already on, a new size stays in the draft until save. Switching one on writes
  // the phase right away, so the size has to follow it without waiting for Start.
  function pickKnockout(size: number) {
    setKoSize(size);
    if (hasKnockout) return;
    onSetPhases({ ko: true });
    // Whoever goes back to the roster now must not leave a knockout of nobody behind.
    void action.run(async () => {
      // Reads the newest config instead of the one on screen, because the whole config is written
      // back and older values would undo what another desk has saved.
      const newest = (await newestEvent()).config;
      // Writes only over a 0, so a size that is already stored is left as it is.
      if (newest.topCut === 0) onUpdateConfig({ ...newest, topCut: size });
      return null;
    });
  }

  function save() {
    // Without a knockout the draft still holds a size, but 0 is what gets saved.
    const topCut = hasKnockout ? koSize : 0;
    // Skips the update when nothing would change. The size alone does not decide it: a cut of 8
    // that was set automatically is written again as 8, now as a fixed choice.
    if (topCut !== config.topCut || config.autoTopCut || config.elimination !== 'single') {
      onUpdateConfig({ ...config, topCut, autoTopCut: false, elimination: 'single' });
    }
  }

  return (
    <ReviewCard title="Before you start — round robin">
      <p>
        This is how <strong>{name}</strong> will run: <strong>{activeCount} players</strong>,{' '}
        {groupCount === 1
          ? 'everyone plays everyone'
          : `${groupCount} brackets — everyone plays everyone in their bracket`}{' '}
        — {rounds} {rounds === 1 ? 'round' : 'rounds'}, up to {matches} {matches === 1 ? 'match' : 'matches'} each.
        Everything here is still changeable — after the first pairing it is not.
      </p>

      <section className="bx-review__section" aria-label="Brackets">
        <h4 style={panelTitleStyle}>Brackets</h4>
        <div className="bx-review__choices">
          {bracketCounts.map((count) => (
            <OptionChip key={count} active={count === groupCount} onClick={() => onSetPhases({ brackets: count })}>
              {count === 1 ? 'One bracket' : `${count} brackets`}
            </OptionChip>
          ))}
        </div>
        <ReviewNote>
          {isOdd
            ? 'An odd bracket rests one player each round — no bye and no free win; everyone rests once.'
            : 'Every bracket is even: nobody rests.'}{' '}
          One human’s two decks are kept apart (other brackets when there are several) and never open against each
          other.
        </ReviewNote>
      </section>

      <section className="bx-review__section" aria-label="The draw">
        <div style={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between' }}>
          <h4 style={panelTitleStyle}>The draw</h4>
          <Button
            type="button"
            variant="secondary"
            size="sm"
            onClick={() => onSetPhases({ drawId: randomDrawId(Math.random) })}
          >
            ↻ Redraw
          </Button>
        </div>
        <div className="bx-review__boxes">
          {groups.map((group, index) => (
            <div key={index} className="bx-review__box">
              <h4>
                {groups.length > 1 ? `Bracket ${groupLetter(index)}` : 'Everyone'} · {group.length}
              </h4>
              {group.map((id) => (
                <div key={id} className="bx-review__line">
                  <span>#{numbers.get(id) ?? '?'}</span>
                  <span>{findEntry(tournament, id)?.displayName ?? id}</span>
                </div>
              ))}
            </div>
          ))}
        </div>
      </section>

      <section className="bx-review__section" aria-label="Second phase">
        <h4 style={panelTitleStyle}>Second phase</h4>
        <div className="bx-review__choices">
          {KNOCKOUT_SIZES.map((size) => (
            <OptionChip key={size} active={hasKnockout && size === koSize} onClick={() => pickKnockout(size)}>
              Single elimination · top {size}
            </OptionChip>
          ))}
          <OptionChip active={!hasKnockout} onClick={() => hasKnockout && onSetPhases({ ko: false })}>
            {PHASE2_LABELS.none}
          </OptionChip>
        </div>
        {hasKnockout && groups.length > 1 && (
          <>
            <span>Top of each bracket:</span>
            <div className="bx-review__choices">
              {ADVANCE_COUNTS.map((count) => (
                <OptionChip key={count} active={count === advance} onClick={() => onSetPhases({ advance: count })}>
                  Top {count}
                </OptionChip>
              ))}
            </div>
            {qualifiers !== koSize && (
              <ReviewNote>
                {`⚠ ${groupCount} brackets × top ${advance} = ${qualifiers} qualifiers for a top ${koSize} — ${
                  qualifiers > koSize
                    ? `the ${qualifiers - koSize} lowest-ranked qualifiers (by the overall order) miss out.`
                    : 'the top seeds get byes in round 1.'
                }`}
              </ReviewNote>
            )}
          </>
        )}
        {hasKnockout && koSize > activeCount && (
          <ReviewNote>{`⚠ Only ${activeCount} players — a top ${koSize} takes everyone.`}</ReviewNote>
        )}
        <ReviewNote>{formatOutcomeText(groupCount, hasKnockout, koSize)}</ReviewNote>
      </section>

      <ReviewNote>
        Standings: match wins → {chain} (Settings can change the tiebreak). A wrong result is corrected in place — the
        round robin’s pairings never depend on results, so there is no step back.
      </ReviewNote>
      <DuplicateWarning
        title="⚠ Possible duplicates — entries that could be the same person"
        pairs={dupPairs}
        note="One human entered twice plays the bracket twice. If a pair IS one person: ← Back to roster and Drop one. This list never blocks."
      />
      <StartActions {...{ review, action, save }} label="Start round robin →" isReady={activeCount >= 2} />
    </ReviewCard>
  );
}
