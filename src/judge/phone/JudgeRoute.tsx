/*
 * Shows the join screen or one event's judge page, depending on whether `code` is set. Joining and
 * leaving both rewrite the address, so that a reload opens the same screen.
 */
import { useState } from 'react';
import { normalizeJudgeCode } from '../channel/judgeLink';
import { forgetJudgeSession, readLastJudgeSession } from '../channel/judgeSession';
import { JudgeJoinScreen } from './JudgeJoinScreen';
import { JudgePage } from './JudgePage';
import { closeScreens } from './useJudgeBack';

function firstCode(asked: string): string | null {
  const code = normalizeJudgeCode(asked);
  // After normalizing, a code of 3 characters gives way to that of the last session; without one,
  // null leads to the join screen.
  return code.length >= 4 ? code : (readLastJudgeSession()?.code ?? null);
}

/** What a reload opens. */
const keepInAddress = (code: string) => history.replaceState(history.state, '', `/?judge=${code}`);

/** The judge's face of the page: which event, and then its matches. */
export default function JudgeRoute({ initialCode }: { initialCode: string }) {
  const [code, setCode] = useState(() => firstCode(initialCode));
  const join = (next: string) => {
    keepInAddress(next);
    setCode(next);
  };
  const leave = async () => {
    // If the session were kept, firstCode would bring a reload back to the event just left.
    forgetJudgeSession();
    setCode(null);
    await closeScreens();
    keepInAddress('');
  };
  if (!code) return <JudgeJoinScreen onJoin={join} />;
  // The key mounts a fresh page for another code, so no name or judging carries over.
  return <JudgePage key={code} code={code} onLeave={() => void leave()} />;
}
