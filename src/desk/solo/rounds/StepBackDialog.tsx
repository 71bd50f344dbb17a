/*
 * Asks whether a round may really be taken back, collects what the organizer must confirm, and
 * sends the request. Each render checks the event again, so a score or a change of rounds from
 * elsewhere can replace the question while it stands open. Success goes to onDone; other results
 * are kept in `answer` and shown alone when they are final, or above the question when another try
 * makes sense. The ticks for offline phones and old laptops unlock the buttons and travel with the
 * request.
 */
import { useState, useSyncExternalStore, type ReactNode } from 'react';
import type { Match } from '../../../engine/model/event';
import { createPairTexts, listWithRest } from '../../../engine/roster/pairTexts';
import { stepBackEligibility } from '../../../engine/salvage/stepBack';
import { Button } from '../../../kit/controls/Button';
import { mutedTextStyle, noticeBoxStyle, panelActionsStyle } from '../../../kit/style/styleTokens';
import type { StepBackResult } from '../../store/actions/solo/stepBackRound';
import type { TournamentSession } from '../../store/deskStore';
import { DialogShell } from '../../views/DialogShell';
import { isCalmOutcome, isStepBackOver, stepBackOutcomeText } from './stepBackTexts';

type StepBackDialogProps = {
  session: TournamentSession;
  /** The round to take back. */
  target: { id: string; number: number };
  /**
   * Also used after 'unsent' on a desk that is not solo, where the round is gone but the organizer
   * had to read a message first.
   */
  onClose: () => void;
  /**
   * Called instead of onClose when the round was taken back and nothing is left to read.
   */
  onDone: () => void;
};

