/*
 * Renders one team on the roster: logo, label, state, players, deck count and the buttons that fit
 * its situation. It changes nothing itself; every action goes to a callback of the parent, which
 * asks its questions and alters the event. Two facts steer the row: whether the team is out of the
 * event, and whether round 1 has started. Members draws the list of players inside it.
 */
import type { ReactNode } from 'react';
import type { EventState, EventTeam } from '../../../engine/model/event';
import { findEntry, findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';
import { comboText } from '../../../gear/comboSlots';
import { Button } from '../../../kit/controls/Button';
import { useReadOnly } from '../../../kit/controls/ReadOnly';
import { errorTextStyle, mutedTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { formatPlayerCount } from '../../../shared/texts';
import { EntryLabel } from '../../views/EntryLabel';
import { TeamLogoTile } from '../../views/TeamLogoTile';
import { teamLabel } from '../draft/teamMembers';
import { playsForLine, type KnownTeam } from '../official/playsFor';
import { PlaysForBadge } from '../official/PlaysForBadge';

/**
 * The optional callbacks double as switches: without onPlaysFor or onGiveWalkovers the matching
 * button is not drawn. The parent therefore has to leave them undefined, not pass a function that
 * does nothing.
 */
type TeamRowProps = {
  t: EventState;
  id: string;
  regNo: ReadonlyMap<string, number>;
  /**
   * Decides the way out and the wording of the way back: Remove and Restore before round 1,
   * Withdraw / DQ and Reinstate once it exists.
   */
  started: boolean;
  /**
   * Undefined when no saved team is known for this entry; the badge and the line about whom it
   * plays for are left out then.
   */
  saved: KnownTeam | undefined;
  /** For administrators, who may set it. */
  onPlaysFor?: () => void;
  onEdit: () => void;
  onPresent: (present: boolean) => void;
  onWithdraw: () => void;
  onRemove: () => void;
  onRestore: () => void;
  /** For a team that an older desk let go without walkovers. */
  onGiveWalkovers?: () => void;
  /** What the ranking of teams knows of it. */
  children?: ReactNode;
};

export function TeamRow(props: TeamRowProps) {
  const { t, id, regNo, started, saved, onPlaysFor, onEdit, onGiveWalkovers } = props;
  // Callers must pass the id of an entry that has a roster. For any other entry findTeam has
  // nothing to give, and reading the team below would throw.
  const team = findTeam(t, id)!;
  // An event without a format of its own is treated as 3v3. teamSize is compared with all members,
  // the reserve included, so with a size of 3 the warning appears at two players or fewer.
  const { teamSize, boards } = t.format ?? TEAM_FORMAT_3V3;
  const isOut = isOutOfEvent(t, id);
  // The checkbox is a plain input, so it has to be given the read-only state by hand.
  const isReadOnly = useReadOnly();
  const { withdrawal, members } = team;
  // A missing deck and an empty one both count as none: three members with one combo, an empty
  // list and no deck at all show "decks 1/3".
  const decked = members.filter(({ deck }) => deck?.length).length;
  // The order matters: annulled results outrank a walkover, and a walkover outranks the old
  // forfeits. The last case is recognised by the presence of onGiveWalkovers, the same condition
  // that shows the button; with boards at 3 it reads "3–0 forfeits". The text is used only beside
  // a withdrawal, so a team removed before the start does not show it.
  const consequence = withdrawal?.annul
    ? ' · results annulled'
    : findEntry(t, id)?.walkover
      ? ' · opponents get the win (W/O) for the matches left'
      : onGiveWalkovers
        ? ` · withdrawn on an older desk: opponents get ${boards}–0 forfeits (old rule)`
        : '';
  return (
    <li className={isOut ? 'bx-teams__row bx-teams__row--out' : 'bx-teams__row'}>
      <TeamLogoTile t={t} id={id} size={48} />
      <div className="bx-teams__who">
        <div className="bx-row">
          <EntryLabel t={t} id={id} regNo={regNo} strong noLogo />
          {saved?.playsFor && <PlaysForBadge p={saved.playsFor} size={24} />}
        </div>
        {saved?.playsFor && <span style={mutedTextStyle}>{playsForLine(saved.playsFor)}</span>}
        {props.children}
        {isOut && (
          <span style={withdrawal ? errorTextStyle : mutedTextStyle}>
            {withdrawal ? `${withdrawal.reason || 'Withdrew'}${consequence}` : 'Removed before the start'}
          </span>
        )}
        <Members team={team} />
        <span className="bx-teams__counts">
          {members.length < teamSize && <span style={warningTextStyle}>only {formatPlayerCount(members.length)}</span>}
          <span style={mutedTextStyle}>
            decks {decked}/{members.length}
          </span>
        </span>
      </div>
      <fieldset className="bx-row bx-teams__actions" aria-label={teamLabel(t, id)}>
        {!isOut && (
          <label className="bx-check">
            <input
              type="checkbox"
              checked={team.checkedIn === true}
              disabled={isReadOnly}
              onChange={(event) => props.onPresent(event.target.checked)}
            />
            Present
          </label>
        )}
        {onPlaysFor && (
          <Button size="sm" variant="ghost" onClick={onPlaysFor}>
            Plays for… (admin)
          </Button>
        )}
        {onGiveWalkovers && (
          <Button size="sm" variant="secondary" onClick={onGiveWalkovers}>
            Give walkovers instead
          </Button>
        )}
        <Button size="sm" variant="secondary" onClick={onEdit}>
          Edit
        </Button>
        {isOut ? (
          <Button size="sm" variant="secondary" onClick={props.onRestore}>
            {started ? 'Reinstate' : 'Restore'}
          </Button>
        ) : started ? (
          // Quiet: it stands on every row, and the form behind it asks for the team's name.
          <Button size="sm" variant="ghost" style={{ color: 'var(--loss-300)' }} onClick={props.onWithdraw}>
            Withdraw / DQ
          </Button>
        ) : (
          <Button size="sm" variant="ghost" onClick={props.onRemove}>
            Remove
          </Button>
        )}
      </fieldset>
    </li>
  );
}

/**
 * Lists the players with the reserve moved to the end, whatever place they have in the roster. The
 * star and the "(R)" are found by mid and not by position, so reordering does not shift them.
 */
function Members({ team: { members, captainMid, reserveMid } }: { team: EventTeam }) {
  // Without a reserveMid no member matches, and the list keeps its stored order with no "(R)".
  const isReserve = ({ mid }: { mid: string }) => mid === reserveMid;
  // Two opposite filters keep the order within both groups and lose nobody: a, b, c with b as the
  // reserve becomes a, c, b.
  const inOrder = [...members.filter((one) => !isReserve(one)), ...members.filter(isReserve)];
  return (
    <ul className="bx-teams__members">
      {inOrder.map((member) => {
        // The mid serves as the key below because it identifies the player through a corrected
        // name, and two players may well share a name.
        const { mid, name, handle, deck } = member;
        return (
          <li key={mid} title={deck?.length ? deck.map(comboText).join(' · ') : 'no deck recorded'}>
            {mid === captainMid && '★ '}
            {isReserve(member) && <span className="bx-teams__dim">(R) </span>}
            {name}
            {handle && <span className="bx-teams__dim"> @{handle}</span>}
            {deck?.length ? ' 🧩' : ''}
          </li>
        );
      })}
    </ul>
  );
}
