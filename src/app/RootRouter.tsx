import { lazy, Suspense, useState } from 'react';
import { CenteredNote } from '../kit/PageFrame';
import { isInApp } from '../platform/isInApp';
import { tabTexts } from '../platform/pageStorage';
import { ConsoleRoot } from './ConsoleRoot';
import { LaunchHome } from './LaunchHome';

/** Every component in its states, for whoever works on them: only `npm run dev` has it. */
const KitPage = import.meta.env.DEV ? lazy(() => import('../kit/KitPage')) : null;

/** A judge's phone downloads neither the console nor the players' app. */
const JudgeRoute = lazy(() => import('../judge/phone/JudgeRoute'));

/**
 * Chooses the face once; another one always comes with another page load. `judgeColdStart`: a judge opened the app
 * without network and goes back to the match.
 */
export function RootRouter({ judgeColdStart = false }: { judgeColdStart?: boolean }) {
  const [launching] = useState(showLaunchHome);
  const [judgeCode] = useState(() => new URLSearchParams(location.search).get('judge'));
  if (KitPage && location.pathname === '/kit') {
    return (
      <Suspense>
        <KitPage />
      </Suspense>
    );
  }
  if (judgeCode !== null || judgeColdStart) {
    return (
      <Suspense fallback={<CenteredNote>Loading…</CenteredNote>}>
        <JudgeRoute initialCode={judgeCode} />
      </Suspense>
    );
  }
  return launching ? <LaunchHome onOrganize={organize} /> : <ConsoleRoot />;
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
