/*
 * Shows one tie at the qualifying line and lets the desk settle it by ordering the teams. The box
 * keeps no state: the order comes in through ids, and each change goes out through onOrder for the
 * owner to store and pass back. While the tie is open it is highlighted and can also be settled as
 * it stands.
 */
import type { ReactNode } from 'react';
import type { EventState } from '../../../../engine/model/event';
import { Button } from '../../../../kit/controls/Button';
import { classNames } from '../../../../kit/style/classNames';
import { TieOrderList } from '../../standings/TieOrderList';

type TieBoxProps = {
  t: EventState;
  /** Nobody has decided it. */
  isOpen: boolean;
  /** In their order so far. */
  ids: string[];
  labelOf: (id: string) => string;
  /**
   * Asked per team on each render, so the in and out marks are only as current as the order the
   * owner answers from.
   */
  goesThrough: (id: string) => boolean;
  /**
   * Also called with the unchanged ids when the order is kept, so an equal list still counts as a
   * decision.
   */
  onOrder: (ids: string[]) => void;
  children: ReactNode;
};

/** A tie that decides who plays the knockout. */
export function TieBox({ t, isOpen, ids, labelOf, goesThrough, onOrder, children }: TieBoxProps) {
  const markOf = (id: string) => (
    <>
      <span className="bx-phase__label">{labelOf(id)}</span>
      <br />
      {goesThrough(id) ? (
        <b style={{ color: 'var(--win)' }}>in</b>
      ) : (
        <span style={{ color: 'var(--text-quiet)' }}>out</span>
      )}
    </>
  );
  return (
    <section className={classNames('bx-phase__box', isOpen && 'bx-phase__box--open')}>
      <p style={{ fontSize: 'var(--text-sm)', fontWeight: isOpen ? 600 : undefined }}>{children}</p>
      <TieOrderList t={t} ids={ids} onOrder={onOrder} markOf={markOf} />
      {isOpen && (
        <Button size="sm" variant="secondary" style={{ marginTop: 'var(--space-2)' }} onClick={() => onOrder(ids)}>
          Keep this order
        </Button>
      )}
    </section>
  );
}
