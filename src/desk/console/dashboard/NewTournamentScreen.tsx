/*
 * Shows the form for a new tournament and turns the choices into one of three create calls.
 * FormatPicker sets who plays and in which phases, and formatOptions picks the matching fields and
 * button from that. Solo Swiss and solo brackets build a full config for onCreate, formats with
 * phases go through PhasedEventCreator to onCreatePhases, and the remaining team formats pass just
 * a kind and a size to onCreateTeams. Name, cut, prize places and scoring live in the screen, so
 * they survive a change of format, while PhasedEventCreator keeps its own options and loses them
 * when it is replaced.
 */
import { useState } from 'react';
import { cutPlacements, PLACEMENT_STEPS } from '../../../engine/bracket/bracketPlacements';
import type { EventConfig, TeamSize } from '../../../engine/model/event';
import { ENTRY_TYPE_INFO, isFormatReady } from '../../../engine/presets/formatChoices';
import type { FormatPlanInput } from '../../../engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { TEAM_FORMATS } from '../../../engine/team/teamFormatPreset';
import { teamSizeLabel } from '../../../engine/team/teamSizeLabel';
import { SelectField } from '../../../kit/fields/SelectField';
import { TextField } from '../../../kit/fields/TextField';
import { Card } from '../../../kit/layout/Card';
import { FormatPicker, type FormatChoice } from '../format/FormatPicker';
import { PRIZE_PLACES_LABEL, prizeOptions } from '../format/prizeOptions';
import { ScoringDisclosure } from '../format/ScoringDisclosure';
import { canSaveScoring, defaultScoringOptions } from '../format/scoringOptions';
import { CreateButton } from './CreateButton';
import { PhasedEventCreator } from './PhasedEventCreator';

/**
 * The starting values of the screen, a cut of 8 and 5 rounds, come from these two lists; keep them
 * in step when changing either.
 */
const TOP_CUTS = [4, 8, 16, 32, 64];
const SWISS_ROUNDS = [3, 4, 5, 6, 7, 8, 9, 10];

/** A straight knockout, or brackets with one after them. */
export type TeamKind = 'ko' | 'groups';

type NewTournamentScreenProps = {
  onCreate: (name: string, config: EventConfig) => Promise<void>;
  onCreatePhases: (name: string, plan: FormatPlanInput) => Promise<void>;
  /**
   * No config goes along here: the form has no scoring fields for these team formats.
   */
  onCreateTeams: (name: string, kind: TeamKind, teamSize: TeamSize) => Promise<void>;
};

