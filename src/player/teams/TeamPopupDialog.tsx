/*
 * Shows one popup about a player's team, either an invitation or a reminder to pick a deck. Two
 * view functions turn the popup into the same set of texts, colour and request, so the dialog has
 * a single layout and no cases of its own. The main button passes the prepared request to the
 * caller; the second button just closes. Nothing is accepted or saved here.
 */
import { Button } from '../../kit/controls/Button';
import { Overlay } from '../../kit/dialogs/Overlay';
import { SavedTeamLogo } from '../../kit/people/SavedTeamLogo';
import { formatPlayerCount } from '../../shared/texts';
import type { TeamPopup } from './teamPopups';
import type { TeamRequest } from './teamRequests';
import { titlesOf } from './teamTexts';

type TeamPopupDialogProps = {
  popup: TeamPopup;
  onClose: () => void;
  /** The card of the player's team takes it from here. */
  onAnswer: (request: TeamRequest) => void;
};

/** What one look should tell, and the one press that leads on. */
export function TeamPopupDialog({ popup, onClose, onAnswer }: TeamPopupDialogProps) {
  // Both views must return the same fields. A third kind of popup would need its own view and a
  // branch here, since whatever isn't an invitation is treated as a deck reminder.
  const { tone, eyebrow, team, heading, lines, action, request, later, note } =
    popup.kind === 'invite' ? inviteView(popup) : deckView(popup);
  return (
    <Overlay label={heading} onClose={onClose} comesByItself>
      <div
        className="bx-stack"
        style={{
          alignItems: 'center',
          width: 'min(360px, 100%)',
          padding: 'var(--space-6) var(--space-5)',
          border: `1px solid ${tone}`,
          borderRadius: 16,
          background: 'var(--surface-raised)',
          textAlign: 'center',
        }}
      >
        <strong style={{ color: tone }}>{eyebrow}</strong>
        <SavedTeamLogo url={team.logoUrl} name={team.name} size={64} />
        <h2 style={{ margin: 0, fontSize: 'var(--text-lg)', lineHeight: 1.35, overflowWrap: 'anywhere' }}>{heading}</h2>
        {lines.map((line) => (
          <p key={line} style={{ color: 'var(--text-2)', lineHeight: 1.45 }}>
            {line}
          </p>
        ))}
        <div className="bx-stack bx-stack--tight" style={{ width: '100%' }}>
          <Button block onClick={() => onAnswer(request)}>
            {action}
          </Button>
          <Button block variant="ghost" onClick={onClose}>
            {later}
          </Button>
        </div>
        <small style={{ color: 'var(--text-quiet)' }}>{note}</small>
      </div>
    </Overlay>
  );
}

function inviteView({ invite, lock }: Extract<TeamPopup, { kind: 'invite' }>) {
  const { team, invitedBy, invitedByName, events, role } = invite;
  const inviter = invitedByName ?? (invitedBy ? `@${invitedBy}` : 'A captain');
  // One event that is open among those of the inviting team is enough to announce the deck
  // question.
  const asksDeck = events.some(({ open }) => open);
  // Events without a title are left out. If no titles remain, the heading ends after the team's
  // name, with no dangling "for".
  const titles = titlesOf(events.filter(({ title }) => title));
  const kind = team.status === 'active' ? '✓ Official team' : 'Player team';
  // A lock means the player is checked in with another team and can't join yet. It wins over the
  // deck question in the request, in the second line and on the button: with a lock and an open
  // event, the button reads "Open my team" and the request merely shows the team.
  const request: TeamRequest = lock ? { show: true } : { accept: team.id };
  // Empty lines are filtered out before they reach the dialog, which uses the text of a line as
  // its key; two equal lines in one view would therefore collide.
  return {
    tone: 'var(--accent)',
    eyebrow: '⚑ Team invite',
    team,
    heading: `${inviter} invited you to ${team.name}${titles && ` for ${titles}`}`,
    lines: [
      `${kind} · ${formatPlayerCount(team.memberCount)}${role === 'reserve' ? ' · as reserve' : ''}`,
      lock
        ? `You play for ${lock.team} at ${lock.titles} (checked in at the desk) — you can't join ${team.name} until that event is over.`
        : asksDeck
          ? "They're pre-registered — accepting asks for your deck."
          : '',
    ].filter(Boolean),
    action: lock ? 'Open my team' : asksDeck ? 'Accept & pick deck' : 'Accept',
    request,
    later: 'Not now',
    note: 'Not now keeps it in your notifications and on your My team card.',
  };
}

function deckView({ prompt: { event, title, team } }: Extract<TeamPopup, { kind: 'deck' }>) {
  // Carries just the event, because the deck is chosen later, where the request is handled.
  const request: TeamRequest = { deck: event };
  return {
    tone: 'var(--win)',
    eyebrow: '🧩 Pick your deck',
    team,
    heading: `${team.name} is pre-registered for ${title}`,
    lines: ["Pick the deck you'll play. If you don't, your Deck 1 is used when the desk checks your team in."],
    action: '🧩 Pick my deck',
    request,
    later: 'Later',
    note: 'You can change it on your My team card until the desk checks your team in.',
  };
}
