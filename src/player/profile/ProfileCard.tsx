import type { CSSProperties, ReactNode } from 'react';
import type { MyCommunity } from '../../backend/communities';
import type { PlayerAccount } from '../../backend/playerAccounts';
import type { PublicProfileStats, PublicResultRow } from '../../backend/publicProfile';
import { COMMUNITY_HUB_URL } from '../../config';
import { ComboThumbs } from '../../gear/ComboThumbs';
import { comboText } from '../../gear/comboSlots';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { firstLetter } from '../../kit/AuraFace';
import { auraPalette, GOLD_AURA, isSpectrumAura } from '../../kit/auraPalette';
import { Button } from '../../kit/Button';
import { CheckInCodeQr } from '../../kit/CheckInCodeQr';
import { classNames } from '../../kit/classNames';
import { injectStyleOnce } from '../../kit/injectStyleOnce';
import { RoleTags } from '../../kit/RoleTags';
import { injectSpectrumRingStyle } from '../../kit/spectrumRing';
import { CareerStats } from './CareerStats';
import { useShareProfile } from './useShareProfile';

const SHEET = `
.kvt-me { overflow: hidden; border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); }
.kvt-me__banner {
  position: relative; height: 150px; overflow: hidden;
  background: linear-gradient(120deg, rgba(var(--aura), 0.3), rgba(var(--aura), 0.04) 72%), var(--surface-raised);
}
.kvt-me__banner img { display: block; width: 100%; height: 100%; object-fit: cover; }
.kvt-me__banner span {
  position: absolute; right: 12px; bottom: 4px; color: rgba(var(--aura), 0.18); white-space: nowrap;
  font-family: var(--font-display); font-size: 44px; font-weight: 700; line-height: 1.1; text-transform: uppercase;
}
.kvt-me__body { display: flex; flex-direction: column; gap: var(--space-4); padding: 0 var(--space-4) var(--space-4); }
.kvt-me__body p { margin: 0; line-height: 1.5; overflow-wrap: anywhere; }
.kvt-me__face {
  position: relative; display: flex; align-items: center; justify-content: center; width: 104px; height: 104px; margin-top: -46px;
  border-radius: 50%; background: var(--ink-800); color: rgb(var(--aura)); object-fit: cover;
  font-family: var(--font-display); font-size: 44px; font-weight: 700;
}
.kvt-me__face--ring { box-shadow: 0 0 0 3px rgb(var(--aura)), 0 0 24px rgba(var(--aura), 0.45); }
.kvt-me__name { margin: 0; font-family: var(--font-display); font-size: 26px; font-weight: 700; line-height: 1.25; overflow-wrap: anywhere; }
.kvt-me__club { display: inline-flex; padding: 3px 10px; border: 1px solid; border-radius: var(--radius-pill); font-size: var(--text-xs); font-weight: 600; text-decoration: none; }
.kvt-me__boxes { display: flex; flex-wrap: wrap; gap: var(--space-3); }
.kvt-me__box { display: flex; flex: 1 1 240px; align-items: center; gap: var(--space-3); min-width: 0; padding: var(--space-3); border: 1px solid var(--line-strong); border-radius: var(--radius-md); }
.kvt-me__box > div { min-width: 0; }
.kvt-me__box small { display: block; color: var(--text-2); font-size: var(--text-xs); line-height: 1.5; }
.kvt-me__box strong { overflow-wrap: anywhere; line-height: 1.45; }
.kvt-me__box--aura { border-color: rgba(var(--aura), 0.4); background: rgba(var(--aura), 0.06); }
.kvt-me__box--aura strong { color: rgb(var(--hot)); }
.kvt-me__career { padding-top: var(--space-4); border-top: 1px solid var(--line); }
`;

type ProfileCardProps = {
  account: PlayerAccount;
  /** Null while the career was not read: nothing is said about it. */
  stats: PublicProfileStats | null;
  results: readonly PublicResultRow[];
  community: MyCommunity | null;
  onEdit: () => void;
  hideViewPublic?: boolean;
  showJoinQr?: boolean;
  followers?: number;
  showAwards?: boolean;
  /** Why the career is missing. */
  trouble?: ReactNode;
};

