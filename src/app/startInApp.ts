import { hasJudgeSession, isJudgeDevice, markJudgeDevice, shouldResumeJudging } from '../judge/channel/judgeSession';
import { applyAppSafeArea } from '../platform/nativeShell';
import { applyShellMode, isFirstBootOfTab, SHELL_ENABLED, shellMode, shellServedFrom } from '../platform/offlineShell';
import { keepSiteLinksInApp } from '../platform/siteLinks';

/** What the phone's app needs before there is a screen. A browser downloads nothing of it. */
export function startInApp(): void {
  keepSiteLinksInApp();
  applyAppSafeArea();
  const judgeLink = new URLSearchParams(location.search).has('judge');
  if (judgeLink) markJudgeDevice();
  const swSupported = 'serviceWorker' in navigator;
  applyShellMode(shellMode({ inApp: true, swSupported, enabled: SHELL_ENABLED, judgeDevice: isJudgeDevice() }));

  const judgeColdStart = shouldResumeJudging({
    inApp: true,
    coldStart: isFirstBootOfTab() && location.pathname === '/' && location.search === '',
    served: shellServedFrom(),
    offline: !navigator.onLine,
    judgeResume: hasJudgeSession(),
    judgeLink,
  });
  // The app lies below: a judge goes back to it without a network, too.
  if (judgeColdStart) history.pushState({ kvtJudge: true }, '', '/?judge=');
}
