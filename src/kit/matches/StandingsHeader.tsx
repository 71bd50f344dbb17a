import type { ComponentProps } from 'react';
import { classNames } from '../style/classNames';
import { standingsColumns } from './standingsColumns';
import { standingsGrid } from './standingsSheet';

export type StandingsHeaderProps = Omit<ComponentProps<'div'>, 'children'> & {
  /** The grid columns, the same as those of the rows. */
  cols?: string;
  /** Without it, the rows must come without a Buchholz value too, or the columns drift apart. */
  buchholz?: boolean;
  nameLabel?: string;
  buchLabel?: string;
  buchTitle?: string;
};

export function StandingsHeader({
  cols,
  buchholz = true,
  nameLabel = 'Player',
  buchLabel = 'Buch.',
  buchTitle,
  className,
  style,
  ...rest
}: StandingsHeaderProps) {
  return (
    <div
      className={classNames('bx-stand', 'bx-stand--head', className)}
      style={standingsGrid(cols ?? standingsColumns(buchholz), style)}
      {...rest}
    >
      <span>Rank</span>
      <span>{nameLabel}</span>
      <span>W–L</span>
      <span>Pts</span>
      {buchholz && <span title={buchTitle}>{buchLabel}</span>}
    </div>
  );
}
