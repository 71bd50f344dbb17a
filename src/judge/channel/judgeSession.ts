import { deviceTexts } from '../../platform/pageStorage';
import { normalizeJudgeCode } from './judgeCode';

/* What a phone remembers about judging between page loads. */

const LAST_SESSION = 'kvt_judge_last';
const SESSION_LIFE_MS = 18 * 60 * 60 * 1000;

export type LastJudgeSession = { code: string; name: string; match: string | null };

export function readLastJudgeSession(): LastJudgeSession | null {
  try {
    const stored = JSON.parse(deviceTexts.get(LAST_SESSION) ?? 'null') as Record<string, unknown> | null;
    const code = typeof stored?.code === 'string' ? normalizeJudgeCode(stored.code) : '';
    if (!stored || code.length < 4) return null;
    // A record without a time is taken as current.
    if (typeof stored.ts === 'number' && Date.now() - stored.ts > SESSION_LIFE_MS) return null;
    return {
      code,
      name: typeof stored.name === 'string' ? stored.name : '',
      match: typeof stored.match === 'string' ? stored.match : null,
    };
  } catch {
    return null;
  }
}

/** Without a match the remembered one of the same event stays. */
export function rememberJudgeSession(code: string, name: string, match?: string | null): void {
  const before = match === undefined ? readLastJudgeSession() : null;
  const kept = before?.code === code ? before.match : null;
  deviceTexts.set(LAST_SESSION, JSON.stringify({ code, name, match: match ?? kept, ts: Date.now() }));
}

export const forgetJudgeSession = () => void deviceTexts.set(LAST_SESSION, null);

/** Who this phone is to every desk, for good. Without storage it is somebody new each time. */
export function ensureJudgeId(): string {
  const stored = deviceTexts.get('kvt_judge_id');
  if (stored) return stored;
  const random = crypto.getRandomValues(new Uint8Array(8));
  const id = `j${Array.from(random, (byte) => (byte % 36).toString(36)).join('')}`;
  deviceTexts.set('kvt_judge_id', id);
  return id;
}

export const hasJudgeSession = () => readLastJudgeSession() !== null;

export const markJudgeDevice = () => void deviceTexts.set('kvt_judge_device', '1');

export const isJudgeDevice = () =>
  deviceTexts.get('kvt_judge_device') === '1' || Boolean(deviceTexts.get('kvt_judge_id'));

/** A judge who opens the app without network goes straight back to the match. */
export function shouldResumeJudging(start: {
  inApp: boolean;
  coldStart: boolean;
  served: 'fail' | 'slow' | null;
  offline: boolean;
  judgeResume: boolean;
  judgeLink: boolean;
}): boolean {
  const withoutNetwork = start.served === 'fail' || (start.served === 'slow' && start.offline);
  return start.inApp && start.coldStart && start.judgeResume && !start.judgeLink && withoutNetwork;
}
