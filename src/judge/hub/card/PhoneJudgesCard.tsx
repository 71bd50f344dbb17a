/*
 * Draws the state of phone judging for one event: warnings first, then how judges join, the QR
 * with its address choice, the connected judges and, outside the app, a backup button. What it
 * shows comes from the view handed down by the parent, the join link that belongs to the panel,
 * and the storage health of the desk's device. The card holds no state itself. A takeover goes
 * back to the parent through onTakeOver, while mode and address choices go to the link object,
 * which the card watches for its next snapshot.
 */
import { useSyncExternalStore, type ReactNode } from 'react';
import type { TournamentSession } from '../../../desk/store/deskStore';
import { exportEventBackup } from '../../../desk/store/device/eventBackup';
import { deskOfPage } from '../../../desk/store/useTournament';
import { Button } from '../../../kit/controls/Button';
import { useOnline } from '../../../kit/hooks/useOnline';
import { Card } from '../../../kit/layout/Card';
import { isInApp } from '../../../platform/isInApp';
import type { OpenJudgesPanel } from '../panel/openJudgesPanel';
import type { JudgesView } from '../panel/startJudgesPanel';
import { ConnectedJudges } from './ConnectedJudges';
import { JudgeQrCard } from './JudgeQrCard';
import {
  adoptedText,
  elsewhereText,
  NO_KEY,
  OLD_PAGE,
  ORPHAN,
  ORPHAN_BUTTON,
  OTHER_CONSOLE,
  otherLaptopsText,
  storageText,
} from './judgesCardTexts';
import { LiveBoardToggle } from './LiveBoardToggle';
import { QrModeChooser } from './QrModeChooser';
import { useJoinLink } from './useJoinLink';

type PhoneJudgesCardProps = {
  /**
   * The card reads just its join link and its judge key. Without a key the card still shows the QR
   * area, but warns that phones can watch and not score.
   */
  panel: OpenJudgesPanel;
  /**
   * A snapshot that the parent has already subscribed to, so this card and the alerts over the
   * other tabs are drawn from the same state.
   */
  view: JudgesView;
  session: TournamentSession;
  /**
   * Carries no name or hash: the parent takes the orphan from its own view, asks for confirmation
   * and reports a refusal.
   */
  onTakeOver: () => void;
};

