import { judgeCodeForEvent } from '../../src/judge/channel/judgeLink';
import { startJudgesPanel } from '../../src/judge/hub/panel/startJudgesPanel';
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

  /** With the same `device` a laptop has the same key again. */
  const serve = (desk: Desk, device = memoryTexts()) =>
    startJudgesPanel(desk.session, {
      ...hall.time,
      store: desk.store,
      transport: room.transport,
      random: hall.random,
      device,
      tab: memoryTexts(),
      imageBase: '',
    });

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
