import type { ReactNode } from 'react';

type DashboardStatTileProps = {
  label: string;
  /** A dash stands for what is not known (yet). */
  value: number | undefined;
  /** Beside the number, smaller. */
  sub?: ReactNode;
  color?: string;
};

/** One number with its name; stands in a list with the class "org-tiles". */
export function DashboardStatTile({ label, value, sub, color }: DashboardStatTileProps) {
  return (
    <div className="org-tile">
      <dt>{label}</dt>
      <dd style={{ color }}>
        {value ?? '—'}
        {sub && <small> {sub}</small>}
      </dd>
    </div>
  );
}