/** Asks who may be judging the round already, then takes it back. */
export function StepBackDialog({ session, target, onClose, onDone }: StepBackDialogProps) {
  // React compares snapshots by identity: getMatchJudges has to return the same map until
  // something changes, or the dialog would render without end.
  const judges = useSyncExternalStore(session.judges.subscribeMatchJudges, session.judges.getMatchJudges);
  const [isRunning, setRunning] = useState(false);
  const [answer, setAnswer] = useState<StepBackResult | null>(null);
  // Match ids, not judges' names: one judge offline with two matches open needs two ticks.
  const [accepted, setAccepted] = useState<readonly string[]>([]);
  const [acceptsOldConsoles, setAcceptsOldConsoles] = useState(false);

  const event = session.tournament;
  const texts = createPairTexts(event);
  const hub = session.judges.getHubStatus();
  const { id: roundId, number: n } = target;
  const eligible = stepBackEligibility(event, session.completed, session.broadcast);
  // Compared by id, because another laptop may have paired a round with the same number again.
  const isNewest = eligible.round?.id === roundId;
  // A newest round that is barred without any scores leaves this undefined and becomes
  // 'superseded' below.
  const scored = isNewest && !eligible.ok ? eligible.scored : undefined;
  // The tables and the other laptops go on while the question stands.
  const news = scored ? { scored, pending: false as const } : isNewest && eligible.ok ? null : 'superseded';
  // A running request or a final answer wins over the live news. After 'already' the round is no
  // longer the newest, and the news would cover that exact text with a plain 'superseded'. An
  // answer that can be retried gives way: if a score arrives after 'sync-failed', the score is
  // shown and the question ends.
  const outcome = isRunning || (answer && isStepBackOver(answer)) ? answer : (news ?? answer);
  // Objects carry details such as scores or offline phones; plain codes are strings.
  const refusal = typeof outcome === 'object' ? outcome : null;

  // If both laptops run judging, the dialog goes on and only adds a note. It stops here if just
  // the other one does, or if the request itself was answered with notHub.
  if ((hub?.otherServing && !hub.meServing) || (refusal && 'notHub' in refusal)) {
    return (
      <DialogShell title={`Back to round ${n - 1}`} onClose={onClose}>
        <p style={{ margin: 0 }}>
          Judging runs on another laptop. Press this there, so its judges’ phones drop Round {n} at once.
        </p>
        <div style={panelActionsStyle}>
          <Button type="button" onClick={onClose}>
            Close
          </Button>
        </div>
      </DialogShell>
    );
  }

  // Empty once the round has left the event, which can happen while the request is still running.
  const matches = event.rounds.find((round) => round.id === roundId)?.matches ?? [];
  const claimedIds = new Set(eligible.ok ? eligible.claimed.map((match) => match.id) : []);
  // A match counts when either the event or the live list of judges knows of a claim. Filtering
  // the round's matches keeps their order and names each one once.
  const claimed = matches.filter((match) => claimedIds.has(match.id) || judges.has(match.id));
  // The live name goes before the one stored in the match. Without either, the text leaves out the
  // brackets.
  const judgeOf = (match: Match) => judges.get(match.id)?.name ?? match.claimedBy?.name;

  // Keyed by match id, so a phone found both in the live list and in the refusal gets one tick
  // box.
  const offline = new Map<string, string>();
  for (const { id } of matches) if (judges.get(id)?.offline) offline.set(id, judges.get(id)!.name);
  // The request may know of offline phones the live list doesn't show. They need a tick as well,
  // so that the next request can acknowledge them.
  if (refusal && 'offline' in refusal) for (const { matchId, name } of refusal.offline) offline.set(matchId, name);
  // The higher number counts: 1 from the hub and 2 from the refusal ask about 2 laptops.
  const oldConsoles = Math.max(hub?.oldConsoles ?? 0, refusal && 'oldConsoles' in refusal ? refusal.oldConsoles : 0);
  // `every` is true for an empty list, so with no phone offline and no old laptop the button is
  // free at once. A new offline phone locks it again until it is ticked.
  const mayGo = [...offline.keys()].every((id) => accepted.includes(id)) && (oldConsoles === 0 || acceptsOldConsoles);

  // `force` is true only from “Go back anyway”, which appears after 'sync-failed' on a solo desk.
  async function goBack(force: boolean) {
    if (isRunning) return;
    setRunning(true);
    try {
      const request = { roundId, ackOffline: [...accepted], ackOldConsoles: acceptsOldConsoles, force };
      const result = await session.stepBackRound(request);
      // On a solo desk 'unsent' is as good as done. Elsewhere it becomes the answer, because the
      // organizer must read that other judges still see the round.
      if (result === 'sent' || (result === 'unsent' && session.soloDesk)) onDone();
      else setAnswer(result);
    } finally {
      // Also runs when the request throws, so the dialog can be closed or tried again.
      setRunning(false);
    }
  }

  // Null for refusals about offline phones or old laptops: their tick boxes say it already.
  const outcomeText = outcome && stepBackOutcomeText(outcome, n, session.soloDesk, texts);
  const outcomeBox = outcomeText && <OutcomeBox isCalm={isCalmOutcome(outcome)}>{outcomeText}</OutcomeBox>;
  const title = `Back to round ${n - 1}?`;
  // Nothing can be answered or retried any more, so only the message and a way out remain.
  if (outcome && isStepBackOver(outcome)) {
    return (
      <DialogShell title={title} onClose={onClose}>
        {outcomeBox}
        <div style={panelActionsStyle}>
          <Button type="button" onClick={onClose}>
            {outcome === 'unsent' ? 'OK' : 'Close'}
          </Button>
        </div>
      </DialogShell>
    );
  }

  // Reached without an outcome, or with one that can still be answered: 'busy', 'sync-failed',
  // offline phones or old laptops.
  return (
    <DialogShell title={title} busy={isRunning} onClose={onClose}>
      {outcomeBox}
      <b style={{ color: 'var(--text-1)', fontSize: 'var(--text-base)' }}>
        Stop the floor first: tell every Round {n} table to stop. Round {n} is cancelled and will be paired again.
      </b>
      <span>
        Round {n} will be removed ({matches.length} {matches.length === 1 ? 'pairing' : 'pairings'}). Nothing in it has
        been scored, so no result is lost.
      </span>
      {claimed.length > 0 && (
        <span>
          Judges already picked up {claimed.length} {claimed.length === 1 ? 'pair' : 'pairs'} — their phones go back to
          the match list:{' '}
          {listWithRest(claimed.map((match) => texts.pair(match) + (judgeOf(match) ? ` (${judgeOf(match)})` : '')))}.
        </span>
      )}
      {[...offline].map(([matchId, name]) => {
        // A refusal can name a match that isn't found in this round here; the text then speaks of
        // “a Round n pair”.
        const match = matches.find(({ id }) => id === matchId);
        return (
          <TickBox
            key={matchId}
            label={`I checked with ${name} — go back anyway`}
            isTicked={accepted.includes(matchId)}
            onTick={(ticked) =>
              setAccepted((before) => (ticked ? [...before, matchId] : before.filter((id) => id !== matchId)))
            }
          >
            ⚠ {name}’s phone is offline and has {match ? texts.pair(match) : `a Round ${n} pair`} open. If that battle
            was played, its score will NOT count.
          </TickBox>
        );
      })}
      {hub?.meServing && hub.otherServing && (
        <span>
          Another laptop is also running judging. Its phones drop Round {n} within a few seconds; scores its judges
          entered in the last ~15 s may still arrive and will be listed as not counted.
        </span>
      )}
      {hub?.silentHubs.map((minutes, index) => (
        <span key={index}>
          ⚠ A judging laptop hasn’t been heard from for {minutes} min. If it is still running judging without internet,
          its judges keep playing Round {n}. Check that laptop first.
        </span>
      ))}
      {oldConsoles > 0 && (
        <TickBox
          label="They’re reloaded or closed — go back anyway"
          isTicked={acceptsOldConsoles}
          onTick={setAcceptsOldConsoles}
        >
          ⛔ {oldConsoles} other {oldConsoles === 1 ? 'laptop' : 'laptops'} with this event open{' '}
          {oldConsoles === 1 ? 'runs' : 'run'} an older version. Reload them first — going back now cuts their judges
          off, and they must be reloaded before the event ends.
        </TickBox>
      )}
      <span>
        Then: search for the wrong result, open it, use <b>✎ Correct score</b>, and press <b>Pair Round {n}</b>. Round{' '}
        {n} is paired again from the corrected standings — many pairings can change, so re-announce or re-print them.
      </span>
      <span>
        Pressed by mistake? Press Pair Round {n} straight away — the same pairings come back unless someone dropped or
        registered meanwhile.
      </span>
      <span style={mutedTextStyle}>
        This laptop syncs with every other laptop first; every judging laptop must be online.
      </span>
      <div style={panelActionsStyle}>
        <Button type="button" variant="ghost" disabled={isRunning} onClick={onClose}>
          Cancel
        </Button>
        {outcome === 'sync-failed' && session.soloDesk && (
          <Button type="button" variant="secondary" disabled={isRunning || !mayGo} onClick={() => void goBack(true)}>
            Go back anyway
          </Button>
        )}
        <Button type="button" disabled={isRunning || !mayGo} onClick={() => void goBack(false)}>
          {isRunning ? 'Syncing all laptops…' : `↩ Go back to Round ${n - 1}`}
        </Button>
      </div>
    </DialogShell>
  );
}

