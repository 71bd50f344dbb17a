/*
 * Tells the user how they sign in, offers a password change and shows what is possible with
 * Google. An account that is already linked gets a badge; otherwise nothing appears where
 * redirecting to a provider is impossible, the Android app gets a hint to use a browser, and other
 * pages get the link button. A refusal from linking is shown at the bottom.
 */
import { useState } from 'react';
import { canRedirectToProvider, useAuth } from '../../../backend/signIn/useAuth';
import { HANDLE_LOGIN_DOMAIN } from '../../../config';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import { errorTextStyle, monoDigitsStyle } from '../../../kit/style/styleTokens';
import { isAndroidApp } from '../../../platform/nativeBridge';
import { ChangePassword } from './ChangePassword';

/** How the signed-in user signs in, and the ways to change it. */
export function AccountCard() {
  const { user, linkGoogle } = useAuth();
  const [error, setError] = useState<string | null>(null);
  if (!user) return null;

  // Usernames are stored as addresses at the login domain. The "@" in the comparison keeps out
  // longer domains that merely end in the same letters, and a missing email gives false.
  const hasUsername = user.email?.endsWith(`@${HANDLE_LOGIN_DOMAIN}`) === true;
  // A user without a list of identities counts as not linked, since undefined is not true.
  const isLinked = user.identities?.some((identity) => identity.provider === 'google') === true;

  async function link() {
    // The old message goes first, so that a second try does not show the first one's refusal while
    // it waits.
    setError(null);
    // linkGoogle hands a refusal back as a value, so it is read from the result instead of being
    // caught.
    const { error: refusal } = await linkGoogle();
    if (refusal) setError(refusal.message);
  }

  return (
    <Card title="Account & sign-in">
      <div className="bx-stack">
        <p style={{ margin: 0 }}>
          {hasUsername ? (
            <>
              You sign in with your <strong>username + password</strong>.
            </>
          ) : user.email ? (
            <>
              You sign in with <strong style={{ ...monoDigitsStyle, overflowWrap: 'anywhere' }}>{user.email}</strong>.
            </>
          ) : (
            "You're signed in."
          )}
        </p>
        <ChangePassword />
        {isLinked ? (
          <div>
            <Badge tone="accent">Google linked — email login enabled</Badge>
          </div>
        ) : !canRedirectToProvider ? null : isAndroidApp() ? (
          <p className="bx-hint">
            Open <strong>{location.host}</strong> in a browser to link Google to this account.
          </p>
        ) : (
          <div className="bx-row">
            <Button variant="secondary" size="sm" onClick={() => void link()}>
              Link Google for email login
            </Button>
            <span className="bx-hint">
              Adds Google sign-in. {hasUsername && 'Your username + password keeps working.'}
            </span>
          </div>
        )}
        {error && (
          <p role="alert" style={errorTextStyle}>
            {error}
          </p>
        )}
      </div>
    </Card>
  );
}
