/*
 * Draws what a player search has to offer at the moment: one line of text while there are no hits,
 * otherwise a listbox with a button per account. It keeps no state; the hits, the active row and
 * the flags come from `s`, and a click hands the account to `onPick` and then closes the search.
 * Arrow keys and Enter in the field are handled by `s.onKeyDown`, which asks its own `mayPick`, so
 * a caller has to refuse blocked accounts there as well.
 */
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { hintTextStyle } from '../../../kit/style/styleTokens';
import type { PlayerSearch } from './usePlayerSearch';

const SHEET = `
.bx-hits { display: grid; margin: 0; padding: 4px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-800); }
.bx-hits button {
  display: flex; flex-wrap: wrap; align-items: center; gap: 4px var(--space-2); min-height: 40px; padding: 4px 8px;
  border: 0; border-radius: var(--radius-sm); background: none; color: var(--text-1); font: inherit; font-size: var(--text-sm); text-align: left; cursor: pointer;
}
.bx-hits button[aria-selected='true'] { background: var(--ink-500); }
.bx-hits button:disabled { opacity: 0.55; cursor: not-allowed; }
.bx-hits__handle { color: var(--text-quiet); }
.bx-hits__note { color: var(--draw); font-size: var(--text-xs); }
`;

/** Beside a hit; one that blocks can't be picked. */
export type HitNote = { text: string; block: boolean };

type PlayerSearchListProps = {
  s: PlayerSearch;
  onPick: (account: AccountSummary) => void;
  /**
   * Null leaves the row bare; a note with `block: false` is shown beside a row that can still be
   * picked.
   */
  noteFor: (account: AccountSummary) => HitNote | null;
  /** What a field does with a name that nobody has. */
  noMatchText?: string;
};

export function PlayerSearchList({
  s,
  onPick,
  noteFor,
  noMatchText = 'No Korvanta player matches — the name is added as typed.',
}: PlayerSearchListProps) {
  injectStyleOnce('bx-hits-style', SHEET);
  if (s.hits.length === 0) {
    // Searching goes before noneFound. When neither holds, as after a failed request or a closed
    // list, the text is null and nothing is drawn.
    const text = s.searching ? 'Searching players…' : s.noneFound ? noMatchText : null;
    return text && <p style={hintTextStyle}>{text}</p>;
  }
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a datalist shows no pictures
    <div role="listbox" aria-label="Matching players" className="bx-hits">
      {s.hits.map((account, index) => {
        // Asked anew for each hit on every render. A blocking note disables the button and also
        // takes away aria-selected, so a blocked row isn't highlighted even when `active` points
        // at it.
        const note = noteFor(account);
        return (
          <button
            key={account.handle}
            type="button"
            // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
            role="option"
            aria-selected={index === s.active && !note?.block}
            disabled={note?.block}
            // The field keeps the focus, so that typing can go on.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => {
              onPick(account);
              s.close();
            }}
          >
            <AuraAvatar src={account.avatarUrl} name={account.displayName} aura={account.auraColor} size={24} />
            <strong>{account.displayName}</strong>
            <span className="bx-hits__handle">@{account.handle}</span>
            {note && <span className="bx-hits__note">{note.text}</span>}
          </button>
        );
      })}
    </div>
  );
}
