/** The grid columns of a standings row: rank, name, W–L, points and, where it is shown, Buchholz. */
export function standingsColumns(withBuchholz: boolean): string {
  return withBuchholz ? '38px minmax(0,1fr) 54px 42px 46px' : '38px minmax(0,1fr) 54px 42px';
}
