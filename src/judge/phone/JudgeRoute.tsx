import { useState } from 'react';
import { forgetJudgeSession, readLastJudgeSession } from '../channel/judgeSession';
import { normalizeJudgeCode } from '../channel/judgeLink';
import { JudgeJoinScreen } from './JudgeJoinScreen';
import { JudgePage } from './JudgePage';

function firstCode(asked: string | null): string | null {
  const code = normalizeJudgeCode(asked ?? '');
  return code.length >= 4 ? code : (readLastJudgeSession()?.code ?? null);
}

/** The judge's face of the page: which event, and then its matches. */
export default function JudgeRoute({ initialCode }: { initialCode: string | null }) {
  const [code, setCode] = useState(() => firstCode(initialCode));
  if (!code) return <JudgeJoinScreen onJoin={setCode} />;
  const leave = () => {
    forgetJudgeSession();
    if ((history.state as { kvtJudgeGuard?: unknown } | null)?.kvtJudgeGuard) history.back();
    setCode(null);
  };
  return <JudgePage key={code} code={code} onLeave={leave} />;
}
