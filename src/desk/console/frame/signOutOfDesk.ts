import type { AuthApi } from '../../../backend/signIn/useAuth';
import type { TournamentSession } from '../../store/deskStore';

export type UnsentEvents = Pick<TournamentSession, 'sendUnsent'>;

const PATIENCE_MS = 3000;

/** What was entered a moment ago goes out first: without an account it can't. */
export async function signOutOfDesk({ sendUnsent }: UnsentEvents, auth: AuthApi): Promise<void> {
  const unsent = await sendUnsent(navigator.onLine ? PATIENCE_MS : 0);
  if ((navigator.onLine && unsent.length === 0) || window.confirm(signOutQuestion(unsent))) await auth.signOut();
}

function signOutQuestion(unsent: string[]): string {
  const names = unsent.map((name) => `“${name}”`).join(', ');
  return `${names ? `Not everything of ${names} has been sent yet.` : 'No connection right now.'} Every result stays safe on this laptop, but you can only sign in again when Korvanta can be reached. Until then, “Continue as guest” keeps the event going.

Sign out anyway?`;
}
