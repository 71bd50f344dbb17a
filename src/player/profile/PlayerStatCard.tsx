/*
 * Draws a player's stat card on a canvas and offers it as a PNG. The props become one JSON text,
 * and a change in that text starts a new round: fonts first, then a drawing without pictures, then
 * another drawing as each picture arrives. All rounds share one canvas, so a round that has been
 * replaced must stop drawing. Inside the app a hint takes the place of the download button.
 */
import { useEffect, useRef } from 'react';
import { Button } from '../../kit/controls/Button';
import { isInApp } from '../../platform/isInApp';
import { saveFile } from '../../platform/saveFile';
import { inTime } from '../../shared/inTime';
import {
  drawStatCard,
  STAT_CARD_FONTS,
  STAT_CARD_HEIGHT,
  STAT_CARD_WIDTH,
  type StatCardPictures,
} from './drawStatCard';
import type { StatCard } from './statCardTexts';

/**
 * Canvas pixels for each unit of the card, across and down: the canvas holds four times the
 * pixels, while drawStatCard goes on working in card units.
 */
const SCALE = 2;

type PlayerStatCardProps = StatCard & {
  avatarUrl: string | null;
  /** The photo of the signature bey's blade. */
  bladeUrl: string | null;
  communityLogoUrl: string | null;
};

/** The player's card as a picture to post. */
export function PlayerStatCard({ avatarUrl, bladeUrl, communityLogoUrl, ...card }: PlayerStatCardProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // The keys must be those of StatCardPictures, because the cast made when a picture arrives hides
  // a wrong one from the type check.
  const addresses = { avatar: avatarUrl, blade: bladeUrl, logo: communityLogoUrl, mark: '/korvanta-mark.png' };
  // As text, since callers make both anew each time.
  const content = JSON.stringify({ card, addresses });

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const shown = JSON.parse(content) as { card: StatCard; addresses: typeof addresses };
    const pictures: StatCardPictures = {};
    let isCurrent = true;
    function draw() {
      if (!isCurrent || !context) return;
      // Replaces the transform instead of adding to it. With scale(2, 2) the second drawing would
      // already be at 4.
      context.setTransform(SCALE, 0, 0, SCALE, 0, 0);
      drawStatCard(context, shown.card, pictures);
    }
    async function show() {
      await inTime(loadFonts(content), undefined);
      draw();
      for (const [name, address] of Object.entries(shown.addresses)) {
        if (!address) continue;
        // Not awaited, so that a slow picture holds up none of the others.
        loadPicture(address).then(
          (picture) => {
            pictures[name as keyof StatCardPictures] = picture;
            draw();
          },
          // The card does without it.
          () => {},
        );
      }
    }
    void show();
    // Fonts and pictures of this round may still arrive afterwards; draw then does nothing.
    return () => void (isCurrent = false);
  }, [content]);

  function download() {
    // toBlob hands over null if no image can be made, and then nothing is saved. The handle "mika"
    // gives "mika-korvanta.png".
    canvas.current?.toBlob((image) => image && saveFile(image, `${card.handle}-korvanta.png`), 'image/png');
  }

  return (
    <div className="bx-stack" style={{ alignItems: 'center' }}>
      <canvas
        ref={canvas}
        width={STAT_CARD_WIDTH * SCALE}
        height={STAT_CARD_HEIGHT * SCALE}
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
        role="img"
        aria-label={`Stat card of ${card.displayName || card.handle}`}
        style={{ width: '100%', maxWidth: 380, borderRadius: 'var(--radius-lg)' }}
      />
      {isInApp ? (
        <p className="bx-hint">Open Korvanta in your phone's browser to download the card.</p>
      ) : (
        <Button variant="secondary" onClick={download}>
          Download stat card
        </Button>
      )}
    </div>
  );
}

/** A canvas waits for no font: the card would be set in the fallback. `text` says which letters are needed. */
async function loadFonts(text: string): Promise<void> {
  // allSettled, not all: one font that fails to load must not keep the card from being drawn.
  // Without document.fonts there is nothing to wait for.
  await Promise.allSettled(STAT_CARD_FONTS.map((font) => document.fonts?.load(font, text)));
}

function loadPicture(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    // Without it a picture from another host would lock the canvas.
    picture.crossOrigin = 'anonymous';
    picture.onload = () => resolve(picture);
    picture.onerror = reject;
    // Set last because it starts the loading, and crossOrigin has to be in place by then.
    picture.src = address;
  });
}
