/*
 * Offers the format as up to three groups of radio cards: who plays, the first phase, and a second
 * phase where the first allows one. It holds no state; the current choice comes in through props
 * and a new one leaves through onChange. A pick changes one part, and the result is moved to the
 * nearest format that is ready before it is reported, so the other parts may change with it.
 */
import type { ReactNode } from 'react';
import {
  ENTRY_TYPE_INFO,
  ENTRY_TYPES,
  hasReadyFormat,
  hasSecondPhase,
  isFormatReady,
  isPhase1Ready,
  nearestReadyFormat,
  PHASE1_KINDS,
  PHASE1_LABELS,
  phase2Explanation,
  PHASE2_KINDS,
  PHASE2_LABELS,
  type EntryType,
  type Phase1Kind,
  type Phase2Kind,
} from '../../../engine/presets/formatChoices';
import { subheadStyle } from '../../../kit/style/styleTokens';
import { RadioCard } from './RadioCard';

export type FormatChoice = { who: EntryType; phase1: Phase1Kind; phase2: Phase2Kind };

/**
 * The current choice is spread into the props, so a parent can pass its FormatChoice as it stands.
 */
type FormatPickerProps = FormatChoice & {
  /** Only gets formats that can be played. */
  onChange: (choice: FormatChoice) => void;
  /** Why teams can't be chosen here. */
  whyNoTeams?: string;
};

export function FormatPicker({ who, phase1, phase2, onChange, whyNoTeams }: FormatPickerProps) {
  const pick = (choice: Partial<FormatChoice>) => {
    // The picked part comes last and replaces the current one, while the other two stay as they
    // were.
    const asked = { who, phase1, phase2, ...choice };
    // Solo with double elimination, then a pick of 5v5, asks for double elimination with teams.
    // That isn't ready, so the phases change to brackets with a knockout. The entry type stays as
    // asked.
    onChange({ who: asked.who, ...nearestReadyFormat(asked.who, asked.phase1, asked.phase2) });
  };
  // A card is marked as coming soon by the same readiness rules, tested against the current choice
  // of the groups above it. The reason against teams is left off the solo card and off the type
  // already chosen.
  return (
    <div className="bx-stack">
      <RadioGroup title="Who plays">
        {ENTRY_TYPES.map((type) => (
          <RadioCard
            key={type}
            label={ENTRY_TYPE_INFO[type].label}
            line={ENTRY_TYPE_INFO[type].line}
            checked={type === who}
            soon={!hasReadyFormat(type)}
            why={type === who || type === 'solo' ? undefined : whyNoTeams}
            onPick={() => pick({ who: type })}
          />
        ))}
      </RadioGroup>
      <RadioGroup title="First phase">
        {PHASE1_KINDS.map((kind) => (
          <RadioCard
            key={kind}
            label={PHASE1_LABELS[kind]}
            line={firstPhaseText(kind, who)}
            checked={kind === phase1}
            soon={!isPhase1Ready(who, kind)}
            onPick={() => pick({ phase1: kind })}
          />
        ))}
      </RadioGroup>
      {hasSecondPhase(phase1) && (
        <RadioGroup title="Second phase">
          {PHASE2_KINDS.map((kind) => (
            <RadioCard
              key={kind}
              label={PHASE2_LABELS[kind]}
              line={phase2Explanation(kind, phase1)}
              checked={kind === phase2}
              soon={!isFormatReady(who, phase1, kind)}
              onPick={() => pick({ phase2: kind })}
            />
          ))}
        </RadioGroup>
      )}
    </div>
  );
}

/**
 * The children must be an array, because their number becomes part of the class name: a group of
 * two cards gets "desk-cards--2".
 */
function RadioGroup({ title, children }: { title: string; children: ReactNode[] }) {
  return (
    <div role="radiogroup" aria-label={title} className={`desk-cards desk-cards--${children.length}`}>
      <h4 style={{ ...subheadStyle, marginBottom: 'var(--space-2)' }}>{title}</h4>
      <div>{children}</div>
    </div>
  );
}

/**
 * There is no default case: a new kind of first phase then shows up as a type error until it gets
 * its text.
 */
function firstPhaseText(kind: Phase1Kind, who: EntryType): string {
  // Whatever isn't solo is worded as teams, whatever the team size.
  const [each, entries] = who === 'solo' ? ['Everyone', 'players'] : ['Every team', 'teams'];
  switch (kind) {
    case 'swiss':
      return `${each} plays every round, paired against a similar record.`;
    case 'groups':
      return `${who === 'solo' ? 'Players' : 'Teams'} are split into brackets; each plays everyone in its bracket.`;
    case 'single':
      return "One loss and you're out. A straight bracket from the sign-up list; byes go to the top seeds.";
    case 'double':
      return `Two losses to go out — a losers bracket and a grand final (with a reset). Needs exactly 4, 8, 16, 32 or 64 ${entries}.`;
  }
}
