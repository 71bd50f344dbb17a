/*
 * Holds the format choices for an event, their labels, and the rules for which entry type can play
 * which format. A choice is a pair of phases, while its stored form is a single key; formatKey and
 * parseFormatKey convert between them. Readiness is decided in formatReadiness alone, and the
 * other checks, the search for a replacement and the default build on it. The tables are keyed by
 * the union types, so a new entry type or format does not compile until its rows are added.
 */
import { TEAM_SIZES, type FinishType, type TeamSize, type TiebreakKey } from '../model/event';
import { TAP_KIND_LABELS } from '../ops/liveTaps';

export type EntryType = 'solo' | `team${TeamSize}`;
/**
 * Follows TEAM_SIZES, so a new team size becomes an entry type here, and entryTypeOf finds it
 * through its teamSize in ENTRY_TYPE_INFO.
 */
export const ENTRY_TYPES: readonly EntryType[] = ['solo', ...TEAM_SIZES.map((size) => `team${size}` as const)];

/** "groups" is a round robin in brackets; "single" and "double" are straight knockouts without a second phase. */
export const PHASE1_KINDS = ['swiss', 'groups', 'single', 'double'] as const;
export type Phase1Kind = (typeof PHASE1_KINDS)[number];

export const PHASE2_KINDS = ['se', 'none'] as const;
export type Phase2Kind = (typeof PHASE2_KINDS)[number];

export type FormatPair = { phase1: Phase1Kind; phase2: Phase2Kind };

/** One word for both phases: board events store it. */
export const FORMAT_KEYS = ['swiss', 'swiss_only', 'groups', 'groups_only', 'single', 'double'] as const;
export type FormatKey = (typeof FORMAT_KEYS)[number];

export const ENTRY_TYPE_INFO: Record<EntryType, { teamSize: TeamSize | null; label: string; line: string }> = {
  solo: { teamSize: null, label: 'Solo', line: 'One blader per entry.' },
  team3: { teamSize: 3, label: '3v3 teams', line: '3 players + 1 reserve. 3 boards, first to 2 boards.' },
  team5: { teamSize: 5, label: '5v5 teams', line: '5 players + 1 reserve. 5 boards, first to 3 boards.' },
};

export const PHASE1_LABELS: Record<Phase1Kind, string> = {
  swiss: 'Swiss rounds',
  groups: 'Round robin',
  single: 'Single elimination only',
  double: 'Double elimination only',
};

export const PHASE2_LABELS: Record<Phase2Kind, string> = {
  se: 'Single elimination (top cut)',
  none: 'None — standings decide the winner',
};

export const FORMAT_LABELS: Record<FormatKey, string> = {
  swiss: 'Swiss rounds → single elimination',
  swiss_only: 'Swiss rounds only',
  groups: 'Round robin → single elimination',
  groups_only: 'Round robin only',
  single: 'Single elimination only',
  double: 'Double elimination only',
};

/** For the lists of board events. */
export const FORMAT_LABELS_TOP_CUT: Record<FormatKey, string> = { ...FORMAT_LABELS, swiss: 'Swiss rounds → top cut' };

export const TIEBREAK_LABELS: Record<TiebreakKey, string> = {
  buchholz: 'Buchholz',
  median_buchholz: 'Median-Buchholz',
  sonneborn_berger: 'Sonneborn-Berger',
  head_to_head: 'Head-to-head',
  game_diff: 'Game differential',
};

/**
 * The same object as the tap labels, so rewording one there changes it here too.
 */
export const FINISH_LABELS: Readonly<Record<FinishType, string>> = TAP_KIND_LABELS;

/**
 * Formats that exist as keys but cannot be played yet by that entry type. Removing a key from a
 * list makes the format ready in every check below.
 */
const COMING_SOON: Record<EntryType, readonly FormatKey[]> = { solo: [], team3: ['double'], team5: ['double'] };

const DEFAULT_FORMATS: Record<EntryType, FormatPair> = {
  solo: { phase1: 'swiss', phase2: 'se' },
  team3: { phase1: 'groups', phase2: 'se' },
  team5: { phase1: 'groups', phase2: 'se' },
};

/** Without a size that teams have, the event is one of single players. */
export function entryTypeOf(teamSize: number | null | undefined): EntryType {
  // Null matches the solo row itself; undefined or an unlisted size such as 4 matches nothing and
  // falls back to solo.
  return ENTRY_TYPES.find((type) => ENTRY_TYPE_INFO[type].teamSize === teamSize) ?? 'solo';
}

