/*
 * Opens the judges panel once the probe for a local hub has settled, and closes it on unmount.
 * OpenPanel then follows the panel's view, passing it to the alerts on whatever tab and to the
 * card only while its tab is visible. Both offer the same takeover, which is confirmed and carried
 * out here.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { TournamentSession } from '../../../desk/store/deskStore';
import { deskOfPage } from '../../../desk/store/useTournament';
import { Card } from '../../../kit/layout/Card';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { holdKeepAwake } from '../../../platform/keepAwake';
import { probeLocalHub } from '../../channel/probeLocalHub';
import { openJudgesPanel, type OpenJudgesPanel } from '../panel/openJudgesPanel';
import { JudgeAlerts } from './JudgeAlerts';
import { ADOPT_REFUSED, adoptQuestion } from './judgesCardTexts';
import { JUDGES_SHEET } from './judgesSheet';
import { PhoneJudgesCard } from './PhoneJudgesCard';

type PhoneJudgesPanelProps = {
  session: TournamentSession;
  /** The judges' tab is open. On the others only alerts come up. */
  visible: boolean;
};

/** Answers judges' phones for as long as the event is open, whatever tab shows. Needs a key: it belongs to one event. */
export function PhoneJudgesPanel({ session, visible }: PhoneJudgesPanelProps) {
  injectStyleOnce('kvt-judges-panel', JUDGES_SHEET);
  // Keeps the session of the first render, so the effect below doesn't close and reopen the panel
  // each time the session changes. The newest session still reaches the card through the props.
  const [first] = useState(session);
  const [panel, setPanel] = useState<OpenJudgesPanel | null>(null);
  useEffect(() => {
    // The probe can settle after the unmount. Without this flag a panel would then open that no
    // cleanup closes.
    let isOver = false;
    // Does nothing until a panel is open, so the cleanup can call it at any time.
    let close = () => {};
    // Which ways lead to the phones is decided once.
    void probeLocalHub().then(() => {
      if (isOver) return;
      const opened = openJudgesPanel(first);
      close = opened.close;
      setPanel(opened);
    });
    return () => {
      isOver = true;
      close();
    };
  }, [first]);
  return panel && <OpenPanel panel={panel} session={session} visible={visible} />;
}

function OpenPanel({ panel, session, visible }: PhoneJudgesPanelProps & { panel: OpenJudgesPanel }) {
  const view = useSyncExternalStore(panel.subscribe, panel.getView);
  useEffect(() => {
    // The effect depends on this flag alone, so other changes of the view don't let go of the
    // keep-awake hold and take it again. React runs the returned release when the flag changes or
    // the panel unmounts.
    if (!view.isActive) return;
    void deskOfPage().device.requestPersistentStorage();
    return holdKeepAwake('hub');
  }, [view.isActive]);

  function takeOver() {
    const { orphan } = view;
    if (!orphan || !window.confirm(adoptQuestion(orphan.name))) return;
    // The hash picks the laptop; the name serves only the question. A falsy result means that
    // nothing was taken over, and the desk is told so.
    if (!panel.takeOver(orphan.hash)) window.alert(ADOPT_REFUSED);
  }

  return (
    <>
      <JudgeAlerts view={view} isCardOpen={visible} onTakeOver={takeOver} />
      {visible &&
        (view.hasRounds ? (
          <PhoneJudgesCard panel={panel} view={view} session={session} onTakeOver={takeOver} />
        ) : (
          <Card title="Phone judges">
            <p className="bx-hint">
              Add your players, then <b>pair the first round</b> — the judge QR appears here once there are matches to
              score, so judges always join a live event.
            </p>
          </Card>
        ))}
    </>
  );
}
