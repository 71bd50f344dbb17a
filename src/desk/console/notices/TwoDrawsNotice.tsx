import type { EventState } from '../../../engine/model/event';
import { hasTwoDraws } from '../../../engine/salvage/lostRoundOne';
import { Notice } from './Notice';

/** The desk would call a round robin done in which some teams never met. */
export function TwoDrawsNotice({ event }: { event: EventState }) {
  if (!hasTwoDraws(event)) return null;
  return (
    <Notice live="alert" tone="loss">
      <b>⚠ The rounds come from two draws</b> — round 1 was replaced on one laptop, while another laptop, without
      network, played on from it. Check who has met whom: some teams may meet twice, others never.
    </Notice>
  );
}
