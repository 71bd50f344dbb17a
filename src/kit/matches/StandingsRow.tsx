/*
 * Draws one line of a standings table as a grid: rank, team chip, record, points and, if given,
 * Buchholz. The cells must match the columns in number and order, so one flag decides both the
 * last cell and the default columns.
 */
import type { ComponentProps, ReactNode } from 'react';
import { TeamChip, type TeamChipProps } from '../people/TeamChip';
import { classNames } from '../style/classNames';
import { standingsColumns } from './standingsColumns';
import { standingsGrid } from './standingsSheet';

export type StandingsRowProps = Omit<ComponentProps<'div'>, 'children'> &
  Pick<TeamChipProps, 'name' | 'src' | 'seed' | 'tag' | 'flair'> & {
    rank: number;
    wins?: number;
    losses?: number;
    draws?: number | null;
    points: number;
    buchholz?: ReactNode;
    qualified?: boolean;
    highlight?: boolean;
    /**
     * Replaces the default columns; the header needs the same value to stay in line.
     */
    cols?: string;
    /** Goes before the colour of the first three. */
    rankColor?: string;
  };

export function StandingsRow({
  rank,
  name,
  src,
  seed,
  tag,
  flair,
  wins = 0,
  losses = 0,
  draws,
  points,
  buchholz,
  qualified = false,
  highlight = false,
  cols,
  rankColor,
  className,
  style,
  ...rest
}: StandingsRowProps) {
  // Only `null` and `undefined` drop the column. A Buchholz of 0 is a value and keeps its cell.
  const hasBuchholz = buchholz != null;
  // Draws follow the same rule: 3 wins, 1 loss and 0 draws read "3–1–0", without `draws` "3–1". An
  // undefined `rankColor` leaves the colour to the class.
  return (
    <div
      className={classNames(
        'bx-stand',
        qualified && 'bx-stand--qualified',
        highlight && 'bx-stand--highlight',
        className,
      )}
      style={standingsGrid(cols ?? standingsColumns(hasBuchholz), style)}
      {...rest}
    >
      <span className={classNames('bx-stand__rank', rank <= 3 && 'bx-stand__rank--top')} style={{ color: rankColor }}>
        {rank}
      </span>
      <TeamChip name={name} src={src} seed={seed} tag={tag} flair={flair} />
      <span className="bx-stand__record">
        <b>{wins}</b>–<s>{losses}</s>
        {draws != null && <>–{draws}</>}
      </span>
      <span className="bx-stand__pts">{points}</span>
      {hasBuchholz && <span className="bx-stand__buch">{buchholz}</span>}
    </div>
  );
}
