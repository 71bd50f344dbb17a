/*
 * Collects what must be settled before a team Swiss starts: the number of rounds, what follows,
 * and whether the communities of the teams are known. The round count is local state until the
 * start, while the choices on the second card are saved to the store at once. The community note
 * on screen comes from the last load; the start reads the communities again and may ask before it
 * draws round 1.
 */
import { useState } from 'react';
import type { TeamEvent } from '../../../../engine/model/event';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { activeTeamIds } from '../../../../engine/team/teamGroups';
import {
  defaultTeamSwissRounds,
  MAX_SWISS_ROUNDS,
  teamSwissRounds,
} from '../../../../engine/team/teamSwissRoundPairings';
import { Card } from '../../../../kit/layout/Card';
import { hintTextStyle, textButtonStyle, warningTextStyle } from '../../../../kit/style/styleTokens';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { StepTitle } from '../../../views/stepHead';
import { useSyncedAction } from '../../../views/useSyncedAction';
import { CountField } from '../CountField';
import { FirstPhaseSwitch } from '../FirstPhaseSwitch';
import { NextStep } from '../NextStep';
import { START_ALONE_TEXT } from '../phaseTexts';
import { PresentCount } from '../PresentCount';
import { communityNoteText } from './communityNote';
import { SwissSecondPhase } from './SwissSecondPhase';
import { useCommunityMap } from './useCommunityMap';

/** Everything to decide before the first round of a team Swiss. */
export function SwissSetup({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const action = useSyncedAction();
  // The typed number is kept with the team count it was meant for, so that it can be told apart
  // from a choice for the present count when teams come or go. Null means that the suggestion is
  // used.
  const [typed, setTyped] = useState<{ teams: number; rounds: number } | null>(null);
  const { boards, toWin, countTo, koSize = DEFAULT_KNOCKOUT_SIZE } = t.format;
  const active = activeTeamIds(t);
  const teams = active.length;
  // The active team count is passed in so that the communities are loaded again when it changes.
  const { communities, retry, readFresh } = useCommunityMap(store, teams);
  const communityNote = communityNoteText(communities, store.cloudEnabled, active);

  const suggested = defaultTeamSwissRounds(teams);
  const rounds = teamSwissRounds(teams, typed);
  // Typing the suggested number itself doesn't count as an own choice, so no link to go back to
  // the suggestion appears then.
  const isOwn = typed?.teams === teams && typed.rounds !== suggested;
  // Suppose 6 rounds were typed for 16 teams and a 17th arrives: if the count in use is now 5, the
  // hint says why the 6 is gone. If it happens to be 6 anyway, there is nothing to explain. The
  // typed entry isn't cleared, so it applies again once there are 16 teams.
  const isOutdated = typed !== null && typed.teams !== teams && typed.rounds !== rounds;

  // Hands the store one of two answers: false when the organizer cancels, or else the freshly read
  // map. That map can be null if the organizer goes on although it couldn't be loaded.
  async function communityOf() {
    const fresh = await readFresh();
    // The cloud flag is simply true here because start passes this function on only when the cloud
    // is enabled.
    const { ask } = communityNoteText(fresh, true, active);
    const question = `${ask}\n\nStart round 1 anyway? Cancel pairs nothing — you can Retry the check first.`;
    // Without an ask text the confirm is skipped and the map is returned at once, so the organizer
    // is bothered only when something couldn't be loaded.
    return ask && !window.confirm(question) ? false : fresh.map;
  }

  // The communities go in as a function, not as a value, so the question comes during the start
  // and not on render. A local-only event passes undefined and is neither read nor asked. The team
  // count goes along with the rounds that were based on it.
  const start = () =>
    action.run(
      ({ force }) =>
        store.team.startSwiss({ rounds, teams, force, communityOf: store.cloudEnabled ? communityOf : undefined }),
      START_ALONE_TEXT,
    );

  // The bye sentence appears for an odd count, such as 9 teams. Retry needs an ask text, so a
  // local-only event shows its warning without a button that couldn't help. It is also hidden
  // while the start runs, which does a reading of its own. Starting takes at least two teams.
  return (
    <div className="bx-stack">
      <FirstPhaseSwitch t={t} store={store} />
      <Card title={<StepTitle>1 · Swiss rounds</StepTitle>}>
        <div className="bx-stack">
          <p className="bx-hint">
            <PresentCount t={t} />. Every round, teams with the same record meet (never the same opponent twice while it
            can be avoided).{' '}
            {countTo === 'clinch'
              ? `All ${boards} boards are played for the stats, and a match may end once a team has ${toWin} (a board after that never counts for board or point difference).`
              : `All ${boards} boards are played in every match.`}
            {teams % 2 === 1 &&
              ' An odd number of teams: each round one team gets a bye, which counts as a win (no boards, no points).'}
          </p>
          <div className="bx-phase__count">
            <CountField
              label="Rounds"
              value={rounds}
              most={MAX_SWISS_ROUNDS}
              onChange={(next) => setTyped({ teams, rounds: next })}
            />
            <span className="bx-hint">
              Suggested for {plural(teams, 'team')}: {plural(suggested, 'round')}
              {isOwn && (
                <>
                  {' · '}
                  <button type="button" style={{ ...textButtonStyle, padding: 0 }} onClick={() => setTyped(null)}>
                    use {suggested}
                  </button>
                </>
              )}
              . You can still add or remove a round later.
              {isOutdated && ` (Your ${typed.rounds} was for ${plural(typed.teams, 'team')} — back to the suggestion.)`}
            </span>
          </div>
        </div>
      </Card>
      <Card title="2 · After the Swiss, and the tiebreak">
        <SwissSecondPhase t={t} store={store} />
      </Card>
      <Card title="3 · Start">
        <div className="bx-stack">
          <p className="bx-hint">
            {plural(rounds, 'Swiss round')}
            {t.phases?.ko === false
              ? ' — no knockout: the standings crown the champion'
              : `, then a knockout of the top ${koSize}`}
            . Round 1 is drawn at random; every match gets a table number, in order (1, 2, 3, …). You can take round 1
            back (and draw again) until a match starts.
          </p>
          <div className="bx-row">
            <span style={communityNote.warn ? warningTextStyle : hintTextStyle}>{communityNote.text}</span>
            {communityNote.ask && !action.isBusy && (
              <button type="button" style={textButtonStyle} onClick={retry}>
                Retry
              </button>
            )}
          </div>
        </div>
      </Card>
      <NextStep
        note={<PresentCount t={t} />}
        action={action}
        label="Start the Swiss"
        isReady={teams >= 2}
        onStart={start}
      />
    </div>
  );
}
