/*
 * Draws the player's team from top to bottom: head and facts, members, the events it is signed up
 * for, the tools for managing it, and leaving. It holds no state of its own. Everything comes from
 * the team passed in, and changes go out through onChanged and onLeave, after which the parent is
 * expected to supply a newer team. Events where the deck can still be changed get a deck card,
 * which wantedDeck can open from outside.
 */
import type { PlayerTeam, TeamEventRegistration } from '../../backend/teams/myTeam';
import { registrationStatusText } from '../../backend/teams/teamRegistrations';
import { AsyncButton } from '../../kit/controls/AsyncButton';
import { SavedTeamLogo } from '../../kit/people/SavedTeamLogo';
import { teamPage } from '../../platform/sitePages';
import { formatPlayerCount } from '../../shared/texts';
import { deckPlaces } from './myTeamSteps';
import { TeamStatusChip } from './TeamStatusChip';
import { TeamEventDeckCard } from './TeamEventDeckCard';
import { TeamInviteManager } from './TeamInviteManager';
import { isPlayerTeam } from './teamRules';
import { TeamSizeSwitch } from './TeamSizeSwitch';
import { lineupSummaryText, playsForReasonText } from './teamTexts';

/**
 * Indexed with myRole, so a new role needs its text here; without a role nothing is looked up.
 */
const ROLES = { captain: '★ Captain', player: 'Player', reserve: 'Reserve' };

type PlayerTeamSectionProps = {
  team: PlayerTeam;
  /** The event whose deck is to be picked now, and for the how manieth time somebody asked. */
  wantedDeck: { event: string; n: number };
  /**
   * Null while nothing runs. Any other value disables leaving, but only 'leave' turns that
   * button's text into dots.
   */
  busy: string | null;
  onLeave: () => Promise<void>;
  onChanged: (text: string, ok: boolean) => void;
};

/** The team that the player is on: who, where it plays, and with what. */
export function PlayerTeamSection({ team, wantedDeck, busy, onLeave, onChanged }: PlayerTeamSectionProps) {
  const { myRole, members, playsFor, canManage } = team;
  // Declined invitations drop out here, both from the count in the facts and from the list that
  // the invite manager gets.
  const pending = team.invites.filter(({ declined }) => !declined);
  // Looked up below with includes, which compares by identity. deckPlaces therefore has to return
  // the very objects from team.registrations; with copies no deck card would appear.
  const withDeck = deckPlaces(team);
  const page = teamPage(team.slug);
  // Parts that don't apply are false or null and are filtered out before joining, so no stray dots
  // remain. A captain's player team of size 3 with two open invitations starts with '3v3 · ★
  // Captain' and ends with '2 invited'.
  const facts = [
    isPlayerTeam(team) && `${team.teamSize}v${team.teamSize}`,
    myRole && ROLES[myRole],
    formatPlayerCount(members.length),
    canManage && pending.length > 0 && `${pending.length} invited`,
  ];
  const header = (
    <span className="kvt-teamhead">
      <SavedTeamLogo url={team.logoUrl} name={team.name} size={48} />
      {playsFor && <SavedTeamLogo url={playsFor.logoUrl} name={playsFor.name} size={36} />}
      <strong>{team.name.toUpperCase()}</strong>
    </span>
  );
  return (
    <>
      <div className="bx-stack bx-stack--tight">
        {page ? (
          <a href={page} style={{ color: 'inherit', textDecoration: 'none' }}>
            {header}
          </a>
        ) : (
          header
        )}
        <div className="kvt-teamline">
          <TeamStatusChip team={team} />
          {facts.filter(Boolean).join(' · ')}
        </div>
        {playsFor && (
          <div className="kvt-teamline">
            Plays for {playsFor.name} · {playsForReasonText(playsFor)}
          </div>
        )}
        <p>
          {members
            .map(
              ({ role, displayName, name }) =>
                `${role === 'captain' ? '★ ' : ''}${displayName || name}${role === 'reserve' ? ' (R)' : ''}`,
            )
            .join(' · ')}
        </p>
      </div>
      {team.registrations.map((reg) => {
        // The count serves as the key, so React mounts a new deck card per request and autoOpen
        // takes effect again, even if the player had closed it. With n going from 1 to 2 the
        // wanted event's card is replaced; the others keep key 0. A card that stops being the
        // wanted one goes back to 0 and thereby loses its state.
        const isWanted = wantedDeck.event === reg.event;
        return (
          <div key={reg.event} className="kvt-teamplace">
            <EventPlace reg={reg} hasRole={myRole !== null} />
            {withDeck.includes(reg) && (
              <TeamEventDeckCard
                key={isWanted ? wantedDeck.n : 0}
                reg={reg}
                autoOpen={isWanted}
                onSaved={(text) => onChanged(text, true)}
              />
            )}
          </div>
        );
      })}
      {canManage && (
        <div className="kvt-teamplace">
          <TeamInviteManager
            team={team}
            size={team.teamSize}
            members={members}
            invites={pending}
            onChanged={onChanged}
          />
          {isPlayerTeam(team) && <TeamSizeSwitch teamId={team.id} size={team.teamSize} onChanged={onChanged} />}
        </div>
      )}
      <div className="bx-row">
        {page && (
          <a className="bx-btn bx-btn--secondary" href={page}>
            Team page
          </a>
        )}
        {myRole && (
          <AsyncButton variant="ghost" busyText="…" disabled={busy !== null} onClick={onLeave}>
            {busy === 'leave' ? '…' : 'Leave'}
          </AsyncButton>
        )}
      </div>
    </>
  );
}

/**
 * One line on where the team stands at an event. Check-in decides the ending: before it, at most
 * the note about being moved; after it, the lineup.
 */
function EventPlace({ reg, hasRole }: { reg: TeamEventRegistration; hasRole: boolean }) {
  // An empty or absent lineup reads 'at the desk'. The remark that the player isn't in it needs a
  // lineup with entries and a role in the team, since without entries nothing is known about who
  // plays.
  const { title, lineup, checkedIn, moved, onLineup, complete } = reg;
  return (
    <p>
      <b className={complete ? 'kvt-ready' : undefined}>✓ Pre-registered</b> {title} · {registrationStatusText(reg)}
      {checkedIn
        ? ` · 🔒 Lineup at ${title}: ${lineup?.length ? lineupSummaryText(lineup) : 'at the desk'}${
            lineup?.length && !onLineup && hasRole ? " — you're not in it" : ''
          }`
        : moved && ' · the desk moved you to another team here'}
    </p>
  );
}
