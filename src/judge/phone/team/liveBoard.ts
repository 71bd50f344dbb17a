import { useEffect, useRef } from 'react';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging } from '../judging';
import { SIDES } from '../pad/padState';
import type { TeamPlay } from './teamPlay';
import type { TeamRecord } from './teamRecord';
import type { TeamRecords } from './teamRecords';

/* What the hall sees of a team match while it is played: who plays the next board, and its points as they fall. */

/** The players of board `n`, for the hall; null while it isn't shown, isn't known, or isn't played. */
export function nextBoardNote(match: JudgeMatch, record: TeamRecord, play: TeamPlay, n: number) {
  if (!match.nw || play.isDecided || n > play.boards || (n > play.lineup && (record.go ?? 0) < n)) return null;
  const [a, b] = SIDES.map((side) => play.playerOn(side, n).mid);
  return a && b ? { nx: { n, a, b }, key: `${match.nw}:${n}:${a}:${b}` } : null;
}

type Shown = { match: JudgeMatch; record: TeamRecord; play: TeamPlay; isMine: boolean };

/** `isMine`: this phone holds the match, and its result hasn't gone out. */
export function useLiveBoard(judging: Judging, records: TeamRecords, { match, record, play, isMine }: Shown) {
  const { boardNo: n, pad, taps } = play;
  const { id: matchId } = match;
  // The desk and this phone agree on which board is being played.
  const isSettled = match.aScore + match.bScore + 1 === n && play.played + 1 === n && !record.sent?.[n];

  const next = isMine && play.isStarted && isSettled ? nextBoardNote(match, record, play, n) : null;
  useEffect(() => {
    if (!isMine && record.nxKey) records.update(matchId, (now) => ({ ...now, nxKey: undefined }));
    if (!next || next.key === record.nxKey) return;
    judging.link.sendTeamNote({ matchId, nx: next.nx });
    records.update(matchId, (now) => ({ ...now, nxKey: next.key }));
  });

  const lastKey = useRef('');
  useEffect(() => {
    const [a, b] = SIDES.map((side) => play.playerOn(side, n).mid);
    const isShown = isMine && match.nw && play.isStarted && !play.isDecided && !play.needsPick && n <= play.boards;
    if (!isShown || !a || !b) return void (lastKey.current = '');
    const [pa, pb] = [pad.sides.a.points, pad.sides.b.points];
    const key = [match.nw, isSettled, n, a, b, pa, pb, taps.length].join('|');
    if (key === lastKey.current) return;
    lastKey.current = key;
    const last = taps.at(-1);
    judging.link.sendLive({ matchId, n, a, b, pa, pb, last });
  });
}
