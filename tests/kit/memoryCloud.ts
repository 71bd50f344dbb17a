/*
 * Stands in for the cloud with three maps: ops, event headers and snapshots. Pushing gives each
 * new op the next number but may hide it, and the reads of ops see visible rows only, until
 * commitLateRows reveals the rest. Pulls run the real gap repair over this store, so a desk meets
 * holes in the numbering as it would with a slow commit.
 */
import { newPullMemory, pullOpsWithGapRepair, type OpLogCursorSource } from '../../src/backend/events/opLog';
import { deskCloud, type DeskCloud } from '../../src/desk/store/context/deskCloud';
import type { EventHeader } from '../../src/engine/model/event';
import type { Op } from '../../src/engine/ops/op';

type Row = { op: Op; seq: number; isVisible: boolean };

/**
 * The backend as a desk meets it, in memory: numbered ops, some of them visible later than their number says. What a
 * desk can live without answers "nothing".
 */
export function createMemoryCloud(random: () => number) {
  const rows = new Map<string, Row>();
  const headers = new Map<string, EventHeader>();
  const snapshots = new Map<string, unknown>();
  let lastSeq = 0;

  const visible = (id: string) =>
    [...rows.values()].filter((row) => row.isVisible && row.op.tournamentId === id).sort((a, b) => a.seq - b.seq);
  // The lower bound is excluded and the upper included, so a cursor can be passed as it is. With
  // rows 1, 2 and 3 and row 2 hidden, the range 0 to 3 yields two rows, which reveals the gap.
  const within = (id: string, lo: number, hi: number) => visible(id).filter(({ seq }) => seq > lo && seq <= hi);

  const sourceOf = (id: string): OpLogCursorSource => ({
    after: async (seq, limit) => within(id, seq, Infinity).slice(0, limit),
    count: async (lo, hi) => within(id, lo, hi).length,
    ids: async (lo, hi) => within(id, lo, hi).map(({ op, seq }) => ({ opId: op.opId, seq })),
    byIds: async (ids) => visible(id).filter(({ op }) => ids.includes(op.opId)),
  });

  const nothing = async () => null;
  const cloud: Partial<DeskCloud> = {
    pushOpsToCloud: async (ops) => {
      for (const op of ops) {
        // An op pushed again keeps its first number and content, so retries are harmless. A new
        // one is cloned, and a draw of 0.1 or less hides it: 0.05 leaves a hole at its number, 0.5
        // does not.
        if (!rows.has(op.opId))
          rows.set(op.opId, { op: structuredClone(op), seq: ++lastSeq, isVisible: random() > 0.1 });
      }
    },
    pullOpsFromCloud: (id, cursor, { mem = newPullMemory(cursor), has = () => false, force, now } = {}) =>
      pullOpsWithGapRepair(sourceOf(id), cursor, mem, has, { force, now }),
    countOpsUpToSeq: async (id, seq) => within(id, 0, seq).length,
    fetchAllOps: async (id) => {
      const all = visible(id);
      return { ops: all.map(({ op }) => op), maxSeq: all.at(-1)?.seq ?? 0 };
    },
    fetchAllOpsList: async (id) => visible(id).map(({ op }) => op),
    fetchCloudTournament: async (id) => {
      const base = headers.get(id);
      // An event whose header was never upserted is null even if ops for it exist; one without
      // visible ops has cursor 0.
      return base ? { base, ops: visible(id).map(({ op }) => op), cursor: visible(id).at(-1)?.seq ?? 0 } : null;
    },
    upsertTournament: async (orgId, header) => void headers.set(header.id, { ...header, orgId }),
    saveEventSnapshot: async (id, snapshot) => void snapshots.set(id, snapshot),
    fetchMyRole: nothing,
    fetchMyOrg: async () => 'org',
    ensureMyWorkspace: async () => 'org',
    fetchOrganization: nothing,
    findBoardPostStrict: nothing,
    fetchTournamentSeasonId: nothing,
    fetchPointsScheme: nothing,
    awardSeasonPoints: async () => {},
    markBoardPostCompleted: async () => {},
    resolveHandles: async () => new Map(),
    resolvePlayerAccounts: async () => [],
    notifyRound: async () => 'not_linked',
  };

  return {
    cloud: { ...deskCloud, ...cloud } as DeskCloud,
    snapshots,
    commitLateRows: () => rows.forEach((row) => (row.isVisible = true)),
    // Hidden rows count too: this tells what was taken, not what can be read.
    opIds: () => new Set(rows.keys()),
  };
}
