import { useEffect, useRef, useState } from 'react';
import { ownCameraHint } from '../../judge/channel/ownCameraHint';
import { resolveJudgeLink } from '../../judge/channel/resolveJudgeLink';
import { QrScanner } from '../../kit/codes/QrScanner';
import { FullSheet } from './FullSheet';

/** From the organizer's judge QR to the judge's screens, where a code that can't be read is typed. */
export default function JudgeQrSheet({ onClose, onJudge }: { onClose: () => void; onJudge: (code: string) => void }) {
  const [isProbing, setProbing] = useState(false);
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);

  async function open(text: string) {
    const found = await resolveJudgeLink(text, { onProbe: () => setProbing(true) }).catch(() => null);
    if (!isOpen.current) return;
    // As the judge's screens do, the other page takes over the scanner's entry.
    if (found?.go === 'nav') location.replace(found.url);
    else onJudge(found?.go === 'join' ? found.code : '');
  }

  return (
    <FullSheet title="Judge a match" onClose={onClose}>
      {isProbing ? (
        <output>Connecting to the laptop’s Wi-Fi…</output>
      ) : (
        <QrScanner noCamera={ownCameraHint()} onResult={(text) => void open(text)} onClose={() => onJudge('')} />
      )}
    </FullSheet>
  );
}
