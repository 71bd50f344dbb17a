/*
 * Shows tied teams as a list that can be rearranged one step at a time. It holds no order of its
 * own: a press goes through move, which builds a new array of ids and hands it to onOrder, and the
 * rows change place only when the parent passes that order back as ids.
 */
import type { ReactNode } from 'react';
import type { EventState } from '../../../engine/model/event';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { swapChainItems } from '../../../engine/team/rankChain';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { EntryLabel } from '../../views/EntryLabel';
import { entryName } from '../official/officialRoster';
import { MoveButtons } from './MoveButtons';

const SHEET = `
.bx-tie { margin: 0; padding: 0; list-style: none; }
.bx-tie li { display: flex; align-items: center; gap: var(--space-3); min-height: 44px; padding: 4px 0; border-bottom: 1px solid var(--line); }
.bx-tie li:last-child { border-bottom: 0; }
.bx-tie__mark { flex: none; width: 28px; font-size: var(--text-xs); line-height: 1.4; }
.bx-tie__team { flex: 1; min-width: 0; }
`;

type TieOrderListProps = {
  t: EventState;
  /** Tied teams in their order so far. */
  ids: string[];
  onOrder: (ids: string[]) => void;
  /** What the place of a team means. */
  markOf?: (id: string) => ReactNode;
};

/** Teams that no rule parts: the organizer puts them in order. */
export function TieOrderList({ t, ids, onOrder, markOf }: TieOrderListProps) {
  injectStyleOnce('bx-tie-style', SHEET);
  // Looked up once per render and shared by all the rows, so that no row has to work out the
  // numbers again.
  const regNo = registrationNumbers(t.players);
  function move(index: number, by: number) {
    // onOrder gets the complete new order, not the single move. When swapChainItems returns
    // nothing usable, no call goes out and the order stays as it is.
    const swapped = swapChainItems(ids, index, by);
    if (swapped) onOrder(swapped);
  }
  return (
    <ol className="bx-tie">
      {ids.map((id, index) => (
        <li key={id}>
          {markOf && <span className="bx-tie__mark">{markOf(id)}</span>}
          <span className="bx-tie__team">
            <EntryLabel t={t} id={id} regNo={regNo} />
          </span>
          <MoveButtons
            name={entryName(t, id)}
            upHint="Move up — your order for this tie"
            downHint="Move down — your order for this tie"
            isFirst={index === 0}
            isLast={index === ids.length - 1}
            onMove={(by) => move(index, by)}
          />
        </li>
      ))}
    </ol>
  );
}
