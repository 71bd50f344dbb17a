import { lazy, Suspense, useEffect, useState } from 'react';
import { Overlay } from '../../kit/dialogs/Overlay';
import { CenteredNote } from '../../kit/layout/PageFrame';
import { PATIENCE_MS, siteAnswers, tellUnreachable } from '../../platform/reloadPage';
import { normalizeJudgeCode } from '../channel/judgeLink';
import { forgetJudgeSession, readLastJudgeSession } from '../channel/judgeSession';
import { JudgePage } from './JudgePage';
import { closeScreens } from './useJudgeBack';

export const loadJoinScreen = () => import('./JudgeJoinScreen');
/** Most judges come with a link: for them it loads when there is time, since the next event may find them offline. */
const JudgeJoinScreen = lazy(async () => ({ default: (await loadJoinScreen()).JudgeJoinScreen }));
const LATER_MS = 10_000;

function firstCode(asked: string): string | null {
  const code = normalizeJudgeCode(asked);
  return code.length >= 4 ? code : (readLastJudgeSession()?.code ?? null);
}

/** False: the site answers, but was updated and no longer has this page's files. Null: no answer came in time. */
const findJoinScreen = () =>
  Promise.race([
    loadJoinScreen().then(
      () => true,
      async () => ((await siteAnswers()) ? false : null),
    ),
    new Promise<null>((resolve) => setTimeout(resolve, PATIENCE_MS, null)),
  ]);

/** What a reload opens. */
const keepInAddress = (code: string) => history.replaceState(history.state, '', `/?judge=${code}`);

/** The judge's face of the page: which event, and then its matches. */
export default function JudgeRoute({ initialCode }: { initialCode: string }) {
  const [code, setCode] = useState(() => firstCode(initialCode));
  const [isLeaving, setLeaving] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => void loadJoinScreen().catch(() => {}), LATER_MS);
    return () => clearTimeout(timer);
  }, []);
  const join = (next: string) => {
    keepInAddress(next);
    setCode(next);
  };
  /** Only for a screen that is there: until then the judge may have to go on at this event. */
  const leave = async () => {
    setLeaving(true);
    const isThere = await findJoinScreen();
    setLeaving(isThere === false);
    if (isThere === null) return tellUnreachable();
    forgetJudgeSession();
    setCode(null);
    await closeScreens();
    keepInAddress('');
    if (!isThere) location.reload();
  };

  const waiting = <CenteredNote>Loading…</CenteredNote>;
  if (!code) return <Suspense fallback={waiting}>{isLeaving ? waiting : <JudgeJoinScreen onJoin={join} />}</Suspense>;
  return (
    <>
      <JudgePage key={code} code={code} onLeave={() => void leave()} />
      {isLeaving && (
        <Overlay label="Loading…" onClose={() => {}}>
          {waiting}
        </Overlay>
      )}
    </>
  );
}