/** Who judges, who can't, and the code that lets the next one in. */
export function PhoneJudgesCard({ panel, view, session, onTakeOver }: PhoneJudgesCardProps) {
  const event = session.tournament;
  // One object with both the current snapshot and the link's own members, such as chooseAddress
  // and refresh. The hook spreads the link last, so on an equal name the link's member wins.
  const link = useJoinLink(panel.joinLink);
  // Sync trouble counts as offline even while useOnline returns true. The hook has to stay on the
  // left of the &&: on the right it would be skipped in some renders, which breaks React's rule
  // that hooks run in the same order each time.
  const isOnline = useOnline() && session.syncTroubleSince === null;
  const { device } = deskOfPage();
  // React compares snapshots by identity, so getHealth has to return the same object until
  // something changes; a fresh one on each call would make the card render again without end.
  const { persisted } = useSyncExternalStore(device.subscribeHealth, device.getHealth);
  // Counts such as otherLaptops.length are compared with 0 below, not used bare, because React
  // prints a bare 0 as text. Such a text would also keep the alerts row from matching the sheet's
  // :empty rule, which hides it when no warning applies. A teamSize of 4 puts "4v4 team event:" in
  // front and makes the sentence go on with a small "each".
  const { teamSize, otherLaptops, noKey, oldPage, lineup } = view;

  return (
    <Card title="Phone judges">
      <div className="kvt-judges">
        <div className="kvt-judges__alerts">
          {otherLaptops.length > 0 && <Alert>{otherLaptopsText(otherLaptops, view.isOwnHub, view.ownLabel)}</Alert>}
          {view.otherConsole === 'other' && <p className="kvt-judges__note">{OTHER_CONSOLE}</p>}
          {view.elsewhere > 0 && <p className="kvt-judges__note">{elsewhereText(view.elsewhere, view.isLongAbsent)}</p>}
          {view.orphan && (
            <Alert>
              {ORPHAN(view.orphan.name)}
              <Button variant="secondary" size="sm" onClick={onTakeOver}>
                {ORPHAN_BUTTON}
              </Button>
            </Alert>
          )}
          {view.adopted > 0 && <p className="kvt-judges__note">{adoptedText(view.adopted)}</p>}
          {!panel.judgeKey && (
            <Alert>
              ⚠ This browser keeps nothing for this site, so this laptop has no judge key: phones can watch, but not
              score. Allow site storage for this page, then reload it.
            </Alert>
          )}
          {link.isOnNoWifi && (
            <Alert>
              ⚠ This laptop is on no Wi-Fi, so phones can't reach it. Connect it to the Wi-Fi that the judges use, or
              start its hotspot: the QR follows by itself.
            </Alert>
          )}
        </div>
        <div className="bx-stack bx-stack--tight kvt-judges__about">
          <p className="kvt-judges__how">
            {teamSize && (
              <b>
                {teamSize}v{teamSize} team event:{' '}
              </b>
            )}
            {teamSize ? 'each' : 'Each'} judge <b>scans this QR</b> — in the <b>Korvanta app</b> with{' '}
            <b>“Judge a match”</b>, or with the <b>phone's camera</b> (it opens in the browser). Both score live
            {teamSize && ' with the team scorer (lineups, boards, battles)'} — no login needed. Their taps land here +
            on the live feed instantly. Keep this event open on your laptop.
          </p>
          <p className="bx-hint">
            🔒 The QR carries this event’s judge key — typing the code alone lets a phone watch, but not score. The key
            belongs to <b>this laptop</b>: if you run judging from a different one, judges must scan its QR again. The
            QR stays hidden until you tap <b>Show judge QR</b> and hides itself after a minute or when you leave this
            tab — never project, stream or mirror it.
          </p>
          {teamSize && (
            <LiveBoardToggle
              tid={event.id}
              liveNow={session.liveNow}
              otherJudging={view.isServed && view.isOtherServing}
            />
          )}
          {noKey && <Alert>{NO_KEY(noKey.name)}</Alert>}
          {oldPage && <Alert>{OLD_PAGE(oldPage)}</Alert>}
          {lineup && <Alert>⚠️ {lineup.text}</Alert>}
          {link.isChoice && <QrModeChooser link={link} isOnline={isOnline} />}
        </div>
        <div className="kvt-judges__side">
          {(!link.isChoice || link.mode === 'app' || link.address) && (
            <JudgeQrCard
              judgeUrl={link.url}
              code={link.code}
              ips={link.addresses}
              ipIdx={link.addressIndex}
              onIp={link.chooseAddress}
            />
          )}
          {view.ownLabel && (
            <p className="bx-hint">
              This laptop: <b className="kvt-judges__label">Laptop {view.ownLabel}</b>
            </p>
          )}
        </div>
        <ConnectedJudges event={event} view={view} isWifiCounted={link.isChoice} isOnline={isOnline} />
        {!isInApp && (
          <div className="bx-row kvt-judges__backup">
            <Button
              variant="outline"
              size="sm"
              title="Download this event's full record (every result and tap) as a file. Changes nothing."
              onClick={exportEventBackup}
            >
              Save event backup
            </Button>
            <span className="bx-hint">At every round end, onto a USB stick.{storageText(persisted)}</span>
          </div>
        )}
      </div>
    </Card>
  );
}

/**
 * The alert role makes screen readers announce the box when it appears; the milder notes above are
 * plain paragraphs without it. Being a const, it is set only after the card function is defined,
 * which works because the card first runs when React renders it.
 */
const Alert = ({ children }: { children: ReactNode }) => (
  <div role="alert" className="kvt-judges__alert">
    {children}
  </div>
);
