/*
 * Answers two overlapping reads in reverse order to see which value is remembered.
 */
import { expect, test, vi } from 'vitest';
import { rememberedRead } from './rememberedRead';

vi.mock('../signIn/authClient', () => ({ authClient: null }));

test('whoever asks for the newest state gets no answer that was on its way before, and it stays the one known', async () => {
  const answers: ((value: string) => void)[] = [];
  const { read, peek } = rememberedRead(() => new Promise<string>((resolve) => void answers.push(resolve)));
  const [first, shared, newest] = [read(), read(), read({ fresh: true })];
  expect(answers).toHaveLength(2);
  answers[1]!('new');
  expect(await newest).toBe('new');
  // The older read ends last. Its callers still get 'old', but it is no longer the running one and
  // so isn't kept.
  answers[0]!('old');
  expect(await Promise.all([first, shared])).toEqual(['old', 'old']);
  expect(peek()?.value).toBe('new');
});
