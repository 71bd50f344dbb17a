import { useState, type ReactNode } from 'react';
import type { Match, Round } from '../../../engine/model/event';
import { activeEntryIds, eventGroups, plannedGroupRounds } from '../../../engine/pairing/drawGroups';
import { swissStageRounds } from '../../../engine/pairing/eventShape';
import { inRoundOne, playersByPerson, roundOneDeckCheckInfo } from '../../../engine/roster/roundOneDeckCheckInfo';
import { stepBackEligibility } from '../../../engine/salvage/stepBack';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import { groupLetter } from '../../../engine/team/teamGroups';
import { Badge } from '../../../kit/Badge';
import { Button } from '../../../kit/Button';
import { Card } from '../../../kit/Card';
import { injectStyleOnce } from '../../../kit/injectStyleOnce';
import { hintTextStyle, noticeBoxStyle, subheadStyle, textButtonStyle, textInputStyle } from '../../../kit/styleTokens';
import { useMaxWidth } from '../../../kit/useMaxWidth';
import type { TournamentSession } from '../../store/deskStore';
import { AwardsPanel } from '../../views/AwardsPanel';
import { SwissStartReview } from '../start/SwissStartReview';
import { LeaderStandings } from './LeaderStandings';
import { MatchRow, type RowContext } from './MatchRow';
import { PairAgainDialog } from './PairAgainDialog';
import { PAIRING_QUESTIONS, PAIRING_REFUSALS } from './pairingTexts';
import { createPairTexts } from './pairTexts';
import { ResultsColumn } from './ResultsColumn';
import { RoundOneAlert } from './RoundOneAlert';
import { StepBackDialog } from './StepBackDialog';

const SEARCH_FIELD_ID = 'swiss-find-pair';

const SHEET = `
.bx-rounds { display: grid; grid-template-columns: minmax(0, 1fr); align-items: start; gap: var(--space-4); }
@media (min-width: 720px) { .bx-rounds { grid-template-columns: minmax(0, 1fr) 320px; } }
@media (min-width: 1100px) { .bx-rounds { grid-template-columns: 300px minmax(0, 1fr) 340px; } }
.bx-rounds__column { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); min-width: 0; }
@media (min-width: 720px) {
  .bx-rounds__column--side { position: sticky; top: var(--space-3); max-height: calc(100dvh - 24px); overflow-y: auto; overscroll-behavior: contain; }
}
.bx-rounds__list { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); }
`;

type RoundsTabProps = {
  session: TournamentSession;
  /** The start review on the roster was passed for this event. */
  preStartReviewed: boolean;
  onProceedKnockout: () => void;
};

