/*
 * Renders one editable row of the team form: the captain star, a name field with player search, a
 * handle, the deck button and whatever the parent nests below. The row's values belong to the
 * parent: an edit leaves through onChange as a partial change and comes back as m. Local state
 * holds the account picked from the search and a snapshot of the row taken on focus. Picking an
 * account and typing a handle both go through withHandle, which compares the new handle with that
 * snapshot to decide whether the deck stays.
 */
import { useState, type ReactNode } from 'react';
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import { Button } from '../../../kit/controls/Button';
import { AuraAvatar } from '../../../kit/people/AuraAvatar';
import { canonHandle } from '../../../shared/canonHandle';
import { cutText } from '../../../shared/cutText';
import { emptyTeamMember, MAX_NAME_LENGTH, type TeamDraftMember } from '../draft/teamDraft';
import { PlayerSearchList, type HitNote } from '../search/PlayerSearchList';
import { usePlayerSearch, type SearchAccounts } from '../search/usePlayerSearch';

type TeamMemberRowProps = {
  m: TeamDraftMember;
  rowLabel: string;
  captain: boolean;
  onCaptain: () => void;
  search: SearchAccounts | null;
  onChange: (change: Partial<TeamDraftMember>) => void;
  noteFor: (account: AccountSummary) => HitNote | null;
  deckCount: number;
  deckBad: boolean;
  deckOpen: boolean;
  onDeck: () => void;
  children?: ReactNode;
};

/** One player of a team that is being typed. */
export function TeamMemberRow(props: TeamMemberRowProps) {
  const { m, rowLabel, captain, onCaptain, search, onChange, noteFor, deckCount, deckBad, deckOpen, onDeck } = props;
  // Stays null for a row that is typed by hand. A picked account supplies the avatar until another
  // name or handle is typed.
  const [picked, setPicked] = useState<AccountSummary | null>(null);
  /** The row as it was when its field was entered. */
  const [entered, setEntered] = useState(m);
  const hits = usePlayerSearch(m.name, search);
  // The picked account counts while the handle in the row still names it. The parent may put other
  // values into m, and the old avatar would then stand beside somebody else.
  const linked = picked && canonHandle(picked.handle) === canonHandle(m.handle) ? picked : null;

  /** The beys were the other player's. Half a handle names nobody yet: mended, it has its beys back. */
  function withHandle(handle: string): Partial<TeamDraftMember> {
    const [before, now] = [canonHandle(entered.handle), canonHandle(handle)];
    // An empty side is no change of person: a first handle on a row that had none keeps the deck,
    // and so does clearing the handle.
    const isOther = before !== '' && now !== '' && before !== now;
    return { handle, deck: isOther ? emptyTeamMember().deck : entered.deck };
  }

  function pick(account: AccountSummary) {
    setPicked(account);
    // The maxLength of an input limits typing, not values set by code, so a long display name is
    // cut here. withHandle still compares with the handle from when the field was entered, even if
    // typeName has blanked it since.
    onChange({ name: cutText(account.displayName.trim(), MAX_NAME_LENGTH), ...withHandle(account.handle) });
  }

  // A handle that was typed by hand survives a change of name, so a misspelt name can be corrected
  // without losing it. The deck is not part of the change in either case.
  function typeName(name: string) {
    hits.onType(name);
    // Another name is another person: the account found for the old one goes with it.
    onChange(linked ? { name, handle: '' } : { name });
    if (linked) setPicked(null);
  }

  return (
    <li className="bx-member">
      <div className="bx-member__fields">
        <button
          type="button"
          title="Captain"
          aria-label={`${rowLabel} is the captain`}
          aria-pressed={captain}
          className="bx-member__star"
          onClick={onCaptain}
        >
          ★
        </button>
        <span className="bx-member__label">{rowLabel}</span>
        <input
          className="bx-input bx-member__name"
          aria-label={`${rowLabel} name`}
          placeholder={search ? 'Name — type to find a player' : 'Name'}
          autoComplete="off"
          maxLength={MAX_NAME_LENGTH}
          value={m.name}
          onChange={(event) => typeName(event.target.value)}
          onKeyDown={(event) => hits.onKeyDown(event, pick, (account) => !noteFor(account)?.block)}
          onFocus={() => {
            // A fresh snapshot on each visit means that the next change is measured against the
            // player who stands here now, not against the first one.
            setEntered(m);
            hits.reopen();
          }}
          onBlur={hits.close}
        />
        {linked && <AuraAvatar src={linked.avatarUrl} name={linked.displayName} aura={linked.auraColor} size={22} />}
        <input
          className="bx-input bx-member__handle"
          aria-label={`${rowLabel} handle`}
          placeholder="@handle (optional)"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          // One more than is stored, for the "@".
          maxLength={MAX_NAME_LENGTH + 1}
          value={m.handle}
          onFocus={() => setEntered(m)}
          onChange={(event) => {
            // A typed handle is no longer tied to the picked account, so later changes of the name
            // leave it alone.
            setPicked(null);
            onChange(withHandle(event.target.value));
          }}
        />
        <Button
          type="button"
          size="sm"
          variant={deckBad ? 'danger' : deckOpen ? 'primary' : 'secondary'}
          aria-expanded={deckOpen}
          onClick={onDeck}
        >
          Deck{deckCount > 0 && ` (${deckCount}/3)`}
          {deckBad && ' ✗'}
        </Button>
      </div>
      <PlayerSearchList s={hits} onPick={pick} noteFor={noteFor} />
      {props.children}
    </li>
  );
}
