/*
 * Drives the profile watch on a test clock with a scripted row of backend answers, and compares
 * the states it reports and what storage keeps afterwards. The gate that turns such a state into a
 * screen is checked on its own.
 */
import { expect, test } from 'vitest';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../../tests/kit/testClock';
import { readOrgCache, writeOrgCache } from './orgCache';
import { onboardingGate, watchProfileExists, type ProfileState } from './profileWatch';

type Answer = object | null | 'lost' | 'slow';

/** What the gate was told, in order, while the backend answered like this; the device comes online between answers. */
async function toldBy(answers: Answer[], hasProfile?: boolean) {
  const { time, pass } = createTestClock(() => new Promise<void>((done) => setImmediate(done)));
  const storage = memoryTexts();
  if (hasProfile !== undefined) writeOrgCache('mia', { hasProfile }, storage, 0);
  const told: ProfileState[] = [];
  let online = () => {};
  const watch = watchProfileExists({
    uid: 'mia',
    load: async () => {
      const answer = answers.shift()!;
      if (answer === 'lost') throw new Error('offline');
      // Outlasts the 12 s timeout: "unknown" is told at 12 s, and the profile arrives at 20 s,
      // within the last wait below.
      if (answer === 'slow') await new Promise((done) => time.setTimer(() => done(null), 20_000));
      return answer === 'slow' ? {} : answer;
    },
    set: (state) => told.push(state),
    timeoutMs: 12_000,
    subscribeOnline: (listener) => {
      online = listener;
      return () => void (online = () => {});
    },
    storage,
    time,
  });
  await pass(12_000);
  // Only "lost" or "slow" may have an answer after it. Once the backend has answered, the watch
  // has unsubscribed, online() does nothing and this loop would never end.
  while (answers.length > 0) {
    online();
    await pass(12_000);
  }
  await pass(20_000);
  watch.stop();
  return { told, remembered: readOrgCache('mia', storage)?.hasProfile };
}

test.each<{ answers: Answer[]; known?: boolean; told: ProfileState[]; because: string }>([
  { answers: [{}], told: ['loading', 'has'], because: 'it was read' },
  { answers: [null], told: ['loading', 'none'], because: 'the backend says so' },
  { answers: [null], known: true, told: ['has', 'none'], because: 'an administrator deleted it' },
  { answers: ['lost'], known: true, told: ['has', 'has'], because: 'the device remembers it' },
  {
    answers: ['lost', null],
    known: false,
    told: ['loading', 'unknown', 'none'],
    because: 'a lost answer is no "none"',
  },
  { answers: ['slow'], told: ['loading', 'unknown', 'has'], because: 'a late answer still counts' },
])('$answers with $known remembered: $told, because $because', async ({ answers, known, told }) => {
  // A copy, because toldBy empties the array it gets and the check for "lost" below still needs
  // the answers.
  const result = await toldBy([...answers], known);
  expect(result.told).toEqual(told);
  // Storage changes only on a backend answer: a deleted profile must turn the remembered true into
  // false.
  if (!answers.includes('lost')) expect(result.remembered).toBe(told.at(-1) === 'has');
});

test('only a missing profile stands before an open event', () => {
  expect(onboardingGate('none', true)).toBe('onboarding');
  expect(onboardingGate('unknown', true)).toBeNull();
  // Without an open event the state itself comes back, so no answer stays distinct from no
  // profile.
  expect(onboardingGate('unknown', false)).toBe('unknown');
});
