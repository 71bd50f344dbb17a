import { useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { canSaveScoring, type ScoringOptions } from './scoringOptions';
import { ScoringOptionsEditor } from './ScoringOptionsEditor';

type ScoringDisclosureProps = {
  value: ScoringOptions;
  onChange: (value: ScoringOptions) => void;
  bracket?: boolean;
};

/** The scoring editor behind a button: most events keep the defaults. */
export function ScoringDisclosure({ value, onChange, bracket = false }: ScoringDisclosureProps) {
  const [open, setOpen] = useState(false);
  const subject = bracket ? 'scoring' : 'scoring & tiebreakers';
  // What blocks the Create button must not be out of sight.
  const shown = open || !canSaveScoring(value);
  return (
    <div className="bx-stack">
      <div>
        <Button type="button" variant="secondary" size="sm" aria-expanded={shown} onClick={() => setOpen(!shown)}>
          {shown ? `Hide ${subject}` : `Advanced ${subject}`}
        </Button>
      </div>
      {shown && <ScoringOptionsEditor value={value} onChange={onChange} bracket={bracket} />}
    </div>
  );
}
