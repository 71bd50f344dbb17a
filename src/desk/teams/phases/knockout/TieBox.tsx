import type { ReactNode } from 'react';
import type { EventState } from '../../../../engine/model/event';
import { registrationNumbers } from '../../../../engine/roster/registrationNumbers';
import { swapChainItems } from '../../../../engine/team/rankChain';
import { classNames } from '../../../../kit/classNames';
import { EntryLabel } from '../../../views/EntryLabel';
import { entryName } from '../../official/officialRoster';
import { MoveButtons } from '../../standings/MoveButtons';

type TieBoxProps = {
  t: EventState;
  /** Nobody has decided it. */
  isOpen: boolean;
  /** In their order so far. */
  ids: string[];
  labelOf: (id: string) => string;
  goesThrough: (id: string) => boolean;
  onOrder: (ids: string[]) => void;
  children: ReactNode;
};

/** Teams that no rule parts, where it decides who plays the knockout. */
export function TieBox({ t, isOpen, ids, labelOf, goesThrough, onOrder, children }: TieBoxProps) {
  const regNo = registrationNumbers(t.players);
  function move(index: number, by: number) {
    const swapped = swapChainItems(ids, index, by);
    if (swapped) onOrder(swapped);
  }
  return (
    <section className={classNames('bx-phase__box', isOpen && 'bx-phase__box--open')}>
      <p style={{ fontSize: 'var(--text-sm)', fontWeight: isOpen ? 600 : undefined }}>{children}</p>
      <ol className="bx-phase__tie">
        {ids.map((id, index) => (
          <li key={id}>
            <span className="bx-phase__label">{labelOf(id)}</span>
            <EntryLabel t={t} id={id} regNo={regNo} />
            <span style={{ color: goesThrough(id) ? 'var(--win)' : 'var(--text-quiet)' }}>
              {goesThrough(id) ? 'in' : 'out'}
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
    </section>
  );
}
