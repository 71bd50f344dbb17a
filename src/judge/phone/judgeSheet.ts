/*
 * Holds the complete style sheet of the judge's screens as one string and passes it to
 * injectStyleOnce under a fixed id. The rules reach beyond their own elements: while a .kvt-judge
 * is on the page, html and body lose their pull-down reload and the overlays in body take no press
 * at first. That pause of 0.4 s comes from an animation whose backwards fill applies its first
 * keyframe, without pointer events, during the delay. Apart from --room, the custom properties
 * used here are not set in the sheet, so the page has to supply them.
 */
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/*
 * The look of the judge's screens: read at arm's length in bad light, pressed without looking. The buttons of a match
 * stand still: whatever there is to say has a line of its own, of a fixed height.
 */
const SHEET = `
@keyframes kvt-pop { 32% { transform: scale(1.34); } }
.kvt-pop { display: inline-block; animation: kvt-pop 0.34s cubic-bezier(.22,1,.36,1); }
.kvt-finish { transition: transform 0.07s, background 0.18s, border-color 0.18s, color 0.18s; }
.kvt-finish:active:enabled {
  transform: scale(0.93); border-color: var(--accent); background: var(--accent); color: var(--text-on-accent);
}
@media (prefers-reduced-motion: reduce) {
  .kvt-pop { animation: none; }
  .kvt-finish:active:enabled { transform: none; }
}

/*
 * Whoever presses twice has not read yet what the first press brought: for a moment it takes no press. As a delay, since
 * where less motion is asked for animations have no length.
 */
@keyframes kvt-unread { from, to { pointer-events: none; } }
.kvt-judge > *, body:has(.kvt-judge) .bx-overlay { animation: kvt-unread 1ms 0.4s backwards; }
[inert] .kvt-judge > * { animation: none; }

/* A thumb that pulls down must not reload the page: without a network it would not come back. */
:is(html, body):has(.kvt-judge) { overscroll-behavior-y: contain; }

.kvt-judge {
  display: flex; flex-direction: column; gap: var(--space-3); width: min(520px, 100%); min-height: var(--screen-height);
  margin: 0 auto; padding: var(--space-2) var(--space-3); touch-action: manipulation;
}
.kvt-judge:has(.kvt-pad) { gap: 6px; }
.kvt-judge__head { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); min-height: 44px; }
.kvt-judge__brand {
  color: var(--accent-text); font-family: var(--font-display); font-size: var(--text-xs); font-weight: 700;
  letter-spacing: var(--tracking-widest); text-transform: uppercase;
  /* One line: what has no room beside the connection is left out. */
  flex: 0 99 auto; height: 1.4em; overflow: hidden; line-height: 1.4;
}
.kvt-judge__brand > span { white-space: nowrap; }
.kvt-judge__status { display: flex; flex-direction: column; align-items: flex-end; gap: 3px; min-width: 0; }
.kvt-judge__again { display: flex; align-items: center; justify-content: flex-end; gap: 6px; width: 100%; }
.kvt-judge__again > .bx-badge { min-width: 0; padding: 0 8px; overflow: hidden; letter-spacing: 0; }
.kvt-judge__again > .bx-btn { flex: none; padding: 0 10px; }
.kvt-judge__paths { display: flex; gap: var(--space-2); color: var(--text-2); font-size: var(--text-2xs); }
.kvt-judge__foot {
  display: flex; flex-direction: column; align-items: center; gap: 6px; margin-top: auto; padding-top: var(--space-6);
  color: var(--text-quiet); font-size: var(--text-2xs);
}
.kvt-judge__wordmark {
  font-family: var(--font-display); font-weight: 700; letter-spacing: var(--tracking-widest); text-transform: uppercase; color: var(--text-2);
}
.kvt-judge__wordmark span { color: var(--accent-text); }
.kvt-judge__back {
  flex: none; min-height: 44px; margin-left: -8px; padding: 0 8px; border: 0; background: none; color: var(--text-1);
  font: inherit; font-weight: 600; cursor: pointer;
}

.kvt-judge__or { display: flex; align-items: center; gap: var(--space-3); color: var(--text-quiet); font-size: var(--text-2xs); }
.kvt-judge__or::before, .kvt-judge__or::after { content: ''; flex: 1; height: 1px; background: var(--line-strong); }
.kvt-tell { padding: 10px 14px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-600); font-size: var(--text-sm); line-height: 1.45; overflow-wrap: anywhere; }
.kvt-tell--win { border-color: var(--win); background: color-mix(in srgb, var(--win) 16%, var(--ink-800)); }
.kvt-tell--loss { border-color: var(--loss); background: color-mix(in srgb, var(--loss) 16%, var(--ink-800)); }
.kvt-tell--amber { border-color: var(--accent-line); background: color-mix(in srgb, var(--accent) 13%, var(--ink-800)); }
.kvt-judge__greeting { display: flex; flex: none; align-items: center; min-height: 52px; }
/* A line more or less in it moves no pair. */
.kvt-judge__greeting > * { flex: 1; width: 100%; margin: -8px 0; }
.kvt-judge__greeting span.kvt-judge__line { font-size: var(--text-base); font-weight: 700; }
/* Comes and goes above the list, never in it: a pair must not slip away from under the thumb. */
.kvt-judge__chip { position: sticky; bottom: var(--space-3); z-index: 1; box-shadow: var(--shadow-lg); }
/* Above the buttons of a match: two lines, and all of it after a press. */
.kvt-judge__line {
  display: flex; align-items: center; justify-content: center; flex: none; width: 100%; height: 3.4em; padding: 0 10px; border-radius: var(--radius-md);
  font: 600 var(--text-sm) / 1.3 var(--font-sans); color: var(--text-1); text-align: center; border: 1px solid transparent; background: none;
}
.kvt-judge__line > span { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
.kvt-judge__line--win { background: color-mix(in srgb, var(--win) 20%, var(--ink-800)); border-color: var(--win); }
.kvt-judge__line--loss { background: color-mix(in srgb, var(--loss) 20%, var(--ink-800)); border-color: var(--loss); }
.kvt-judge__line--amber { background: color-mix(in srgb, var(--accent) 15%, var(--ink-800)); border-color: var(--accent-line); }

.kvt-pairs { display: flex; flex-direction: column; gap: var(--space-2); margin: 0; padding: 0; list-style: none; }
.kvt-pair {
  display: flex; align-items: center; gap: var(--space-3); width: 100%; min-height: 68px; padding: var(--space-3) var(--space-4);
  border: 1px solid var(--line-strong); border-radius: var(--radius-lg); background: var(--surface-card); color: var(--text-1);
  font: inherit; font-size: var(--text-md); line-height: 1.35; text-align: left; cursor: pointer;
}
.kvt-pair:active { border-color: var(--accent); background: var(--ink-600); }
.kvt-pair > :first-child { flex: 1; min-width: 0; overflow-wrap: anywhere; }
/* A number stays with its name, and in one piece. */
.kvt-player { display: inline-flex; gap: 0.4em; }
.kvt-pair__no { flex: none; color: var(--text-quiet); font-family: var(--font-mono); font-weight: 600; }
.kvt-pair__vs { color: var(--text-quiet); font-size: var(--text-sm); font-weight: 400; }
.kvt-pair__note { display: block; color: var(--text-2); font-size: var(--text-sm); }
/* The pairs below stay where they are when this one gets its first point. */
.kvt-pair__note--kept { min-height: 1.35em; }
.kvt-team-row { display: flex; align-items: center; gap: var(--space-3); }
.kvt-team-row + .kvt-team-row { margin-top: 6px; }
.kvt-team-row b { flex: 1; min-width: 0; display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow-wrap: anywhere; }

/*
 * As high as the screen leaves it, and never more or less: what stands below it may come and go, and so may the browser's
 * own bars, which leave when a thumb drags the page.
 */
.kvt-pad {
  --room: calc(var(--screen-height) + 100svh - 100dvh);
  display: flex; flex: none; flex-direction: column; gap: 6px; min-height: calc(var(--room) - 44px - 2 * var(--space-2) - 6px);
}
/* Where the row has no size of its own, the first Safari 16 makes it higher than the room that is left. */
.kvt-pad__sides { position: relative; display: grid; grid-template: 1fr / 1fr 1fr; gap: 10px; flex: 1; }
.kvt-pad__side { display: flex; flex-direction: column; gap: 6px; min-width: 0; margin: 0; padding: 0; border: 0; }
.kvt-pad__who { display: flex; flex-direction: column; margin-top: auto; }
.kvt-pad__name {
  display: flex; flex: none; align-items: flex-end; justify-content: center; height: 2.6em;
  font-size: var(--text-md); font-weight: 700; line-height: 1.3; text-align: center; overflow-wrap: anywhere;
}
.kvt-pad__name > span {
  display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2;
}
.kvt-pad__score { position: relative; display: flex; align-items: center; justify-content: center; gap: 4px; height: 54px; }
.kvt-pad__points { position: relative; min-width: 44px; font: 700 50px / 1 var(--font-mono); text-align: center; font-variant-numeric: tabular-nums; }
.kvt-pad__side--ahead .kvt-pad__points, .kvt-pad__side--ahead .kvt-pad__name { color: var(--win); }
.kvt-pad__middle {
  position: absolute; top: 50%; left: calc(100% + 5px); display: flex; flex-direction: column; align-items: center;
  transform: translate(-50%, -50%); color: var(--text-quiet); white-space: nowrap;
  font: 600 10px / 1.1 var(--font-display); letter-spacing: var(--tracking-wide); text-transform: uppercase; pointer-events: none;
}
.kvt-pad__middle b { color: var(--text-1); font-size: 18px; }
.kvt-pad__side--ahead .kvt-pad__points::after {
  content: 'Win'; position: absolute; top: 9px; right: calc(100% - 4px); height: 32px; font: 700 12px / 1 var(--font-display);
  letter-spacing: var(--tracking-wider); text-align: center; text-transform: uppercase; writing-mode: vertical-rl; transform: rotate(180deg);
}
.kvt-pad__minus {
  display: flex; flex-direction: column; align-items: center; justify-content: center; width: 48px; height: 48px; padding: 0; border: 1px solid var(--line-strong);
  border-radius: var(--radius-md); background: none; color: var(--text-2); font: 700 18px / 1 var(--font-sans); cursor: pointer;
}
.kvt-pad__minus small { margin-top: 3px; font-size: 10px; font-weight: 600; }
.kvt-pad__finishes { display: grid; gap: 6px; flex: 1; grid-auto-rows: minmax(56px, 1fr); max-height: 380px; }
.kvt-pad__finish {
  min-height: 56px; padding: 0 4px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-500); color: var(--text-1);
  font: 700 17px / 1.1 var(--font-display); letter-spacing: var(--tracking-wide); text-transform: uppercase; cursor: pointer; user-select: none;
}
.kvt-pad__finish b { color: var(--accent-text); }
.kvt-pad__finish:active:enabled b { color: inherit; }
.kvt-pad__penalty {
  min-height: 40px; padding: 0 4px; border: 1px dashed var(--line-strong); border-radius: var(--radius-md); background: none; color: var(--text-2);
  font: 600 var(--text-xs) / 1.2 var(--font-sans); cursor: pointer;
}
.kvt-pad button:disabled { opacity: 0.4; cursor: not-allowed; }
.kvt-pad__end {
  position: sticky; bottom: 0; z-index: 1; display: flex; flex-direction: column; gap: 6px; padding: 2px 0 var(--home-bar);
  background: var(--bg-app);
}
/* The button that leads on: a large text takes a second line rather than lose its end. */
.bx-btn.kvt-main { padding: 0 10px; }
.bx-btn.kvt-main:disabled { font-size: 14px; }
.kvt-main .bx-btn__label { white-space: normal; line-height: 1.1; }
/* A long name gives way to what the button does. */
.kvt-cut { display: flex; flex-wrap: wrap; justify-content: center; gap: 0 0.4em; }
.kvt-cut > * { max-width: 100%; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

/* What leads on stays in view, whatever has to be read above it. */
.kvt-main--stays:enabled { position: sticky; bottom: 0; z-index: 1; }

/* There is room for a third line of a long name. */
@media (min-height: 740px) {
  .kvt-pad__name { height: 3.9em; }
  .kvt-pad__name > span { -webkit-line-clamp: 3; }
}

/* Lying on its side the phone has width, not height: the finishes of a side stand in a row. */
@media (orientation: landscape) and (max-height: 560px) {
  .kvt-judge { width: min(960px, 100%); min-height: var(--screen-height); gap: 4px; padding-block: 2px; }
  .kvt-pad__side { gap: 4px; }
  .kvt-pad__who { flex-direction: row; align-items: center; gap: var(--space-2); }
  .kvt-pad__title { flex: 1; min-width: 0; }
  .kvt-pad__name { align-items: center; justify-content: flex-start; text-align: left; }
  .kvt-pad { min-height: calc(var(--room) - 44px - 10px); }
  /* What there is to say stands in the header, between the way back and the connection. */
  .kvt-judge:has(.kvt-judge__line) .kvt-judge__status { max-width: 230px; }
  :not(.kvt-judge__greeting) > output:has(> .kvt-judge__line) { margin: -48px 240px 0 7.5em; }
  .kvt-judge__line { height: 44px; line-height: 1.2; }
  .kvt-pad__sides { gap: 56px; }
  .kvt-pad__middle { left: calc(100% + 28px); }
  .kvt-pad__finishes { grid-template-columns: 1fr 1fr; }
  .kvt-pad__end { flex-direction: row; }
  .kvt-pad .kvt-pad__end > * { flex: 1 1 0; width: 0; min-width: 0; height: 48px; }
}
`;

/**
 * Several sizes in the sheet depend on each other and have to change together. The middle of the
 * pad sits half a column gap beyond the first side: 5px for the gap of 10px, 28px for the
 * landscape gap of 56px. In landscape the line of text is pulled up by 48px, the 44px of the
 * header plus the gap of 4px, which lays it over the header. The height of the pad subtracts the
 * same 44px from --room. The id and the text are constants, so a repeated call passes the same
 * pair.
 */
export const useJudgeSheet = () => injectStyleOnce('kvt-judge-anim', SHEET);
