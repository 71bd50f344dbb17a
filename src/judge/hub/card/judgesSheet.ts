/** The judges' card, and the alerts that come up over the other tabs. */
export const JUDGES_SHEET = `
.kvt-judges {
  display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4) var(--space-6); align-items: start;
}
@media (min-width: 900px) {
  .kvt-judges {
    grid-template: 'alerts alerts' auto 'how side' auto 'list side' 1fr 'backup backup' auto / minmax(0, 1fr) 280px;
  }
  .kvt-judges__alerts { grid-area: alerts; }
  /* No gap below a row that isn't there. */
  .kvt-judges:has(> .kvt-judges__alerts:empty) { margin-top: calc(-1 * var(--space-4)); }
  .kvt-judges__about { grid-area: how; }
  .kvt-judges__side { grid-area: side; }
  .kvt-judges__list { grid-area: list; }
  .kvt-judges__backup { grid-area: backup; }
}
.kvt-judges__alerts { display: flex; flex-direction: column; gap: var(--space-2); }
.kvt-judges__alerts:empty { display: none; }
.kvt-judges__how { margin: 0; line-height: 1.5; }
.kvt-judges__note { margin: 0; color: var(--text-2); font-size: var(--text-sm); line-height: 1.5; }
.kvt-judges__alert {
  display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3); margin: 0;
  padding: var(--space-2) var(--space-3); border-left: 3px solid var(--draw); border-radius: var(--radius-sm);
  background: var(--draw-soft); color: var(--text-1); font-size: var(--text-sm); line-height: 1.5;
}
.kvt-judges__side { display: flex; flex-direction: column; align-items: center; gap: var(--space-2); text-align: center; }
.kvt-judges__label { color: var(--text-1); font-family: var(--font-mono); }
.kvt-judges__list h3 {
  margin: 0 0 var(--space-2); font-family: var(--font-display); font-size: var(--text-base); text-transform: uppercase;
}
.kvt-judges__list ul { margin: 0; padding: 0; list-style: none; }
.kvt-judges__list li {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); min-height: 40px;
  border-bottom: 1px solid var(--line);
}
.kvt-judges__list li > :first-child { flex: 0 1 auto; min-width: 64px; max-width: 50%; overflow: hidden; font-weight: 600; text-overflow: ellipsis; white-space: nowrap; }
.kvt-judges__list .bx-badge { display: block; flex: 0 1 auto; min-width: 0; overflow: hidden; line-height: 20px; text-overflow: ellipsis; text-transform: none; }

.kvt-judges__modes { display: flex; flex-direction: column; font-size: var(--text-sm); }
.kvt-live { padding: var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md); }
.kvt-live--on { border-color: var(--accent-line); }
.kvt-live label, .kvt-judges__modes label { display: flex; align-items: center; gap: var(--space-2); min-height: 32px; cursor: pointer; }
.kvt-live input, .kvt-judges__modes input { flex: none; width: 20px; height: 20px; margin: 0; accent-color: var(--accent); }

.kvt-qr { display: flex; flex-direction: column; align-items: center; gap: var(--space-3); width: 100%; text-align: center; }
.kvt-qr__code {
  display: flex; flex-direction: column; align-items: center; justify-content: center; gap: var(--space-2);
  width: 224px; height: 224px; border-radius: var(--radius-md); background: #fff;
}
.kvt-qr__code--hidden { border: 1px dashed var(--line-strong); background: none; font-size: var(--text-2xl); }
.kvt-qr__code--hidden .bx-hint { max-width: 160px; }
.kvt-qr__time { min-width: 96px; font-size: var(--text-sm); font-variant-numeric: tabular-nums; }
.kvt-qr__typed strong { display: block; font-family: var(--font-mono); font-size: var(--text-2xl); letter-spacing: var(--tracking-wide); }
.kvt-qr__addresses { display: flex; flex-wrap: wrap; justify-content: center; gap: var(--space-2); margin: 0; padding: 0; border: 0; }
.kvt-qr__addresses legend { margin-bottom: var(--space-2); padding: 0; }
.kvt-qr__note { min-height: 20px; }
.kvt-qr__note:empty { display: none; }

.kvt-judges-float {
  position: fixed; right: var(--space-4); bottom: var(--space-4); z-index: 60;
  display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3);
  max-width: min(440px, calc(100vw - 2 * var(--space-4))); padding: var(--space-3) var(--space-4);
  border: 1px solid var(--draw); border-radius: var(--radius-lg); background: var(--surface-raised);
  box-shadow: var(--shadow-lg); color: var(--text-1); font-size: var(--text-sm); font-weight: 600; line-height: 1.5;
}
.kvt-judges-float--left { right: auto; left: var(--space-4); }
`;
