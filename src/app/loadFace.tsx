import { lazy, Suspense, type ReactNode } from 'react';
import { isInApp } from '../platform/isInApp';
import { tabTexts } from '../platform/pageStorage';

/** Every component in its states, for whoever works on them: only `npm run dev` has it. */
const KitPage = import.meta.env.DEV ? lazy(() => import('../kit/KitPage')) : null;

/**
 * Chooses the face of this page, once, and loads it before the first picture: a judge's phone downloads neither the
 * console nor the players' app. Another face always comes with another page load. `judgeColdStart`: a judge opened the
 * app without network and goes back to the match.
 */
export async function loadFace(judgeColdStart: boolean): Promise<ReactNode> {
  if (KitPage && location.pathname === '/kit') {
    return (
      <Suspense>
        <KitPage />
      </Suspense>
    );
  }
  const judgeCode = new URLSearchParams(location.search).get('judge');
  if (judgeCode !== null || judgeColdStart) {
    const { default: JudgeRoute } = await import('../judge/phone/JudgeRoute');
    return <JudgeRoute initialCode={judgeCode} />;
  }
  if (showLaunchHome()) {
    const { LaunchHome } = await import('./LaunchHome');
    return <LaunchHome onOrganize={organize} />;
  }
  const { ConsoleRoot } = await import('./ConsoleRoot');
  return <ConsoleRoot />;
}

/** A face that did not arrive ends like one that crashed: with a reload to press. */
export function MissingFace({ error }: { error: unknown }): ReactNode {
  throw error;
}

/** A device of the app that has not settled on one face is asked what it is here for. */
export function showLaunchHome(): boolean {
  const query = new URLSearchParams(location.search);
  if (query.has('shell') || query.has('judge') || !isInApp) return false;
  if (query.has('launch')) return true;
  try {
    return localStorage.getItem('kvt_app_home') !== '1' && sessionStorage.getItem('kvt_launched') !== '1';
  } catch {
    // Without storage the answer would be forgotten and the question come back for ever.
    return false;
  }
}

function organize(): void {
  tabTexts.set('kvt_launched', '1');
  location.replace('/?organize=1');
}