/** The rounds before the knockout: pair, find, score, correct, take back. */
export function RoundsTab({ session, preStartReviewed, onProceedKnockout }: RoundsTabProps) {
  injectStyleOnce('bx-rounds-style', SHEET);
  const isMobile = useMaxWidth(719);
  const isTablet = useMaxWidth(1099) && !isMobile;
  const [openId, setOpenId] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const [review, setReview] = useState<'idle' | 'reviewing' | 'done'>('idle');
  const [isPairing, setPairing] = useState(false);
  const [stepBackTarget, setStepBackTarget] = useState<{ id: string; number: number } | null>(null);
  const [isPairingAgain, setPairingAgain] = useState(false);

  const event = session.tournament!;
  const { completed, pendingStepBack } = session;
  const { config } = event;
  const isRoundRobin = isRoundRobinGroups(event);
  const rounds = swissStageRounds(event);
  const current = rounds.at(-1);
  const earlier = rounds.slice(0, -1);
  const activeCount = activeEntryIds(event).length;
  const isComplete = !current || current.matches.every((match) => match.status === 'final');
  const total = isRoundRobin ? plannedGroupRounds(event) : config.swissRounds;
  const isAllPaired = rounds.length >= total;
  const canPair = activeCount >= 2 && isComplete && !isAllPaired && !completed;
  const mayReshuffle = !completed && !session.steppedBack && rounds.length === 1 && event.rounds.length === 1;
  const hasKnockout = event.rounds.some((round) => round.stage === 'knockout');
  const eligibility = stepBackEligibility(event, completed, session.broadcast);
  const mayStepBack =
    eligibility.ok &&
    !completed &&
    rounds.length >= 2 &&
    !session.staleBundle &&
    !isRoundRobin &&
    current !== undefined;

  // Somebody paired the round again: what was searched and opened to fix a result has done its work.
  const isPending = pendingStepBack !== null;
  const [wasPending, setWasPending] = useState(isPending);
  if (isPending !== wasPending) {
    setWasPending(isPending);
    if (!isPending) finishFixing();
  }

  function finishFixing() {
    setSearch('');
    setOpenId(null);
  }

  async function callPairRound(force: boolean) {
    setPairing(true);
    try {
      return await session.pairRound({ force });
    } finally {
      setPairing(false);
    }
  }

  async function pairRound(force = false): Promise<void> {
    const result = await callPairRound(force);
    if (!result) return;
    const refusal = PAIRING_REFUSALS[result];
    if (refusal) window.alert(refusal);
    const question = PAIRING_QUESTIONS[result];
    if (question && window.confirm(question)) await pairRound(true);
  }

  function pressPair() {
    if (isPairing) return;
    if (pendingStepBack?.roundNumber === rounds.length + 1) setPairingAgain(true);
    else void pairRound();
  }

  function afterStepBack() {
    setStepBackTarget(null);
    setOpenId(null);
    // The field belongs to the round that is shown next.
    setTimeout(() => document.getElementById(SEARCH_FIELD_ID)?.focus(), 50);
  }

  if (review === 'reviewing' && !current) {
    return (
      <SwissStartReview
        tournament={event}
        activeCount={activeCount}
        onUpdateConfig={session.updateConfig}
        onSetPhases={session.setPhases}
        onCancel={() => setReview('idle')}
        onConfirm={() => {
          setReview('done');
          pressPair();
        }}
      />
    );
  }

  const texts = createPairTexts(event);
  const people = completed || !inRoundOne(event) ? null : playersByPerson(event);
  const context: RowContext = {
    session,
    event,
    texts,
    entries: new Map(event.players.map((entry) => [entry.id, entry])),
    openId,
    setOpenId,
    deckChecksOf: ({ playerAId, playerBId }) =>
      people ? [playerAId, playerBId].flatMap((id) => (id && roundOneDeckCheckInfo(event, people, id)) || []) : [],
    // A round robin is one table: each of its results counts until the knockout is seeded from them.
    isEditable: (match) => !completed && (isRoundRobin ? !hasKnockout : match.roundId === current?.id),
  };

  const phase = isRoundRobin ? 'Round robin' : 'Swiss';
  const standings = <LeaderStandings session={session} isRoundRobin={isRoundRobin} texts={texts} />;
  const results = (
    <ResultsColumn
      context={context}
      current={search ? undefined : current}
      earlier={earlier}
      lockHintOf={(round) => (round === earlier.at(-1) ? previousRoundHint() : undefined)}
    />
  );

  function previousRoundHint(): string | undefined {
    if (isRoundRobin || completed || !current) return undefined;
    const n = current.roundNumber;
    if (mayStepBack) {
      return `Locked — Round ${n} has started. To fix this, press ↩ Back to round ${n - 1} at the top of Round ${n} — allowed until the first score in Round ${n}.`;
    }
    if (eligibility.ok || eligibility.reason !== 'scored') return undefined;
    const scored = eligibility.scored ?? [];
    const pairs = scored.slice(0, 3).map(texts.shortPair).join(', ') + (scored.length > 3 ? ', …' : '');
    return `Locked — Round ${n} already has scores (${pairs}), so Round ${n - 1} can't be changed any more.`;
  }

  return (
    <div className="bx-rounds">
      {!isMobile && !isTablet && <div className="bx-rounds__column bx-rounds__column--side">{standings}</div>}
      <div key="centre" className="bx-rounds__column">
        <Card
          title={`${rounds.length} / ${total} ${isRoundRobin ? 'round-robin' : 'Swiss'} rounds`}
          action={
            !current &&
            !isRoundRobin && (
              <Button type="button" variant="secondary" size="sm" disabled={activeCount < 2} onClick={session.shuffle}>
                Shuffle
              </Button>
            )
          }
        >
          <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
            <span style={{ flex: '1 1 200px', fontSize: 'var(--text-md)' }}>
              {current
                ? `${current.matches.filter((match) => match.status !== 'final').length} of ${current.matches.length} matches left this round`
                : `${activeCount} players ready`}
            </span>
            {headerAction()}
          </div>
          {pendingStepBack && (
            <output style={{ ...noticeBoxStyle, display: 'block', marginTop: 'var(--space-3)' }}>
              {pendingStepBack.byMe
                ? `Round ${pendingStepBack.roundNumber} was taken back to fix scores. Search for the wrong result, fix it with ✎ Correct score, then press Pair Round ${pendingStepBack.roundNumber}. If that result was entered on another laptop, a 'Review' note appears after the fix — that's expected.`
                : `Round ${pendingStepBack.roundNumber} was taken back on another laptop to fix scores. That laptop pairs Round ${pendingStepBack.roundNumber} again.`}
            </output>
          )}
        </Card>
        {isAllPaired && isComplete && current && config.topCut === 0 && (
          <AwardsPanel t={event} championId={null} mode="final" />
        )}
        {!completed && <RoundOneAlert event={event} onReshuffle={mayReshuffle ? session.unpairRound1 : null} />}
        {current ? currentRoundCard(current) : <Card>Add players, then pair Round 1 to start scoring.</Card>}
      </div>
      <div key="side" className="bx-rounds__column bx-rounds__column--side">
        {isTablet && standings}
        {results}
      </div>
      {stepBackTarget && (
        <StepBackDialog
          session={session}
          target={stepBackTarget}
          onClose={() => setStepBackTarget(null)}
          onDone={afterStepBack}
        />
      )}
      {isPairingAgain && pendingStepBack && (
        <PairAgainDialog
          session={session}
          roundNumber={pendingStepBack.roundNumber}
          byMe={pendingStepBack.byMe}
          isPairing={isPairing}
          pair={callPairRound}
          onClose={() => setPairingAgain(false)}
          onPaired={() => {
            setPairingAgain(false);
            finishFixing();
          }}
        />
      )}
    </div>
  );

  function headerAction(): ReactNode {
    if (isAllPaired && !isComplete) return <Badge tone="accent">Final round in progress</Badge>;
    if (isAllPaired) {
      return (
        <>
          <Badge tone="win">{phase} complete</Badge>
          {config.topCut > 0 && (
            <div>
              <Button type="button" onClick={onProceedKnockout}>
                Proceed to knockout →
              </Button>
              <div style={hintTextStyle}>Announces the top {config.topCut} on the live feed</div>
            </div>
          )}
        </>
      );
    }
    const label = current ? `Pair Round ${rounds.length + 1}` : `Start ${isRoundRobin ? 'round robin' : 'Swiss match'}`;
    const isReviewed = current !== undefined || preStartReviewed || review === 'done';
    return (
      <Button
        type="button"
        size="lg"
        disabled={isPairing || !canPair}
        onClick={() => (isReviewed ? pressPair() : setReview('reviewing'))}
      >
        {isPairing ? (current ? 'Pairing…' : 'Syncing all desks…') : label}
      </Button>
    );
  }

  function currentRoundCard(round: Round) {
    const n = round.roundNumber;
    const found = round.matches.map((match, index) => ({ match, index })).filter(({ match }) => fitsSearch(match));
    const open = found.filter(({ match }) => match.status !== 'final');
    const done = search ? found.filter(({ match }) => match.status === 'final') : [];
    const hasGroups = isRoundRobin && eventGroups(event).length > 1;
    const row = ({ match, index }: (typeof found)[number], withGroup: boolean) => {
      const letter = withGroup && hasGroups && match.g !== undefined ? groupLetter(match.g) : 'M';
      return <MatchRow key={match.id} match={match} label={`R${n}·${letter}${index + 1}`} context={context} />;
    };
    const resting = isRoundRobin && !search ? restingIds(round) : [];

    return (
      <Card title={`Round ${n} · to play`} action={isComplete && <Badge tone="win">Round complete</Badge>}>
        {(mayReshuffle || mayStepBack) && (
          <div style={{ marginTop: -8 }}>
            {mayReshuffle && (
              <button
                type="button"
                style={{ ...textButtonStyle, padding: 0 }}
                title="Erase round 1 and re-pair it from the current roster"
                onClick={() => window.confirm(reshuffleQuestion(round)) && session.unpairRound1()}
              >
                ↺ Re-shuffle round 1
              </button>
            )}
            {mayStepBack && (
              <button
                type="button"
                style={{ ...textButtonStyle, padding: 0 }}
                title={`Take Round ${n} back to fix a Round ${n - 1} result — only while nothing in Round ${n} is scored`}
                onClick={() => setStepBackTarget({ id: round.id, number: n })}
              >
                ↩ Back to round {n - 1}
              </button>
            )}
          </div>
        )}
        <input
          id={SEARCH_FIELD_ID}
          type="search"
          aria-label="Find a pair"
          placeholder={
            pendingStepBack?.byMe ? 'Find the result to fix (#12 or a name)' : 'Find a pair by number (#12) or name…'
          }
          value={search}
          style={{ ...textInputStyle, marginBottom: 'var(--space-3)' }}
          onChange={(change) => setSearch(change.target.value)}
        />
        {resting.length > 0 && (
          <p style={{ ...hintTextStyle, marginBottom: 'var(--space-3)' }}>
            Resting this round (no match, no bye): {resting.map(texts.entry).join(', ')}
          </p>
        )}
        <div className="bx-rounds__list">
          {open.map((item) => row(item, true))}
          {done.length > 0 && <h4 style={subheadStyle}>Results</h4>}
          {done.map((item) => row(item, false))}
          {open.length + done.length === 0 && <p style={{ margin: 0, color: 'var(--text-2)' }}>{emptyText()}</p>}
        </div>
      </Card>
    );
  }

  function fitsSearch({ playerAId, playerBId }: Match): boolean {
    const text = search.toLowerCase();
    const digits = text.replace(/^#/, '');
    const isNumber = /^\d+$/.test(digits);
    return [playerAId, playerBId].some(
      (id) =>
        id !== null &&
        ((isNumber && texts.number(id) === `#${Number(digits)}`) || texts.name(id).toLowerCase().includes(text)),
    );
  }

  function restingIds({ matches }: Round): string[] {
    const playing = new Set(matches.flatMap(({ playerAId, playerBId }) => [playerAId, playerBId]));
    const active = new Set(activeEntryIds(event));
    return eventGroups(event)
      .flat()
      .filter((id) => active.has(id) && !playing.has(id));
  }

  function emptyText(): string {
    if (search) return 'No pair matches that search.';
    if (isAllPaired) {
      return config.topCut > 0
        ? `All ${phase} rounds done. Head to the Knockout tab.`
        : `All ${isRoundRobin ? 'round-robin' : phase} rounds done. The ${isRoundRobin ? 'round-robin' : phase} standings decide the event — see Standings.`;
    }
    if (!pendingStepBack) return 'Every match scored — pair the next round above.';
    const n = pendingStepBack.roundNumber;
    return pendingStepBack.byMe
      ? `Round ${n} was taken back — find the wrong result (search above or the Results list), fix it, then press Pair Round ${n}.`
      : `Round ${n} was taken back on another laptop to fix scores. That laptop pairs Round ${n} again — wait for it.`;
  }
}

function reshuffleQuestion({ matches }: Round): string {
  const finals = matches.filter((match) => match.status === 'final').length;
  return `${finals} of ${matches.length} matches already have final results — re-shuffling erases them and re-pairs round 1 from the current roster.

The roster unlocks while no round exists — add or remove players, then pair again.`;
}
