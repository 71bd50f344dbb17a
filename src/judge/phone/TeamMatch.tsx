/*
 * Loads the team scorer as a separate chunk and shows a placeholder until it is there. A failed
 * import is turned into the NotLoaded card, so the promise handed to lazy still resolves and early
 * callers need not handle an error.
 */
import { lazy, Suspense } from 'react';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';
import { reloadPage } from '../../platform/reloadPage';
import type { TeamMatchScorerProps } from './team/TeamMatchScorer';

/** Most events have no team match. Those that do load it with the first list, while there is a network. */
export const loadTeamScorer = () =>
  import('./team/TeamMatchScorer').then(
    (loaded) => ({ default: loaded.TeamMatchScorer }),
    () => ({ default: NotLoaded }),
  );
/**
 * lazy keeps the first outcome it gets: after a failed load NotLoaded stays in place, which is why
 * that card offers to load the page again.
 */
const TeamMatchScorer = lazy(loadTeamScorer);

function NotLoaded({ onBack }: TeamMatchScorerProps) {
  return (
    <Card title="The team scorer did not load">
      <div className="bx-stack">
        <p>Nothing is lost. Check the connection, and load this page again.</p>
        <Button type="button" size="lg" block onClick={() => void reloadPage()}>
          Load again
        </Button>
        <Button type="button" variant="ghost" block onClick={onBack}>
          ← Matches
        </Button>
      </div>
    </Card>
  );
}

export function TeamMatch(props: TeamMatchScorerProps) {
  return (
    <Suspense fallback={<output>Loading…</output>}>
      <TeamMatchScorer {...props} />
    </Suspense>
  );
}
