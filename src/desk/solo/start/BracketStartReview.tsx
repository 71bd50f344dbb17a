/*
 * Shows how a bracket without Swiss rounds will be paired, lets the organizer choose the seeding,
 * and starts it after a confirmation. One preview feeds everything: the rows, the warnings, the
 * round 1 boxes, the text of the confirmation and the seed list that is handed to the start.
 * Changing the seeding or drawing again makes a new preview, so what is shown and what is started
 * move together. Starting and switching to single elimination share one synced action, and with it
 * one busy flag and one refusal.
 */
import { useMemo, useState } from 'react';
import { previewBracket } from '../../../engine/bracket/previewBracket';
import { randomSeedOrder } from '../../../engine/bracket/shuffleFiveTimes';
import type { EventState } from '../../../engine/model/event';
import { findEntry } from '../../../engine/model/findInEvent';
import { activeEntryIds } from '../../../engine/pairing/drawGroups';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { panelTitleStyle } from '../../../kit/style/styleTokens';
import { ordinal } from '../../../shared/ordinal';
import type { BracketActions } from '../../store/actions/solo/formatSwitches';
import { useSyncedAction } from '../../views/useSyncedAction';
import { duplicatePairs, duplicatePairText } from './duplicatePairs';
import { ReviewCard, ReviewNote, ReviewRow } from './StartReviewParts';

/**
 * Keeps the confirmation short enough to read; the boxes on the page still show all the pairs.
 */
const MAX_LISTED_PAIRS = 40;

const START_ANYWAY = `Couldn't sync with the other desks.

Start the bracket from THIS laptop anyway?

If a desk that is online has already paired round 1, that round stands. Once the desks sync, this start is dropped with every round paired and scored from it on this laptop — so let it sync before you pair the next round.`;

/**
 * Differs from the start question because less is at stake: only the switch itself can be dropped,
 * not rounds played after it.
 */
const SWITCH_ANYWAY = `Couldn't sync with the other desks.

Switch to single elimination from THIS laptop anyway?

If another desk has already started the bracket, it stands and this switch is dropped once the desks sync.`;

type BracketStartReviewProps = {
  tournament: EventState;
  /** The event has other desks to sync with first. */
  cloud: boolean;
  onStart: BracketActions['start'];
  onCancel: () => void;
  onStarted: () => void;
  onSwitchToSingle: (options: { force: boolean }) => Promise<string | null>;
};

