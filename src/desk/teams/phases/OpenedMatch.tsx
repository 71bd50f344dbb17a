import { useState, type ComponentProps, type RefObject } from 'react';
import { TeamMatchDialog } from '../match/TeamMatchDialog';

type OpenedMatchProps = ComponentProps<typeof TeamMatchDialog> & {
  isRoundOver: boolean;
  /** Where the board has its way on. */
  wayOn: RefObject<HTMLElement | null>;
};

/** The match that was pressed on a board. After the last result of a round the way on comes into view. */
export function OpenedMatch({ isRoundOver, wayOn, onClose, ...match }: OpenedMatchProps) {
  const [wasRoundOver] = useState(isRoundOver);
  function close() {
    onClose();
    if (isRoundOver && !wasRoundOver) wayOn.current?.scrollIntoView({ block: 'nearest' });
  }
  return <TeamMatchDialog {...match} onClose={close} />;
}
