import { deskJudgeId } from '../../../engine/ops/liveTaps';
import type { DeskContext } from '../context/deskContext';

/** What marks a tap as made at this laptop. */
export const newDeskTap = ({ deviceId, newId }: DeskContext) => ({
  tapId: `d:${deviceId.slice(0, 8)}:${newId()}`,
  judgeId: deskJudgeId(deviceId),
});
