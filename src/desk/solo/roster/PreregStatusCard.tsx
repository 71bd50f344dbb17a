/*
 * Tells the desk in words whether phone sign-up is open and offers the switch that fits.
 * describePrereg turns the status into a badge, a text and the possible action; the card draws
 * these and reports a press as true for locking and false for reopening. Whether a change is under
 * way and what went wrong come from the parent, so the card has no state of its own.
 */
import type { PreregDeskStatus } from '../../../backend/events/registrations';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle, hintTextStyle, noticeBoxStyle } from '../../../kit/style/styleTokens';
import { formatWhen } from '../../../shared/dates';

type PreregStatusCardProps = {
  status: PreregDeskStatus;
  busy: boolean;
  err: string | null;
  onToggle: (lock: boolean) => void;
};

/** Whether players can still sign up on their phones, and the switch for it. */
export function PreregStatusCard({ status, busy, err, onToggle }: PreregStatusCardProps) {
  if (status.status === 'completed') return null;
  const { badge, text, action, isOpen } = describePrereg(status);
  return (
    <div style={{ ...noticeBoxStyle, display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 'var(--space-3)' }}>
      <div style={{ flex: '1 1 260px', minWidth: 0 }}>
        <Badge tone={isOpen ? 'win' : 'neutral'} dot={isOpen}>
          {badge}
        </Badge>
        <p style={{ ...hintTextStyle, marginTop: 6, color: 'var(--text-2)' }}>{text}</p>
        {err && (
          <p role="alert" style={{ ...errorTextStyle, marginTop: 6 }}>
            {err}
          </p>
        )}
      </div>
      {action && (
        <Button
          type="button"
          size="sm"
          variant={action === 'lock' ? 'secondary' : 'outline'}
          disabled={busy}
          onClick={() => onToggle(action === 'lock')}
        >
          {busy ? '…' : action === 'lock' ? '🔒 Lock pre-registration' : '🔓 Reopen pre-registration'}
        </Button>
      )}
    </div>
  );
}

/**
 * Without an action the card has no button, as after the window has closed by date.
 */
type PreregText = { badge: string; text: string; action?: 'lock' | 'unlock'; isOpen?: boolean };

/**
 * The order of the checks decides: a lock by the desk outranks the closing by round 1, and the
 * dates count when neither applies and nothing is accepted. The present time is a parameter, so a
 * caller can fix it.
 */
export function describePrereg(status: PreregDeskStatus, now = Date.now()): PreregText {
  const closed = '🔒 Pre-registration closed';
  if (status.lockedAt) {
    return { badge: '🔒 Pre-registration LOCKED', text: 'Only the desk can add players.', action: 'unlock' };
  }
  if (!status.open) {
    const text = 'Swiss round 1 was paired, which closes phone sign-up. Re-shuffled round 1? You can reopen it.';
    return { badge: closed, text, action: 'unlock' };
  }
  if (status.accepting) {
    const text = 'Players can still sign up on the hub/app until you lock it or start Swiss.';
    return { badge: 'Pre-registration OPEN', text, action: 'lock', isOpen: true };
  }
  // A missing or unreadable date parses to NaN, and NaN > now is false, so such a status falls
  // through to the closed text below.
  const opensAt = Date.parse(status.opensAt ?? '');
  if (opensAt > now) {
    const text = `The pre-registration window opens ${formatWhen(opensAt, now)} — until then only the desk can add players.`;
    return { badge: 'Pre-registration not open yet', text, action: 'lock' };
  }
  const closesAt = Date.parse(status.closesAt ?? '');
  // Without a readable closing date the sentence goes without a time, instead of formatting NaN.
  const when = Number.isNaN(closesAt) ? 'is closed' : `closed ${formatWhen(closesAt, now)}`;
  return { badge: closed, text: `The pre-registration window ${when} — only the desk can add players.` };
}
