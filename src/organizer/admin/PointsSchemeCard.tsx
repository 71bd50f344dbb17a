/*
 * Edits the platform's points scheme, one numeric field for each entry of SCHEME_FIELDS. Only
 * changed fields are kept, as text, and laid over the stored scheme for display. Saving reads the
 * scheme again, checks the edits against it, and writes the fresh scheme with the edits applied.
 * The rules for values and conflicts are in pointsScheme; this card decides the order in which
 * they are used.
 */
import { useEffect, useState } from 'react';
import { adminSetPointsScheme, fetchPointsScheme } from '../../backend/communities/seasonPoints';
import { Button } from '../../kit/controls/Button';
import { TextField } from '../../kit/fields/TextField';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';
import {
  applySchemeEdits,
  checkSchemeEdits,
  isWholeNumber,
  SCHEME_FIELDS,
  schemeValue,
  type SchemeEdits,
  type SchemeKey,
} from './pointsScheme';

/** What places and titles pay in season points, everywhere. */
export function PointsSchemeCard() {
  const scheme = useRead(fetchPointsScheme);
  // Texts and not numbers, so that a wrong entry stays visible with its error. A key is here only
  // while its text differs from the stored value, which is why an empty object means there is
  // nothing to save.
  const [edits, setEdits] = useState<SchemeEdits>({});
  const [isSaved, setSaved] = useState(false);
  const { busy, error, run } = useAction();
  const { data: stored } = scheme;

  // Takes the badge away after two seconds. The cleanup stops the timer if the card goes away
  // first.
  useEffect(() => {
    if (!isSaved) return;
    const timer = setTimeout(() => setSaved(false), 2000);
    return () => clearTimeout(timer);
  }, [isSaved]);

  // Tidies the typed text before keeping it: "007" becomes "7", "0" stays "0" because no digit
  // follows, and "" becomes "0". "0.5" is left as it is.
  function edit(key: SchemeKey, typed: string) {
    // Splits off this field's earlier edit, so that it can be either replaced or dropped.
    const { [key]: _, ...others } = edits;
    // An emptied field counts as 0, and what is typed next takes its place.
    const text = typed.trim().replace(/^0+(?=\d)/, '') || '0';
    // Typed back to what it was, it is no change: another administrator's may stand there by now.
    setEdits(stored !== undefined && text === String(schemeValue(stored, key)) ? others : { ...others, [key]: text });
  }

  async function save() {
    const done = await run(
      'save',
      async () => {
        // Another administrator may have changed something since this card was read.
        const now = await fetchPointsScheme();
        // Shows the fresh values at once, even if the check below stops the save. The variable
        // stored still has the scheme from when the save began.
        scheme.setData(() => now);
        // Compares what the administrator saw with what is there now. It has to run before the
        // write, so that a throw leaves the scheme as it is.
        checkSchemeEdits(edits, stored ?? null, now);
        // The edits go onto the fresh scheme, not the one read earlier; otherwise fields that
        // somebody else changed meanwhile would be set back.
        const next = applySchemeEdits(now, edits);
        await adminSetPointsScheme(next);
        // Shows what was just written, without reading it once more.
        scheme.setData(() => next);
      },
      'Could not save',
    );
    if (!done) return;
    // Now that the stored scheme contains the edits, the fields keep their values when these are
    // dropped.
    setEdits({});
    setSaved(true);
  }

  return (
    <Card title="Admin · Season points scheme">
      <form
        className="bx-stack"
        onSubmit={(event) => {
          event.preventDefault();
          void save();
        }}
      >
        <p style={hintTextStyle}>
          The <strong>platform-wide</strong> points every ranked event awards — fixed for all communities so rankings
          share one scale. Points <strong>stack</strong> (e.g. champion + Swiss King). Communities can only pick their
          own seasons, not these values.
        </p>
        <ReadTrouble read={scheme} text="Couldn't read the scheme — check your connection." />
        <div className="org-numbers">
          {SCHEME_FIELDS.map(({ key, label, ...more }) => {
            // What is typed goes before what is stored. Until the scheme is read the field is
            // empty and disabled, so an unknown value isn't taken for 0.
            const text = edits[key] ?? (stored === undefined ? '' : String(schemeValue(stored, key)));
            return (
              <TextField
                key={key}
                label={label}
                hint={'hint' in more && more.hint}
                error={edits[key] !== undefined && !isWholeNumber(text) && 'Whole numbers only'}
                mono
                inputMode="numeric"
                value={text}
                disabled={stored === undefined || busy !== null}
                onChange={(event) => edit(key, event.target.value)}
              />
            );
          })}
        </div>
        <ErrorLine>{error}</ErrorLine>
        <div className="bx-row">
          <Button
            type="submit"
            disabled={busy !== null || Object.keys(edits).length === 0 || !Object.values(edits).every(isWholeNumber)}
          >
            {busy ? 'Saving…' : 'Save global scheme'}
          </Button>
          {isSaved && <Badge tone="win">Saved</Badge>}
        </div>
      </form>
    </Card>
  );
}
