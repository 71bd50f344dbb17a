/*
 * Shows the judge whether the scorer can float over the camera, and what is left to do. The
 * phone's overlay status and the `on` prop together pick one of three cards: unsupported, on, or
 * off with the setup steps. The card keeps no switch state of its own; it reports changes through
 * `onChange` and opens the phone's settings through the platform API. Coming back from those
 * settings makes the page visible again, which reads the status anew.
 */
import { useEffect, useState, type ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { hintTextStyle, positiveTextStyle, textButtonStyle } from '../../../kit/style/styleTokens';
import { floatingScorerApi, type OverlayStatus } from '../../../platform/floatingScorer';

/** Read again whenever the judge comes back from the phone's settings. */
function useOverlayStatus(): OverlayStatus | null {
  // Null until the first answer arrives; the card renders nothing until then.
  const [status, setStatus] = useState<OverlayStatus | null>(null);
  useEffect(() => {
    // The status arrives asynchronously, so an answer that comes after unmounting has to be
    // dropped.
    let isShown = true;
    const read = () => {
      // The event fires on leaving the page as well, when the judge has not changed anything yet.
      if (document.visibilityState !== 'visible') return;
      void floatingScorerApi.status().then((found) => isShown && setStatus(found));
    };
    // The event reports changes only, so the first status has to be asked for here.
    read();
    document.addEventListener('visibilitychange', read);
    return () => {
      isShown = false;
      document.removeEventListener('visibilitychange', read);
    };
  }, []);
  return status;
}

/**
 * Nobody waits for the result; what the judge changed shows up through the status read on return.
 */
const openSettings = (which: 'overlay' | 'popups' | 'app') => void floatingScorerApi.openSettings(which);

type FloatingScorerCardProps = { on: boolean; onChange: (on: boolean) => void };

/** On the match list: the switch, and the way through the phone's settings. */
export function FloatingScorerCard({ on, onChange }: FloatingScorerCardProps) {
  const status = useOverlayStatus();
  if (!status) return null;
  const { supported, granted, maker, reason } = status;
  // The switch alone is not enough. With `on` true but the permission missing, the badge says OFF
  // and the card keeps showing the setup steps, with “Turn off” in place of “Turn on”.
  const isOn = on && granted && supported;
  // The maker's spelling may vary in case, hence the `i` flag. It only changes wording: Samsung
  // phones name the setting differently.
  const isSamsung = /samsung/i.test(maker);
  const badge = <Badge tone={isOn ? 'win' : 'neutral'}>{isOn ? 'ON' : 'OFF'}</Badge>;

  if (!supported) {
    // Any other reason, or none, falls back to the Android version text.
    const why = reason === 'go-device' ? 'Android Go phones don’t allow it' : 'it needs Android 8 or newer';
    return (
      <Card title="📲 Floating scorer" action={badge}>
        This phone can’t float the scorer over the camera ({why}). Score in the app as usual.
      </Card>
    );
  }
  // From here on the phone supports floating, so what is left to tell apart is the permission and
  // the switch.
  if (isOn) {
    return (
      <Card title="📲 Floating scorer" action={badge}>
        <div className="bx-stack">
          <p>
            Open a match, then switch to your camera — the scorer floats over it. Confirm the result here when someone
            wins.
          </p>
          <Button type="button" variant="secondary" block onClick={() => onChange(false)}>
            Turn off
          </Button>
          <Tips maker={maker} />
        </div>
      </Card>
    );
  }
  return (
    <Card title="📲 Floating scorer" action={badge}>
      <div className="bx-stack">
        <p>
          Score while you film. Open a match here, then switch to your camera: a small Korvanta button floats over it.
          Tap it to score finishes without leaving the camera. Every tap goes through this judge screen — exactly like
          tapping here — and shows ✓ only once it has been sent. When someone wins, the button brings you back here to
          confirm the result.
        </p>
        {granted ? (
          <p style={positiveTextStyle}>✓ “Display over other apps” is allowed.</p>
        ) : (
          <>
            <p>
              It needs one phone setting: “Display over other apps”{isSamsung && ' (“Appear on top”)'} for Korvanta.
              Turn it on, then come back here.
            </p>
            <Button type="button" variant={on ? 'primary' : 'secondary'} block onClick={() => openSettings('overlay')}>
              Open the setting
            </Button>
            <p style={hintTextStyle}>
              Android says “App was denied access”? Open App info, tap ⋮ (top right) → Allow restricted settings, then
              press Open the setting again.
            </p>
            <Button type="button" variant="ghost" block onClick={() => openSettings('app')}>
              Open App info
            </Button>
          </>
        )}
        {on ? (
          <Button type="button" variant="secondary" block onClick={() => onChange(false)}>
            Turn off
          </Button>
        ) : (
          <Button
            type="button"
            block
            onClick={() => {
              // Switched on before leaving for the settings, so that granting the permission is
              // the last step: on return the status is read again and the card turns to ON by
              // itself. With the permission already there, the settings stay closed.
              onChange(true);
              if (!granted) openSettings('overlay');
            }}
          >
            Turn on the floating scorer
          </Button>
        )}
        <Tips maker={maker} />
      </div>
    </Card>
  );
}

/**
 * Folded away at first. The maker decides which tips appear: Xiaomi, Redmi and Poco phones get two
 * more, Samsung phones one, and the last three are for all phones.
 */
function Tips({ maker }: { maker: string }) {
  // Kept per mounted instance. The ON and OFF cards are separate branches with different content
  // around the tips, so the state belongs to this component and not to the card.
  const [isOpen, setOpen] = useState(false);
  const isSamsung = /samsung/i.test(maker);
  return (
    <>
      <button type="button" style={{ ...textButtonStyle, alignSelf: 'flex-start' }} onClick={() => setOpen(!isOpen)}>
        {isOpen ? 'Hide phone tips' : 'Phone tips'}
      </button>
      {isOpen && (
        <ul className="bx-stack bx-stack--tight" style={{ margin: 0, paddingLeft: 18 }}>
          {/xiaomi|redmi|poco/i.test(maker) && (
            <>
              <Tip action="Open it" onAction={() => openSettings('popups')}>
                Other permissions → “Display pop-up windows while running in background” → Allow.
              </Tip>
              <Tip>Autostart → on, and lock Korvanta in recent apps (pull its card down).</Tip>
            </>
          )}
          {isSamsung && <Tip>On Samsung the setting is called “Appear on top”.</Tip>}
          <Tip action="App settings" onAction={() => openSettings('app')}>
            Battery → “No restrictions” {isSamsung && '(“Unrestricted”) '}so the phone doesn’t pause Korvanta while you
            film.
          </Tip>
          <Tip>The switch is greyed out? App info → ⋮ (top right) → Allow restricted settings, then try again.</Tip>
          <Tip>Unlock the phone before opening the camera — the scorer can’t show over the lock screen.</Tip>
        </ul>
      )}
    </>
  );
}

/**
 * `action` is the button's label; without it the tip is plain text and `onAction` has no effect.
 */
type TipProps = { children: ReactNode; action?: string; onAction?: () => void };

function Tip({ children, action, onAction }: TipProps) {
  return (
    <li>
      {children}
      {action && (
        <button type="button" style={textButtonStyle} onClick={onAction}>
          {action}
        </button>
      )}
    </li>
  );
}
