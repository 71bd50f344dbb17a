import type { HandleQuota } from '../../backend/players/myAccount';

/*
 * A handle is a player's public id: rosters, links and rankings know them by it. It may change a few times, and every
 * old one stays reserved for its player. The server decides; these rules say beforehand what saving will do.
 */

const HANDLE_PATTERN = /^[a-z0-9_]{3,20}$/;
const HANDLE_CHANGE_CAP = 3;

export const HANDLE_HINT_EXISTING = `You can change your handle up to ${HANDLE_CHANGE_CAP} times. Your results and points come with you, your old handles stay reserved for you (nobody else can take them), and old links keep working.`;
export const HANDLE_HINT_NEW = `3–20 chars: letters, numbers, underscore. Organizers add you to events by this. Pick with care — you can change it later, but only ${HANDLE_CHANGE_CAP} times.`;

export type HandleChangeExplanation = {
  kind: 'takeBack' | 'unknown' | 'capped' | 'change';
  title: string;
  lines: string[];
};

export const handleOf = (typed: string) => typed.trim().toLowerCase();

/** What saving the typed handle would do; null when it changes nothing, or can't be a handle. */
export function explainHandleChange(
  current: string,
  typed: string,
  quota: HandleQuota | null,
): HandleChangeExplanation | null {
  const [old, next] = [handleOf(current), handleOf(typed)];
  if (!old || next === old || !HANDLE_PATTERN.test(next)) return null;
  const reserved = `@${old} stays reserved for you — nobody else can take it — and old links to @${old} keep working. Your results and points come with you.`;

  if (quota?.oldHandles.includes(next)) {
    const free = `@${next} is one of your old handles, so taking it back doesn't use one of your ${HANDLE_CHANGE_CAP} changes.`;
    return { kind: 'takeBack', title: `Taking back @${next}`, lines: [free, reserved] };
  }
  const title = `Changing your handle to @${next}`;
  if (!quota) {
    const careful = `You can change your handle ${HANDLE_CHANGE_CAP} times in total, so only change it if you mean to.`;
    return { kind: 'unknown', title, lines: [careful, reserved] };
  }

  const others = quota.oldHandles.filter((handle) => handle !== old);
  if (quota.remaining <= 0) {
    return {
      kind: 'capped',
      title: 'No new handles left',
      lines: [
        `You've already used all ${HANDLE_CHANGE_CAP} handle changes, so you can't pick a new handle. Put back @${old} to save your other changes.`,
        `You can still switch back to ${orHandleList(others) || 'one of your old handles'} at any time — that's free.`,
        'If you really need a new handle, ask an admin.',
      ],
    };
  }
  const left = quota.remaining - 1;
  const after =
    left > 0
      ? ` (${left} left after this).`
      : `. After that you can't pick a new handle, but you can always switch back to ${orHandleList([...others, old])} for free.`;
  const uses = `You can change your handle ${HANDLE_CHANGE_CAP} times in total. You have ${quota.remaining} ${quota.remaining === 1 ? 'change' : 'changes'} left — saving uses 1${after}`;
  return { kind: 'change', title, lines: [uses, reserved] };
}

/** "@ana, @mia or @leo" */
function orHandleList(handles: readonly string[]): string {
  const names = [...new Set(handles)].map((handle) => `@${handle}`);
  return names.length < 2 ? names.join('') : `${names.slice(0, -1).join(', ')} or ${names.at(-1)}`;
}

/** A refused save in the player's words; `keep` is the handle of a player who has a profile. */
export function friendlyHandleError(message: string, keep: string | null): string {
  if (/only change your handle \d+ times/i.test(message)) {
    const wayOut = keep
      ? `Put back @${keep} to save your other changes, or ask an admin if you really need a new handle.`
      : 'Ask an admin if you really need a new handle.';
    return `You've already used all ${HANDLE_CHANGE_CAP} handle changes, so you can't pick a new handle. You can still switch back to one of your old handles at any time — that's free. ${wayOut}`;
  }
  if (/handle is already taken/i.test(message)) {
    return 'That handle is taken. A handle stays reserved for the player who used it, even after they change it — try another one.';
  }
  return message;
}
