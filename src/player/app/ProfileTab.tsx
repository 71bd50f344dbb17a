import { Activity, useState } from 'react';
import { currentUserId } from '../../backend/backendClient';
import type { PlayerAccount } from '../../backend/playerAccounts';
import type { PublicProfile } from '../../backend/publicProfile';
import { AuraAvatar } from '../../kit/AuraAvatar';
import { Button } from '../../kit/Button';
import { ReadTrouble } from '../../kit/ReadTrouble';
import { RoleTags } from '../../kit/RoleTags';
import { injectSpectrumRingStyle } from '../../kit/spectrumRing';
import type { Read } from '../../kit/useRead';
import { BuildsTab } from '../builds/BuildsTab';
import { MyLadderCard } from '../rankings/MyLadderCard';
import { MyTeamCard } from '../teams/MyTeamCard';
import { ProfileSubTabs, type ProfilePart } from './ProfileSubTabs';

type ProfileTabProps = {
  account: Read<PlayerAccount | null>;
  profile: Read<PublicProfile | null>;
  part: ProfilePart;
  onOpenPart: (part: ProfilePart) => void;
  canOrganize: boolean;
  onOpenRankings: () => void;
  onOpenConsole: () => void;
  onSignIn: () => void;
  onSignOut: () => void;
};

/** Who the player is here, and the way out. */
export default function ProfileTab(props: ProfileTabProps) {
  injectSpectrumRingStyle();
  const { account, profile, part, onOpenPart, canOrganize, onOpenRankings, onOpenConsole, onSignIn, onSignOut } = props;
  const me = account.data;
  const [wasInBuilds, setWasInBuilds] = useState(false);
  if (part === 'builds' && !wasInBuilds) setWasInBuilds(true);
  return (
    <>
      {me && <ProfileSubTabs part={part} onOpen={onOpenPart} />}
      <ReadTrouble read={account} />
      {me === undefined && account.isReading && <p className="kvt-empty">Loading your Didovo ZE…</p>}
      {/* A deck that is being put together waits there for the player to come back. */}
      {me && wasInBuilds && (
        <Activity mode={part === 'builds' ? 'visible' : 'hidden'}>
          <BuildsTab />
        </Activity>
      )}
      {me && part === 'overview' && (
        <div style={{ display: 'flex', alignItems: 'center', gap: 'var(--space-4)', padding: 'var(--space-3) 0' }}>
          <AuraAvatar src={me.avatarUrl} name={me.displayName || me.handle} aura={me.auraColor} size={72} />
          <div style={{ minWidth: 0 }}>
            <strong style={{ fontSize: 'var(--text-xl)', lineHeight: 1.3 }}>{me.displayName || me.handle}</strong>
            <div style={{ color: 'var(--text-2)' }}>@{me.handle}</div>
            <RoleTags tags={me.tags} />
          </div>
        </div>
      )}
      {part === 'overview' && <MyLadderCard ladder={profile.data?.ladder} onOpenRankings={onOpenRankings} />}
      {me && part === 'overview' && <MyTeamCard />}
      <div className="bx-stack bx-stack--tight" style={{ marginTop: 'auto' }}>
        {canOrganize && (
          <Button variant="secondary" block onClick={onOpenConsole}>
            🏆 Organizer console
          </Button>
        )}
        {currentUserId() ? (
          <Button variant="ghost" block onClick={onSignOut}>
            Sign out
          </Button>
        ) : (
          <Button block onClick={onSignIn}>
            Sign in
          </Button>
        )}
      </div>
    </>
  );
}
