/*
 * Lets the desk choose which page the judge QR opens, and explains what that choice means for
 * phones with and without internet. The choice lives in the link: a click calls chooseMode, and
 * the buttons and hints follow link.mode.
 */
import { Button } from '../../../kit/controls/Button';
import type { QrMode } from '../panel/joinLink';
import type { useJoinLink } from './useJoinLink';

/**
 * The order here is the order on screen. The first item of a pair is compared with link.mode and
 * passed to chooseMode; the second is only the label.
 */
const MODES: [QrMode, string][] = [
  ['app', 'App — Wi-Fi + internet (floating scorer)'],
  ['wifi', 'Browser only — Wi-Fi'],
];

/**
 * Taken from the hook's return type, so a change there shows up here at compile time. The import
 * is type-only and loads nothing at run time.
 */
type QrModeChooserProps = { link: ReturnType<typeof useJoinLink>; isOnline: boolean };

/** A console from the internet beside a hub on this laptop: the QR leads phones to one or to the other. */
export function QrModeChooser({ link, isOnline }: QrModeChooserProps) {
  // In wifi mode a known address gives the direct-reach hint, and a missing one gives the search
  // row with its retry button. On no Wi-Fi neither appears, because the card already shows an
  // alert for that.
  const { mode, namesHall, address } = link;
  return (
    <div className="bx-stack bx-stack--tight">
      <div role="radiogroup" aria-label="Which judge page the QR opens" className="kvt-judges__modes">
        {MODES.map(([id, label]) => (
          <label key={id}>
            <input type="radio" name="judge-qr" checked={mode === id} onChange={() => link.chooseMode(id)} />
            {label}
          </label>
        ))}
      </div>
      {!isOnline && mode === 'app' && <OfflineAdvice link={link} />}
      {mode === 'app' && (
        <p className="bx-hint">
          Judges scan it INSIDE the Korvanta app (“Judge a match”) — the floating scorer works. Their scores reach this
          laptop over{' '}
          {namesHall
            ? 'its Wi-Fi AND the internet, whichever works — with no internet too, while their phones are on this laptop’s Wi-Fi.'
            : 'the internet.'}
        </p>
      )}
      {mode === 'wifi' && address && (
        <p className="bx-hint">
          For judges in a phone BROWSER: phones on this laptop's Wi-Fi reach it directly ({address}) — works with NO
          internet. The floating scorer does not run on this page: judges score in the page itself.
        </p>
      )}
      {mode === 'wifi' && !address && !link.isOnNoWifi && (
        <div className="bx-row">
          <span className="bx-hint">Looking for the hub kit on this laptop…</span>
          <Button variant="secondary" size="sm" onClick={link.refresh}>
            Find it again
          </Button>
        </div>
      )}
    </div>
  );
}

function OfflineAdvice({ link }: Pick<QrModeChooserProps, 'link'>) {
  // With namesHall set, phones that opened the judge page earlier still get through over Wi-Fi, so
  // a milder hint is enough and the function ends here.
  if (link.namesHall) {
    return (
      <p className="bx-hint">
        No internet — phones that already opened “Judge a match” online today keep scoring over this laptop’s Wi-Fi with
        this QR. A phone joining now: use “Browser only — Wi-Fi”. Every phone must be on this laptop’s Wi-Fi.
      </p>
    );
  }
  // Reached only without namesHall, where app mode depends on the internet. An old hub adds the
  // advice to repack it; only the bold sentence is announced as an alert.
  return (
    <p className="bx-hint">
      <b role="alert">No internet — use “Browser only — Wi-Fi”.</b> A judge who scans this QR now cannot reach this
      laptop until the internet is back (their scores stay saved on the phone).
      {link.isOldHub &&
        ' This hub kit is older than the console — repack it from the current console for the app’s Wi-Fi path.'}
    </p>
  );
}
