/*
 * Chooses what to draw by account.data: undefined means no answer yet, null means no player
 * account, and anything else brings up the sub tabs. With null, somebody signed in gets the form
 * that creates a profile, others the sign-in button. Builds and overview sit in KeptPart, while
 * matches and rivals are mounted only when chosen. The profile read arrives apart from the
 * account, so its cards must cope with missing values. The buttons at the end don't depend on
 * either read.
 */
import { currentUserId } from '../../backend/client/backendClient';
import type { MyCommunity } from '../../backend/communities/communities';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import type { MatchHistoryItem, PublicProfile } from '../../backend/players/publicProfile';
import { Button } from '../../kit/controls/Button';
import type { Read } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { BuildsTab } from '../builds/BuildsTab';
import { TeamEventAwardsCard } from '../profile/AwardCards';
import { MatchHistoryCard } from '../profile/MatchHistoryCard';
import { ProfileCard } from '../profile/ProfileCard';
import { ProfileEditor } from '../profile/ProfileEditor';
import { RivalsCard } from '../profile/RivalsCard';
import { MyLadderCard } from '../rankings/MyLadderCard';
import { injectRankingStyle } from '../rankings/rankingSheet';
import { MyTeamCard } from '../teams/MyTeamCard';
import { KeptPart } from './KeptPart';
import { ProfileSubTabs, type ProfilePart } from './ProfileSubTabs';
import { useReadWhenShown } from './useReadWhenShown';

type ProfileTabProps = {
  account: Read<PlayerAccount | null>;
  /**
   * Null as well when there is no handle to read by, so null alone doesn't mean that reading
   * failed.
   */
  profile: Read<PublicProfile | null>;
  /**
   * PlayerApp passes null both before the community is read and when there is none.
   */
  community: MyCommunity | null;
  /**
   * Comes from the app's place, not from state in here: the part changes only after onOpenPart has
   * changed that place.
   */
  part: ProfilePart;
  onOpenPart: (part: ProfilePart) => void;
  /**
   * Doesn't hang on the account: the console button is drawn even for somebody without a player
   * profile.
   */
  canOrganize: boolean;
  onEdit: () => void;
  /**
   * Called here by the form that creates a profile. PlayerApp puts the account into the read, so
   * it is no longer null and the form gives way to the sub tabs.
   */
  onSaved: (account: PlayerAccount) => void;
  /**
   * Takes the whole match, as the sheet is given the item itself and not an id to look up.
   */
  onOpenMatch: (match: MatchHistoryItem) => void;
  onOpenPlayer: (handle: string) => void;
  onOpenRankings: () => void;
  onOpenConsole: () => void;
  onSignIn: () => void;
  onSignOut: () => void;
};

/** Who the player is here, and the way out. */
export default function ProfileTab(props: ProfileTabProps) {
  const { account, profile, community, part, onOpenPart, canOrganize, onEdit, onSaved } = props;
  // The ladder card belongs to the rankings, whose own tab may never have been opened, so their
  // style is asked for here too.
  injectRankingStyle();
  useReadWhenShown(profile);
  // The checks below compare with undefined and null strictly. A plain !me would show the form for
  // a new profile while the account is still being read.
  const me = account.data;
  // Stats are null until the profile is read and {} when it was read without any, so the card can
  // tell the two apart. The notes for no matches and no rivals wait for profile.data for the same
  // reason: a missing or empty list shows the note, three matches don't. The automatic top margin
  // pushes the last buttons to the foot of the column, which is at least as high as the tab.
  return (
    <>
      {me && <ProfileSubTabs part={part} onOpen={onOpenPart} />}
      {me === undefined && <ReadTrouble read={account} />}
      {me === undefined && account.isReading && <p className="kvt-empty">Loading your Didovo ZE…</p>}
      {me === null && currentUserId() && (
        <Card title="Your profile">
          <ProfileEditor beyPicker saveLabel="Create profile" onSaved={onSaved} />
        </Card>
      )}
      {me === null && !currentUserId() && (
        <Card title="Your profile">
          <div className="bx-stack">
            <p className="bx-hint">Your decks, your team, your results and your check-in code: all of it is here.</p>
            <Button block onClick={props.onSignIn}>
              Sign in
            </Button>
          </div>
        </Card>
      )}
      {me && (
        <KeptPart isOpen={part === 'builds'}>
          <BuildsTab />
        </KeptPart>
      )}
      {me && (
        <KeptPart isOpen={part === 'overview'}>
          <ProfileCard
            account={me}
            stats={profile.data ? (profile.data.stats ?? {}) : null}
            results={profile.data?.results ?? []}
            community={community}
            followers={profile.data?.followers}
            onEdit={onEdit}
            trouble={<ReadTrouble read={profile} text="Couldn't read your results — check your connection." />}
            hideViewPublic
            showJoinQr
            showAwards
          />
          <TeamEventAwardsCard list={profile.data?.other_awards} />
          <MyLadderCard ladder={profile.data?.ladder} onOpenRankings={props.onOpenRankings} />
          <MyTeamCard />
          <button type="button" className="kvt-line kvt-linkcard" onClick={() => onOpenPart('builds')}>
            <span className="kvt-line__text">
              <span className="kvt-line__name">🧩 Your builds</span>
              <span className="kvt-line__note">Your loadout and deck library</span>
            </span>
            Open →
          </button>
        </KeptPart>
      )}
      {me && (part === 'matches' || part === 'rivals') && <ReadTrouble read={profile} />}
      {me && part === 'matches' && (
        <>
          <MatchHistoryCard matches={profile.data?.matches} title="Match history" onSelect={props.onOpenMatch} />
          {profile.data && !profile.data.matches?.length && (
            <p className="kvt-empty">No matches yet — your 1v1s fill in as you play at verified events.</p>
          )}
        </>
      )}
      {me && part === 'rivals' && (
        <>
          <RivalsCard rivals={profile.data?.rivals} onSelect={(rival) => props.onOpenPlayer(rival.handle)} />
          {profile.data && !profile.data.rivals?.length && (
            <p className="kvt-empty">No rivals yet — head-to-head fills in as you play.</p>
          )}
        </>
      )}
      <div className="bx-stack bx-stack--tight" style={{ marginTop: 'auto' }}>
        {canOrganize && (
          <Button variant="secondary" block onClick={props.onOpenConsole}>
            🏆 Organizer console
          </Button>
        )}
        {currentUserId() && (
          <Button variant="ghost" block onClick={props.onSignOut}>
            Sign out
          </Button>
        )}
      </div>
    </>
  );
}
