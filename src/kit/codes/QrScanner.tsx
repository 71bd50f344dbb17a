/*
 * Shows the camera picture with an aiming frame and hands the text of the first QR code found to
 * the caller. The component holds the video element and the error text; scanVideo does the work
 * outside React, from asking for the camera through loading the decoder to reading frame after
 * frame. It returns its own stop function, which the effect uses as cleanup, so unmounting turns
 * the camera off. A failure stops the scan and puts a message in place of the video.
 */
import { useEffect, useRef, useState, type CSSProperties } from 'react';
import { Button } from '../controls/Button';
import { mutedTextStyle } from '../style/styleTokens';

const NO_CAMERA = 'This device has no camera access. Enter the code instead.';
const CAMERA_BLOCKED = 'Camera blocked. Allow camera access, or enter the code instead.';
const NO_DECODER = 'The scanner did not load. Check the connection, or enter the code instead.';

const viewportStyle: CSSProperties = {
  position: 'relative',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  aspectRatio: '1',
  // On a phone that lies on its side all of the frame has to be in view.
  width: 'min(100%, calc(var(--screen-height) * 0.6))',
  margin: '0 auto',
  overflow: 'hidden',
  borderRadius: 'var(--radius-lg)',
  background: '#000',
};

const aimStyle: CSSProperties = {
  position: 'absolute',
  inset: '18%',
  border: '2px solid var(--accent)',
  borderRadius: 'var(--radius-md)',
  boxShadow: '0 0 0 100vmax rgb(0 0 0 / 45%)',
};

type QrScannerProps = {
  /** Called once, with the first code read; then the caller takes the scanner away. */
  onResult: (text: string) => void;
  onClose: () => void;
  caption?: string;
  closeLabel?: string;
  /** What to do on a page that gets no camera. */
  noCamera?: string | null;
};

export function QrScanner({
  onResult,
  onClose,
  caption = "Point at the organizer's judge QR.",
  closeLabel = 'Enter code instead',
  noCamera,
}: QrScannerProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [error, setError] = useState<string | null>(null);
  // The scan starts once and outlives many renders. Through this ref it reaches the newest
  // `onResult`, so a caller that passes a new function each time does not restart the camera.
  const report = useRef(onResult);
  useEffect(() => {
    report.current = onResult;
  });

  useEffect(() => scanVideo(video, (text) => report.current(text), setError), []);

  return (
    <div className="bx-stack" style={{ gap: 'var(--space-3)' }}>
      <div style={viewportStyle}>
        {error ? (
          <p
            role="alert"
            style={{
              margin: 0,
              maxWidth: 280,
              color: 'var(--text-2)',
              fontSize: 'var(--text-sm)',
              textAlign: 'center',
            }}
          >
            {error === NO_CAMERA ? (noCamera ?? error) : error}
          </p>
        ) : (
          <>
            <video
              ref={video}
              muted
              playsInline
              style={{ position: 'absolute', width: '100%', height: '100%', objectFit: 'cover' }}
            />
            <div style={aimStyle} />
          </>
        )}
      </div>
      <p style={{ ...mutedTextStyle, textAlign: 'center', visibility: error ? 'hidden' : undefined }}>{caption}</p>
      <Button type="button" variant="ghost" block onClick={onClose}>
        {closeLabel}
      </Button>
    </div>
  );
}

/** Reads the camera until a code is found or the returned function is called. */
function scanVideo(
  video: { current: HTMLVideoElement | null },
  onResult: (text: string) => void,
  onError: (text: string) => void,
): () => void {
  // Shared by all steps below. A promise can't be called off, so what comes after a wait looks
  // here to see whether the scanner is already gone.
  let stopped = false;
  let stream: MediaStream | null = null;
  let frame = 0;

  const stop = () => {
    stopped = true;
    cancelAnimationFrame(frame);
    stream?.getTracks().forEach((track) => track.stop());
  };
  // The flag is read before stop() sets it; the other way round no error would be shown. After an
  // unmount the failure stays silent.
  const fail = (text: string) => {
    if (!stopped) onError(text);
    stop();
  };

  const start = async () => {
    // Absent too on a page that was opened by an address of the Wi-Fi.
    if (!navigator.mediaDevices?.getUserMedia) return fail(NO_CAMERA);
    // Starts loading before the camera is asked for, so both waits overlap. A failed load becomes
    // null here and is reported below as NO_DECODER, not as a blocked camera.
    const decoder = import('jsqr').catch(() => null);
    try {
      stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: { ideal: 'environment' } } });
      // If the scanner was closed while the browser asked for permission, stop() ran before there
      // was a stream. Calling it again ends the tracks that have just arrived.
      if (stopped || !video.current) return stop();
      video.current.srcObject = stream;
      await video.current.play();
    } catch {
      // A refused play() ends up here too, not just a refused camera.
      return fail(CAMERA_BLOCKED);
    }
    const decode = (await decoder)?.default;
    if (!decode) return fail(NO_DECODER);

    const pixels = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
    // One pass per animation frame. The next is requested after this one has finished decoding, so
    // passes don't overlap, and a video that has no size or data yet is simply tried again.
    const next = () => {
      if (stopped || !video.current) return;
      const { videoWidth: width, videoHeight: height, readyState } = video.current;
      if (pixels && width && height && readyState >= HTMLMediaElement.HAVE_ENOUGH_DATA) {
        // The canvas takes the size of the camera picture, not of the element on screen, so the
        // pixels match the width and height given to the decoder.
        pixels.canvas.width = width;
        pixels.canvas.height = height;
        pixels.drawImage(video.current, 0, 0);
        const { data } = pixels.getImageData(0, 0, width, height);
        // Looks for dark codes on a light ground and skips the second try with inverted colours,
        // which would cost time in each frame. A hit returns without requesting another frame, so
        // `onResult` is called once.
        const text = decode(data, width, height, { inversionAttempts: 'dontInvert' })?.data;
        // The camera stays on until the caller takes the scanner away: no black flash before the next screen.
        if (text) return onResult(text);
      }
      frame = requestAnimationFrame(next);
    };
    next();
  };
  void start();
  return stop;
}
