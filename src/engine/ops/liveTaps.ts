import type { FinishType, Match, Side, Tap } from '../model/event';

export type TapKind = FinishType | 'penalty';

export const TAP_KIND_LABELS: Record<TapKind, string> = {
  spin: 'Spin',
  over: 'Over',
  burst: 'Burst',
  xtreme: 'Xtreme',
  penalty: 'Penalty',
};

/** Taps and claims made at a laptop carry this and the device id in place of a phone's judge id. */
export const DESK_JUDGE_PREFIX = 'desk:';

export function deskJudgeId(deviceId: string): string {
  return (DESK_JUDGE_PREFIX + deviceId).slice(0, 64);
}

export function isDeskJudge(judgeId: string | null | undefined): boolean {
  return judgeId?.startsWith(DESK_JUDGE_PREFIX) ?? false;
}

/** The taps that count. The ledger also keeps undos, what they took back, and taps that came too late. */
export function liveTaps(match: Pick<Match, 'taps'>): Tap[] {
  const taps = match.taps ?? [];
  const undone = new Set(taps.filter((tap) => !tap.dead).map((tap) => tap.undoOf));
  return taps.filter((tap) => !tap.undoOf && !tap.dead && !undone.has(tap.id));
}

/** What an undo button of this judge takes back. */
export function lastTapOf(match: Pick<Match, 'taps'>, judgeId: string, side?: Side): Tap | undefined {
  return liveTaps(match).findLast((tap) => tap.judgeId === judgeId && (side === undefined || tap.side === side));
}

export function tapKind(tap: Pick<Tap, 'penalty' | 'finish'>): TapKind | undefined {
  return tap.penalty ? 'penalty' : tap.finish;
}

export function tapKindLabel(kind: string | null | undefined): string {
  return kind && Object.hasOwn(TAP_KIND_LABELS, kind) ? TAP_KIND_LABELS[kind as TapKind] : 'Tap';
}

export function tapText(tap: Pick<Tap, 'penalty' | 'finish' | 'pts'>): string {
  return `${tapKindLabel(tapKind(tap))} +${tap.pts ?? 0}`;
}