/** The last look before a straight bracket starts. What it shows is exactly what is paired. */
export function BracketStartReview(props: BracketStartReviewProps) {
  // Here cloud only picks the wording of the busy button; both actions go through run either way.
  const { tournament, cloud, onStart, onCancel, onStarted, onSwitchToSingle } = props;
  const [seeding, setSeeding] = useState<'registration' | 'random'>('registration');
  const { isBusy, refusal, run } = useSyncedAction();
  // Called whichever seeding is chosen, as hooks must be. The draw is therefore kept when the
  // organizer looks at desk-number order and comes back to the random one.
  const [randomOrder, drawAgain] = useRandomOrder(tournament);

  // Recomputed only when the event, the seeding or the draw changes. Passing undefined leaves the
  // order to previewBracket, so a random order never leaks into desk-number seeding.
  const preview = useMemo(
    () => previewBracket(tournament, seeding === 'random' ? randomOrder : undefined),
    [tournament, seeding, randomOrder],
  );
  const duplicates = useMemo(() => duplicatePairs(tournament.players), [tournament.players]);
  const numbers = useMemo(() => registrationNumbers(tournament.players), [tournament.players]);

  // A problem that is not null disables the start button and hides the round 1 boxes. It is shown
  // in the alert unless a refusal takes its place.
  const { elimination, seeds, round1, clashes, placements, problem } = preview;
  const isDouble = elimination === 'double';
  const count = seeds.length;
  // A pair without a second player is a bye. Three such pairs read "3 — to the top 3 seeds", a
  // single one "1 — to the top seed".
  const byes = round1.filter(({ playerBId }) => playerBId === null).length;
  // What the organizer asked for, 3 when nothing is set, while placements is what the preview can
  // deliver. Wanting 8 when the preview gives 3 brings up the warning about the number of players.
  const wantedPlacements = tournament.config.placements ?? 3;
  // Seeds count from 1, so the first id in the list is shown as S1. This is not the desk number:
  // under a random draw S1 may well be #7.
  const seedNumbers = new Map(seeds.map((id, index) => [id, index + 1]));
  // The placeholders keep a label readable when an id has no number or no entry, instead of
  // printing "undefined".
  const labelOf = (id: string) => `#${numbers.get(id) ?? '?'} ${findEntry(tournament, id)?.displayName ?? '—'}`;

  async function start() {
    // Hands over the seeds of the preview on screen and does not draw again, otherwise the pairs
    // just confirmed would not be the ones played. The review is left through onStarted only when
    // run reports success.
    if (await run((options) => onStart(seeds, options), START_ANYWAY)) onStarted();
  }

  // Writes the pairs out once more in the browser's own dialog, because starting locks the roster.
  // Cancelling the dialog changes nothing.
  function confirmStart() {
    const pairs = round1.map(({ playerAId: a, playerBId: b }) =>
      b === null ? `${labelOf(a)} — bye` : `${labelOf(a)} vs ${labelOf(b)}`,
    );
    // With 45 pairs this is 5, so 40 are listed and "… and 5 more" follows. With 40 or fewer it is
    // zero or negative and that line is left out.
    const more = pairs.length - MAX_LISTED_PAIRS;
    const lines = [
      `Start the ${count}-player ${elimination}-elimination bracket?`,
      '',
      'The roster locks and round 1 is paired:',
      ...pairs.slice(0, MAX_LISTED_PAIRS),
      ...(more > 0 ? [`… and ${more} more`] : []),
    ];
    if (window.confirm(lines.join('\n'))) void start();
  }

  return (
    <ReviewCard title="Before you start the bracket">
      <p>
        This is how <strong>{tournament.name}</strong> will run. There are no Swiss rounds: everyone goes straight into
        the bracket. Starting locks the roster.
      </p>
      <div className="bx-review__rows">
        <ReviewRow label="Players" value={`${count} entered`} />
        <ReviewRow
          label="Format"
          value={isDouble ? 'Double elimination — losers bracket + grand final' : 'Single elimination'}
        />
        {isDouble && (
          <ReviewRow
            label="Prizes decided by a match"
            value="1st – 4th (grand final, losers final, losers semifinal)"
          />
        )}
        {!isDouble && count >= 2 && (
          <ReviewRow
            label="Prizes decided by a match"
            value={placements === 3 ? '1st – 3rd (final + 3rd-place match)' : `1st – ${ordinal(placements)}`}
            note={
              wantedPlacements > placements
                ? `⚠ Prizes to ${ordinal(wantedPlacements)} need exactly 8, 16, 32 or 64 players. With ${count}, matches decide the top ${placements}; everyone else ranks by the round they went out in.`
                : null
            }
          />
        )}
        {!isDouble && byes > 0 && (
          <ReviewRow label="Byes" value={`${byes} — to the top ${byes === 1 ? 'seed' : `${byes} seeds`}`} />
        )}
      </div>

      <fieldset className="bx-review__section" style={{ margin: 0, padding: 0, border: 0 }}>
        <legend style={{ ...panelTitleStyle, marginBottom: 'var(--space-2)', padding: 0 }}>Seeding</legend>
        <div className="bx-review__choices" style={{ alignItems: 'center', gap: 'var(--space-5)' }}>
          {(['registration', 'random'] as const).map((mode) => (
            <label key={mode} style={{ display: 'inline-flex', alignItems: 'center', gap: 8, minHeight: 40 }}>
              <input type="radio" name="bracket-seeding" checked={seeding === mode} onChange={() => setSeeding(mode)} />
              {mode === 'registration' ? 'Desk-number order' : 'Random draw'}
            </label>
          ))}
          {seeding === 'random' && (
            <Button type="button" variant="secondary" size="sm" onClick={drawAgain}>
              Draw again
            </Button>
          )}
        </div>
        <ReviewNote>
          {seeding === 'registration'
            ? '#1 on the roster is the top seed, #2 the second, and so on.'
            : 'A random draw (shuffled five times). The pairs below are exactly what Start will use.'}{' '}
          A player's two decks never meet in round 1.
        </ReviewNote>
      </fieldset>

      {clashes.length > 0 && (
        <ReviewNote>
          {`⚠ One player's two decks still meet in round 1 (the field leaves no other way): ${clashes
            .map(([a, b]) => `${labelOf(a)} vs ${labelOf(b)}`)
            .join(' · ')}`}
        </ReviewNote>
      )}
      {duplicates.length > 0 && (
        <ReviewNote>
          {`⚠ Possible duplicates (could be one person entered twice): ${duplicates.map(duplicatePairText).join(' · ')}`}
        </ReviewNote>
      )}

      {!problem && round1.length > 0 && (
        <section className="bx-review__section">
          <h4 style={panelTitleStyle}>Round 1{isDouble && ' · winners bracket'}</h4>
          <div className="bx-review__boxes">
            {round1.map(({ playerAId, playerBId }) => (
              <div key={playerAId} className="bx-review__box">
                {[playerAId, playerBId].map((id) => (
                  <div key={id} className="bx-review__line">
                    <span>{id && `S${seedNumbers.get(id)}`}</span>
                    {id ? <span>{labelOf(id)}</span> : <Badge>bye</Badge>}
                  </div>
                ))}
              </div>
            ))}
          </div>
        </section>
      )}

      <div className="bx-card__actions">
        {/* In sight with the button that it keeps from being pressed. */}
        {(problem || refusal) && (
          <div role="alert" className="bx-review__warning">
            {refusal ?? problem}
            {problem && isDouble && count >= 2 && (
              <Button
                type="button"
                variant="secondary"
                size="sm"
                style={{ justifySelf: 'start' }}
                disabled={isBusy}
                onClick={() => run(onSwitchToSingle, SWITCH_ANYWAY)}
              >
                Switch to single elimination
              </Button>
            )}
          </div>
        )}
        <Button type="button" variant="secondary" onClick={onCancel}>
          ← Back to roster
        </Button>
        <Button type="button" disabled={isBusy || problem !== null} onClick={confirmStart}>
          {isBusy ? (cloud ? 'Syncing every desk…' : 'Starting…') : 'Start the bracket →'}
        </Button>
      </div>
    </ReviewCard>
  );
}

/** Stays as drawn until the field changes or the organizer draws again. */
function useRandomOrder(event: EventState): [order: string[], drawAgain: () => void] {
  // Joined into one string so that fields compare by value. A new event object with the same
  // active ids in the same order keeps the draw, while a player added, dropped or moved changes
  // it.
  const field = activeEntryIds(event).join();
  // Stores the field next to the order, which is how a later render can tell whether the order
  // still fits.
  const draw = () => ({ field, order: randomSeedOrder(event, Math.random) });
  // The function itself is passed, not its result, so React calls it for the first render and does
  // not shuffle on each one.
  const [drawn, setDrawn] = useState(draw);
  let { order } = drawn;
  // Sets state while rendering, which React allows for a component's own state under a condition.
  // The fresh order is also returned from this very pass, so the preview never gets ids of the old
  // field. The next pass finds equal fields and stops there; without the comparison it would
  // render forever.
  if (drawn.field !== field) {
    const next = draw();
    order = next.order;
    setDrawn(next);
  }
  return [order, () => setDrawn(draw())];
}
