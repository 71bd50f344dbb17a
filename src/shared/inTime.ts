import { resolveTimers, type TimerHandle, type Timers } from './timers';

const PATIENCE_MS = 5000;

/** For answers the desk can do without: the Wi-Fi of a hall may leave a request hanging for minutes. */
export async function inTime<Answer>(
  answer: Promise<Answer>,
  otherwise: Answer,
  patienceMs = PATIENCE_MS,
  time: Partial<Timers> = {},
): Promise<Answer> {
  const { setTimer, clearTimer } = resolveTimers(time);
  let timer: TimerHandle;
  const patience = new Promise<Answer>((resolve) => {
    timer = setTimer(() => resolve(otherwise), patienceMs);
  });
  try {
    return await Promise.race([answer, patience]);
  } catch {
    return otherwise;
  } finally {
    clearTimer(timer!);
  }
}
