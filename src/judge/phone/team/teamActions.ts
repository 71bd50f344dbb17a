/*
 * Turns a judge's presses into changes of the match's record, taps for the desk and notes to it.
 * Each action works from `playNow`, which joins the listed match, the boards on their way and this
 * phone's record, and it leaves all three alone when the press no longer fits. Battles gather in
 * `cur`; `confirmBoard` moves them to `sent` under the board's number, and `undoBoard` brings them
 * back from there. `confirmResult` comes last, once the match is decided.
 */
import type { Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging } from '../judging';
import { boardsOf } from '../pad/madeTaps';
import { nextBoardNote } from './liveBoard';
import { finishesOf, teamPlay } from './teamPlay';
import type { TeamRecord } from './teamRecord';
import type { TeamRecords } from './teamRecords';

export type TeamActions = ReturnType<typeof teamActions>;

/**
 * What a judge does in a team match. Each press looks at the newest state, not at the drawn one: two thumbs are faster
 * than a frame, and no board may count twice.
 */
export function teamActions(judging: Judging, records: TeamRecords, opened: JudgeMatch) {
  const matchId = opened.id;
  // Falls back to the match as it was opened while there is no list, or when the list no longer
  // has it.
  const matchNow = () => judging.getState().list?.matches.find(({ id }) => id === matchId) ?? opened;
  const recordNow = () => records.get(matchId);
  const playNow = () => teamPlay(matchNow(), recordNow(), boardsOf(judging.getState().taps, matchId));
  // Lays the given fields over the newest record. A field can't be removed this way, so `playOn`
  // and the board actions write the record themselves.
  const change = (fields: Partial<TeamRecord>) => records.update(matchId, (record) => ({ ...record, ...fields }));
  const isConfirmed = () => judging.getState().confirmed !== null || judging.isFinalPending(matchId);

  return {
    playNow,

    tap(side: Side, kind: TapKind): boolean {
      const { pad, taps, boardNo, needsPick, isDecided } = playNow();
      if (needsPick || isDecided || !pad.canTap(side, kind)) return false;
      // Written under the current board's number. If `cur` still belonged to another board,
      // `playNow` gave no taps, so that board's battles are replaced, not mixed in.
      change({ cur: { n: boardNo, taps: [...taps, { side, ft: kind }] } });
      return true;
    },
    undoBattle(side?: Side): boolean {
      const { taps, boardNo } = playNow();
      // Without a side the last battle goes, with one the last of that side, even if the other
      // scored later: from a, b an undo for `a` takes the first and keeps the second.
      const at = taps.findLastIndex((tap) => side === undefined || tap.side === side);
      if (at < 0) return false;
      change({ cur: { n: boardNo, taps: taps.filter((_, place) => place !== at) } });
      return true;
    },

    /** `n`: the board that the judge saw. `noBattles`: a player is missing, and the board goes to the other team. */
    confirmBoard(n: number, winner: Side, noBattles = false): boolean {
      const play = playNow();
      const { taps, pad } = play;
      // A second press for board 2 fails here once the first is counted, because `boardNo` is 3 by
      // then.
      if (play.boardNo !== n || play.isDecided || play.needsPick) return false;
      // A board can be given away only while it has no battles; otherwise the pad must name the
      // same winner as the press.
      if (noBattles ? taps.length > 0 : pad.winner !== winner) return false;
      const match = matchNow();
      const record = recordNow();
      const players = { a: play.playerOn('a', n).mid, b: play.playerOn('b', n).mid };
      const points = noBattles ? {} : { pa: pad.sides.a.points, pb: pad.sides.b.points };
      // Two boards may have been undone in a row: the record names the last undo, the taps each that is on its way.
      const undone = boardsOf(judging.getState().taps, matchId).findLast((tap) => tap.undoOf && tap.board === n);
      // After boards 3 and 2 were undone, `ub` names 2 only, and confirming 2 drops it. The id for
      // board 3 is then found among the taps.
      const ub = record.ub?.n === n ? record.ub.id : undone?.id;
      const tapId = judging.tapBoard(matchId, winner, n, ub);

      // `playNow` is asked again since `tapBoard` has run; `play` above still shows the match
      // before it.
      const next = nextBoardNote(match, record, playNow(), n + 1);
      judging.link.sendTeamNote({
        matchId,
        board: {
          n,
          a: players.a,
          b: players.b,
          pa: points.pa,
          pb: points.pb,
          finA: noBattles ? undefined : finishesOf(taps, 'a'),
          finB: noBattles ? undefined : finishesOf(taps, 'b'),
          winner,
        },
        nx: next?.nx,
      });
      // The new record is built from the one read above and ignores what `update` passes in, so no
      // other change may come between. The board in play and the undo note end here, while `taps`
      // goes into `sent` for a later undo.
      const { cur: _cur, ub: _ub, ...rest } = record;
      const sent = { tapId, side: winner, ...players, ...points, taps: [...taps], at: Date.now() };
      records.update(matchId, () => ({
        ...rest,
        ...(next && match.judgedById === judging.judge.id && { nxKey: next.key }),
        sent: { ...record.sent, [n]: noBattles ? { ...sent, noBattles } : sent },
      }));
      return true;
    },
    undoBoard(n: number): boolean {
      const { sent: { [n]: board, ...sent } = {}, cur: _cur, ...rest } = recordNow();
      // Only the board played last can be taken back, and only if it was confirmed on this phone:
      // with 3 played, `n` must be 3. A confirmed or pending final rules it out too.
      if (!board || isConfirmed() || playNow().played !== n) return false;
      const id = judging.undoTap({ id: board.tapId, matchId, side: board.side, points: 1, board: n });
      judging.link.sendTeamNote({ matchId, board: { n, clear: true } });
      // The battles return as the board in play, replacing any begun on the next board. A board
      // given away had none to bring back.
      const cur = board.noBattles ? {} : { cur: { n, taps: board.taps } };
      records.update(matchId, () => ({ ...rest, ...cur, sent, ub: { n, id } }));
      return true;
    },

    setOrder(side: Side, picked: string[]) {
      const { isRepick, lineup, boards, played, onRecord, orders } = playNow();
      const order = [...picked];
      if (isRepick) {
        // In a best of 5 with lineups for 3, a new order must not wipe who played board 4. Short
        // lineups are filled with empty places first, then the players of boards 4 and 5 on record
        // are put back.
        while (order.length < Math.min(lineup, played)) order.push('');
        for (let n = lineup + 1; n <= Math.min(boards, onRecord); n++) order[n - 1] = orders[side][n - 1] ?? '';
      }
      change(side === 'a' ? { la: order } : { lb: order });
    },
    pick(side: Side, mid: string) {
      const { orders, boardNo } = playNow();
      // For board 4 this keeps exactly three places, empty where nobody is known, so that the
      // picked player lands at index 3. Anything later is dropped.
      const order = Array.from({ length: boardNo - 1 }, (_, place) => orders[side][place] ?? '');
      change(side === 'a' ? { la: [...order, mid] } : { lb: [...order, mid] });
    },
    start: () => change({ started: 1 }),
    // `go` holds a board number, not a yes: a start for board 4 doesn't cover board 5.
    startExtraBoard: () => change({ go: playNow().boardNo }),

    endEarly: () => change({ end: 1 }),
    playOn: () => records.update(matchId, ({ end: _end, ...record }) => record),
    confirmResult() {
      const { la, lb, luSent } = recordNow();
      const { isDecided, orders, tally } = playNow();
      if (!isDecided) return;
      if (!luSent) {
        // Cuts the order at its first gap: a1, empty, a3 becomes a1 alone, since a later name
        // would move to the wrong board.
        const known = (order: string[]) => order.slice(0, order.includes('') ? order.indexOf('') : order.length);
        const lineup = { a: la ? known(orders.a) : [], b: lb ? known(orders.b) : [] };
        if (lineup.a.length + lineup.b.length > 0) judging.link.sendTeamNote({ matchId, lineup });
        // Set even when there was no lineup to send, so a repeated press skips this part and sends
        // just the final.
        change({ luSent: 1 });
      }
      judging.sendFinal({ matchId, expectA: tally.a, expectB: tally.b });
    },
  };
}
