/*
 * Renders the editor for the chain of tiebreak rules: preset chips, the numbered chain with its
 * move buttons, and chips that put unused rules back. The chain lives in fmt.rankChain and not in
 * local state, and an edit sends a complete new array to setRankChain. The active preset, the
 * unused rules and the hints are derived from that chain on every render, so they cannot drift
 * apart from the order on screen.
 */
import type { TeamFormat, TeamRankKey } from '../../../engine/model/event';
import {
  boardDiffDecides,
  isBoardDiffAfterPointDiff,
  RANK_KEY_LABELS,
  rankChainPreset,
  swapChainItems,
} from '../../../engine/team/rankChain';
import { presetRankChain, RANK_CHAIN_PRESETS, type RankChainPreset } from '../../../engine/team/teamFormatPreset';
import { OptionChip } from '../../../kit/controls/OptionChip';
import { useReadOnly } from '../../../kit/controls/ReadOnly';
import { Badge } from '../../../kit/layout/Badge';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { monoDigitsStyle, subheadStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { MoveButtons } from './MoveButtons';
import { rankRuleHint } from './tiebreakTexts';

const SHEET = `
.bx-tiebreak { margin: 0; padding: 0; list-style: none; }
.bx-tiebreak li {
  display: flex; align-items: center; gap: var(--space-3); min-height: 48px; padding: 4px 0; border-bottom: 1px solid var(--line);
  font-size: var(--text-sm); line-height: 1.4;
}
.bx-tiebreak__rule { flex: 1; min-width: 0; color: var(--text-2); }
.bx-tiebreak__rule b { color: var(--text-1); }
`;

/**
 * The chips appear in this order, while the chain itself comes from presetRankChain(id). The
 * captions are written by hand, so a change to the chain of a preset needs the same change here.
 */
const TIEBREAK_PRESETS: { id: RankChainPreset; caption: string }[] = [
  { id: 'B', caption: 'Default: H2H → Point diff → Board diff' },
  { id: 'C', caption: 'H2H → Board diff → Point diff' },
  { id: 'A', caption: 'A: Board diff → H2H' },
];
/**
 * Serves as the full list of rules when looking for unused ones. A rule that preset B lacked would
 * not be offered again once it had left the chain.
 */
const RANK_KEYS: readonly TeamRankKey[] = RANK_CHAIN_PRESETS.B;

type TiebreakOrderEditorProps = {
  fmt: TeamFormat;
  store: TournamentSession;
  byeWins?: boolean;
  /** The last line. */
  after?: string;
};

/** The rules that part teams with equally many wins, in the order they are asked. */
export function TiebreakOrderEditor({ fmt, store, byeWins = false, after }: TiebreakOrderEditorProps) {
  injectStyleOnce('bx-tiebreak-style', SHEET);
  const isReadOnly = useReadOnly();
  const chain = fmt.rankChain;
  // Falsy when the chain matches no preset; then no chip is active and the "Custom" badge shows
  // instead.
  const preset = rankChainPreset(chain);
  // Feeds both the hint of each rule and the closing paragraph, so the two agree on whether board
  // difference below point difference still counts.
  const decides = boardDiffDecides(fmt);
  // Follows the order of RANK_KEYS, not the order in which rules were dropped. With a chain of
  // head_to_head and point_diff, board_diff is left over and gets a "+" chip, which appends it as
  // the last rule.
  const missing = RANK_KEYS.filter((key) => !chain.includes(key));
  // Taken off store.team and called on its own, so setRankChain must work without a `this`.
  const { setRankChain } = store.team;

  function move(index: number, by: number) {
    // Gives a new array for the store. A falsy result means there is nothing to swap, and the
    // store is left alone.
    const swapped = swapChainItems(chain, index, by);
    if (swapped) setRankChain(swapped);
  }

  return (
    <section className="bx-stack bx-stack--tight">
      <h4 style={subheadStyle}>Tiebreak order</h4>
      <div className="bx-row">
        {TIEBREAK_PRESETS.map(({ id, caption }) => (
          <OptionChip
            key={id}
            active={preset === id}
            disabled={isReadOnly}
            onClick={() => setRankChain(presetRankChain(id))}
          >
            {caption}
          </OptionChip>
        ))}
        {!preset && <Badge title="Your own order — set with ▲▼ below">Custom</Badge>}
      </div>
      <ol className="bx-tiebreak">
        <li>
          <span style={monoDigitsStyle}>1.</span>
          <span className="bx-tiebreak__rule">
            <b>Match wins</b> always first{byeWins && ' · a bye counts as a win'}
          </span>
        </li>
        {chain.map((key, index) => {
          // Match wins hold the fixed place 1 and are not part of the chain, so the numbers are
          // shifted by two: index 0 shows as "2.", index 2 as "4.". The move buttons still work
          // with the plain index.
          const { label } = RANK_KEY_LABELS[key];
          return (
            <li key={key}>
              <span style={monoDigitsStyle}>{index + 2}.</span>
              <span className="bx-tiebreak__rule">
                <b>{label}</b> {rankRuleHint(chain, index, decides)}
              </span>
              <MoveButtons
                name={label}
                upHint="Move up — checked earlier"
                downHint="Move down — checked later"
                isFirst={index === 0}
                isLast={index === chain.length - 1}
                onMove={(by) => move(index, by)}
              />
            </li>
          );
        })}
      </ol>
      {missing.length > 0 && (
        <div className="bx-row">
          <span className="bx-hint">Not used: </span>
          {missing.map((key) => (
            <OptionChip
              key={key}
              title="Put it back, at the bottom of the order"
              disabled={isReadOnly}
              onClick={() => setRankChain([...chain, key])}
            >
              + {RANK_KEY_LABELS[key].label}
            </OptionChip>
          ))}
        </div>
      )}
      <p className="bx-hint">
        ▲▼ moves a rule up or down — the higher one is checked first, the next only if teams are still level.
        {chain.some((_key, index) => isBoardDiffAfterPointDiff(chain, index)) &&
          (decides
            ? ' If a tie is missing battle points, point difference is skipped and board difference stands in.'
            : ' Board difference below point difference only counts when battle points are missing.')}
      </p>
      {after && <p className="bx-hint">{after}</p>}
    </section>
  );
}
