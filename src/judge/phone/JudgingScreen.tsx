/*
 * Shows a connected judge either the match list or the scorer of the open match, and lays the
 * leave questions over both. The judging object owns the state: the screen subscribes to it,
 * derives the open match, the notices and the badge on each render, and sends actions back through
 * judging and its link. Effects fetch the team scorer and photos early, remember the session for a
 * later return, and reopen the match the judge was in. Only the two "is a question open" flags and
 * the floating scorer live outside that state.
 */
import { useEffect, useRef, useState, useSyncExternalStore, type ReactNode } from 'react';
import { Button } from '../../kit/controls/Button';
import { ModalDialog } from '../../kit/dialogs/ModalDialog';
import { Card } from '../../kit/layout/Card';
import { rememberJudgeSession } from '../channel/judgeSession';
import type { JudgeMatch } from '../channel/judgeSnapshot';
import { ConnectionBadge, PathDots, WifiNotice } from './frame/ConnectionStatus';
import { JudgeFrame } from './frame/JudgeFrame';
import { mainNotice, notCounted } from './frame/mainNotice';
import { NoticeLine } from './frame/NoticeLine';
import { useFromTop } from './frame/useFromTop';
import type { Judging } from './judging';
import { MatchList } from './list/MatchList';
import { loadPhotos } from './solo/DeckCheckCard';
import { SoloMatchScorer } from './solo/SoloMatchScorer';
import { loadTeamScorer, TeamMatch } from './TeamMatch';
import { useFloatingScoring } from './useFloatingScoring';
import { leaveJudging, useJudgeBack } from './useJudgeBack';
import { usePathStatus } from './usePathStatus';
import { useScreenAwake } from './useScreenAwake';

type JudgingScreenProps = { judging: Judging; resumeMatch: string | null; onLeave: () => void };

/** A connected judge: the list of matches, or the one being scored. */
export function JudgingScreen({ judging, resumeMatch, onLeave }: JudgingScreenProps) {
  const state = useSyncExternalStore(judging.subscribe, judging.getState);
  const { list, openId, status, confirmed } = state;
  const { code, judge } = judging;
  // An openId alone does not open a scorer: the match must be in the latest list and not done.
  // When it drops out, this turns null and the match list shows, though openId may still be set.
  const match = list?.matches.find(({ id, done }) => id === openId && !done) ?? null;
  const { paths, isWifiDown } = usePathStatus(judging);
  // With no match on screen and an Undo under way, Back leaves openId alone; clearing it would
  // keep the match from opening when a later list brings it back.
  const { isLeaving, stay, back } = useJudgeBack(match !== null, () => {
    // What an Undo brings back still opens.
    if (match || !state.isUndoing) judging.open(null);
  });
  const [isSwitching, setSwitching] = useState(false);
  const isScreenHintDue = useScreenAwake(match !== null);
  useFromTop(match && match.id);
  useResume(judging, list !== null, resumeMatch);

  const hasTeams = list?.matches.some(({ tb }) => tb) ?? false;
  const hasDecks = list?.matches.some(({ deckChecks }) => deckChecks) ?? false;
  // The dependencies are two booleans, not the list, so a new list with the same kinds of matches
  // does not run this again.
  useEffect(() => {
    if (hasTeams) void loadTeamScorer();
    if (hasDecks) void loadPhotos();
  }, [hasTeams, hasDecks]);

  const floating = useFloatingScoring(judging, state, match !== null);

  const isConnected = status === 'connected';
  useEffect(() => rememberJudgeSession(code, judge.name), [code, judge, isConnected]);
  // Until a match has been open, a null openId is not passed on. After a reload openId starts as
  // null while the match to resume is still on its way, and reporting that would say the judge is
  // in no match. Once one has been open, null counts: null, 'm1', null gives two calls, one with
  // 'm1' and one with null.
  const hasOpened = useRef(false);
  useEffect(() => {
    hasOpened.current ||= openId !== null;
    if (hasOpened.current) rememberJudgeSession(code, judge.name, openId);
  }, [code, judge, openId]);

  const isSaved = judging.link.isSaved();
  // A match gets this notice whole. The list splits it: a brief one goes to the line above the
  // pairs, a longer one without onRead goes to the banner, and the line then shows what notCounted
  // returns. So a long notice is not told twice.
  const notice = mainNotice(state, judging);
  // How results fare has its place above the list: what it says moves no pair.
  const news = notice?.isBrief ? notice : notCounted(state, judging);
  // Where another laptop serves, or an old one refuses, the notice says why nothing is answered.
  const isCutOff = state.isUnheard && !state.wrongLaptop && !state.isRefusedByOld;
  // The link may be up while the desk's answers fail to arrive; the badge then says 'reconnecting'
  // instead of 'connected'. With wrongLaptop set, isCutOff is false and the badge keeps the plain
  // status.
  const badge = (
    <span className="kvt-judge__status">
      <ConnectionBadge
        state={isConnected && state.hasDesk && isCutOff ? 'reconnecting' : status}
        orgPresent={state.hasDesk}
        onReconnect={() => judging.link.reconnect(true)}
      />
      {paths && <PathDots paths={paths} />}
    </span>
  );

  // The order of the cases matters. 'reopening' comes first, so that no pads show before the Undo
  // has landed. A team match gets the team scorer only if speaksTaps is set, otherwise the solo
  // one. The key remounts a scorer for another match, so nothing it holds locally carries over.
  // Leaving from the list asks first only while this event has unanswered results; Back has its
  // own question.
  return (
    <>
      {match ? (
        <JudgeFrame status={badge} onBack={back}>
          {confirmed === 'reopening' ? (
            <Reopening match={match} notice={<NoticeLine notices={[notice]} />} onBack={back} />
          ) : match.tb && state.speaksTaps ? (
            <TeamMatch key={match.id} judging={judging} state={state} match={match} notice={notice} onBack={back} />
          ) : (
            <SoloMatchScorer
              key={match.id}
              judging={judging}
              state={state}
              match={match}
              notice={notice}
              onBack={back}
            />
          )}
        </JudgeFrame>
      ) : (
        <JudgeFrame
          status={badge}
          banner={
            <>
              {notice && !notice.isBrief && !notice.onRead && (
                <output className={`kvt-tell kvt-tell--${notice.tone}`}>{notice.text}</output>
              )}
              {paths && isWifiDown && <WifiNotice paths={paths} />}
              {isScreenHintDue && (
                <output className="kvt-tell">
                  This phone’s screen may go dark in the middle of a match. Set a longer screen timeout in its settings
                  (on an iPhone: Auto-Lock).
                </output>
              )}
              {!isSaved && (
                <output className="kvt-tell">
                  <b>This browser can’t save anything on this phone.</b> You can score: just keep this page open until
                  each result is recorded.
                </output>
              )}
            </>
          }
        >
          <MatchList
            judging={judging}
            state={state}
            news={news && <NoticeLine notices={[news]} />}
            onLeave={() => (judging.link.unackedWires().length > 0 ? setSwitching(true) : onLeave())}
          >
            {floating.card}
          </MatchList>
        </JudgeFrame>
      )}
      {floating.scorer}
      {isLeaving && (
        <LeaveQuestion judging={judging} onStay={stay} onLeave={leaveJudging}>
          {isSaved
            ? 'Your spot is saved — pick this event back up from Home anytime, no re-scan needed.'
            : 'To come back to this event, scan its judge QR again.'}
        </LeaveQuestion>
      )}
      {isSwitching && (
        <LeaveQuestion judging={judging} onStay={() => setSwitching(false)} onLeave={onLeave}>
          To come back to this event, scan its judge QR or type its code again.
        </LeaveQuestion>
      )}
    </>
  );
}

