import { lazy, Suspense, type ReactNode } from 'react';

/** Every component in its states, for whoever works on them: only `npm run dev` has it. */
const KitPage = import.meta.env.DEV ? lazy(() => import('../kit/KitPage')) : null;

/**
 * Chooses the face of this page, and loads it before the first picture: a phone that came by a judge's link downloads
 * neither the console nor the players' app.
 */
export async function loadFace(): Promise<ReactNode> {
  if (KitPage && location.pathname === '/kit') {
    return (
      <Suspense>
        <KitPage />
      </Suspense>
    );
  }
  const judgeCode = new URLSearchParams(location.search).get('judge');
  const isOverApp = (history.state as { kvtJudge?: true } | null)?.kvtJudge;
  if (judgeCode !== null && !isOverApp) {
    const { default: JudgeRoute } = await import('../judge/phone/JudgeRoute');
    return <JudgeRoute initialCode={judgeCode} />;
  }
  const { AppRoot, loadFirstScreen } = await import('./AppRoot');
  await loadFirstScreen();
  return <AppRoot />;
}

/** A face that did not arrive ends like one that crashed: with a reload to press. */
export function MissingFace({ error }: { error: unknown }): ReactNode {
  throw error;
}
