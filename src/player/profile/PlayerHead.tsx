/*
 * Draws the upper part of a player's card, from banner and face to name, community and tagline,
 * with the caller's children below. The aura colour is turned into a palette once and set as
 * --aura and --hot on the section, where the sheet here and the children's own styles pick it up.
 * Missing pieces are replaced in place: the handle stands in for a banner, a letter for a photo,
 * gold for a colour without a palette.
 */
import type { CSSProperties, ReactNode } from 'react';
import { Picture } from '../../kit/layout/Picture';
import { firstLetter } from '../../kit/people/AuraFace';
import { auraPalette, GOLD_AURA, isSpectrumAura } from '../../kit/people/auraPalette';
import { RoleTags } from '../../kit/people/RoleTags';
import { injectSpectrumRingStyle } from '../../kit/people/spectrumRing';
import { communityText } from '../../kit/style/accentContrast';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { communityPage } from '../../platform/sitePages';

/**
 * --aura has to hold bare colour components, since the rules wrap it in rgb() and rgba() with an
 * opacity of their own. The face is pulled up over the banner by 46 of its 104 pixels, which
 * leaves 58 below the edge. It is positioned because the banner is: otherwise the banner would be
 * painted over it.
 */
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
`;

type PlayerHeadProps = {
  handle: string;
  name: string;
  avatarUrl?: string | null;
  bannerUrl?: string | null;
  auraColor?: string | null;
  tags?: readonly string[];
  /** Of a member; with a slug its pill leads to the community's page. */
  community?: { tag: string | null; name: string; accent: string | null; slug?: string } | null;
  /**
   * Left out, nothing is said about followers; 0 still reads "0 followers", and 1 loses the "s".
   */
  followers?: number;
  tagline?: string | null;
  children: ReactNode;
};

/** A player's card, from the banner down to the motto, in the player's colour. What follows takes it from --aura. */
export function PlayerHead(props: PlayerHeadProps) {
  const { handle, name, avatarUrl, bannerUrl, auraColor, tags = [], community, followers, tagline, children } = props;
  injectStyleOnce('kvt-me-style', SHEET);
  const isSpectrum = isSpectrumAura(auraColor);
  if (isSpectrum) injectSpectrumRingStyle();

  const { rgb, hot } = auraPalette(auraColor) ?? GOLD_AURA;
  // Used for the tag before the name and for the pill. The pill gets it after the community's own
  // fields are spread, so it replaces the raw accent, which may be null.
  const accent = communityText(community?.accent);
  // The same classes go on the photo and on the letter that stands in for it, so size and ring
  // hold whichever is shown. A spectrum aura takes its own class in place of the plain ring.
  const face = classNames('kvt-me__face', isSpectrum ? 'bx-aura-spectrum' : 'kvt-me__face--ring');
  return (
    <section className="kvt-me" style={{ '--aura': rgb, '--hot': hot } as CSSProperties}>
      <div className="kvt-me__banner">
        <Picture src={bannerUrl} fallback={<span aria-hidden="true">{handle}</span>} />
      </div>
      <div className="kvt-me__body">
        <Picture
          className={face}
          src={avatarUrl}
          fallback={
            <span className={face} aria-hidden="true">
              {firstLetter(name || handle)}
            </span>
          }
        />
        <div className="bx-stack bx-stack--tight">
          <h3 className="kvt-me__name">
            {community?.tag && <span style={{ color: accent }}>{community.tag}.</span>}
            {name || 'Unnamed blader'}
          </h3>
          <p style={{ color: 'var(--text-2)' }}>
            @{handle}
            {followers !== undefined && (
              <>
                {' · '}
                <strong>{followers}</strong> follower{followers !== 1 && 's'}
              </>
            )}
          </p>
          {(tags.length > 0 || community) && (
            <div className="bx-row">
              <RoleTags tags={tags} />
              {community && <CommunityPill {...community} accent={accent} />}
            </div>
          )}
          {tagline && <p>{tagline}</p>}
        </div>
        {children}
      </div>
    </section>
  );
}

/**
 * Unlike the community's own accent, this one cannot be null: PlayerHead has worked it out before.
 */
type CommunityPillProps = { tag: string | null; name: string; accent: string; slug?: string };

function CommunityPill({ tag, name, accent, slug }: CommunityPillProps) {
  // Tag "ABC" and name "North" give "🛡 ABC · North"; without a tag it is "🛡 North".
  const text = `🛡 ${tag ? `${tag} · ` : ''}${name}`;
  // Shared by the span and the link, so that both look alike. The sheet's border names no colour
  // and therefore takes this text colour.
  const look = { className: 'kvt-me__club', style: { color: accent } };
  const page = communityPage(slug);
  // With no page for the slug the pill is plain text, not a link that leads nowhere.
  if (!page) return <span {...look}>{text}</span>;
  return (
    <a {...look} href={page} target="_blank" rel="noopener noreferrer">
      {text}
    </a>
  );
}
