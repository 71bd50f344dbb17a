/*
 * Shows a fixed message about casual and official events, with the signed-in name if there is an
 * email and a contact link if SOCIAL_PAGE_URL is set.
 */
import { HANDLE_LOGIN_DOMAIN, SOCIAL_PAGE_URL } from '../../../config';
import { Badge } from '../../../kit/layout/Badge';
import { Notice } from './Notice';

/** Tells somebody without an organization of their own what they can run, and how to get one. */
export function PlayerModeCard({ email }: { email?: string }) {
  // Cutting off the login domain leaves the bare username; an address at another domain is shown
  // whole.
  return (
    <Notice>
      <Badge>Player</Badge> You're signed in{email && ` as ${email.replace(`@${HANDLE_LOGIN_DOMAIN}`, '')}`}. You can
      run <strong>casual events</strong> that sync across your devices and share a results page. Running a community?{' '}
      <strong>Official events</strong> — a live feed, a spot on the community board, and results that count toward
      player stats — need a verified organizer account. Message us and we'll set your community up.{' '}
      {SOCIAL_PAGE_URL && (
        <a href={SOCIAL_PAGE_URL} target="_blank" rel="noopener noreferrer" style={{ color: 'var(--accent-text)' }}>
          Contact us for an organizer account
        </a>
      )}
    </Notice>
  );
}
