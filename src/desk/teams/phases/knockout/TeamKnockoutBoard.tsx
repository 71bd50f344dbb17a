/*
 * Runs a team knockout on the desk: it shows the bracket and the current round, pairs the next
 * round and crowns the champion. What is offered is worked out on each render from the event and
 * the session; only the opened match and the state of the synced action are kept here. Undo,
 * advance and crown share one action, so one that is running disables the buttons of all three. A
 * refusal stays on screen until the next match is opened or the action replaces it.
 */
import { useRef, useState } from 'react';
import { overtakenCrownText } from '../../../../engine/bracket/crossedTexts';
import { passOnText } from '../../../../engine/bracket/finalToPassOn';
import { knockoutRounds } from '../../../../engine/bracket/knockoutRounds';
import { resultLockOf, type ResultLock } from '../../../../engine/bracket/resultLock';
import { roundName } from '../../../../engine/bracket/roundLabels';
import type { TeamEvent } from '../../../../engine/model/event';
import { findMatch, isOutOfEvent } from '../../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../../engine/roster/registrationNumbers';
import { matchWinner } from '../../../../engine/standings/matchResult';
import { awardsSummaryLine } from '../../../../engine/stats/awardsByHandle';
import { eventStats } from '../../../../engine/stats/eventStats';
import { isFinalBestOf5 } from '../../../../engine/team/boardRules';
import { Button } from '../../../../kit/controls/Button';
import { Badge } from '../../../../kit/layout/Badge';
import { Card } from '../../../../kit/layout/Card';
import { subheadStyle, warningTextStyle } from '../../../../kit/style/styleTokens';
import { holdsResult } from '../../../store/actions/team/teamGuard';
import type { TournamentSession } from '../../../store/deskStore';
import { BracketView } from '../../../views/BracketView';
import { Refusal } from '../../../views/Refusal';
import { focusStepHeadIfLost, StepTitle } from '../../../views/stepHead';
import { askWhenSynced, goAloneQuestion, useSyncedAction } from '../../../views/useSyncedAction';
import { entryName } from '../../official/officialRoster';
import { TopTeamsRecordStatus } from '../../official/TopTeamsRecordStatus';
import { ChampionTeam } from '../../standings/ChampionTeam';
import { OpenedMatch } from '../OpenedMatch';
import { RoundMatches } from '../RoundMatches';
import { FeedCard } from './FeedCard';
import { FinalSeriesSwitch } from './FinalSeriesSwitch';

/**
 * Typed by the lock kinds, so a new kind does not compile until it has a text.
 */
const LOCK_TEXTS: Record<ResultLock, string> = {
  'played-on': 'A later round already uses this result — it can no longer be changed here.',
  crowned: 'The champion is crowned — knockout results are locked.',
};