/** Once, as soon as a list shows it: a judge who comes back stands at the same table. */
function useResume(judging: Judging, hasList: boolean, matchId: string | null) {
  // Runs in two steps, as hasList is a dependency. Without a list it only names the match to the
  // link; when the first list arrives it opens the match, or passes null if that is done or gone.
  // For 'm1' that means setMatch('m1'), then open('m1'). Later lists leave hasList true and do not
  // run it again.
  useEffect(() => {
    const { list, openId } = judging.getState();
    // A match the judge has already opened wins over the remembered one.
    if (openId || !matchId) return;
    // The desk hears it before it sends the list: else the match goes to whoever else looks at it.
    if (!hasList) return judging.link.setMatch(matchId);
    judging.open(list?.matches.some(({ id, done }) => id === matchId && !done) ? matchId : null);
  }, [judging, hasList, matchId]);
}

/**
 * Offers no way to score, only the way back, because a tap made now would be lost. The notice is
 * passed in so that it stays visible during the wait.
 */
function Reopening({ match, notice, onBack }: { match: JudgeMatch; notice: ReactNode; onBack: () => void }) {
  return (
    <>
      {notice}
      <Card title={`↶ Reopening ${match.aName} vs ${match.bName}…`}>
        <div className="bx-stack">
          <p>
            Your Undo is on its way to the organizer's laptop. The pads open the moment it lands — taps made before that
            would not count.
          </p>
          <Button type="button" variant="secondary" size="lg" block onClick={onBack}>
            ← Matches
          </Button>
        </div>
      </Card>
    </>
  );
}

/** Its children say how to come back. */
type LeaveQuestionProps = { judging: Judging; onStay: () => void; onLeave: () => void; children: ReactNode };

/**
 * Closing the dialog counts as staying. The warning covers other events as well: isWaiting() can
 * be true while this event's unackedWires() is empty, and then the second wording is used. Whether
 * leaving loses the result or only delays it depends on isSaved().
 */
function LeaveQuestion({ judging, onStay, onLeave, children }: LeaveQuestionProps) {
  return (
    <ModalDialog title="Leave judging?" onClose={onStay} width={440}>
      <div className="bx-stack">
        {judging.isWaiting() && (
          <p className="kvt-tell kvt-tell--amber">
            <b>
              {judging.link.unackedWires().length > 0
                ? 'The organizer doesn’t have everything yet.'
                : 'Another event’s organizer doesn’t have everything yet.'}
            </b>{' '}
            {judging.link.isSaved()
              ? 'What you scored last is saved on this phone, but it is sent only while an event is open for judging here.'
              : 'What you scored last is lost if you leave now.'}
          </p>
        )}
        <p>{children}</p>
        <Button type="button" size="lg" block className="kvt-main" onClick={onStay}>
          Stay — keep judging
        </Button>
        <Button type="button" variant="ghost" size="lg" block onClick={onLeave}>
          Leave
        </Button>
      </div>
    </ModalDialog>
  );
}