export function NewTournamentScreen({ onCreate, onCreatePhases, onCreateTeams }: NewTournamentScreenProps) {
  const [name, setName] = useState('');
  const [format, setFormat] = useState<FormatChoice>({ who: 'solo', phase1: 'swiss', phase2: 'se' });
  const [swissRounds, setSwissRounds] = useState(5);
  // The size is kept while auto is on. It still goes into the config as topCut, and it limits the
  // prize places on offer.
  const [cut, setCut] = useState({ size: 8, auto: true });
  // Holds the places as the user last chose them, which can be more than the present cut allows.
  // The limit is applied when the value is shown and when the event is created.
  const [prizePlaces, setPrizePlaces] = useState(3);
  const [options, setOptions] = useState(() => defaultScoringOptions());

  const { who, phase1, phase2 } = format;
  // The size is null for solo players, and that is how the code below tells solo from teams.
  const { teamSize } = ENTRY_TYPE_INFO[who];
  const title = name.trim();
  // A name of spaces counts as empty. The format is checked as well, so a button can't create a
  // combination that isn't ready.
  const isReady = title !== '' && isFormatReady(who, phase1, phase2);
  const hasCut = phase2 === 'se';
  // Solo players have phases in a round robin, with or without a knockout. Teams have them in
  // Swiss, and in a round robin without a knockout; a team round robin with a knockout is left to
  // onCreateTeams.
  const isPhased = teamSize === null ? phase1 === 'groups' : phase1 === 'swiss' || (phase1 === 'groups' && !hasCut);

  function createSwiss() {
    // With a cut of 4 and 16 places still remembered, cutPlacements brings the places down to 4.
    // Without a cut the size is 0 and auto must be off, whatever the cut state still holds, and
    // the places go back to 3.
    const places = hasCut
      ? { topCut: cut.size, autoTopCut: cut.auto, placements: cutPlacements(cut.size, prizePlaces) }
      : { topCut: 0, autoTopCut: false, placements: 3 };
    return onCreate(title, defaultTournamentConfig({ ...options, swissRounds, elimination: 'single', ...places }));
  }

  function createBracket(elimination: 'single' | 'double') {
    // Double elimination has no field for prize places, so the remembered choice is ignored and 4
    // is used. Single elimination offers the full list of steps, so its choice needs no limit.
    const placements = elimination === 'double' ? 4 : prizePlaces;
    const shape = { bracketOnly: true, topCut: 0, autoTopCut: false, elimination, placements, ghostPlayer: false };
    // The shape is spread last, so its fields win over the scoring options if both should name the
    // same one.
    return onCreate(title, defaultTournamentConfig({ ...options, ...shape }));
  }

  // Shared by the Swiss and the single-elimination fields. The value is passed in because Swiss
  // shows it limited by the cut, while single elimination shows it as stored; both write to the
  // same state. The select gives back text, hence the conversion to a number.
  const prizeSelect = (places: readonly number[], value: number) => (
    <SelectField
      label={PRIZE_PLACES_LABEL}
      options={prizeOptions(places)}
      value={value}
      onChange={(event) => setPrizePlaces(Number(event.target.value))}
    />
  );

  // Called as a plain function, not used as a component: a component defined in here would be a
  // new type at each render, and React would remount the fields and drop the focus while typing.
  // The order of the checks matters, since team formats with phases must be caught before the
  // general team branch.
  function formatOptions() {
    if (isPhased) {
      // The key changes with the entry type and the first phase, so brackets, knockout size and
      // scoring start afresh then. Switching the second phase leaves the key alone and keeps them.
      // The name goes in untrimmed, as PhasedEventCreator trims it itself.
      return (
        <PhasedEventCreator
          key={`${who} ${phase1}`}
          who={who}
          first={phase1 === 'groups' ? 'rr' : 'swiss'}
          ko={hasCut}
          name={name}
          disabled={!isReady}
          onCreate={onCreatePhases}
        />
      );
    }
    // Team Swiss and a team round robin without a knockout were handled above. What is left is a
    // straight knockout, or brackets with a knockout after them.
    if (teamSize) {
      const kind = phase1 === 'single' ? 'ko' : 'groups';
      return (
        <>
          <p className="bx-hint">{teamText(kind, teamSize)}</p>
          <CreateButton disabled={!isReady} onCreate={() => onCreateTeams(title, kind, teamSize)}>
            Create {teamSizeLabel(teamSize)} team event
          </CreateButton>
        </>
      );
    }
    // Teams have returned by now, so these are solo brackets. The check also narrows phase1 to the
    // two values that createBracket takes.
    if (phase1 === 'single' || phase1 === 'double') {
      return (
        <>
          {phase1 === 'single' ? (
            <>
              {prizeSelect(PLACEMENT_STEPS, prizePlaces)}
              <p className="bx-hint">
                The final and the 3rd-place match always run. 5th place and below are played out only when the field is
                exactly 8, 16, 32 or 64 players (any other size gets the podium and 4th); everyone else ranks by the
                round they went out in.
              </p>
            </>
          ) : (
            <p className="bx-hint">
              Everyone starts in the winners bracket. A first loss drops a player to the losers bracket and a second one
              knocks them out. The two bracket winners meet in the grand final; if the losers-bracket player wins it,
              one more match decides it (the reset). Starting needs <strong>exactly 4, 8, 16, 32 or 64 players</strong>{' '}
              (byes in double elimination are coming soon).
            </p>
          )}
          <p className="bx-hint">
            No Swiss rounds. You choose the seeding (desk-number order or a random draw) when you start the bracket, and
            a player's two decks never meet in round 1.
          </p>
          <ScoringDisclosure bracket value={options} onChange={setOptions} />
          <CreateButton disabled={!isReady || !canSaveScoring(options)} onCreate={() => createBracket(phase1)}>
            Create {phase1}-elimination event
          </CreateButton>
        </>
      );
    }
    // What remains is solo Swiss, with or without a cut. Choosing Auto keeps the last size: after
    // Top 16 and then Auto, the config has topCut 16 with autoTopCut on, and prize places up to 16
    // stay on offer.
    return (
      <>
        <div className="desk-fields">
          <SelectField
            label="Swiss rounds"
            options={SWISS_ROUNDS.map((rounds) => ({ value: String(rounds), label: `${rounds} rounds` }))}
            value={swissRounds}
            onChange={(event) => setSwissRounds(Number(event.target.value))}
          />
          {hasCut && (
            <SelectField
              label="Top cut"
              options={[
                { value: 'auto', label: 'Auto — from turnout' },
                ...TOP_CUTS.map((size) => ({ value: String(size), label: `Top ${size}` })),
              ]}
              value={cut.auto ? 'auto' : cut.size}
              onChange={({ target: { value } }) =>
                setCut(value === 'auto' ? { ...cut, auto: true } : { size: Number(value), auto: false })
              }
            />
          )}
        </div>
        {!hasCut && (
          <p className="bx-hint">
            No knockout: after the last round the Swiss standings decide the champion, ties settled by the tiebreakers.
            You confirm the rounds before the first one starts.
          </p>
        )}
        {hasCut && cut.auto && (
          <p className="bx-hint">
            Under 8 players decides in Swiss · 8–15 cuts Top 4 · 16–31 Top 8 · 32+ Top 16. You confirm the real number
            before the first round, and can override it then.
          </p>
        )}
        {hasCut && (
          <>
            {prizeSelect(
              PLACEMENT_STEPS.filter((places) => places <= cut.size),
              cutPlacements(cut.size, prizePlaces),
            )}
            <p className="bx-hint">
              The final and 3rd-place (bronze) match always run, so the podium (1st–3rd) is always decided. Pick “Top 4”
              to prize 4th too; higher options add classification playoffs (5th–8th, 9th–16th…) so each extra place is
              decided by a match.
            </p>
          </>
        )}
        <ScoringDisclosure value={options} onChange={setOptions} />
        <CreateButton disabled={!isReady || !canSaveScoring(options)} onCreate={createSwiss}>
          Create tournament
        </CreateButton>
        <p className="bx-hint">
          Default Beyblade X scoring: Spin 1 · Over 2 · Burst 2 · Xtreme 3, first to 4. Ties broken by Buchholz first.
          All editable later.
        </p>
      </>
    );
  }

  // The submit is cancelled because the browser would otherwise load the page anew and lose the
  // form. noValidate turns off the browser's own messages, leaving the checks to the fields and
  // the disabled buttons.
  return (
    <Card title="New Tournament">
      {/* Enter in the name presses the format's Create button. */}
      <form noValidate className="bx-stack" onSubmit={(event) => event.preventDefault()}>
        <TextField
          label="Tournament name"
          placeholder="Saturday Xtreme Cup"
          autoComplete="off"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <FormatPicker {...format} onChange={setFormat} />
        {formatOptions()}
      </form>
    </Card>
  );
}

