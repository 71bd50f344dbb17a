/*
 * Turns a format choice into the configuration and log ops that a new event starts from.
 * `formatChoiceToPlan` reads the choice into an input, to which a caller can add sizes, rounds or
 * brackets before `planEventFormat` branches on it: teams first, then the solo round robin, then
 * the solo Swiss and the straight bracket. Only the solo round robin and the team formats planned
 * as phases yield ops. The base configuration is not mutated: a branch spreads it into a new
 * object or hands it back as it is.
 */
import { DEFAULT_PLACEMENTS } from '../bracket/nextPlacementRounds';
import type { EventConfig, TeamSize, TiebreakKey } from '../model/event';
import type { OpDraft } from '../ops/formats';
import { MAX_GROUPS } from '../pairing/drawGroups';
import {
  DEFAULT_KNOCKOUT_SIZE,
  DEFAULT_TEAM_FORMAT,
  presetRankChain,
  TEAM_FORMATS,
  type RankChainPreset,
} from '../team/teamFormatPreset';
import { teamSizeLabel } from '../team/teamSizeLabel';
import {
  ENTRY_TYPE_INFO,
  entryTypeOf,
  FORMAT_KEYS,
  parseFormatKey,
  type EntryType,
  type FormatKey,
} from './formatChoices';
import { ROUND_ROBIN_TIEBREAKERS } from './soloDefaults';
import { teamRuleOps } from './teamRuleOps';

const MAX_ADVANCE = 16;

/**
 * Which optional fields are read depends on the branch: the tiebreakers, brackets, advance and
 * draw id count only for a solo round robin, `teamPreset` only for team formats planned as phases.
 */
export type FormatPlanInput = {
  who: EntryType;
  first: 'swiss' | 'rr' | 'single' | 'double';
  /** A knockout follows the first phase. */
  ko: boolean;
  base: EventConfig;
  koSize?: number;
  swissRounds?: number;
  tiebreakerChain?: readonly TiebreakKey[];
  brackets?: number;
  advance?: number;
  drawId?: string;
  teamPreset?: RankChainPreset;
};

export type FormatPlan = {
  /** Only "phases" has ops: the other formats live in the configuration or are set by the team screens. */
  kind: 'legacy-bracket' | 'legacy-solo' | 'phases' | 'legacy-team-ko' | 'legacy-team-groups' | 'unsupported';
  /**
   * Can be `base` itself or share nested objects with it, such as the scoring of a solo plan, so
   * copy before changing it in place.
   */
  config: EventConfig;
  /** To append once the event exists, in this order. */
  ops: OpDraft[];
  /** Why a format is unsupported. */
  reason?: string;
};

/** Null for a text that is no format. */
export function formatChoiceToPlan(
  choice: string,
  teamSize: number | null | undefined,
  base: EventConfig,
): FormatPlanInput | null {
  // The cast only satisfies the type of `includes`; this check is what makes the text fit for
  // `parseFormatKey`.
  if (!FORMAT_KEYS.includes(choice as FormatKey)) return null;
  const { phase1, phase2 } = parseFormatKey(choice);
  return { who: entryTypeOf(teamSize), first: phase1 === 'groups' ? 'rr' : phase1, ko: phase2 === 'se', base };
}

/** What a new event of this format starts from. `newDrawId` is asked when the input brings no draw id. */
export function planEventFormat(input: FormatPlanInput, newDrawId: () => string): FormatPlan {
  const { teamSize } = ENTRY_TYPE_INFO[input.who];
  if (teamSize) return planTeamFormat(input, teamSize);
  if (input.first === 'rr') return planSoloRoundRobin(input, newDrawId);
  const { base, first, ko, koSize, swissRounds } = input;
  if (first === 'swiss') {
    // Three outcomes: no knockout writes 0, a given size is written, and a knockout without a size
    // leaves the base's `topCut` and `autoTopCut` alone.
    const cut = ko ? koSize : 0;
    const config = {
      ...base,
      ...(cut !== undefined && { topCut: cut, autoTopCut: false }),
      ...(swissRounds !== undefined && { swissRounds }),
    };
    return { kind: 'legacy-solo', config, ops: [] };
  }
  // A single elimination keeps the base's placements; a double always gets 4.
  const config: EventConfig = {
    ...base,
    bracketOnly: true,
    topCut: 0,
    autoTopCut: false,
    elimination: first,
    ghostPlayer: false,
    ...(first === 'double' && { placements: 4 }),
  };
  return { kind: 'legacy-bracket', config, ops: [] };
}

