/*
 * Edits finish points, the winning score, champion points, the tiebreaker order and the handling
 * of odd fields. It holds no state of its own: each control builds a new `ScoringOptions` from the
 * `value` it was drawn with and hands it to `onChange`, and the owner must pass that back for the
 * change to show. With `bracket` set, the tiebreaker and odd field sections are left out, but
 * their values stay in the object unchanged.
 */
import type { ReactNode } from 'react';
import { FINISH_TYPES, TIEBREAK_KEYS, type TiebreakKey } from '../../../engine/model/event';
import { FINISH_LABELS, TIEBREAK_LABELS } from '../../../engine/presets/formatChoices';
import { Button } from '../../../kit/controls/Button';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { monoDigitsStyle, subheadStyle } from '../../../kit/style/styleTokens';
import { NumberField } from './NumberField';
import type { ScoringOptions } from './scoringOptions';

type ScoringOptionsEditorProps = {
  value: ScoringOptions;
  onChange: (value: ScoringOptions) => void;
  /** A straight bracket has no standings, so no ties and no odd rounds. */
  bracket?: boolean;
};

export function ScoringOptionsEditor({ value, onChange, bracket = false }: ScoringOptionsEditorProps) {
  const { scoring, tiebreakerChain: chain, championshipPoints, ghostPlayer } = value;
  // `byeAsGhost` shows as on only when it is exactly true. If it is undefined, the switch reads
  // off and the first click sets it to true.
  const { finishPoints, firstTo, byeAsGhost } = scoring;
  // Merges one level deep: a patch replaces whole fields of `scoring`. That is why the finish
  // point fields spread `finishPoints` themselves; a patch with a single finish would drop the
  // points of the others.
  const setScoring = (patch: Partial<typeof scoring>) => onChange({ ...value, scoring: { ...scoring, ...patch } });
  // Replaces the whole chain. Position is priority in the list shown, so the array order is what
  // gets saved.
  const setChain = (tiebreakerChain: TiebreakKey[]) => onChange({ ...value, tiebreakerChain });
  // The keys not in the chain, in the order of `TIEBREAK_KEYS`. Only these can be added, which
  // keeps a key from entering twice; the list items use the key as their React key and need it to
  // be unique. A removed tiebreaker turns up here again and, once added back, goes to the end of
  // the chain.
  const missing = TIEBREAK_KEYS.filter((key) => !chain.includes(key));
  // The score quoted in both hints: the winning score against two less, never below zero. First to
  // 4 gives 4–2, first to 1 gives 1–0 instead of 1–-1.
  const ghostScore = `${firstTo}–${Math.max(0, firstTo - 2)}`;

  // Exchanges two places in a copy, so the array that belongs to the owner isn't changed in place.
  // Both indexes must lie within the chain. The buttons see to that: the first row can't move up
  // and the last can't move down, and in a chain of one both are disabled. Moving row 2 of A, B, C
  // up calls swap(1, 0) and gives B, A, C.
  const swap = (index: number, other: number) => {
    const next = [...chain];
    [next[index], next[other]] = [next[other]!, next[index]!];
    setChain(next);
  };

  return (
    <div className="bx-stack">
      <Section title="Finish points">
        <div className="desk-fields desk-fields--short">
          {FINISH_TYPES.map((finish) => (
            <NumberField
              key={finish}
              label={FINISH_LABELS[finish]}
              value={finishPoints[finish]}
              least={0}
              onChange={(points) => setScoring({ finishPoints: { ...finishPoints, [finish]: points } })}
            />
          ))}
        </div>
      </Section>
      <div className="desk-fields">
        <NumberField
          label="First to (game points)"
          value={firstTo}
          least={1}
          onChange={(points) => setScoring({ firstTo: points })}
        />
        <NumberField
          label="Champion points"
          value={championshipPoints}
          least={0}
          onChange={(points) => onChange({ ...value, championshipPoints: points })}
        />
      </div>
      {!bracket && (
        <>
          <Section title="Tiebreaker order">
            <ol className="desk-chain">
              {chain.map((key, index) => {
                // The name goes into each button's label too, so that a screen reader can tell the
                // arrows of one row from those of the next.
                const label = TIEBREAK_LABELS[key];
                return (
                  <li key={key}>
                    <span style={{ ...monoDigitsStyle, color: 'var(--text-quiet)' }}>{index + 1}.</span>
                    <span style={{ flex: 1, minWidth: 0 }}>{label}</span>
                    <ChainButton
                      label={`Move ${label} up`}
                      disabled={index === 0}
                      onClick={() => swap(index, index - 1)}
                    >
                      ↑
                    </ChainButton>
                    <ChainButton
                      label={`Move ${label} down`}
                      disabled={index === chain.length - 1}
                      onClick={() => swap(index, index + 1)}
                    >
                      ↓
                    </ChainButton>
                    <ChainButton
                      label={`Remove ${label}`}
                      onClick={() => setChain(chain.filter((other) => other !== key))}
                    >
                      ✕
                    </ChainButton>
                  </li>
                );
              })}
            </ol>
            {missing.length > 0 && (
              <div className="bx-row">
                <span className="bx-hint">Add:</span>
                {missing.map((key) => (
                  <OptionChip key={key} onClick={() => setChain([...chain, key])}>
                    + {TIEBREAK_LABELS[key]}
                  </OptionChip>
                ))}
              </div>
            )}
          </Section>
          <Section title="Odd field handling">
            <Switch
              label="Ghost opponent"
              on={ghostPlayer}
              onToggle={() => onChange({ ...value, ghostPlayer: !ghostPlayer })}
            >
              Odd counts get a ghost match (win {ghostScore}) instead of a plain bye.
            </Switch>
            <Switch
              label="Byes score like a ghost"
              on={byeAsGhost === true}
              onToggle={() => setScoring({ byeAsGhost: !byeAsGhost })}
            >
              On by default. Every bye counts {ghostScore} to the paired player instead of 0–0, so an odd field never
              distorts game-point tiebreakers. Applies to byes already played. Turn off for plain 0–0 byes.
            </Switch>
          </Section>
        </>
      )}
    </div>
  );
}

/**
 * A titled group; the heading is an h4 and the spacing applies to whatever is put inside.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section style={{ display: 'flex', flexDirection: 'column', gap: 'var(--space-2)' }}>
      <h4 style={subheadStyle}>{title}</h4>
      {children}
    </section>
  );
}

type ChainButtonProps = { label: string; disabled?: boolean; onClick: () => void; children: string };

/**
 * The visible content is just a symbol, so `label` becomes both the accessible name and the
 * tooltip. The rest, including `disabled` and the symbol itself, passes straight to `Button`.
 */
function ChainButton({ label, ...rest }: ChainButtonProps) {
  return <Button type="button" variant="ghost" size="sm" aria-label={label} title={label} {...rest} />;
}

type SwitchProps = { label: string; on: boolean; onToggle: () => void; children: ReactNode };

/**
 * A button that stays pressed while `on` is true. It keeps no state and passes no new value:
 * `onToggle` has to work out the opposite itself. The children are the hint below it.
 */
function Switch({ label, on, onToggle, children }: SwitchProps) {
  return (
    <div className="desk-switch">
      <Button type="button" size="sm" variant={on ? 'primary' : 'secondary'} aria-pressed={on} onClick={onToggle}>
        {label}: {on ? 'On' : 'Off'}
      </Button>
      <p className="bx-hint">{children}</p>
    </div>
  );
}