/**
 * Fits into the middle of the sentences in teamText, so an entry has no capital and no full stop.
 */
const BOARDS: Record<TeamSize, string> = {
  3: '3 boards (#1 vs #1, #2 vs #2, #3 vs #3)',
  5: '5 boards (#1 vs #1 … #5 vs #5)',
};
/**
 * Joined straight on to "first to 4 points", so an entry must bring its own punctuation and end
 * the sentence. For teams of 3 that is just the full stop.
 */
const GROUP_MATCH_ENDS: Record<TeamSize, string> = {
  3: '.',
  5: ', and first to 3 boards wins: in the brackets all 5 are played for the stats (the judge may end the match once a team has 3); a knockout match ends at 3.',
};

/**
 * Describes the format before the event exists. The knockout text reads the boards needed to win
 * from TEAM_FORMATS, so it follows the rule if that changes.
 */
function teamText(kind: TeamKind, size: TeamSize): string {
  if (kind === 'ko') {
    return `Every team goes straight into a single-elimination bracket, with no group stage. A team match is ${BOARDS[size]}, each first to 4 points, and it ends as soon as a team has ${TEAM_FORMATS[size].toWin} boards. You choose the seeding (desk-number order or a random draw) when you start the bracket; byes go to the top seeds, and the two semifinal losers play for 3rd.`;
  }
  return `Teams play a round robin in brackets, then a single-elimination knockout. A team match is ${BOARDS[size]}, each first to 4 points${GROUP_MATCH_ENDS[size]} You set the brackets, how many go through, the knockout size and the tiebreak after adding the teams.`;
}
