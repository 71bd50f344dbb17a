import type { AuthApi } from '../../../backend/signIn/useAuth';
import type { TournamentSession } from '../../store/deskStore';

export type UnsentEvents = Pick<TournamentSession, 'sendUnsent' | 'localEvents'>;

const PATIENCE_MS = 3000;

/** What was entered a moment ago goes out first: without an account it can't. */
export async function signOutOfDesk({ sendUnsent, localEvents }: UnsentEvents, auth: AuthApi): Promise<void> {
  const unsent = await sendUnsent(navigator.onLine ? PATIENCE_MS : 0);
  const isSafe = navigator.onLine && unsent.length === 0;
  if (isSafe || window.confirm(signOutQuestion(unsent, localEvents.length > 0))) await auth.signOut();
}

/** A player's phone has no events, and nothing to be told about them. */
function signOutQuestion(unsent: string[], hasEvents: boolean): string {
  const names = unsent.map((name) => `“${name}”`).join(', ');
  const sentences = [
    names ? `Not everything of ${names} has been sent yet.` : 'No connection right now.',
    hasEvents && 'Every result stays safe on this laptop.',
    'You can only sign in again when Korvanta can be reached.',
    hasEvents && 'Until then, “Continue as guest” keeps the event going.',
  ];
  return `${sentences.filter(Boolean).join(' ')}\n\nSign out anyway?`;
}
