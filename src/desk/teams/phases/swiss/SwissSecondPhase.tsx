/*
 * Lets the organizer choose whether a knockout follows the Swiss, how many teams it takes, and the
 * tiebreak order. Both the setup before round 1 and the settings of the running Swiss show it. It
 * holds no state: a picked size goes straight to the store, and what is shown is read back from
 * the event.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { activeTeamIds } from '../../../../engine/team/teamGroups';
import { warningTextStyle } from '../../../../kit/style/styleTokens';
import { ordinal } from '../../../../shared/ordinal';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { TiebreakOrderEditor } from '../../standings/TiebreakOrderEditor';
import { standingsDecideText, stillTiedText } from '../../standings/tiebreakTexts';
import { ChipChoice } from '../ChipChoice';
import { KNOCKOUT_SIZES } from '../phaseTexts';
import { SecondPhaseChoice } from '../SecondPhaseChoice';

/**
 * The const assertion keeps each entry a pair of size and text; without it the type would be a
 * loose array of numbers and strings.
 */
const SIZES = KNOCKOUT_SIZES.map((size) => [size, `Top ${size}`] as const);

/** What follows the Swiss, and how its table is ordered. */
export function SwissSecondPhase({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const { koSize = DEFAULT_KNOCKOUT_SIZE } = t.format;
  // Only an explicit false means no knockout. An event without phases, or without that setting, is
  // treated as having one.
  const noKnockout = t.phases?.ko === false;
  const teams = activeTeamIds(t).length;
  // The size warning starts where nobody would be left out. With 8 teams a top 8 takes everyone,
  // and with 6 teams it also gives byes; with no teams yet there is no warning. The seeding hint
  // counts inwards from the size, so a top 8 reads 1st v 8th, 2nd v 7th.
  return (
    <div className="bx-stack">
      <SecondPhaseChoice t={t} store={store} />
      {noKnockout && <p className="bx-hint">{standingsDecideText(1, true)}</p>}
      {!noKnockout && (
        <>
          <ChipChoice
            label="Knockout size"
            options={SIZES}
            value={koSize}
            onPick={(size) => store.team.setFormat({ koSize: size })}
          />
          {teams > 0 && koSize >= teams && (
            <p style={warningTextStyle}>
              {plural(teams, 'team')} — a knockout of {koSize} would take everyone
              {koSize > teams && ' (and give byes)'}. Pick a smaller one.
            </p>
          )}
          <p className="bx-hint">
            Seeded by the table: 1st v {ordinal(koSize)}, 2nd v {ordinal(koSize - 1)}, … The two semifinal losers play
            for 3rd.
          </p>
        </>
      )}
      <TiebreakOrderEditor fmt={t.format} store={store} byeWins after={stillTiedText(noKnockout, t.format)} />
    </div>
  );
}
