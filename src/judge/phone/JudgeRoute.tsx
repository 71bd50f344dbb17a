import { lazy, Suspense, useEffect, useState } from 'react';
import { CenteredNote } from '../../kit/layout/PageFrame';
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

/** What a reload opens. */
const keepInAddress = (code: string) => history.replaceState(history.state, '', `/?judge=${code}`);

/** The judge's face of the page: which event, and then its matches. */
export default function JudgeRoute({ initialCode }: { initialCode: string }) {
  const [code, setCode] = useState(() => firstCode(initialCode));
  useEffect(() => {
    const timer = setTimeout(() => void loadJoinScreen().catch(() => {}), LATER_MS);
    return () => clearTimeout(timer);
  }, []);
  const join = (next: string) => {
    keepInAddress(next);
    setCode(next);
  };
  if (!code) {
    return (
      <Suspense fallback={<CenteredNote>Loading…</CenteredNote>}>
        <JudgeJoinScreen onJoin={join} />
      </Suspense>
    );
  }
  const leave = async () => {
    forgetJudgeSession();
    setCode(null);
    await closeScreens();
    keepInAddress('');
  };
  return <JudgePage key={code} code={code} onLeave={() => void leave()} />;
}
