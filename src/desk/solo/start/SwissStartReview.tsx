/*
 * Shows the settings of an event once more before its first pairing and lets the organizer change
 * them. SwissStartReview looks for duplicate entries, then hands the event to the round robin
 * check or to SwissReview. SwissReview keeps rounds, cut and knockout format as drafts that start
 * from the saved config. Changing a field touches only its draft; save, which is passed on to
 * StartActions, writes the drafts back as one config.
 */
import { useMemo } from 'react';
import { eliminationMode, suggestedTopCut } from '../../../engine/bracket/eliminationMode';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { SelectField } from '../../../kit/fields/SelectField';
import { useDraftFromProp } from '../../../kit/hooks/useDraftFromProp';
import { Badge } from '../../../kit/layout/Badge';
import { useSyncedAction } from '../../views/useSyncedAction';
import { duplicatePairs, MAX_DUPLICATE_PAIRS } from './duplicatePairs';
import { RoundRobinStartCheck } from './RoundRobinStartCheck';
import {
  DuplicateWarning,
  ReviewCard,
  ReviewNote,
  ReviewRow,
  StartActions,
  type StartReviewProps,
} from './StartReviewParts';
import { byeText, knockoutText, swissRoundAdvice, swissRoundsText, topCutText } from './SwissStartReview.texts';

/**
 * A size of 0 stands for no knockout at all.
 */
const TOP_CUTS = [0, 4, 8, 16, 32, 64];

/** The last look before round 1 is paired, whatever the first phase is. */
export function SwissStartReview(props: StartReviewProps) {
  const { players } = props.tournament;
  // Runs before the branch below because hooks must be called in the same order on each render.
  // The memo spares comparing the players pair by pair again while the list stays the same object.
  const pairs = useMemo(() => duplicatePairs(players), [players]);
  if (isRoundRobinGroups(props.tournament)) return <RoundRobinStartCheck {...props} dupPairs={pairs} />;
  return <SwissReview {...props} dupPairs={pairs} />;
}

type SwissReviewProps = StartReviewProps & { dupPairs: ReturnType<typeof duplicatePairs> };

function SwissReview({ dupPairs, ...review }: SwissReviewProps) {
  const { tournament, activeCount: n, onUpdateConfig } = review;
  const { config, name } = tournament;
  const suggestedCut = suggestedTopCut(n);
  // With the automatic cut on, the stored topCut is ignored and the suggestion for the current
  // field is shown instead.
  const plannedCut = config.autoTopCut ? suggestedCut : config.topCut;
  // What is left as it is follows the settings, also when another laptop saves them.
  const [rounds, setRounds] = useDraftFromProp(config.swissRounds);
  const [topCut, setTopCut] = useDraftFromProp(plannedCut);
  // The mode is worked out for the planned cut, not the stored one, so that it fits the cut the
  // organizer sees.
  const [elimination, setElimination] = useDraftFromProp(eliminationMode({ ...config, topCut: plannedCut }));
  const action = useSyncedAction();

  const { usual, suggested } = swissRoundAdvice(n);
  // The saved round count has to be among the options, or the select couldn't show it. A saved 2
  // lowers the start of the list to 2, and a saved 12 raises its end to 12.
  const fewest = Math.min(3, config.swissRounds);
  const most = Math.max(10, usual, config.swissRounds);
  // Both ends are included, hence the + 1: from 3 to 10 makes 8 options.
  const roundOptions = Array.from({ length: most - fewest + 1 }, (_, index) => fewest + index);
  // A saved cut outside the usual sizes is added, and the Set drops it if it is already there. The
  // sort needs the comparison, since the default one orders numbers as text and would put 16
  // before 4.
  const cutOptions = [...new Set([...TOP_CUTS, config.topCut])].sort((a, b) => a - b);
  const bye = byeText(n, config.scoring.byeAsGhost === true);
  // duplicatePairs stops at its limit, so a full list may have been cut short and is shown with a
  // plus.
  const pairCount =
    dupPairs.length === MAX_DUPLICATE_PAIRS
      ? `${MAX_DUPLICATE_PAIRS}+ pairs`
      : `${dupPairs.length} ${dupPairs.length === 1 ? 'pair' : 'pairs'}`;

  // An automatic cut counts as a change even when no field was touched: saving fixes the cut at
  // the number on the screen and switches the automatic choice off, so later entries no longer
  // move it.
  function save() {
    const isChanged =
      rounds !== config.swissRounds ||
      topCut !== config.topCut ||
      elimination !== config.elimination ||
      config.autoTopCut === true;
    if (isChanged) onUpdateConfig({ ...config, swissRounds: rounds, topCut, elimination, autoTopCut: false });
  }

  return (
    <ReviewCard title="Before you start">
      <p>
        This is how <strong>{name}</strong> will run. Everything here is still changeable — after the first pairing,
        most of it is not.
      </p>
      <div className="bx-review__rows">
        <ReviewRow label="Players" value={`${n} entered`} />
        <ReviewRow label="Odd player out" {...bye} />
      </div>
      <div className="bx-review__fields">
        <div className="bx-review__section">
          <SelectField
            label="Swiss rounds"
            value={String(rounds)}
            onChange={(event) => setRounds(Number(event.target.value))}
            options={roundOptions.map((count) => ({ value: String(count), label: `${count} rounds` }))}
          />
          <ReviewNote>{swissRoundsText(rounds, n)}</ReviewNote>
          {suggested > 0 && rounds !== suggested && (
            <ReviewNote>
              Suggested for {n} players: <strong>{suggested}</strong> rounds
              {suggested < usual ? ' — the shorter-day plan; top ties fall to tiebreakers.' : '.'}
            </ReviewNote>
          )}
        </div>
        <div className="bx-review__section">
          <SelectField
            label="Top cut"
            value={String(topCut)}
            onChange={(event) => setTopCut(Number(event.target.value))}
            options={cutOptions.map((size) => ({
              value: String(size),
              label: size === 0 ? 'No cut — Swiss decides' : `Top ${size}`,
            }))}
          />
          {config.autoTopCut && topCut === suggestedCut ? (
            <ReviewNote>
              <Badge tone="accent">Auto</Badge> Chosen from {n} players. Override it here if you want a bigger or
              smaller cut.
            </ReviewNote>
          ) : (
            <ReviewNote>{topCutText(topCut, n)}</ReviewNote>
          )}
        </div>
        {topCut > 0 && (
          <div className="bx-review__section">
            <SelectField
              label="Knockout format"
              value={elimination}
              onChange={(event) => setElimination(event.target.value as typeof elimination)}
              options={[
                { value: 'single', label: 'Single elimination' },
                { value: 'double', label: 'Double elimination' },
              ]}
            />
            <ReviewNote>{knockoutText(elimination, topCut, config)}</ReviewNote>
          </div>
        )}
      </div>
      <DuplicateWarning
        title={`⚠ Possible duplicates — ${pairCount} of entries that could be the same person`}
        pairs={dupPairs}
        note="One human entered twice means wrong bye maths, a wrong field size, and money marked on the wrong entry. If a pair IS one person: ← Back to roster and Drop one of them. Two different people with similar names? Start as normal — this list never blocks."
      />
      <StartActions {...{ review, action, save }} label="Start Swiss →" />
    </ReviewCard>
  );
}
