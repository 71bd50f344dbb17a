/*
 * Shows one account with its organization and lets an admin verify, rename or reset it. The
 * verified state isn't kept here: a change goes out through setOrgVerified, then onChanged has the
 * list read again and the new state returns as props. Which buttons appear depends on whether the
 * account has an organization and a username.
 */
import type { AdminAccountRow } from '../../backend/communities/administration';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { monoDigitsStyle } from '../../kit/style/styleTokens';
import { formatMonthDayYear } from '../../shared/dates';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';
import { RenameOrgButton } from './RenameOrgButton';
import { ResetLoginButton } from './ResetLoginButton';

/**
 * Takes the wanted state, not a toggle, so the caller works out the opposite.
 */
export type SetOrgVerified = (orgId: string, verified: boolean) => Promise<void>;

type AccountRowProps = { account: AdminAccountRow; setOrgVerified: SetOrgVerified; onChanged: () => Promise<unknown> };

export function AccountRow({ account, setOrgVerified, onChanged }: AccountRowProps) {
  const { userId, email, role, orgId, orgName, verified, username, requestedAt } = account;
  const { busy, error, run } = useAction();

  // Without an organization there is nothing to verify. Only withdrawing the mark asks first, as
  // that costs players points; when verified is false the confirm is never reached.
  async function toggleVerified() {
    const question = `Unverify “${orgName}”?\n\nIts public page disappears, and its players lose the ranking points they won there. Verifying it again brings both back.`;
    if (!orgId || (verified && !window.confirm(question))) return;
    // The list is read again whether the change succeeded or failed, so the row shows what the
    // server holds. The promise given to run settles only after that reading, and a failure of the
    // change still comes through finally to run.
    await run('verify', () => setOrgVerified(orgId, !verified).finally(onChanged), 'Could not change that');
  }

  // Any running action disables the verify button, since it tests busy against null and not
  // against one key. The request badge goes away once the organization is verified, even if
  // requestedAt is still set.
  return (
    <li>
      <div className="org-list__text">
        <div className="org-title">
          {username ? <strong style={monoDigitsStyle}>@{username}</strong> : <strong>{email}</strong>}
          {username && <Badge>username login</Badge>}
          {role === 'admin' && (
            <Badge tone="blade" solid>
              Admin
            </Badge>
          )}
        </div>
        <div className="org-title">
          {orgId ? (
            <>
              <span>{orgName}</span>
              <VerifiedBadge verified={verified} />
            </>
          ) : (
            <Badge>No org</Badge>
          )}
          {orgId && !verified && requestedAt && (
            <Badge tone="blade" solid dot>
              Requested {formatMonthDayYear(requestedAt)}
            </Badge>
          )}
        </div>
        <ErrorLine>{error}</ErrorLine>
      </div>
      <fieldset className="bx-row" aria-label={username ? `@${username}` : email}>
        {orgId && (
          <Button
            size="sm"
            variant={verified ? 'ghost' : 'primary'}
            disabled={busy !== null}
            onClick={() => void toggleVerified()}
          >
            {busy ? '…' : verified ? 'Unverify' : 'Verify'}
          </Button>
        )}
        {orgId && orgName && <RenameOrgButton orgId={orgId} name={orgName} onRenamed={onChanged} />}
        {username && <ResetLoginButton userId={userId} username={username} />}
      </fieldset>
    </li>
  );
}

function VerifiedBadge({ verified }: { verified: boolean }) {
  if (!verified) return <Badge>Unverified</Badge>;
  return (
    <Badge tone="accent" solid dot>
      Verified
    </Badge>
  );
}
