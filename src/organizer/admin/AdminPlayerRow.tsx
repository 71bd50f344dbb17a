/*
 * Shows one player's account to an admin with switches for its verified mark, its suspension and
 * each tag, and a button that deletes the profile. Each action goes through the shared run helper
 * under its own key, which marks only the button concerned as busy. The row holds no copy of the
 * account: after a success it reports just the changed fields, or the deletion, and the owner must
 * update its list for the row to change.
 */
import {
  adminDeletePlayerAccount,
  adminSetPlayerSuspended,
  adminSetPlayerVerified,
  type AdminPlayerAccount,
} from '../../backend/communities/administration';
import { HANDLE_LOGIN_DOMAIN } from '../../config';
import { Button } from '../../kit/controls/Button';
import { Badge } from '../../kit/layout/Badge';
import { auraPalette, GOLD_AURA } from '../../kit/people/auraPalette';
import { ROLE_TAG_ORDER, roleTagInfo } from '../../kit/people/roleTagInfo';
import { RoleTags } from '../../kit/people/RoleTags';
import { capsLabelStyle, monoDigitsStyle, mutedTextStyle } from '../../kit/style/styleTokens';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';
import { changeTag } from './changeTag';

type AdminPlayerRowProps = {
  account: AdminPlayerAccount;
  /**
   * Tags offered in addition to the built-in ones; repeats of those do no harm, since the row
   * drops duplicates.
   */
  customSlugs: string[];
  /**
   * Gets only the fields that changed, so the owner has to merge them into the account and not
   * replace it.
   */
  onChange: (change: Partial<AdminPlayerAccount>) => void;
  /**
   * Called only after the backend has deleted the profile; taking the row away is left to the
   * owner.
   */
  onDeleted: () => void;
};

/** A player's account: its mark, its suspension, its tags, its end. */
export function AdminPlayerRow({ account, customSlugs, onChange, onDeleted }: AdminPlayerRowProps) {
  const { userId, handle, displayName, avatarUrl, auraColor, email, verified, suspended, tags } = account;
  const { busy, error, run } = useAction();
  // Used for the dot shown when there is no avatar; gold stands in where no palette is found.
  const { rgb } = auraPalette(auraColor) ?? GOLD_AURA;
  // The set drops repeats and keeps first positions, so built-in tags come first in their fixed
  // order. With built-in a, b and custom b, c the buttons are a, b, c.
  const slugs = [...new Set<string>([...ROLE_TAG_ORDER, ...customSlugs])];

  async function toggleVerified() {
    // The result tells whether the action went through. On a failure onChange is skipped, so the
    // row keeps the state it had and the error line explains it.
    const done = await run('verify', () => adminSetPlayerVerified(userId, !verified), 'Could not update');
    if (done) onChange({ verified: !verified });
  }

  async function toggleSuspended() {
    // Only suspending asks; lifting a suspension goes straight through, because the first test is
    // already false.
    if (!suspended && !window.confirm(`Suspend @${handle}? They keep their data but you flag the account.`)) return;
    const done = await run('suspend', () => adminSetPlayerSuspended(userId, !suspended), 'Could not update');
    if (done) onChange({ suspended: !suspended });
  }

  // The question spells out that the sign-in remains and the handle stays taken, as neither can be
  // seen from the row. Only a confirmed and successful deletion reaches onDeleted.
  async function remove() {
    const question = `Delete the player profile @${handle} (${displayName})?\n\nThis removes their public profile + all recorded results. Their sign-in is NOT deleted (they can make a new profile, but @${handle} stays taken: it needs another handle). This can't be undone.`;
    if (!window.confirm(question)) return;
    if (await run('delete', () => adminDeletePlayerAccount(userId), 'Could not delete')) onDeleted();
  }

  // Sets or removes one tag, depending on whether the account has it now. The slug serves as the
  // action's key, so just that tag's button shows as busy.
  function toggleTag(slug: string) {
    // The new tags are what changeTag returns, not a list worked out here. If it throws, onChange
    // isn't reached and the tags stay as they were.
    const change = async () => onChange({ tags: await changeTag(account, slug, !tags.includes(slug)) });
    return run(slug, change, 'Could not update tags');
  }

  // The email is left out when it ends in the domain used for username logins. Each button
  // compares busy with its own key, so the others aren't disabled by it.
  return (
    <li>
      <div className="org-list__text org-title">
        {avatarUrl ? (
          <img src={avatarUrl} alt="" width={30} height={30} style={{ borderRadius: '50%', objectFit: 'cover' }} />
        ) : (
          <span className="org-dot" style={{ width: 14, height: 14, background: `rgb(${rgb})` }} />
        )}
        <strong style={monoDigitsStyle}>@{handle}</strong>
        <span>{displayName}</span>
        {/* Who signs in by username has no mailbox. */}
        {!email.endsWith(`@${HANDLE_LOGIN_DOMAIN}`) && <span style={mutedTextStyle}>{email}</span>}
        {verified && (
          <Badge tone="accent" solid dot>
            Verified
          </Badge>
        )}
        {suspended && (
          <Badge tone="blade" solid>
            Suspended
          </Badge>
        )}
        <RoleTags tags={tags} />
      </div>
      <fieldset className="bx-row" aria-label={`@${handle}`}>
        <Button
          size="sm"
          variant={verified ? 'ghost' : 'secondary'}
          title={verified ? 'Remove verified check' : 'Grant verified check'}
          disabled={busy === 'verify'}
          onClick={() => void toggleVerified()}
        >
          {busy === 'verify' ? '…' : verified ? 'Unverify' : 'Verify ✓'}
        </Button>
        <Button size="sm" variant="ghost" disabled={busy === 'suspend'} onClick={() => void toggleSuspended()}>
          {busy === 'suspend' ? '…' : suspended ? 'Unsuspend' : 'Suspend'}
        </Button>
        <Button
          size="sm"
          variant="ghost"
          className="org-delete"
          disabled={busy === 'delete'}
          onClick={() => void remove()}
        >
          {busy === 'delete' ? '…' : 'Delete'}
        </Button>
      </fieldset>
      <div className="org-list__wide bx-row">
        <span style={capsLabelStyle}>Tags</span>
        {slugs.map((slug) => {
          const { emoji, label } = roleTagInfo(slug);
          // Read from the account's tags on each render, so the tick and the pressed state change
          // only after the owner has taken over the new tags.
          const isSet = tags.includes(slug);
          return (
            <Button
              key={slug}
              size="sm"
              variant={isSet ? 'primary' : 'ghost'}
              aria-pressed={isSet}
              title={`${isSet ? 'Remove' : 'Add'} ${label}`}
              disabled={busy === slug}
              onClick={() => void toggleTag(slug)}
            >
              {busy === slug ? '…' : `${emoji} ${label}${isSet ? ' ✓' : ''}`}
            </Button>
          );
        })}
      </div>
      <ErrorLine>{error}</ErrorLine>
    </li>
  );
}
