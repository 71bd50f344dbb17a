/*
 * Asks what the visitor came for and turns each answer into a tile. Logging in leaves by a page
 * load to `/?shell=1`; for that address `showLaunchHome` in the router says no, so the question
 * isn't asked again there. Judging and organizing go out through the callbacks. The tile for
 * resuming appears only while a judge session is found, and calls the same `onJudge` as the plain
 * judging tile, with no hint as to which was pressed.
 */
import { hasJudgeSession } from '../judge/channel/judgeSession';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { BrandMark } from './BrandMark';

/**
 * The tone classes weigh as much as `.kvt-tile` and have to stay below it, or its background and
 * border would win. The focus ring and the hover border carry a pseudo-class and so win over the
 * hero's look although they stand earlier. Hover is limited to devices with a pointer that hovers,
 * since on touch screens it tends to stick after a tap.
 */
const SHEET = `
.kvt-launch {
  display: flex; flex-direction: column; justify-content: center; gap: var(--space-3);
  width: min(460px, 100%); min-height: var(--screen-height);
  margin: 0 auto; padding: var(--space-6) var(--space-5);
}
.kvt-launch__head { margin-bottom: var(--space-5); text-align: center; }
.kvt-launch__question {
  margin: var(--space-4) 0 0; font-family: var(--font-display); font-size: var(--text-xl); font-weight: 600; line-height: 1.25;
}
.kvt-tile {
  display: flex; align-items: center; gap: var(--space-4); width: 100%; min-height: 84px; padding: var(--space-4) var(--space-5);
  border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); color: var(--text-1);
  box-shadow: var(--inner-top); text-align: left; cursor: pointer;
  transition: border-color var(--dur-base) var(--ease-out), transform var(--dur-fast) var(--ease-out);
}
.kvt-tile:active { transform: scale(0.985); }
.kvt-tile:focus-visible { outline: none; box-shadow: var(--ring); }
@media (hover: hover) { .kvt-tile:hover { border-color: var(--accent-line); } }
.kvt-tile--resume { background: color-mix(in srgb, var(--accent) 14%, var(--surface-card)); }
.kvt-tile--hero {
  border-color: transparent; background: var(--accent); color: var(--text-on-accent); box-shadow: 0 8px 32px -8px var(--accent-glow);
}
.kvt-tile__emoji { flex: none; width: 36px; font-size: 28px; line-height: 1; text-align: center; }
.kvt-tile__title {
  display: block; font-family: var(--font-display); font-size: var(--text-md); font-weight: 700; line-height: 1.3;
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
}
.kvt-tile__subtitle { display: block; margin-top: 3px; color: var(--text-2); font-size: var(--text-sm); line-height: 1.4; }
.kvt-tile--hero .kvt-tile__subtitle { color: inherit; }
`;

type LaunchTileProps = {
  /**
   * Handed straight to the button, so React calls it with the click event. A handler that takes an
   * optional argument needs wrapping in an arrow function.
   */
  onClick: () => void;
  emoji: string;
  title: string;
  subtitle: string;
  /**
   * Becomes the end of the class name: 'hero' gives `kvt-tile--hero`. 'plain' has no rule in the
   * sheet and shows the bare tile.
   */
  tone: 'hero' | 'resume' | 'plain';
};

/**
 * The emoji is hidden from screen readers, so the button is read out as its title and subtitle.
 */
export function LaunchTile({ onClick, emoji, title, subtitle, tone }: LaunchTileProps) {
  return (
    <button type="button" className={`kvt-tile kvt-tile--${tone}`} onClick={onClick}>
      <span className="kvt-tile__emoji" aria-hidden>
        {emoji}
      </span>
      <span>
        <span className="kvt-tile__title">{title}</span>
        <span className="kvt-tile__subtitle">{subtitle}</span>
      </span>
    </button>
  );
}

/** The app's first question. */
export default function LaunchHome({ onOrganize, onJudge }: { onOrganize: () => void; onJudge: () => void }) {
  injectStyleOnce('kvt-launch-style', SHEET);
  return (
    <main className="kvt-launch">
      <header className="kvt-launch__head">
        <BrandMark size={88} />
        <h1 className="kvt-launch__question">What are you here to do?</h1>
      </header>
      {hasJudgeSession() && (
        <LaunchTile
          tone="resume"
          emoji="▶"
          title="Resume judging"
          subtitle="Pick up the match you were scoring — no re-scan."
          onClick={onJudge}
        />
      )}
      <LaunchTile
        tone="hero"
        emoji="🪪"
        title="Log in"
        subtitle="Your Didovo ZE — profile, events, rankings & check-in code."
        onClick={() => location.assign('/?shell=1')}
      />
      <LaunchTile
        tone="plain"
        emoji="🎬"
        title="Judge a match"
        subtitle="Scan the organizer's QR and score live. No account needed."
        onClick={onJudge}
      />
      <LaunchTile
        tone="plain"
        emoji="🏆"
        title="Run or manage an event"
        subtitle="Host tournaments + open the judges hub (organizers)."
        onClick={onOrganize}
      />
    </main>
  );
}
