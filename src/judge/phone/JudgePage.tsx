/*
 * Asks for the judge's name and then opens judging for the event's code. `joinedAs` is the switch:
 * while it is null the form shows, and once it has a name an effect calls openJudging and
 * JudgingScreen takes over. A name remembered for the same code skips the form. The effect owns
 * what it opens, so a changed code or name, or the page going away, stops the other events first
 * and then the judging.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../kit/controls/Button';
import { TextField } from '../../kit/fields/TextField';
import { Card } from '../../kit/layout/Card';
import { isInApp } from '../../platform/isInApp';
import { shownJudgeCode } from '../channel/judgeCode';
import { markJudgeDevice, readLastJudgeSession } from '../channel/judgeSession';
import { JudgeFrame } from './frame/JudgeFrame';
import type { Judging } from './judging';
import { JudgingScreen } from './JudgingScreen';
import { openJudging } from './openJudging';
import { openOtherEvents } from './openOtherEvents';

type JudgePageProps = { code: string; onLeave: () => void };

/** One event's judge page: who judges, and then the matches. */
export function JudgePage({ code, onLeave }: JudgePageProps) {
  // Read once on mounting, so what is stored later does not change the match to resume. A session
  // of another code counts as none.
  const [remembered] = useState(() => {
    const last = readLastJudgeSession();
    return last?.code === code ? last : null;
  });
  const [name, setName] = useState(remembered?.name ?? '');
  // A remembered name of nothing but spaces becomes null, and the form is shown.
  const [joinedAs, setJoinedAs] = useState(remembered?.name.trim() || null);
  const [judging, setJudging] = useState<Judging | null>(null);

  useEffect(() => {
    if (!isInApp) return;
    markJudgeDevice();
    // A failure here is swallowed, and the page goes on without the shell.
    void keepOfflineShell().catch(() => {});
  }, []);

  useEffect(() => {
    if (joinedAs === null) return;
    const opened = openJudging(code, joinedAs);
    let isOver = false;
    const stopOthers = openOtherEvents(opened);
    // Set in a microtask, after the effect itself has ended. If the cleanup ran before it,
    // `isOver` keeps a stopped judging off the screen.
    queueMicrotask(() => isOver || setJudging(opened));
    return () => {
      isOver = true;
      stopOthers();
      opened.stop();
    };
  }, [code, joinedAs]);

  useEffect(() => {
    if (joinedAs !== null) return;
    let isShown = true;
    // The account's name fills only a field that is still empty, so it can't overwrite what was
    // typed meanwhile. Once the judge has joined, `isShown` is false and a late answer is dropped.
    void accountName().then((found) => isShown && found && setName((typed) => typed || found));
    return () => void (isShown = false);
  }, [joinedAs]);

  if (joinedAs !== null) {
    // The render right after joining comes before the effect has opened anything.
    if (!judging) return null;
    return <JudgingScreen judging={judging} resumeMatch={remembered?.match ?? null} onLeave={onLeave} />;
  }
  return (
    <JudgeFrame>
      <Card title="Join as judge">
        <form
          className="bx-stack"
          onSubmit={(event) => {
            event.preventDefault();
            // The button is disabled for a blank name; the fallback keeps `joinedAs` from becoming
            // empty, which would count as joined without a name.
            setJoinedAs(name.trim() || 'Judge');
          }}
        >
          <p>
            Code <b style={{ color: 'var(--accent-text)', fontFamily: 'var(--font-mono)' }}>{shownJudgeCode(code)}</b>.
            Enter your name so the organizer knows who's scoring, then pick a match. No account needed.
          </p>
          <TextField
            label="Your name"
            placeholder="Judge name"
            autoComplete="name"
            maxLength={60}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
          <Button size="lg" block disabled={!name.trim()}>
            Connect →
          </Button>
          <Button type="button" variant="ghost" size="sm" style={{ alignSelf: 'center' }} onClick={onLeave}>
            ← Wrong code
          </Button>
        </form>
      </Card>
    </JudgeFrame>
  );
}

/** Only the app has one: a browser downloads nothing of it. */
async function keepOfflineShell(): Promise<void> {
  const { applyShellMode, SHELL_ENABLED, shellMode } = await import('../../platform/offlineShell');
  const swSupported = 'serviceWorker' in navigator;
  applyShellMode(shellMode({ inApp: true, swSupported, judgeDevice: true, enabled: SHELL_ENABLED }));
}

/** A signed-in player needn't type it. Nobody waits for this. */
async function accountName(): Promise<string | null> {
  try {
    const { authClient } = await import('../../backend/signIn/authClient');
    // Without a client or a session, the account code is not even loaded.
    if (!authClient?.getSession()) return null;
    const { fetchMyPlayerAccount } = await import('../../backend/players/myAccount');
    const account = await fetchMyPlayerAccount();
    return account && (account.displayName || account.handle);
  } catch {
    // A failed import or request ends like being signed out: the field stays as it is.
    return null;
  }
}
