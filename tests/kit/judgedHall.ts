import { buildJudgeSnapshot } from '../../src/judge/hub/buildJudgeSnapshot';
import { createMatchClaims } from '../../src/judge/hub/panel/matchClaims';
import { startJudgeHub } from '../../src/judge/hub/startJudgeHub';
import { createJudgeWrites } from '../../src/judge/hub/writes/createJudgeWrites';
import { judgeCodeForEvent, judgeKeyForEvent } from '../../src/judge/channel/judgeLink';
import { startJudgeLink, type JudgeLinkHandlers } from '../../src/judge/phone/link/startJudgeLink';
import { createHall, type Desk } from './deskWorld';
import { createJudgeRoom, type RoomMessage } from './judgeRoom';
import { createMemoryCloud } from './memoryCloud';
import { memoryTexts } from './memoryTexts';

/** Laptops that serve judges, and the judges' phones, each as it really is, on a channel that the test can disturb. */
export function createJudgedHall() {
  const room = createJudgeRoom();
  let isLost: ((message: RoomMessage) => boolean) | null = null;
  const { cloud } = createMemoryCloud(() => 1);
  const hall = createHall({
    cloud,
    deliver() {
      if (isLost) room.drop(isLost);
      return room.deliver();
    },
  });

  function serve(desk: Desk) {
    const { id } = desk.session.tournament!;
    const texts = memoryTexts();
    const key = judgeKeyForEvent(id, texts);
    const claims = createMatchClaims(id, { ...hall.time, texts, onChange: () => {} });
    const said: string[] = [];
    const writes = createJudgeWrites({
      ...hall.time,
      session: () => desk.session,
      claims,
      resync: () => hub.resync(),
      onKeyedWrite: () => {},
      onOldPage: (name, why = 'old page') => void said.push(`${name}: ${why}`),
      onLineupWarning: (text) => void said.push(text),
    });
    const getState = () =>
      buildJudgeSnapshot(desk.session.tournament!, {
        holders: claims.claimed(),
        raceOverrideOf: () => undefined,
        liveNowVersion: desk.session.liveNow.liveNowVersion(id),
        imageBase: '',
      });
    const hub = startJudgeHub(
      judgeCodeForEvent(id),
      key,
      { ...writes, getState, onJudges: () => {} },
      { ...hall.time, transport: room.transport, texts, random: hall.random },
    );
    desk.store.subscribe(() => {
      writes.eventChanged();
      hub.changed();
    });
    return { key, hub, writes, said };
  }

  function openPhone(desk: Desk, key: string, name = 'Tobin', handlers: JudgeLinkHandlers = {}) {
    const world = { ...hall.time, transport: room.transport, texts: memoryTexts(), mirror: null, random: hall.random };
    const code = judgeCodeForEvent(desk.session.tournament!.id);
    return startJudgeLink(code, { id: `j-${name}`, name, token: key }, handlers, world);
  }

  return {
    ...hall,
    room,
    serve,
    openPhone,
    /** From now on these messages arrive nowhere. */
    lose: (which: typeof isLost) => void (isLost = which),
  };
}
