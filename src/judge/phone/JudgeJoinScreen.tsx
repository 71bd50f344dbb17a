/*
 * Lets a judge into an event by a scanned QR code or a typed one. Both ways end in submit, which
 * has resolveJudgeLink read the text and then moves to another address, hands the code to
 * `onJoin`, or shows an error at the text field. The scan button is offered only when
 * ownCameraHint returns nothing, and `isBusy` keeps a second attempt from starting while one runs.
 */
import { lazy, useEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/Button';
import { TextField } from '../../kit/fields/TextField';
import { Card } from '../../kit/layout/Card';
import { LoadGuard } from '../../kit/layout/LoadGuard';
import { hintTextStyle, textButtonStyle } from '../../kit/style/styleTokens';
import { isInApp } from '../../platform/isInApp';
import { setCurrentLanCandidates } from '../channel/lanMemory';
import { ownCameraHint } from '../channel/ownCameraHint';
import { resolveJudgeLink } from '../channel/resolveJudgeLink';
import { JudgeFrame } from './frame/JudgeFrame';
import { goBack, leaveJudging } from './useJudgeBack';

/**
 * The scanner's code is loaded when it is first shown. `lazy` expects a default export, so the
 * named one is wrapped.
 */
const QrScanner = lazy(async () => ({ default: (await import('../../kit/codes/QrScanner')).QrScanner }));

const BAD_CODE = 'That code looks off — ask the organizer for the code shown under the QR.';

export function JudgeJoinScreen({ onJoin }: { onJoin: (code: string) => void }) {
  const [isScanning, setScanning] = useState(false);
  const [isProbing, setProbing] = useState(false);
  const [typed, setTyped] = useState('');
  const [error, setError] = useState<string | null>(null);
  // A ref changes at once, whereas state would keep its old value until the next render, and a
  // second scan result or a press on Join could slip in before that.
  const isBusy = useRef(false);
  const cameraHint = ownCameraHint();
  // The laptop of the event before is not this one's.
  useEffect(() => setCurrentLanCandidates('', []), []);

  async function submit(text: string) {
    // Blank text is ignored without an error. Otherwise the text goes on untrimmed.
    if (isBusy.current || !text.trim()) return;
    isBusy.current = true;
    try {
      const found = await resolveJudgeLink(text, {
        // Runs only if resolving the link takes a probe. The scanner closes and an old error
        // disappears, so the line about connecting stands alone above the form.
        onProbe() {
          setProbing(true);
          setScanning(false);
          setError(null);
        },
      });
      // Leaving by `return` still passes through `finally`, here and after a join.
      if (found.go === 'nav') return location.assign(found.url);
      if (found.go === 'join') return onJoin(found.code);
      // The scanner has to close for the error to be seen: the text field that shows it is not
      // rendered while scanning.
      setScanning(false);
      setError(BAD_CODE);
    } finally {
      // Also reached when resolveJudgeLink throws. Without the reset of `isBusy`, the screen would
      // ignore every later scan and code.
      setProbing(false);
      isBusy.current = false;
    }
  }

  return (
    <JudgeFrame>
      <Card title="Judge a match">
        <div className="bx-stack">
          <p>{cameraHint ?? "Scan the organizer's judge QR to score."} No account needed.</p>
          {isProbing && <output>Connecting to the laptop’s Wi-Fi…</output>}
          {isScanning ? (
            <LoadGuard waiting={<output>Opening the camera…</output>}>
              <QrScanner onResult={(text) => void submit(text)} onClose={() => setScanning(false)} />
            </LoadGuard>
          ) : (
            <>
              {!cameraHint && (
                <Button
                  type="button"
                  size="lg"
                  block
                  onClick={() => {
                    // Otherwise the error of the attempt before would be back at the field once
                    // the scanner is closed.
                    setError(null);
                    setScanning(true);
                  }}
                >
                  📷 Scan QR
                </Button>
              )}
              <div className="kvt-judge__or">OR</div>
              <p style={hintTextStyle}>
                Typing the code below works too, but only for <b>watching</b> — scoring needs the key inside the QR.
              </p>
              <form
                className="bx-stack"
                onSubmit={(event) => {
                  // Without this the browser would send the form itself and load the page anew.
                  event.preventDefault();
                  void submit(typed);
                }}
              >
                <TextField
                  label="Enter code"
                  placeholder="ABC-DEF"
                  mono
                  autoCapitalize="characters"
                  autoComplete="off"
                  spellCheck={false}
                  error={error}
                  value={typed}
                  onChange={(event) => setTyped(event.target.value)}
                />
                <Button variant="secondary" size="lg" block disabled={!typed.trim()}>
                  Join →
                </Button>
              </form>
            </>
          )}
        </div>
      </Card>
      <button
        type="button"
        style={{ ...textButtonStyle, alignSelf: 'center', minHeight: 44 }}
        onClick={() => (isInApp && window.navigation?.canGoBack ? void goBack() : leaveJudging())}
      >
        ← Back to app
      </button>
    </JudgeFrame>
  );
}