/**
 * Screen readers read a status when they get to it, while an alert interrupts, so only bad news
 * uses the alert role.
 */
export function OutcomeBox({ isCalm, children }: { isCalm: boolean; children: ReactNode }) {
  return (
    <div
      role={isCalm ? 'status' : 'alert'}
      style={{ ...noticeBoxStyle, color: 'var(--text-1)', borderColor: isCalm ? 'var(--line-strong)' : 'var(--loss)' }}
    >
      {children}
    </div>
  );
}

type TickBoxProps = { label: string; isTicked: boolean; onTick: (ticked: boolean) => void; children: ReactNode };

/**
 * Keeps no state of its own: the dialog holds the ticks, because they unlock its buttons and go
 * into the request.
 */
function TickBox({ label, isTicked, onTick, children }: TickBoxProps) {
  return (
    <div style={{ ...noticeBoxStyle, borderColor: 'var(--draw)' }}>
      {children}
      <label
        style={{ display: 'flex', alignItems: 'center', gap: 'var(--space-2)', minHeight: 40, color: 'var(--text-1)' }}
      >
        <input
          type="checkbox"
          checked={isTicked}
          style={{ width: 20, height: 20 }}
          onChange={(change) => onTick(change.target.checked)}
        />
        {label}
      </label>
    </div>
  );
}
