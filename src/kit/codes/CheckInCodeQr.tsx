/*
 * Shows a code as a small QR button and, after a tap, as a full-screen overlay. Opening pushes a
 * history entry, so that Back takes away that entry and not the page; closing by a tap goes back
 * over the same entry, so that none is left behind. `pushed` tells whether the entry is still to
 * be removed, and both ways of closing clear it. The large code gets its side from
 * useFullscreenQrSize, which measures while the overlay is open.
 */
import { useEffect, useRef, useState, type CSSProperties } from 'react';
import { Overlay } from '../dialogs/Overlay';
import { QR_INK, QrCanvas } from './QrCanvas';

const viewStyle: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 'var(--space-3)',
  width: '100%',
  height: '100%',
  padding: 'var(--space-4)',
  paddingTop: 'calc(var(--space-4) + env(safe-area-inset-top))',
  paddingBottom: 'calc(var(--space-4) + env(safe-area-inset-bottom))',
  border: 0,
  background: '#FFFFFF',
  color: QR_INK,
  outline: 'none',
  cursor: 'pointer',
};

type CheckInCodeQrProps = { code?: string | null; size?: number; label?: string };

/** A player's check-in code; a tap shows it as large as the phone allows, and Back or another tap closes it. */
export function CheckInCodeQr({ code, size = 116, label = 'Show my check-in code full screen' }: CheckInCodeQrProps) {
  const [open, setOpen] = useState(false);
  // A ref, since nothing drawn depends on it and the handlers need its newest value at once, not
  // after a render.
  const pushed = useRef(false);
  const fullSize = useFullscreenQrSize(open);

  // This also runs after the history.back() in close(); by then both values are false and nothing
  // changes.
  useEffect(() => {
    const popped = () => {
      pushed.current = false;
      setOpen(false);
    };
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, []);

  const show = () => {
    try {
      // On top of what the page keeps there: a reload leads back to the same place.
      history.pushState({ ...history.state, kvtJoinQr: true }, '');
      pushed.current = true;
    } catch {
      // Some browsers refuse; the code shows all the same.
    }
    setOpen(true);
  };
  const close = () => {
    setOpen(false);
    // Without an entry of its own, because pushState was refused or Back has already removed it,
    // going back would leave the page.
    if (!pushed.current) return;
    // Cleared before going back, because popstate comes later: a quick second tap stops at the
    // check above and does not go back twice.
    pushed.current = false;
    try {
      // The mark shows that the current entry is the one pushed by show(); any other entry is left
      // alone.
      if ((history.state as { kvtJoinQr?: boolean } | null)?.kvtJoinQr) history.back();
    } catch {
      // As above.
    }
  };

  // Stands below the hooks, which React needs in the same order in every render, with or without a
  // code.
  if (!code) return null;
  return (
    <>
      <button
        type="button"
        aria-label={label}
        onClick={show}
        style={{
          display: 'inline-block',
          padding: 0,
          border: 0,
          borderRadius: 'var(--radius-md)',
          background: 'none',
          cursor: 'pointer',
        }}
      >
        <QrCanvas text={code} size={size} margin={2} level="L" />
      </button>
      {open && (
        <Overlay label="Your check-in code" layer={90} escapeCloses style={{ padding: 0 }} onClose={close}>
          <button type="button" onClick={close} style={viewStyle}>
            <QrCanvas text={code} size={fullSize} margin={2} level="L" />
            <span style={{ font: 'var(--text-2xl)/1.2 var(--font-mono)', letterSpacing: '0.12em' }}>{code}</span>
            <span style={{ color: '#4B5563', fontSize: 'var(--text-sm)' }}>
              Hold this up at the desk · tap anywhere to close
            </span>
            <span style={{ color: '#6B7280', fontSize: 'var(--text-xs)' }}>
              Turn your screen brightness up if it won't scan
            </span>
          </button>
        </Overlay>
      )}
    </>
  );
}

/** The side of the full-screen code in px, kept up to date while it is open. */
export function useFullscreenQrSize(open: boolean): number {
  const [side, setSide] = useState(280);
  useEffect(() => {
    if (!open) return;
    const measure = () => {
      // A window of 390 by 844 gives min(327.6, 506.4, 460), so 328. One of 800 by 300 gives 180,
      // which is raised to 200.
      setSide(Math.max(200, Math.round(Math.min(0.84 * window.innerWidth, 0.6 * window.innerHeight, 460))));
    };
    // Opening fires no resize event, so the first size has to be taken here; until then the side
    // is 280 or that of the last opening.
    measure();
    window.addEventListener('resize', measure);
    window.addEventListener('orientationchange', measure);
    return () => {
      window.removeEventListener('resize', measure);
      window.removeEventListener('orientationchange', measure);
    };
  }, [open]);
  return side;
}
