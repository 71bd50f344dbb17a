import { useEffect, useState } from 'react';
import { LoadGuard } from '../kit/layout/LoadGuard';
import { lazyScreen } from '../kit/layout/lazyScreen';
import { isInApp } from '../platform/isInApp';
import { tabTexts } from '../platform/pageStorage';
import { ConsoleRoot } from './ConsoleRoot';
import { reloadStaleBundle } from './reloadStaleBundle';

const JudgeRoute = lazyScreen(() => import('../judge/phone/JudgeRoute'));
const LaunchHome = lazyScreen(() => import('./LaunchHome'));
const LATER_MS = 5000;

const judgeCodeOfAddress = () => new URLSearchParams(location.search).get('judge');

/** Ahead of the first picture. */
export async function loadFirstScreen(): Promise<void> {
  if (judgeCodeOfAddress() !== null) await JudgeRoute.load();
  else if (showLaunchHome()) await LaunchHome.load();
}

/**
 * The console or the players' app, and judging from there: the judge's screens take their place for as long as the
 * address is a judge's. Back returns to them, also without a network.
 */
export function AppRoot() {
  const [judgeCode, setJudgeCode] = useState(judgeCodeOfAddress);
  const isJudging = judgeCode !== null;
  const [hasStartedJudging] = useState(isJudging);

  useEffect(() => {
    const popped = () => setJudgeCode(judgeCodeOfAddress);
    window.addEventListener('popstate', popped);
    return () => window.removeEventListener('popstate', popped);
  }, []);

  useEffect(() => {
    // Judging starts without it.
    if (!isJudging && hasStartedJudging) void reloadStaleBundle();
  }, [isJudging, hasStartedJudging]);

  // What is one press away may be pressed when the hall's Wi-Fi is gone.
  useEffect(() => {
    const timer = setTimeout(() => void (isJudging ? loadApp() : JudgeRoute.load()).catch(() => {}), LATER_MS);
    return () => clearTimeout(timer);
  }, [isJudging]);

  /** Without a code: the event that was judged last, or the question for one. */
  function judge(code: string) {
    const { kvtSheet, ...place } = (history.state ?? {}) as { kvtSheet?: unknown };
    const entry = [{ ...place, kvtJudge: true }, '', `/?judge=${code}`] as const;
    // The scanner's entry is taken over: Back leads to the tab below it.
    if (kvtSheet) history.replaceState(...entry);
    else history.pushState(...entry);
    setJudgeCode(code);
  }

  if (isJudging) {
    return (
      <LoadGuard>
        <JudgeRoute initialCode={judgeCode} />
      </LoadGuard>
    );
  }
  if (showLaunchHome()) return <LaunchHome onOrganize={organize} onJudge={() => judge('')} />;
  return <ConsoleRoot onJudge={judge} />;
}

const loadApp = async () => (await import('../desk/console/ConsoleApp')).loadPlayerApp();

/** A device of the app that has not settled on one face is asked what it is here for. */
function showLaunchHome(): boolean {
  const query = new URLSearchParams(location.search);
  if (query.has('shell') || !isInApp) return false;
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
