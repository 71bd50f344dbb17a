/*
 * Sets what follows the brackets: a knockout with its size and the number of teams advancing, or a
 * decision by the standings. Each pick is written to the store at once, and the chips follow the
 * event. When brackets times advancing teams does not equal the knockout size, a warning spells
 * out the result, but nothing is blocked. The tiebreak order can be edited in both cases, with a
 * closing text that depends on whether a knockout follows.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { teamRoundRobinGroups } from '../../../../engine/team/teamGroups';
import { Card } from '../../../../kit/layout/Card';
import { warningTextStyle } from '../../../../kit/style/styleTokens';
import { nextPowerOfTwo } from '../../../../shared/powersOfTwo';
import { plural } from '../../../../shared/texts';
import type { TournamentSession } from '../../../store/deskStore';
import { TiebreakOrderEditor } from '../../standings/TiebreakOrderEditor';
import { standingsDecideText, stillTiedText } from '../../standings/tiebreakTexts';
import { ChipChoice } from '../ChipChoice';
import { KNOCKOUT_SIZES } from '../phaseTexts';
import { SecondPhaseChoice } from '../SecondPhaseChoice';

/**
 * The const assertion keeps each pair a tuple, as ChipChoice requires; without it the pair would
 * widen to an array of numbers and strings.
 */
const ADVANCE = [1, 2, 3, 4].map((count) => [count, `Top ${count}`] as const);
const SIZES = KNOCKOUT_SIZES.map((size) => [size, `${size} teams`] as const);

type GroupSecondPhaseProps = { t: TeamEvent; store: TournamentSession; title: string };

/** What follows the brackets, and how their tables are ordered. */
export function GroupSecondPhase({ t, store, title }: GroupSecondPhaseProps) {
  const { advance, koSize = DEFAULT_KNOCKOUT_SIZE } = t.format;
  const noKnockout = t.phases?.ko === false;
  const brackets = teamRoundRobinGroups(t).length;
  // An event with phases can still switch after rounds are paired, up to the champion. One without
  // phases can choose only while it has no rounds.
  const canChoose = !store.championId && (t.phases !== undefined || t.rounds.length === 0);
  return (
    <Card title={title}>
      <div className="bx-stack">
        {canChoose && <SecondPhaseChoice t={t} store={store} />}
        {noKnockout && <p className="bx-hint">{standingsDecideText(brackets, false)}</p>}
        {!noKnockout && (
          <>
            <ChipChoice
              label="Top of each bracket"
              options={ADVANCE}
              value={advance}
              onPick={(count) => store.team.setFormat({ advance: count })}
            />
            <ChipChoice
              label="Knockout size"
              options={SIZES}
              value={koSize}
              onPick={(size) => store.team.setFormat({ koSize: size })}
            />
            {brackets > 0 && brackets * advance !== koSize && (
              <p style={warningTextStyle}>{qualifiersText(brackets, advance, koSize)}</p>
            )}
          </>
        )}
        <TiebreakOrderEditor fmt={t.format} store={store} after={stillTiedText(noKnockout, t.format)} />
      </div>
    </Card>
  );
}

/** What happens when the brackets send more or fewer teams than the knockout holds. */
export function qualifiersText(brackets: number, advance: number, koSize: number): string {
  // For example, 3 brackets with the top 4 make 12 qualifiers; for 8 places the text says that the
  // 4 lowest-ranked miss out.
  const count = brackets * advance;
  const start = `${plural(brackets, 'bracket')} × top ${advance} = ${count} qualifiers for a ${koSize}-team knockout — `;
  if (count > koSize) {
    return `${start}the ${count - koSize} lowest-ranked qualifiers (by the overall table) miss out.`;
  }
  // The bracket follows the number of qualifiers, not the chosen size: 3 brackets with the top 2
  // make 6, which gives an 8-team bracket and byes for the top 2 seeds, even if 16 was chosen.
  const size = nextPowerOfTwo(count);
  return `${start}the knockout is a ${size}-team bracket${byesText(size - count)}.`;
}

/**
 * Begins with its own space and "and", because it is joined straight onto the sentence before the
 * full stop; without byes it adds nothing.
 */
function byesText(byes: number): string {
  if (byes === 0) return '';
  return ` and the top ${byes} ${byes === 1 ? 'seed gets a bye' : 'seeds get byes'} in round 1`;
}
