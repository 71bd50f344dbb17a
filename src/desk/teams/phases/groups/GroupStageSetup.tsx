/*
 * Walks the organizer through what comes before round 1: the number of brackets, the second phase,
 * the draw and the start. The wanted count and the tapped suggestion live in local state, while
 * the draw itself lives in the event's format. Warnings and hints come from comparing that draw
 * with the teams now active, so they follow when a team arrives or leaves. Every change to the
 * event goes through the store, and the start stays shut until there is a draw.
 */
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { TeamEvent } from '../../../../engine/model/event';
import { isOutOfEvent } from '../../../../engine/model/findInEvent';
import { maxRoundRobinRounds } from '../../../../engine/pairing/roundRobinSchedule';
import { DEFAULT_STADIUMS, suggestGroupFormats, type GroupPlan } from '../../../../engine/pairing/suggestGroupFormats';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { activeTeamIds } from '../../../../engine/team/teamGroups';
import { Button } from '../../../../kit/controls/Button';
import { OptionChip } from '../../../../kit/controls/OptionChip';
import { Card } from '../../../../kit/layout/Card';
import { blockLabelStyle, errorTextStyle } from '../../../../kit/style/styleTokens';
import { nextPowerOfTwo } from '../../../../shared/powersOfTwo';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { StepTitle } from '../../../views/stepHead';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { teamLabel } from '../../draft/teamMembers';
import { CountField } from '../CountField';
import { FirstPhaseSwitch } from '../FirstPhaseSwitch';
import { NextStep } from '../NextStep';
import { START_ALONE_TEXT } from '../phaseTexts';
import { PresentCount } from '../PresentCount';
import { BracketDrawCards } from './BracketDrawCards';
import { bracketSizeText, suggestedPlans } from './groupPlans';
import { GroupSecondPhase } from './GroupSecondPhase';

