/**
 * Judges' notes on team boards can arrive out of order. Each carries the writer's own count, so a desk can tell that a
 * judge has already sent a later one. Counts of different judges are never compared.
 */
export type BoardStamps = Record<string, number>;

type StampFields = { jid?: string; o?: number; cid?: string };
type BoardWrite = StampFields & { matchId: string; board?: { n: number } };

/** "<judge id>:<link session>:n<count>"; the judge id may hold colons itself. */
const TEAM_NOTE_CID_PATTERN = /^(.+):([^:]+):n(\d{1,15})$/s;

/** What a judge's message says about its place in that judge's order. */
export function boardWriteStamp(message: { jid?: unknown; o?: unknown; cid?: unknown }): StampFields {
  const { jid, o, cid } = message;
  if (typeof jid !== 'string' || jid.length < 1 || jid.length > 80) return {};
  if (typeof o === 'number' && Number.isSafeInteger(o) && o >= 0) return { jid, o };
  if (typeof cid === 'string' && cid.length <= 160 && TEAM_NOTE_CID_PATTERN.exec(cid)?.[1] === jid) return { jid, cid };
  return { jid };
}

function boardStampKey({ matchId, board, jid, o, cid }: BoardWrite): { key: string; stamp: number } | null {
  if (!board || !jid) return null;
  if (typeof o === 'number') return { key: JSON.stringify([matchId, board.n, jid]), stamp: o };
  const [, judge, session, sent] = TEAM_NOTE_CID_PATTERN.exec(cid ?? '') ?? [];
  return judge === jid ? { key: JSON.stringify([matchId, board.n, jid, session]), stamp: Number(sent) } : null;
}

export function isStaleBoardWrite(stamps: Readonly<BoardStamps>, note: BoardWrite): boolean {
  const write = boardStampKey(note);
  return write !== null && write.stamp <= (stamps[write.key] ?? -1);
}

export function recordBoardWrite(stamps: BoardStamps, note: BoardWrite): void {
  const write = boardStampKey(note);
  if (write && !isStaleBoardWrite(stamps, note)) stamps[write.key] = write.stamp;
}
