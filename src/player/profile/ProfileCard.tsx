/*
 * Shows players their own profile: buttons to edit and share, check-in code, signature, career and
 * a stat card to download. All of it is passed to PlayerHead as children, below the head that is
 * filled from the same account. Account and career arrive separately, so with stats null the rest
 * still stands and trouble can say why. A career without events gets a sentence in place of the
 * figures, but still a stat card.
 */
import type { ReactNode } from 'react';
import type { MyCommunity } from '../../backend/communities/communities';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import type { PublicProfileStats, PublicResultRow } from '../../backend/players/publicProfile';
import { API_BASE_URL } from '../../config';
import { comboSlots, comboText, slotValue } from '../../gear/comboSlots';
import { ComboThumbs } from '../../gear/ComboThumbs';
import { slotPartImage } from '../../gear/partsIndex';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { CheckInCodeQr } from '../../kit/codes/CheckInCodeQr';
import { Button } from '../../kit/controls/Button';
import { useShare } from '../../kit/hooks/useShare';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { playerPage } from '../../platform/sitePages';
import { CareerStats } from './CareerStats';
import { PlayerHead } from './PlayerHead';
import { PlayerStatCard } from './PlayerStatCard';

/**
 * --aura and --hot are set by PlayerHead on its section, so the boxes have their colours as long
 * as they are rendered inside it. They start from 240 pixels, share a row where two fit and wrap
 * where they don't. The min-width of 0 lets long text break instead of widening its box.
 */
const SHEET = `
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
  /**
   * Takes away the link to the public page; the share button stays.
   */
  hideViewPublic?: boolean;
  /**
   * Adds the QR code and its hint to the check-in box. Without a joinCode there is no box, and
   * this changes nothing.
   */
  showJoinQr?: boolean;
  followers?: number;
  showAwards?: boolean;
  /** Why the career is missing. */
  trouble?: ReactNode;
};

/** The player's own profile, as they would show it around. */
export function ProfileCard(props: ProfileCardProps) {
  const {
    account,
    stats,
    results,
    community,
    onEdit,
    hideViewPublic,
    showJoinQr,
    followers,
    showAwards = false,
    trouble,
  } = props;
  // Needs a key of its own, because PlayerHead injects a different sheet under kvt-me-style and
  // the card uses both.
  injectStyleOnce('kvt-mecard-style', SHEET);
  const { isCopied, share } = useShare();
  // Decides whether sharing and viewing are offered at all. The link to the page is this address,
  // while the shared one is put together below from API_BASE_URL.
  const publicPage = playerPage(account.handle);
  // The handle is encoded because it has to stay one segment of the path: "a/b" would become
  // "a%2Fb".
  const shared = {
    title: `${account.displayName} on Korvanta`,
    url: `${API_BASE_URL}/u/${encodeURIComponent(account.handle)}`,
  };
  // A membership that is not approved counts as none, in the head as well as on the stat card. The
  // head takes its other fields from the spread account; props written after the spread, such as
  // name, win over it.
  const member = community?.status === 'approved' ? community : null;
  return (
    <PlayerHead {...account} name={account.displayName} community={member} followers={followers}>
      <div className="bx-row">
        <Button size="sm" variant="secondary" onClick={onEdit}>
          Edit profile
        </Button>
        {publicPage && (
          <Button size="sm" variant="secondary" onClick={() => void share(shared, 'Copy your profile link:')}>
            {isCopied ? 'Link copied ✓' : 'Share ↗'}
          </Button>
        )}
        {publicPage && !hideViewPublic && (
          <a className="bx-btn bx-btn--ghost bx-btn--sm" href={publicPage} target="_blank" rel="noopener noreferrer">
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
                {showJoinQr && <small>Tap the code to show it big&nbsp;⤢</small>}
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
      {stats && <OwnStatCard account={account} stats={stats} community={member} />}
    </PlayerHead>
  );
}

/**
 * Rendered if the account has a signatureCombo text. A signature picked from parts is shown with
 * thumbnails and a text made from those parts; otherwise the stored text appears as it is.
 */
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

type OwnStatCardProps = { account: PlayerAccount; stats: PublicProfileStats; community: MyCommunity | null };

/**
 * Turns the account, career and approved community into the flat props of PlayerStatCard, with
 * null for whatever is missing.
 */
function OwnStatCard({ account, stats, community }: OwnStatCardProps) {
  const { images } = usePartsIndex();
  const bey = account.signatureBey;
  // One entry for each slot, in slot order. The first that has an image goes on the card: after an
  // empty first slot, a "b.png" in the second is taken. If none has one, bladeUrl is null.
  const photos = comboSlots(bey, null).map(({ key, type }) => slotPartImage(images, type, slotValue(bey, key)));
  return (
    <PlayerStatCard
      handle={account.handle}
      displayName={account.displayName}
      auraColor={account.auraColor}
      signatureCombo={account.signatureCombo}
      tags={account.tags}
      communityTag={community?.tag ?? null}
      stats={stats}
      avatarUrl={account.avatarUrl}
      bladeUrl={photos.find(Boolean) ?? null}
      communityLogoUrl={community?.logoUrl ?? null}
    />
  );
}
