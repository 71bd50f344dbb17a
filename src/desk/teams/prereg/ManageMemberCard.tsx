/*
 * Shows one team member to the staff: name, role, the deck for this event, and the buttons to
 * change role or deck. It keeps no state; the parent owns the deck picker and passes in the saved
 * builds, and every click is reported through a callback. When the card is locked the role and
 * picker buttons go, while the deck line stays.
 */
import type { DeckRef, StaffTeamView, TeamRole } from '../../../backend/teams/teamRegistrations';
import { comboText } from '../../../gear/comboSlots';
import { findDeckPartClashes, summarizeDeckClashes } from '../../../gear/findDeckPartClashes';
import type { PartsIndex } from '../../../gear/partsIndex';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { errorTextStyle, mutedTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';

/**
 * Taken from the view's member list, so the card's type follows when that list changes.
 */
type Member = StaffTeamView['members'][number];

type ManageMemberCardProps = {
  member: Member;
  checkedIn: boolean;
  /**
   * Hides the row of role and deck buttons, and drops the hint about picking a deck.
   */
  locked: boolean;
  /** "T7", once it has an entry. */
  label: string | null;
  busy: boolean;
  index: PartsIndex;
  onRole: (role: TeamRole) => void;
  onDeckPicker: () => void;
  /** The member's saved builds; null while they load, undefined while the picker is closed. */
  decks: DeckRef[] | null | undefined;
  onDeck: (deck: DeckRef) => void;
};

export function ManageMemberCard(props: ManageMemberCardProps) {
  const { member, checkedIn, locked, label, busy, index, onRole, onDeckPicker, decks, onDeck } = props;
  const { name, displayName, handle, role, account, onLineup, deck } = member;
  // The role buttons differ only in target and text; building them here lets them share the busy
  // lock.
  const roleButton = (next: TeamRole, text: string) => (
    <Button size="sm" variant="secondary" disabled={busy} onClick={() => onRole(next)}>
      {text}
    </Button>
  );

  // The order of the checks matters: a member without an account gets no line, one off the lineup
  // is told so even if a deck is set, and only then does the deck or its absence count.
  function deckLine() {
    if (!account) return null;
    if (!onLineup) {
      // With label T7 this reads "Not on T7 lineup here"; without a label "its" takes the place.
      // Before check-in the absence is put down to the desk having moved the member.
      const text = checkedIn ? `Not on ${label ?? 'its'} lineup here` : 'Not on its lineup here (moved by the desk)';
      return <span style={mutedTextStyle}>{text}</span>;
    }
    // Joining an empty list gives an empty string, not null, so the dash needs the || operator.
    if (deck) {
      return (
        <span style={mutedTextStyle}>
          🧩 Deck here: “{deck.name}” {deck.combos.map(comboText).join(' · ') || '—'}
        </span>
      );
    }
    // The remark about Deck 1 is left out once the team is checked in or locked, because the
    // choice it describes is then no longer open.
    return (
      <span style={warningTextStyle}>
        ⚠ No deck picked yet{!checkedIn && !locked && ' — their Deck 1 is used at check-in, or pick one'}
      </span>
    );
  }

  // A captain gets no role button, so the role changes by making another member captain, which
  // needs an account. A player can become reserve and a reserve a player even with just a name.
  // The decks value drives the picker: undefined shows nothing, null shows the loading line, an
  // empty list explains that there are no builds, and a filled one lists them.
  return (
    <li className={`bx-seat bx-seat--${role}`}>
      <div className="bx-row">
        <strong>{displayName || name}</strong>
        <span style={mutedTextStyle}>{handle ? `@${handle}` : 'name only'}</span>
        {role === 'captain' && <Badge tone="win">★ captain</Badge>}
        {role === 'reserve' && <Badge>reserve</Badge>}
      </div>
      {deckLine()}
      {!locked && (
        <div className="bx-row">
          {account && role !== 'captain' && roleButton('captain', 'Make ★')}
          {role === 'player' && roleButton('reserve', 'Make reserve')}
          {role === 'reserve' && roleButton('player', 'Make player')}
          {onLineup && handle && (
            <Button size="sm" variant="ghost" disabled={busy} onClick={onDeckPicker}>
              {decks === undefined ? 'Change deck' : 'Close'}
            </Button>
          )}
        </div>
      )}
      {decks === null && <p className="bx-hint">Loading {name}'s saved builds…</p>}
      {decks?.length === 0 && (
        <p className="bx-hint">
          {name} has no saved builds — they build one in their profile, or you set the deck on the entry at check-in.
        </p>
      )}
      {decks && decks.length > 0 && (
        <div className="bx-stack bx-stack--tight">
          <span>🧩 {name}'s saved builds — pick one</span>
          {decks.map((build) => {
            // Each build is checked alone, as a list of one, so parts clash only within that
            // build. The same part in a teammate's deck is allowed and isn't looked at.
            const clashes = findDeckPartClashes([build.combos], index);
            // While no deck is picked the right side is undefined, so a build that has an id isn't
            // marked as current.
            const isCurrent = build.id === deck?.id;
            // A clashing build stays in the list with its reason beside it, and only its button is
            // disabled, so the staff can see why it can't be used.
            return (
              <div key={build.id} className="bx-row bx-row--apart">
                <span>
                  🧩 {build.name} <span style={mutedTextStyle}>{build.combos.map(comboText).join(' · ')}</span>
                  {clashes.length > 0 && (
                    <span style={errorTextStyle}>
                      {' '}
                      ✗ {summarizeDeckClashes(clashes, [build.name])} (Teammates may share parts.)
                    </span>
                  )}
                </span>
                <Button
                  size="sm"
                  variant="secondary"
                  disabled={busy || isCurrent || clashes.length > 0}
                  onClick={() => onDeck(build)}
                >
                  {isCurrent ? 'Current' : 'Use this deck'}
                </Button>
              </div>
            );
          })}
        </div>
      )}
    </li>
  );
}
