import type { JudgeTransportFactory } from '../../channel/transport';
import type { Judging } from '../judging';
import { OUTBOX_PREFIX, outboxKey } from '../link/outbox';
import { startJudgeLink, type JudgeLink, type LinkWorld } from '../link/startJudgeLink';
import type { NotCountedNote } from './notCountedNotes';
import { pairLabel, type Pair } from './pairLabel';

type OthersWorld = Omit<LinkWorld, 'transport'> & {
  /** The keys of all that this phone has stored. */
  storedKeys: () => string[] | null;
  /** Empty for a phone that never scanned that event's code. */
  judgeKeyOf: (code: string) => string;
  transportOf: (code: string) => JudgeTransportFactory;
};

/**
 * What this phone scored for other events and no desk has answered is sent, too, for as long as one event is open: each
 * of them gets a link of its own until nothing is left.
 */
export function sendForOtherEvents(judging: Judging, world: OthersWorld): () => void {
  const { storedKeys, judgeKeyOf, transportOf, ...linkWorld } = world;
  const { judge } = judging;
  const links = new Map<string, JudgeLink>();
  let isOver = false;

  function open(code: string) {
    const token = judgeKeyOf(code);
    if (isOver || links.has(code) || !token || outboxKey(code, judge.id) === outboxKey(judging.code, judge.id)) return;
    const pairs = new Map<string, Pair>();
    const lookAgain = () => {
      const left = link.waitingWrites();
      for (const { id, list, write } of left) if (list === 'f2') pairs.set(id, write.was as Pair);
      if (left.length === 0) {
        link.leave();
        links.delete(code);
      }
      judging.setOthers([...links.keys()]);
    };
    const notCounted = (cid: string, why: Omit<NotCountedNote, 'cid' | 'label'>) =>
      judging.addNote({ cid, label: pairLabel(pairs.get(cid)), code, ...why });
    const link = startJudgeLink(
      code,
      { ...judge, token },
      {
        onRestored: lookAgain,
        onAck(cid, voided, refused, why) {
          if (voided) notCounted(cid, { refused: refused || undefined, why });
          lookAgain();
        },
        onScoreIs(cid, a, b) {
          notCounted(cid, { onRecord: { a, b } });
          lookAgain();
        },
      },
      { ...linkWorld, transport: unseen(transportOf(code)) },
    );
    links.set(code, link);
    // An empty one may still find something in its second copy, and says so.
    if (!world.mirror || link.waitingWrites().length > 0) lookAgain();
  }

  function openAll(keys: readonly string[]) {
    for (const key of keys) {
      const code = key.split(':')[1] ?? '';
      if (key === outboxKey(code, judge.id)) open(code);
    }
  }

  function look() {
    openAll(storedKeys() ?? []);
    void world.mirror?.withPrefix(OUTBOX_PREFIX).then((copies) => {
      openAll((copies ?? []).flatMap(({ k, v }) => (v === null ? [] : k)));
    });
  }

  look();
  // Another tab may have left something since.
  const stopWaking = world.onWake?.(look);
  return () => {
    isOver = true;
    stopWaking?.();
    for (const link of links.values()) link.leave();
  };
}

/** The judge is at another event: on this one's channel nobody shall take the phone for one that is at hand. */
const unseen =
  (make: JudgeTransportFactory): JudgeTransportFactory =>
  (...given) => ({ ...make(...given), track() {} });