/** Everything to decide before the first round of a round robin in brackets. */
export function GroupStageSetup({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const action = useSyncedAction();
  // Null means no number has been chosen here yet, which lets the count follow the draw or the
  // first suggestion.
  const [typed, setTyped] = useState<number | null>(null);
  // Serves only to mark the tapped chip; the draw reads the count, not this.
  const [plan, setPlan] = useState<GroupPlan | null>(null);
  // Where the page scrolls and the focus goes after the first draw; the card has tabIndex -1 so
  // that it can take the focus.
  const drawCard = useRef<HTMLDivElement>(null);

  const active = activeTeamIds(t);
  const noKnockout = t.phases?.ko === false;
  // Leaves at least two teams per bracket: 9 teams allow 4 brackets. With no team or one team the
  // limit stays at 1 instead of 0.
  const most = Math.max(1, Math.floor(active.length / 2));
  const plans = suggestedPlans(
    suggestGroupFormats(active.length, DEFAULT_STADIUMS, { showTime: false, boards: t.format.boards }),
    noKnockout,
  );
  const drawn = t.format.groups ?? [];
  const isDrawn = drawn.length > 0;
  // The chosen number wins, then the number of brackets drawn, then the first suggestion, then 1.
  // The || matters, because a length of 0 must fall through. The cap is applied on each render: a
  // typed 5 becomes 4 when only 8 teams are left.
  const count = Math.min(most, typed ?? (drawn.length || (plans[0]?.groups ?? 1)));
  const placed = new Set(drawn.flat());
  // Active teams the draw doesn't know, such as one that came in after it. Before a draw the list
  // is kept empty, or it would name everybody.
  const unplaced = isDrawn ? active.filter((id) => !placed.has(id)) : [];
  // The reverse case: teams still in the draw that are no longer active. They are only counted for
  // a hint and don't hold up the start.
  const leaving = [...placed].filter((id) => !active.includes(id)).length;
  // Teams out of the event are taken off first, since they shorten the schedule: a bracket of 5
  // that lost one plays as 4 and needs 3 rounds, not 5.
  const roundCount = maxRoundRobinRounds(drawn.map((ids) => ids.filter((id) => !isOutOfEvent(t, id))));
  // Compares the numbers, not the objects, because the plans are worked out again on each render.
  // With no plan picked the first comparison fails, so plan.advance is not reached on null.
  const isShown = (one: GroupPlan) => one.groups === plan?.groups && one.advance === plan.advance;

  function pickPlan(next: GroupPlan) {
    setPlan(next);
    // Makes the plan's number of brackets the one the next draw uses.
    setTyped(next.groups);
    // Without a knockout only the number of brackets counts, so who goes through and the knockout
    // size stay as they are in the format.
    if (noKnockout) return;
    // Rounds up to a power of two and keeps the result between 4 and 32: 6 gives 8, while 48 gives
    // 64 and is cut to 32.
    const koSize = Math.min(32, Math.max(4, nextPowerOfTwo(next.koSize)));
    store.team.setFormat({ advance: next.advance, koSize });
  }

  function drawBrackets() {
    // Forces React to render the new draw before the next line. Otherwise the scroll below would
    // work on the layout without the drawn brackets.
    flushSync(() => store.team.draw(count));
    // Still the value from before this press, so it is false on the first draw. A redraw stops
    // here and leaves the page where it stands.
    if (isDrawn) return;
    // The first draw is pressed at the lower edge of the screen, wherever the page stands, and its button goes.
    drawCard.current?.scrollIntoView();
    // Without preventScroll the focus could move the page again after the scroll above.
    drawCard.current?.focus({ preventScroll: true });
  }

  // One button with two places: in the footer step until there is a draw, then smaller in the
  // header of the draw card. A draw needs at least two active teams.
  const draw = (
    <Button
      variant={isDrawn ? 'secondary' : 'primary'}
      size={isDrawn ? 'sm' : 'md'}
      disabled={active.length < 2}
      onClick={drawBrackets}
    >
      {isDrawn ? `Redraw (${plural(count, 'bracket')})` : `Draw ${plural(count, 'bracket')}`}
    </Button>
  );

  return (
    <div className="bx-stack">
      <FirstPhaseSwitch t={t} store={store} />
      <Card title={<StepTitle>1 · Brackets</StepTitle>}>
        <div className="bx-stack">
          <p className="bx-hint">
            <PresentCount t={t} /> will be drawn. Each bracket is a round robin — every team plays every other team in
            its bracket once.
          </p>
          <div className="bx-phase__count">
            <CountField
              label="Brackets"
              value={count}
              most={most}
              onChange={(next) => {
                // The number is kept as typed; the cap is applied where count is worked out.
                setTyped(next);
                // Changing the number by hand unmarks the tapped suggestion. The advance and
                // knockout size it wrote into the format stay.
                setPlan(null);
              }}
            />
            <span className="bx-hint">{bracketSizeText(active.length, count)}</span>
          </div>
          {plans.length > 0 && (
            <div>
              <span style={blockLabelStyle}>Suggestions — tap one (you can still choose any number above)</span>
              <div className="bx-row">
                {plans.map((one, index) => (
                  <OptionChip key={one.line} active={isShown(one)} onClick={() => pickPlan(one)}>
                    {index === 0 && '★ '}
                    {one.line}
                  </OptionChip>
                ))}
              </div>
            </div>
          )}
        </div>
      </Card>
      <GroupSecondPhase
        t={t}
        store={store}
        title={`2 · ${noKnockout ? 'After the round robin' : 'Who goes through'}, and the tiebreak`}
      />
      <Card
        ref={drawCard}
        tabIndex={-1}
        style={{ scrollMarginTop: 'var(--space-3)', outline: 'none' }}
        title="3 · Draw"
        action={isDrawn && draw}
      >
        <div className="bx-stack">
          {isDrawn ? (
            <BracketDrawCards t={t} store={store} />
          ) : (
            <p className="bx-hint">
              The draw is random. You can move a team afterwards, and redraw until round 1 starts.
            </p>
          )}
          {unplaced.length > 0 && (
            <p style={errorTextStyle}>
              Not in any bracket: {unplaced.map((id) => teamLabel(t, id)).join(', ')} — redraw, or tap a team below to
              move it in.
            </p>
          )}
          {leaving > 0 && (
            <p className="bx-hint">{plural(leaving, 'withdrawn team')} will leave the draw at the start.</p>
          )}
        </div>
      </Card>
      <Card title="4 · Start">
        <div className="bx-stack">
          <p className="bx-hint">
            {isDrawn
              ? `${plural(roundCount, 'round')} of round robin${noKnockout ? ' — no knockout: the standings crown the champion' : ''}. Round 1 is paired for every bracket at once; every match gets a table number, in order (1, 2, 3, …).`
              : 'Draw the brackets first.'}
          </p>
          {unplaced.length > 0 && (
            <div>
              <span style={blockLabelStyle}>Move into a bracket:</span>
              <div className="bx-row">
                {unplaced.flatMap((id) =>
                  drawn.map((_ids, bracket) => (
                    <OptionChip key={`${id} ${bracket}`} onClick={() => store.team.moveTeam(id, bracket)}>
                      {teamLabel(t, id)} → {groupLetter(bracket)}
                    </OptionChip>
                  )),
                )}
              </div>
            </div>
          )}
        </div>
      </Card>
      <NextStep
        note={<PresentCount t={t} />}
        action={action}
        label="Start round robin"
        isReady={isDrawn}
        onStart={() => action.run(store.team.startRoundRobin, START_ALONE_TEXT)}
      >
        {!isDrawn && draw}
      </NextStep>
    </div>
  );
}