function planSoloRoundRobin(input: FormatPlanInput, newDrawId: () => string): FormatPlan {
  const { base, ko, koSize = DEFAULT_KNOCKOUT_SIZE, swissRounds, tiebreakerChain = ROUND_ROBIN_TIEBREAKERS } = input;
  // Placements stay between 3 and the knockout size, and 3 wins if they clash: a base of 8 gives 4
  // with a knockout of 4, but 3 with a knockout of 2. The tiebreakers are copied because the
  // default is a shared constant.
  const config: EventConfig = {
    ...withoutBracketOnly(base),
    tiebreakerChain: [...tiebreakerChain],
    ghostPlayer: false,
    autoTopCut: false,
    elimination: 'single',
    topCut: ko ? koSize : 0,
    placements: ko ? Math.max(3, Math.min(base.placements || DEFAULT_PLACEMENTS, koSize)) : 3,
    ...(swissRounds !== undefined && { swissRounds }),
  };
  // `advance` is left out without a knockout, and a new draw id is made only if the input has
  // none.
  const patch = {
    first: 'rr' as const,
    ko,
    brackets: wholeUpTo(MAX_GROUPS, input.brackets),
    ...(ko && input.advance !== undefined && { advance: wholeUpTo(MAX_ADVANCE, input.advance) }),
    drawId: input.drawId ?? newDrawId(),
  };
  return { kind: 'phases', config, ops: [{ type: 'SET_PHASES', payload: { patch } }] };
}

function wholeUpTo(most: number, value = 1): number {
  // `|| 1` catches NaN, which `Math.max` would pass on. With a limit of 16, 2.9 gives 2, -3 gives
  // 1 and 20 gives 16.
  return Math.min(Math.max(1, Math.floor(value) || 1), most);
}

function planTeamFormat(input: FormatPlanInput, teamSize: TeamSize): FormatPlan {
  const { base, first, ko, swissRounds, teamPreset } = input;
  const preset = TEAM_FORMATS[teamSize];
  const presetSize = preset.koSize ?? DEFAULT_KNOCKOUT_SIZE;
  // The base comes back unchanged and without ops, so a caller has to look at `kind` before using
  // the plan.
  if (first === 'double') {
    const reason = `${teamSizeLabel(teamSize)} double elimination is coming soon.`;
    return { kind: 'unsupported', config: base, ops: [], reason };
  }
  // The knockout size comes from the preset here; `koSize` and `swissRounds` of the input are not
  // read.
  if (first === 'single' || (first === 'rr' && ko)) {
    const config = teamBaseConfig(base, { topCut: presetSize }, preset.toWin);
    return { kind: first === 'single' ? 'legacy-team-ko' : 'legacy-team-groups', config, ops: [] };
  }

  // What is left is a Swiss, with or without a knockout, or a round robin without one.
  const isSwiss = first === 'swiss';
  const koSize = (isSwiss ? input.koSize : undefined) ?? presetSize;
  const rounds = isSwiss && swissRounds !== undefined ? { swissRounds } : {};
  const config = teamBaseConfig(base, { topCut: ko ? koSize : 0, ...rounds }, preset.toWin);
  // `koSize` follows the preset's spread so that the asked size replaces the preset's. It is sent
  // even without a knockout, when the configuration's `topCut` is 0. UPDATE_CONFIG carries the
  // same configuration that the plan returns.
  return {
    kind: 'phases',
    config,
    ops: [
      { type: 'SET_FORMAT', payload: { patch: { ...preset, rankChain: presetRankChain(teamPreset), koSize } } },
      ...teamRuleOps(preset),
      { type: 'UPDATE_CONFIG', payload: { config, team: true } },
      { type: 'SET_PHASES', payload: { patch: { first, ko } } },
    ],
  };
}

/** A team match is scored in boards: each is worth one point, and `firstTo` boards win it. */
export function teamBaseConfig(
  config: EventConfig,
  overrides: Partial<EventConfig> = {},
  firstTo: number = DEFAULT_TEAM_FORMAT.toWin,
): EventConfig {
  // The overrides come last and win over the fixed values; a `scoring` among them would replace
  // the whole scoring object, not merge with it. Without a `topCut` override the event keeps its
  // own.
  return {
    ...withoutBracketOnly(config),
    autoTopCut: false,
    elimination: 'single',
    placements: 3,
    ghostPlayer: false,
    scoring: {
      ...config.scoring,
      firstTo,
      finishPoints: { spin: 1, over: 1, burst: 1, xtreme: 1 },
      byeAsGhost: false,
    },
    ...overrides,
  };
}

/** Written as false where it was on: a missing key would leave it on in an event that exists already. */
function withoutBracketOnly({ bracketOnly, ...config }: EventConfig): EventConfig {
  // True becomes an explicit false; a false or missing value gives a configuration without the
  // key.
  return bracketOnly ? { ...config, bracketOnly: false } : config;
}
