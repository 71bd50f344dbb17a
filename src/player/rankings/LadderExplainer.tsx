/*
 * Supplies the fixed texts that explain the ladder and hands them to Explainer, with a PointsTable
 * nested in the first rule.
 */
import { Explainer, PointsTable, type ExplainedRule } from './Explainer';

/**
 * These numbers are only text: nothing here works out a score, so a change in the scoring has to
 * be carried over by hand. Each title must stay unique because Explainer uses it as a key, and so
 * must the first cell of each table row.
 */
const RULES: ExplainedRule[] = [
  {
    icon: '🏟️',
    title: 'Turnout sets the prize',
    text: (
      <>
        More players, more points for the champion:
        <PointsTable
          head={['Players', 'Champion']}
          rows={[
            ['4–7', 10],
            ['8–11', 25],
            ['12–15', 40],
            ['16–31', 100],
            ['32+', 200],
            ['64+', 250],
            ['128+', 320],
          ]}
        />
        The top 2 earn at 4 or more players, the top 4 at 8, the top 8 at 12 and the top 16 at 32, so every real cut run
        earns. Everyone registered at the desk and not dropped counts, or everyone who battled when that is more.
      </>
    ),
  },
  {
    icon: '⚔️',
    title: 'Every win counts',
    text: "+1 pt per match win at an event of 8+ players, and +5 for the event's Swiss King. A strong Swiss run earns even when the bracket goes badly.",
  },
  {
    icon: '🎖️',
    title: 'Only your best 8 results count',
    text: 'Once your 8 slots hold small-event wins, only bigger events raise your score.',
  },
  {
    icon: '💥',
    title: 'Bad days cost you',
    text: '0 wins at an event of 8+ players is −10. Penalties always count and never fall outside your best 8.',
  },
  {
    icon: '🔄',
    title: 'Fresh every year',
    text: 'The ladder runs from Jan 1 to Dec 31 and restarts every New Year. One event at a verified event is enough to be ranked, with or without a community; there are no provisional rows.',
  },
];

/**
 * Shown below the rules, apart from them, since it says what the ranking does not claim rather
 * than how points are earned.
 */
const NOTE =
  "The ladder ranks what players have earned. It never claims who would beat whom: communities rarely battle each other, so no number can compare skill across them. That's settled when champions meet face to face.";

/**
 * Takes no props, so the tab that shows it has only to decide when it appears.
 */
export const LadderExplainer = () => <Explainer title="How the ladder works" rules={RULES} note={NOTE} />;
