/* A table; in a narrow column the reason for the place goes below the team. */
export const TEAM_TABLE_SHEET = `
.bx-ttable { container-type: inline-size; display: grid; justify-items: start; gap: var(--space-3); }
.bx-ttable table { width: 100%; border-collapse: collapse; font-size: var(--text-sm); line-height: 1.35; }
.bx-ttable th {
  padding: 6px var(--space-2); border-bottom: 1px solid var(--line-strong); color: var(--text-quiet);
  font-family: var(--font-display); font-size: var(--text-2xs); font-weight: var(--weight-semibold); letter-spacing: 0.08em;
  text-align: left; text-transform: uppercase; white-space: nowrap;
}
.bx-ttable th:nth-child(n + 3):nth-child(-n + 5) { text-align: right; }
.bx-ttable td { padding: 7px var(--space-2); border-bottom: 1px solid var(--line); }
.bx-ttable__rank { font-family: var(--font-display); font-size: var(--text-base); font-weight: var(--weight-bold); white-space: nowrap; }
.bx-ttable__number { font-family: var(--font-mono); font-variant-numeric: tabular-nums; text-align: right; white-space: nowrap; }
.bx-ttable__team { min-width: 150px; }
.bx-ttable__team > span { vertical-align: middle; }
.bx-ttable__why { width: 46%; color: var(--text-2); }
.bx-ttable__why b { color: var(--text-1); }
.bx-ttable__why--open { color: var(--draw); }
.bx-ttable__why > div { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); }
.bx-ttable__through { background: var(--win-soft); }
.bx-ttable__through .bx-ttable__rank { color: var(--win); }

@container (max-width: 620px) {
  .bx-ttable tr { display: grid; grid-template-columns: 36px minmax(0, 1fr) 48px 64px 60px; align-items: center; padding: 4px 0; border-bottom: 1px solid var(--line); }
  .bx-ttable th, .bx-ttable td { min-width: 0; width: auto; padding: 1px 4px; border: 0; }
  .bx-ttable thead tr { border-bottom-color: var(--line-strong); }
  .bx-ttable th { letter-spacing: 0; }
  .bx-ttable th:last-child { display: none; }
  .bx-ttable .bx-ttable__why { grid-column: 2 / -1; font-size: var(--text-xs); }
}
@container (max-width: 420px) {
  .bx-ttable tr { grid-template-columns: 34px minmax(0, 1fr) 38px 42px 44px; }
  .bx-ttable th { white-space: normal; }
}
`;