/** A team knockout, from its first round to the crown. */
export function TeamKnockoutBoard({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  // These differ on purpose: championId is the team already crowned, decided the one the bracket
  // now points to. They part when a final is corrected after the crown.
  const { championId, knockoutChampion: decided } = store;
  const [openMatchId, setOpenMatch] = useState<string | null>(null);
  const { isBusy, refusal, run, forget } = useSyncedAction();
  // Points at the row with the undo, advance and crown buttons; the opened match gets it along
  // with whether the round is over.
  const wayOn = useRef<HTMLDivElement>(null);
  const regNo = registrationNumbers(t.players);
  const koOnly = t.format.koOnly === true;

  const winners = knockoutRounds(t, 'winners');
  const bronze = knockoutRounds(t, 'bronze').flatMap((round) => round.matches);
  // The newest winners round is the one in play. The match for 3rd place is kept apart, so it has
  // no say in whether this round is over.
  const current = winners.at(-1)?.matches ?? [];
  // Also true for an empty round; the advance button therefore asks for more than one match as
  // well.
  const isRoundOver = current.every((match) => match.status === 'final');
  // Each match sends on one team and two teams make a match, so the count halves: 4 matches lead
  // to a round of 2, and 2 lead to the final.
  const nextRound = roundName(Math.ceil(current.length / 2));
  // Offered only while the newest winners round is number 1 and none of its matches holds a
  // result. Without rounds the number is undefined and the comparison false.
  const canUndo = winners.at(-1)?.roundNumber === 1 && !current.some((match) => holdsResult(t, match));

  const undoStart = () => {
    const question = koOnly
      ? 'Undo Start knockout? The bracket is removed and the team list unlocks, so you can fix it or re-seed and start again.'
      : 'Undo Start knockout? The bracket is removed so you can fix the groups or seeding and start again.';
    // The question travels into the run together with the undo, whereas advance and crown ask
    // first and call run after the yes.
    return run(
      askWhenSynced(store, () => question, store.team.undoKnockout),
      goAloneQuestion('Undo the start'),
    );
  };
  function openMatch(id: string | null) {
    // It may be the result that a refusal asked to correct. One that comes while a match is open is read afterwards.
    if (id !== null) forget();
    setOpenMatch(id);
  }
  function advance() {
    // A match without a winner adds nothing to the list instead of an empty entry.
    const winnerIds = current.flatMap((match) => matchWinner(t, match) ?? []);
    // A winner may have left the event since, so it is not named as going through. These names
    // serve the question alone: advanceKnockout is not handed them.
    const through = winnerIds.filter((id) => !isOutOfEvent(t, id)).map((id) => entryName(t, id));
    if (window.confirm(advanceQuestion(t, nextRound, current.length, through))) {
      // The button just pressed can vanish with the new round, so the focus is looked after once
      // the run has ended.
      void run(store.team.advanceKnockout, goAloneQuestion(`Pair the ${nextRound}`)).then(focusStepHeadIfLost);
    }
  }
  function crown(id: string) {
    // The event has no champion yet at this point, so the awards are worked out as if this team
    // were crowned already.
    const awards = awardsSummaryLine(eventStats(t, { championId: id }));
    if (window.confirm(`Crown ${entryName(t, id)} champion? This ends the event.\n\n${awards}`)) {
      void run((options) => store.crownChampion(id, options), goAloneQuestion(`Crown ${entryName(t, id)}`)).then(
        focusStepHeadIfLost,
      );
    }
  }

  // A text here means that the final has to go to the other team first. It takes precedence: the
  // crown button and the overtaken warning are both held back.
  const passOn = passOnText(t);
  // With Red crowned and Red decided there is nothing to crown. Once the final is corrected to
  // Blue, the two differ and the button returns with Blue's name.
  const crownable = decided !== championId && !passOn ? decided : null;
  const overtaken = passOn ? null : overtakenCrownText(t, store);
  const actions = (
    <div ref={wayOn} className="bx-row bx-phase__actions">
      {canUndo && (
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={undoStart}>
          Undo start
        </Button>
      )}
      {current.length > 1 && isRoundOver && (
        <Button disabled={isBusy} onClick={advance}>
          {isBusy ? 'Syncing every desk…' : `Advance → ${nextRound}`}
        </Button>
      )}
      {crownable && (
        <Button disabled={isBusy} onClick={() => crown(crownable)}>
          {isBusy ? 'Syncing every desk…' : `🏆 Crown ${entryName(t, crownable)}`}
        </Button>
      )}
    </div>
  );
  // Looked up by id on each render, so the lock follows the event when another desk changes it
  // while the match is open.
  const openedMatch = openMatchId === null ? undefined : findMatch(t, openMatchId);
  // The lock goes by the settled champion, not by championId. That leaves the match open to a
  // correction for as long as resultLockOf reports no lock.
  const lock = openedMatch && resultLockOf(t, openedMatch, store.settledChampionId);
  // Shared by the 3rd-place list and the list of this round, so both open matches through the same
  // function, which also clears an old refusal.
  const list = { t, store, stage: 'knockout' as const, view: { regNo, openMatch, isHit: () => false } };

  return (
    <div className="bx-stack">
      {!championId && !decided && store.cloudEnabled && <FeedCard store={store} koOnly={koOnly} />}
      {championId && (
        <Card glow>
          <div className="bx-stack">
            <ChampionTeam t={t} id={championId} regNo={regNo} label="Champion" />
            <TopTeamsRecordStatus t={t} store={store} />
          </div>
        </Card>
      )}
      <Card title={<StepTitle>Knockout · {roundName(current.length)}</StepTitle>} action={actions}>
        <div className="bx-stack">
          {passOn && <p style={warningTextStyle}>⚠ {passOn}</p>}
          {overtaken && <p style={warningTextStyle}>⚠ {overtaken}</p>}
          <Refusal text={refusal} />
          {!isRoundOver && (
            <p className="bx-hint">
              Tap a match to enter or fix its result. Advance unlocks when every match of this round is final.
            </p>
          )}
          <BracketView tournament={t} rounds={winners} onSelect={openMatch} />
          <div className="bx-phase__groups">
            {bronze.length > 0 && (
              <section className="bx-stack bx-stack--tight">
                <h4 style={subheadStyle}>3rd place</h4>
                <RoundMatches {...list} matches={bronze} />
              </section>
            )}
            <section className="bx-stack bx-stack--tight">
              <h4 style={subheadStyle}>This round</h4>
              <RoundMatches {...list} matches={current} />
            </section>
          </div>
          {!championId && <FinalSeriesSwitch t={t} store={store} isHeld={isBusy} />}
          {decided && (
            <div>
              <Badge tone="win">Final decided</Badge>
            </div>
          )}
        </div>
      </Card>
      {openMatchId && (
        <OpenedMatch
          key={openMatchId}
          t={t}
          store={store}
          matchId={openMatchId}
          locked={lock ? LOCK_TEXTS[lock] : null}
          isRoundOver={isRoundOver}
          wayOn={wayOn}
          onClose={() => openMatch(null)}
        />
      )}
    </div>
  );
}

/**
 * Builds the question from paragraphs and drops those that do not apply. Two matches mean
 * semifinals, so only then come the 3rd-place match and the length of the final; from 4 matches
 * the text ends after the names. The final is worded as best of 5 when the format says so, else
 * with the event's own numbers.
 */
function advanceQuestion(t: TeamEvent, nextRound: string, matchCount: number, through: string[]): string {
  const { boards, toWin } = t.format;
  const series = isFinalBestOf5(t.format)
    ? 'best of 5 (first to 3 boards)'
    : `best of ${boards} (first to ${toWin} boards)`;
  return [
    `Pair the ${nextRound}?`,
    `Through: ${through.join(', ')}`,
    matchCount === 2 && 'The two semifinal losers play for 3rd place.',
    matchCount === 2 && `The final is ${series}.`,
  ]
    .filter(Boolean)
    .join('\n\n');
}
