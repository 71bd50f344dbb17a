import { currentUserId } from '../../backend/backendClient';
import type { PlayerAccount } from '../../backend/playerAccounts';
import type { PublicProfile } from '../../backend/publicProfile';
import { AuraAvatar } from '../../kit/AuraAvatar';
import { Button } from '../../kit/Button';
import { ReadTrouble } from '../../kit/ReadTrouble';
import { RoleTags } from '../../kit/RoleTags';
import { injectSpectrumRingStyle } from '../../kit/spectrumRing';
import type { Read } from '../../kit/useRead';
import { MyLadderCard } from '../rankings/MyLadderCard';

type ProfileTabProps = {
  account: Read<PlayerAccount | null>;
  profile: Read<PublicProfile | null>;
  canOrganize: boolean;
  onOpenRankings: () => void;
  onOpenConsole: () => void;
  onSignIn: () => void;
  onSignOut: () => void;
};

/** Who the player is here, and the way out. */
export default function ProfileTab(props: ProfileTabProps) {
  injectSpectrumRingStyle();
  const { account, profile, canOrganize, onOpenRankings, onOpenConsole, onSignIn, onSignOut } = props;
  const me = account.data;
  return (
    <>
      <ReadTrouble read={account} />
      {me === undefined && account.isReading && <p className="kvt-empty">Loading your Didovo ZE…</p>}
      {me && (
        <div style={{ display: 'flex', alignItems: 'center', gap: 'var(--space-4)', padding: 'var(--space-3) 0' }}>
          <AuraAvatar src={me.avatarUrl} name={me.displayName || me.handle} aura={me.auraColor} size={72} />
          <div style={{ minWidth: 0 }}>
            <strong style={{ fontSize: 'var(--text-xl)', lineHeight: 1.3 }}>{me.displayName || me.handle}</strong>
            <div style={{ color: 'var(--text-2)' }}>@{me.handle}</div>
            <RoleTags tags={me.tags} />
          </div>
        </div>
      )}
      <MyLadderCard ladder={profile.data?.ladder} onOpenRankings={onOpenRankings} />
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
