/*
 * Collects the options for formats with phases and hands them over as a plan. Solo players choose
 * brackets, scoring and, with a knockout, its size; teams get the knockout size at most, and their
 * texts say what is set later. The choices live here until Create is pressed, when create builds
 * the base config and adds the fields that apply. The hints and the button label come from
 * soloTexts or teamTexts and are worked out again at each render, so they follow the chips.
 */
import { useState, type ReactNode } from 'react';
import type { TeamSize } from '../../../engine/model/event';
import { ENTRY_TYPE_INFO, type EntryType } from '../../../engine/presets/formatChoices';
import { formatOutcomeText } from '../../../engine/presets/formatOutcomeText';
import type { FormatPlanInput } from '../../../engine/presets/planEventFormat';
import { defaultTournamentConfig, ROUND_ROBIN_TIEBREAKERS } from '../../../engine/presets/soloDefaults';
import { TEAM_FORMATS } from '../../../engine/team/teamFormatPreset';
import { TEAM_MATCH_RULES, teamSizeLabel } from '../../../engine/team/teamSizeLabel';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { blockLabelStyle } from '../../../kit/style/styleTokens';
import { ScoringDisclosure } from '../format/ScoringDisclosure';
import { canSaveScoring, defaultScoringOptions } from '../format/scoringOptions';
import { CreateButton } from './CreateButton';

type PhasedEventCreatorProps = {
  who: EntryType;
  first: 'rr' | 'swiss';
  /** A knockout follows. */
  ko: boolean;
  /**
   * As typed; it is trimmed here, both for the check on the button and for the plan.
   */
  name: string;
  disabled: boolean;
  onCreate: (name: string, plan: FormatPlanInput) => Promise<void>;
};

/** Options of a round robin, and of the team formats that have phases. */
export function PhasedEventCreator({ who, first, ko, name, disabled, onCreate }: PhasedEventCreatorProps) {
  const [brackets, setBrackets] = useState(1);
  // Kept even when no knockout follows. The chips are hidden then, and create leaves the size out.
  const [koSize, setKoSize] = useState(8);
  // Starts from the round-robin order of tiebreakers, not the usual one. The initializer function
  // runs on the first render only.
  const [options, setOptions] = useState(() => defaultScoringOptions(ROUND_ROBIN_TIEBREAKERS));
  const { teamSize } = ENTRY_TYPE_INFO[who];
  // Has to stay a const made directly from the comparison: TypeScript then knows in the team
  // branch below that teamSize isn't null, as teamTexts requires.
  const isSolo = teamSize === null;
  const { scoring, tiebreakerChain, championshipPoints } = options;

  function create() {
    // Teams never see the scoring fields, so their base is the plain default config and the
    // options held in state aren't passed on.
    const base = isSolo
      ? defaultTournamentConfig({ scoring, tiebreakerChain, championshipPoints })
      : defaultTournamentConfig();
    // Spreading false adds nothing, so a field that doesn't apply is absent from the plan, not
    // undefined. Solo with a knockout, Top 4 and one bracket gives first "rr", ko true, koSize 4
    // and brackets 1; a team Swiss without a knockout gets none of the optional fields.
    return onCreate(name.trim(), {
      who,
      first,
      ko,
      base,
      ...(ko && { koSize }),
      ...(isSolo && { brackets, tiebreakerChain }),
    });
  }

  const texts = isSolo ? soloTexts(brackets, ko, koSize) : teamTexts(first, ko, koSize, teamSize);
  return (
    <>
      <p className="bx-hint">{texts.intro}</p>
      {isSolo && (
        <Chips label="Brackets">
          {[1, 2, 3, 4].map((count) => (
            <OptionChip key={count} active={count === brackets} onClick={() => setBrackets(count)}>
              {count === 1 ? 'One — everyone plays everyone' : `${count} brackets`}
            </OptionChip>
          ))}
        </Chips>
      )}
      {ko && (
        <Chips label="Knockout size">
          {[4, 8, 16, 32].map((top) => (
            <OptionChip key={top} active={top === koSize} onClick={() => setKoSize(top)}>
              Top {top}
            </OptionChip>
          ))}
        </Chips>
      )}
      <p className="bx-hint">{texts.outcome}</p>
      {isSolo && <ScoringDisclosure value={options} onChange={setOptions} />}
      <CreateButton disabled={disabled || !name.trim() || !canSaveScoring(options)} onCreate={create}>
        {texts.button}
      </CreateButton>
    </>
  );
}

/**
 * The fieldset and its legend give the chips a common name for screen readers.
 */
function Chips({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="desk-chips">
      <legend style={{ ...blockLabelStyle, padding: 0 }}>{label}</legend>
      <div className="bx-row">{children}</div>
    </fieldset>
  );
}

/**
 * Has no parameter for the first phase, because the screen sends solo players here just for a
 * round robin.
 */
function soloTexts(brackets: number, ko: boolean, koSize: number) {
  return {
    intro:
      'Every player plays every other player in their bracket once. An odd bracket rests one player each round — no bye. Standings: match wins, then head-to-head, then point difference. You see the draw (and can redraw it) before round 1.',
    outcome: formatOutcomeText(brackets, ko, koSize),
    button: 'Create round-robin event',
  };
}

function teamTexts(first: 'rr' | 'swiss', ko: boolean, koSize: number, size: TeamSize) {
  const rules = TEAM_MATCH_RULES[size];
  const sizeLabel = teamSizeLabel(size);
  // These texts promise that no knockout follows and don't look at ko. That holds because the
  // screen sends teams with a round robin here only when there is none.
  if (first === 'rr') {
    return {
      intro: `Teams play a round robin in brackets, and the group standings decide the event — no knockout. One bracket: the table decides. Several: every bracket winner places above every runner-up, and so on. ${rules} You set the brackets and the tiebreak after adding the teams.`,
      outcome: 'The group standings decide: the overall 1st is the champion, and every place follows the standings.',
      button: `Create ${sizeLabel} round-robin event`,
    };
  }
  // Swiss is the one team format here that can have a knockout, so the outcome depends on ko. The
  // boards needed to stop a match are read from TEAM_FORMATS.
  return {
    intro: `Teams with the same record meet each round, from one table (no brackets); a bye counts as a win. ${rules} You choose the number of rounds when you start, once the teams are in.`,
    outcome: ko
      ? `The top ${koSize} of the Swiss table go on to a single-elimination knockout (it stops at ${TEAM_FORMATS[size].toWin} boards); the final decides the champion.`
      : 'The Swiss table decides: 1st is the champion and every place follows the table.',
    button: `Create ${sizeLabel} Swiss event`,
  };
}
