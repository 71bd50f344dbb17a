/*
 * Shows the judge link as a QR code for a limited time, next to the typed code and a button that
 * copies the link. One timestamp, hideAt, drives it: showFor sets it, an effect watches it each
 * second, and setting it to null hides the code. Leaving the window or the tab hides it early. The
 * network address is chosen by the parent, which hands in the matching link.
 */
import { useEffect, useState } from 'react';
import { QrCanvas } from '../../../kit/codes/QrCanvas';
import { Button } from '../../../kit/controls/Button';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { copyText } from '../../../platform/copyText';

const QR_SHOW_MS = 60_000;
/**
 * The furthest ahead that the end can be set, counted from the moment of the press.
 */
const QR_MAX_MS = 300_000;
const COPY_NOTE_MS = 4000;

const COPY_NOTES = {
  ok: 'Copied — it can score, so send it only to a judge.',
  fail: 'Couldn’t copy here — have the judge scan the QR instead.',
};

type JudgeQrCardProps = {
  judgeUrl: string;
  code: string;
  /** The laptop's addresses in the hall, when the QR leads to one of them. */
  ips: string[];
  /**
   * Position in `ips` of the marked address. A chip just reports its index through onIp; the mark
   * moves when the parent passes the new one.
   */
  ipIdx: number;
  onIp: (index: number) => void;
};

/** Whoever scans the code can score: it shows only while somebody stands beside it. */
export function JudgeQrCard({ judgeUrl, code, ips, ipIdx, onIp }: JudgeQrCardProps) {
  // When the code goes away, in milliseconds since the epoch; null means hidden.
  const [hideAt, setHideAt] = useState<number | null>(null);
  // The time as last rendered, refreshed each second while the code shows. In between it is stale,
  // so showFor sets it anew.
  const [now, setNow] = useState(0);
  const [copied, setCopied] = useState<keyof typeof COPY_NOTES | null>(null);
  const isShown = hideAt !== null;
  const left = isShown ? Math.max(0, hideAt - now) : 0;

  // Runs again whenever hideAt changes, so that after "+60 s" the clock compares with the new end,
  // not the old one.
  useEffect(() => {
    if (hideAt === null) return;
    const hide = () => setHideAt(null);
    // The event also fires when the tab comes back into view, hence the check.
    const hideUnseen = () => document.visibilityState === 'hidden' && hide();
    // Compares with the real time instead of counting ticks: a browser that delays the timer makes
    // the code hide late by one tick, not by the sum of the delays.
    const clock = setInterval(() => (Date.now() >= hideAt ? hide() : setNow(Date.now())), 1000);
    window.addEventListener('blur', hide);
    document.addEventListener('visibilitychange', hideUnseen);
    return () => {
      clearInterval(clock);
      window.removeEventListener('blur', hide);
      document.removeEventListener('visibilitychange', hideUnseen);
    };
  }, [hideAt]);

  // The cleanup stops the old timer when another note takes over, which would otherwise be cleared
  // too early.
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(null), COPY_NOTE_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  // `ms` gets the present end, or now if the code is hidden or overdue, and returns the new end.
  // With 40 s left, "+60 s" leads to 100 s; the cap is 300 s from now, and the button is off above
  // 240 s, where a full minute would no longer fit.
  function showFor(ms: (shownUntil: number, time: number) => number) {
    const time = Date.now();
    // Without this the countdown would be reckoned from the last showing, or from 0 at the first,
    // until the next tick.
    setNow(time);
    setHideAt(ms(Math.max(hideAt ?? time, time), time));
  }

  return (
    <div className="kvt-qr">
      {isShown ? (
        <>
          <div className="kvt-qr__code">
            <QrCanvas
              text={judgeUrl}
              size={200}
              label="Judge QR code — scan it with the Korvanta app's Judge a match, or the phone's camera, to score"
            />
          </div>
          <div className="bx-row" style={{ justifyContent: 'center' }}>
            <span className="kvt-qr__time">Hides in {Math.ceil(left / 1000)} s</span>
            <Button
              variant="secondary"
              size="sm"
              title="Keep the QR up for another minute"
              disabled={left > QR_MAX_MS - QR_SHOW_MS}
              onClick={() => showFor((until, time) => Math.min(until + QR_SHOW_MS, time + QR_MAX_MS))}
            >
              +60 s
            </Button>
            <Button variant="secondary" size="sm" onClick={() => setHideAt(null)}>
              Hide now
            </Button>
          </div>
        </>
      ) : (
        <div className="kvt-qr__code kvt-qr__code--hidden">
          <span aria-hidden>🔒</span>
          <Button onClick={() => showFor((_until, time) => time + QR_SHOW_MS)}>Show judge QR</Button>
          <span className="bx-hint">Hidden until judges are ready to scan</span>
        </div>
      )}
      <div className="kvt-qr__typed">
        <span className="bx-hint">{isShown ? 'Or enter code' : 'Join code'}</span>
        <strong>{code}</strong>
      </div>
      <Button
        variant="outline"
        size="sm"
        title="Copies the scoring link (it contains the judge key) without showing it"
        onClick={() => void copyText(judgeUrl).then((isCopied) => setCopied(isCopied ? 'ok' : 'fail'))}
      >
        Copy judge link
      </Button>
      <output className="bx-hint kvt-qr__note">{copied && COPY_NOTES[copied]}</output>
      {isShown && ips.length > 1 && (
        <fieldset className="kvt-qr__addresses">
          <legend className="bx-hint">Judges can't connect? Point the QR at their network:</legend>
          {ips.map((ip, index) => (
            <OptionChip key={ip} active={index === ipIdx} reads onClick={() => onIp(index)}>
              {ip}
            </OptionChip>
          ))}
        </fieldset>
      )}
    </div>
  );
}