/** The player's own profile, as they would show it around. */
export function ProfileCard(props: ProfileCardProps) {
  const { account, stats, results, onEdit, hideViewPublic, showJoinQr, followers, showAwards = false, trouble } = props;
  injectStyleOnce('kvt-me-style', SHEET);
  const isSpectrum = isSpectrumAura(account.auraColor);
  if (isSpectrum) injectSpectrumRingStyle();
  const { isCopied, share } = useShareProfile(account);

  const { rgb, hot } = auraPalette(account.auraColor) ?? GOLD_AURA;
  const community = props.community?.status === 'approved' ? props.community : null;
  const accent = community?.accent || 'var(--accent)';
  const name = account.displayName || 'Unnamed blader';
  const face = classNames('kvt-me__face', isSpectrum ? 'bx-aura-spectrum' : 'kvt-me__face--ring');
  return (
    <section className="kvt-me" style={{ '--aura': rgb, '--hot': hot } as CSSProperties}>
      <div className="kvt-me__banner">
        {account.bannerUrl && <img src={account.bannerUrl} alt="" />}
        <span aria-hidden="true">{account.handle}</span>
      </div>
      <div className="kvt-me__body">
        {account.avatarUrl ? (
          <img className={face} src={account.avatarUrl} alt="" />
        ) : (
          <span className={face} aria-hidden="true">
            {firstLetter(account.displayName || account.handle)}
          </span>
        )}
        <div className="bx-stack bx-stack--tight">
          <h2 className="kvt-me__name">
            {community?.tag && <span style={{ color: accent }}>{community.tag}.</span>}
            {name}
          </h2>
          <p style={{ color: 'var(--text-2)' }}>
            @{account.handle}
            {followers !== undefined && (
              <>
                {' · '}
                <strong>{followers}</strong> follower{followers !== 1 && 's'}
              </>
            )}
          </p>
          {(account.tags.length > 0 || community) && (
            <div className="bx-row">
              <RoleTags tags={account.tags} />
              {community && <CommunityPill community={community} accent={accent} />}
            </div>
          )}
          {account.tagline && <p>{account.tagline}</p>}
        </div>
        <div className="bx-row">
          <Button size="sm" variant="secondary" onClick={onEdit}>
            Edit profile
          </Button>
          {COMMUNITY_HUB_URL && (
            <Button size="sm" variant="secondary" onClick={() => void share()}>
              {isCopied ? 'Link copied ✓' : 'Share ↗'}
            </Button>
          )}
          {COMMUNITY_HUB_URL && !hideViewPublic && (
            <a
              className="bx-btn bx-btn--ghost bx-btn--sm"
              href={`${COMMUNITY_HUB_URL}/@${encodeURIComponent(account.handle)}`}
              target="_blank"
              rel="noopener noreferrer"
            >
              View public ↗
            </a>
          )}
        </div>
        {(account.signatureCombo || account.joinCode) && (
          <div className="kvt-me__boxes">
            {account.joinCode && (
              <div className="kvt-me__box">
                {showJoinQr && <CheckInCodeQr code={account.joinCode} size={96} />}
                <div>
                  <small>Venue check-in</small>
                  <strong style={{ fontFamily: 'var(--font-mono)', fontSize: 'var(--text-lg)' }}>
                    {account.joinCode}
                  </strong>
                  {showJoinQr && <small>Tap the code to show it big ⤢</small>}
                </div>
              </div>
            )}
            {account.signatureCombo && <SignatureBox account={account} />}
          </div>
        )}
        {trouble}
        {stats && (
          <div className="kvt-me__career">
            {stats.events ? (
              <CareerStats stats={stats} results={results} showAwards={showAwards} />
            ) : (
              <p style={{ color: 'var(--text-2)' }}>
                No events yet — your stats (win rate, finishes, titles) appear here once you compete in an organizer's
                event.
              </p>
            )}
          </div>
        )}
      </div>
    </section>
  );
}

function CommunityPill({ community, accent }: { community: MyCommunity; accent: string }) {
  const text = `🛡 ${community.tag ? `${community.tag} · ` : ''}${community.name}`;
  const look = { className: 'kvt-me__club', style: { color: accent } };
  if (!COMMUNITY_HUB_URL) return <span {...look}>{text}</span>;
  return (
    <a {...look} href={`${COMMUNITY_HUB_URL}/c/${community.slug}`} target="_blank" rel="noopener noreferrer">
      {text}
    </a>
  );
}

function SignatureBox({ account }: { account: PlayerAccount }) {
  const parts = usePartsIndex();
  const bey = account.signatureBey;
  return (
    <div className="kvt-me__box kvt-me__box--aura">
      <div className="bx-stack bx-stack--tight">
        <small>Signature combo</small>
        {bey && <ComboThumbs idx={parts} combo={bey} size={28} />}
        <strong>{bey ? comboText(bey) : account.signatureCombo}</strong>
      </div>
    </div>
  );
}
