/*
 * Renders a card that offers two ways to an event: a button that calls onHostEvent for a casual
 * one, and a link to the social page for those who want an organizer account. The link is left out
 * when no SOCIAL_PAGE_URL is configured, while the button is there in either case.
 */
import { SOCIAL_PAGE_URL } from '../../config';
import { Button } from '../../kit/controls/Button';
import { Card } from '../../kit/layout/Card';

/** Invites a player to run an event of their own. */
export function RunEventCard({ onHostEvent }: { onHostEvent: () => void }) {
  return (
    <Card title="Run an event">
      <div className="bx-stack">
        <p className="bx-hint">
          Host a <strong>casual event</strong> for your crew — it syncs across your devices and gives you a shareable
          results page. Official events (a live feed, a spot on the community board, and results that count toward
          player stats) need a verified organizer account.
        </p>
        <div className="bx-row">
          <Button onClick={onHostEvent}>Host a casual event →</Button>
          {SOCIAL_PAGE_URL && (
            <a className="bx-btn bx-btn--ghost" href={SOCIAL_PAGE_URL} target="_blank" rel="noopener noreferrer">
              Get an organizer account
            </a>
          )}
        </div>
      </div>
    </Card>
  );
}