export function hasSecondPhase(phase1: Phase1Kind): boolean {
  return phase1 === 'swiss' || phase1 === 'groups';
}

/**
 * The second phase only counts after Swiss rounds or a round robin. For a straight knockout it is
 * dropped, so "single" comes out with either value.
 */
export function formatKey(phase1: Phase1Kind, phase2: Phase2Kind): FormatKey {
  if (phase2 === 'none' && phase1 === 'swiss') return 'swiss_only';
  if (phase2 === 'none' && phase1 === 'groups') return 'groups_only';
  return phase1;
}

/** A text that is no format key becomes a first phase that is never ready. */
export function parseFormatKey(key: string): FormatPair {
  if (key === 'swiss_only') return { phase1: 'swiss', phase2: 'none' };
  if (key === 'groups_only') return { phase1: 'groups', phase2: 'none' };
  // The cast checks nothing. "chess" passes through as a first phase, and formatKey hands it back
  // unchanged for formatReadiness to turn down. Straight knockouts get "se" merely to fill the
  // pair.
  return { phase1: key as Phase1Kind, phase2: 'se' };
}

export function formatReadiness(entryType: EntryType, phase1: Phase1Kind, phase2: Phase2Kind): 'ready' | 'soon' {
  const key = formatKey(phase1, phase2);
  // The lookup in FORMAT_KEYS is needed despite the types, since parseFormatKey can let any text
  // through.
  return FORMAT_KEYS.includes(key) && !COMING_SOON[entryType].includes(key) ? 'ready' : 'soon';
}

export function isFormatReady(entryType: EntryType, phase1: Phase1Kind, phase2: Phase2Kind): boolean {
  return formatReadiness(entryType, phase1, phase2) === 'ready';
}

export function isFormatKeyReady(entryType: EntryType, key: string): boolean {
  const { phase1, phase2 } = parseFormatKey(key);
  return isFormatReady(entryType, phase1, phase2);
}

export function isPhase1Ready(entryType: EntryType, phase1: Phase1Kind): boolean {
  // One playable second phase is enough, so a first phase stays on offer even if only one of its
  // two variants is ready.
  return PHASE2_KINDS.some((phase2) => isFormatReady(entryType, phase1, phase2));
}

export function hasReadyFormat(entryType: EntryType): boolean {
  return PHASE1_KINDS.some((phase1) => isPhase1Ready(entryType, phase1));
}

/** Keeps as much of the choice as can be played. */
export function nearestReadyFormat(entryType: EntryType, phase1: Phase1Kind, phase2: Phase2Kind): FormatPair {
  const asked = { phase1, phase2 };
  // The order is the preference: the exact choice, the same first phase with either second phase,
  // the default of the entry type, then anything playable. A team asking for "double" has no
  // second phase to vary and lands on the default, "groups".
  const candidates = [
    asked,
    ...(hasSecondPhase(phase1) ? PHASE2_KINDS.map((other) => ({ phase1, phase2: other })) : []),
    DEFAULT_FORMATS[entryType],
    ...PHASE1_KINDS.flatMap((first) => PHASE2_KINDS.map((second) => ({ phase1: first, phase2: second }))),
  ];
  // The original choice comes back only when nothing is ready for this entry type, so a caller
  // that needs a playable format has to check hasReadyFormat.
  return candidates.find((pair) => isFormatReady(entryType, pair.phase1, pair.phase2)) ?? asked;
}

export function defaultFormatKey(entryType: EntryType): FormatKey {
  const { phase1, phase2 } = DEFAULT_FORMATS[entryType];
  // Going through the search keeps the default playable even if its own format is listed in
  // COMING_SOON.
  const nearest = nearestReadyFormat(entryType, phase1, phase2);
  return formatKey(nearest.phase1, nearest.phase2);
}

export function formatLabel(phase1: Phase1Kind, phase2: Phase2Kind): string {
  return FORMAT_LABELS[formatKey(phase1, phase2)];
}

/**
 * Any first phase but "groups" gets the Swiss wording, so the text only fits kinds for which
 * hasSecondPhase is true.
 */
export function phase2Explanation(phase2: Phase2Kind, phase1: Phase1Kind): string {
  const groups = phase1 === 'groups';
  if (phase2 === 'none') {
    return `No knockout — the final ${groups ? 'round robin' : 'Swiss'} standings decide the champion.`;
  }
  return groups
    ? 'The top of each bracket goes to a single-elimination knockout.'
    : 'The best Swiss records go to a single-elimination knockout.';
}
