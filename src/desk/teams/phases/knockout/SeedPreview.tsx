/*
 * Draws the planned first round of a bracket from a seed order, best seed first, without changing
 * the event. Both the on-screen preview and the plain-text list get their pairs from
 * firstRoundPairings, so equal seeds give the same meetings in both. A pair whose playerBId is
 * null is a bye, and each output has its own wording for it.
 */
import { firstRoundPairings } from '../../../../engine/bracket/bracketSeedOrder';
import type { EventState } from '../../../../engine/model/event';
import { registrationNumbers } from '../../../../engine/roster/registrationNumbers';
import { subheadStyle } from '../../../../kit/style/styleTokens';
import { EntryLabel } from '../../../views/EntryLabel';

type SeedPreviewProps = { t: EventState; seeds: readonly string[]; labelOf: (id: string) => string };

/** Who would meet whom in round 1, half by half. */
export function SeedPreview({ t, seeds, labelOf }: SeedPreviewProps) {
  const regNo = registrationNumbers(t.players);
  const pairs = firstRoundPairings(seeds);
  // An odd number of pairs gives the extra one to the top half: 3 pairs split into 2 and 1. A
  // single pair leaves the bottom half empty, and an empty half is not drawn at all, heading
  // included.
  const middle = Math.ceil(pairs.length / 2);
  const halves = [
    { name: 'Top half', of: pairs.slice(0, middle) },
    { name: 'Bottom half', of: pairs.slice(middle) },
  ];
  return (
    <div className="bx-phase__boxes">
      {halves.map(
        ({ name, of }) =>
          of.length > 0 && (
            <section key={name} className="bx-phase__box">
              <h4 style={subheadStyle}>{name}</h4>
              <ol className="bx-phase__pairs">
                {of.map(({ playerAId, playerBId }) => (
                  <li key={playerAId} className="bx-phase__pair">
                    <span className="bx-phase__label">{labelOf(playerAId)}</span>
                    <EntryLabel t={t} id={playerAId} regNo={regNo} />
                    <span className="bx-phase__label">{playerBId && labelOf(playerBId)}</span>
                    {playerBId ? (
                      <EntryLabel t={t} id={playerBId} regNo={regNo} />
                    ) : (
                      <span style={{ color: 'var(--text-quiet)' }}>bye</span>
                    )}
                  </li>
                ))}
              </ol>
            </section>
          ),
      )}
    </div>
  );
}

/** The pairs of round 1 as a question lists them. */
export const pairLines = (seeds: readonly string[], textOf: (id: string) => string) =>
  firstRoundPairings(seeds)
    .map(({ playerAId, playerBId }) => `${textOf(playerAId)} vs ${playerBId ? textOf(playerBId) : 'BYE'}`)
    .join('\n');
