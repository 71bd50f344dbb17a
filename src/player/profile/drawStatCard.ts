/*
 * Paints a player's stat card onto a canvas from a StatCard and whichever pictures are at hand.
 * All positions are fixed units on a 600 by 760 card, so the caller scales the context beforehand.
 * Painting runs from back to front: ground and frame, blade with its veil, brand, avatar, name,
 * numbers, footer and finally the corners, each covering what lies below it. The helpers share one
 * context and leave font, colours and alignment changed, so each sets what it needs before it
 * draws.
 */
import { PUBLIC_SITE_URL } from '../../config';
import { firstLetter } from '../../kit/people/AuraFace';
import { auraPalette, GOLD_AURA } from '../../kit/people/auraPalette';
import { wrapWords } from '../../shared/wrapWords';
import { statCardTiles, tagLine, titleLine, type StatCard } from './statCardTexts';

export const STAT_CARD_WIDTH = 600;
export const STAT_CARD_HEIGHT = 760;

const DISPLAY = "'Chakra Petch', sans-serif";
const MONO = "'JetBrains Mono', monospace";
/** Every face that the card is set in. */
export const STAT_CARD_FONTS = [`600 18px ${DISPLAY}`, `700 18px ${DISPLAY}`, `500 18px ${MONO}`];

const GROUND = '#0C0F14';
const GOLD = '#F5B524';
const WHITE = '#F3F6FA';
const GREY = '#6E7A88';
const CENTRE = STAT_CARD_WIDTH / 2;
/** The frame of the card. */
const EDGE = { left: 16, top: 16, right: 584, bottom: 744 };

type Picture = 'avatar' | 'blade' | 'logo' | 'mark';
/** Those that have arrived; the card does without the others. */
export type StatCardPictures = Partial<Record<Picture, HTMLImageElement>>;

/** Draws the whole card, on a canvas that is scaled to units. */
export function drawStatCard(context: CanvasRenderingContext2D, card: StatCard, pictures: StatCardPictures): void {
  // An aura colour without a palette falls back to gold, so the card can be drawn in any case.
  const { rgb, hot } = auraPalette(card.auraColor) ?? GOLD_AURA;
  const { stats } = card;
  const name = card.displayName || card.handle || 'Blader';
  const aura = (alpha: number) => `rgba(${rgb}, ${alpha})`;
  const hotColor = `rgb(${hot})`;

  // Sets font, colour and alignment anew on each call, because the helpers in between change them.
  // The limit for the width is 584 - 16 - 32 = 536 units.
  function write(text: string, font: string, color: string, y: number, x = CENTRE) {
    context.font = font;
    context.fillStyle = color;
    context.textAlign = 'center';
    // What is too long for the card is set narrower.
    context.fillText(text, x, y, EDGE.right - EDGE.left - 32);
  }

  context.fillStyle = GROUND;
  context.fillRect(0, 0, STAT_CARD_WIDTH, STAT_CARD_HEIGHT);
  context.strokeStyle = aura(0.55);
  context.lineWidth = 2;
  context.strokeRect(EDGE.left, EDGE.top, EDGE.right - EDGE.left, EDGE.bottom - EDGE.top);
  context.fillStyle = aura(1);
  context.fillRect(EDGE.left, EDGE.top, EDGE.right - EDGE.left, 6);

  // Has to come before all the text: its veil would otherwise dim whatever was already written
  // there.
  if (pictures.blade) drawBlade(context, pictures.blade, aura);
  drawBrand(context, pictures.mark);

  drawRound(context, pictures.avatar, { x: CENTRE, y: 188, radius: 56, ground: '#11161d', ring: hotColor, line: 3 });
  // Stands in the empty circle. The y is the baseline of the letter, hence 16 below the circle's
  // centre at 188.
  if (!pictures.avatar) write(firstLetter(name), `800 46px ${DISPLAY}`, WHITE, 204);
  drawName(
    context,
    `${card.communityTag ? `${card.communityTag}.` : ''}${name}`.toUpperCase(),
    pictures.logo,
    aura(0.7),
  );

  write(`@${card.handle}`, `500 18px ${MONO}`, GREY, 336);
  if (card.signatureCombo) write(`MAIN · ${card.signatureCombo}`, `500 17px ${MONO}`, hotColor, 368);

  const { headline, tiles } = statCardTiles(stats);
  write(headline.value, `800 92px ${DISPLAY}`, GOLD, 486);
  write(headline.label, `700 15px ${DISPLAY}`, hotColor, 516);
  tiles.forEach(({ value, label }, at) => {
    // Three tiles land at 150, 300 and 450, evenly around the centre; a fourth would sit on the
    // card's right edge at 600.
    const x = 150 * (at + 1);
    write(value, `700 30px ${DISPLAY}`, '#C8D2DD', 578, x);
    write(label, `600 11px ${DISPLAY}`, GREY, 600, x);
  });

  const titles = titleLine(stats);
  if (titles) write(titles, `700 16px ${DISPLAY}`, hotColor, 646);
  // Without a line of titles the tags move up from 676 to 652, which closes most of the gap.
  write(tagLine(card.tags), `600 14px ${DISPLAY}`, '#8AA0B6', titles ? 676 : 652);

  context.fillStyle = 'rgba(245, 181, 36, 0.22)';
  context.fillRect(48, 690, 504, 1);
  if (PUBLIC_SITE_URL) {
    // The URL constructor throws on an address without a scheme, so the configured one has to be
    // absolute.
    const domain = new URL(PUBLIC_SITE_URL).hostname.toUpperCase();
    write(`GET YOUR CARD · ${domain}`, `700 16px ${DISPLAY}`, GOLD, 714);
  }
  const season = new Date().getFullYear();
  write(`beyblade x tournament circuit · s${season}`, `500 12px ${MONO}`, '#4B5563', PUBLIC_SITE_URL ? 736 : 722);
  drawCorners(context);
}

type Aura = (alpha: number) => string;

/** The blade of the signature bey, large and dim, running off the card's right side. */
function drawBlade(context: CanvasRenderingContext2D, blade: HTMLImageElement, aura: Aura) {
  const side = 583;
  // The longer side becomes 583 units and the proportions stay. A square blade starts at x = 600 -
  // 0.56 * 583, about 273.5, so 44% of it lies beyond the card.
  const scale = side / Math.max(blade.width, blade.height);
  const [width, height] = [blade.width * scale, blade.height * scale];
  const [x, y] = [STAT_CARD_WIDTH - 0.56 * width, 112];
  const [middleX, middleY] = [x + width / 2, y + height / 2];
  // As x, y, width and height: from 17 to 583 across, just inside the line of the frame, which is
  // 2 wide and centred on 16 and 584.
  const field = [17, 108, 566, 618] as const;

  context.save();
  context.beginPath();
  context.rect(...field);
  context.clip();
  const glow = context.createRadialGradient(middleX, middleY, 10, middleX, middleY, side * 0.72);
  glow.addColorStop(0, aura(0.16));
  glow.addColorStop(1, aura(0));
  context.fillStyle = glow;
  context.fillRect(...field);
  context.globalAlpha = 0.42;
  context.drawImage(blade, x, y, width, height);
  // Ends both the clip and the alpha of 0.42; the veil and all later drawing would otherwise
  // inherit them.
  context.restore();

  // So that everything written over it stays readable.
  const veil = context.createLinearGradient(0, 108, 0, 726);
  // Pairs of position and opacity. The veil is thinnest at 0.3, around y = 293, and thickest at
  // the bottom; its colour is that of GROUND.
  for (const [at, alpha] of [
    [0, 0.84],
    [0.3, 0.52],
    [0.62, 0.7],
    [1, 0.94],
  ] as const) {
    veil.addColorStop(at, `rgba(12, 15, 20, ${alpha})`);
  }
  context.fillStyle = veil;
  context.fillRect(...field);
}

function drawBrand(context: CanvasRenderingContext2D, mark: HTMLImageElement | undefined) {
  const text = 'K O R V A N T A';
  // Must be set before measureText, which measures in the current font.
  context.font = `600 18px ${DISPLAY}`;
  const beside = mark ? 32 + 10 : 0;
  const width = beside + context.measureText(text).width;
  // Centres mark and text as one block. If the text were 200 wide, the block with mark would be
  // 242 and start at 179; the rules beside it would run from 64 to 159 and from 441 to 536.
  const left = CENTRE - width / 2;
  if (mark) context.drawImage(mark, left, 55, 32, 32);
  context.fillStyle = GOLD;
  context.textAlign = 'left';
  context.fillText(text, left + beside, 78);
  context.fillStyle = 'rgba(245, 181, 36, 0.35)';
  context.fillRect(64, 72, left - 20 - 64, 1);
  context.fillRect(left + width + 20, 72, 536 - (left + width + 20), 1);
}

type Round = { x: number; y: number; radius: number; ground: string; ring: string; line: number };

/** A picture that fills a circle, or the empty circle. */
function drawRound(context: CanvasRenderingContext2D, picture: HTMLImageElement | undefined, round: Round) {
  const { x, y, radius, ground, ring, line } = round;
  context.save();
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fillStyle = ground;
  context.fill();
  context.clip();
  if (picture) {
    // Scaling by the shorter side fills the circle and crops the rest. A 200 by 100 picture at
    // radius 56 becomes 224 by 112 and loses 56 units on either side.
    const scale = (2 * radius) / Math.min(picture.width, picture.height);
    const [width, height] = [picture.width * scale, picture.height * scale];
    context.drawImage(picture, x - width / 2, y - height / 2, width, height);
  }
  // Lifts the clip before the ring is stroked, as it would cut off the outer half of the line.
  context.restore();
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.strokeStyle = ring;
  context.lineWidth = line;
  context.stroke();
}

/** The name between avatar and handle, with the community's logo before its first line. */
function drawName(context: CanvasRenderingContext2D, text: string, logo: HTMLImageElement | undefined, ring: string) {
  // Besides the lines this leaves the fitting font set on the context, and the measuring and
  // writing below depend on it. The logo takes its room out of the width.
  const lines = fitName(context, text, logo ? 450 : 510);
  const radius = lines.length > 1 ? 22 : 31;
  context.fillStyle = WHITE;
  lines.forEach((line, at) => {
    // One line has its baseline at 296, two have theirs at 275 and 311. Each line is centred on
    // its own, the first together with the logo.
    const y = 296 - 21 * (lines.length - 1) + 36 * at;
    const beside = logo && at === 0 ? 2 * radius + 12 : 0;
    const left = CENTRE - (beside + context.measureText(line).width) / 2;
    context.textAlign = 'left';
    context.fillText(line, left + beside, y);
    if (beside) {
      drawRound(context, logo, { x: left + radius, y: y - 14, radius, ground: '#161c25', ring, line: 2 });
      context.fillStyle = WHITE;
    }
  });
}

/** One line where that is possible, else two smaller ones: at full size they would touch avatar and handle. */
function fitName(context: CanvasRenderingContext2D, text: string, width: number): string[] {
  const widthOf = (line: string) => context.measureText(line).width;
  const setSize = (size: number) => void (context.font = `800 ${size}px ${DISPLAY}`);
  // Tries 40 down to 30 in steps of 2. The size has to be set before each measurement, since
  // widthOf uses the current font.
  for (let size = 40; size >= 30; size -= 2) {
    setSize(size);
    if (widthOf(text) <= width) return [text];
  }
  // Goes down to 14. A text 700 wide at 32px, with 510 to fill, is wrapped at 350, 360 and so on
  // until it takes at most two lines that both fit.
  for (let size = 32; size > 12; size -= 2) {
    setSize(size);
    // From half the width up, so that both lines are about as long.
    for (let limit = widthOf(text) / 2; limit <= width; limit += 10) {
      const lines = wrapWords(context, text, limit);
      if (lines.length <= 2 && lines.every((line) => widthOf(line) <= width)) return lines;
    }
  }
  return [text];
}

function drawCorners(context: CanvasRenderingContext2D) {
  const arm = 22;
  context.strokeStyle = GOLD;
  context.lineWidth = 3;
  // Each arm points inwards by its sign: the top right corner runs from 562, 16 over 584, 16 to
  // 584, 38.
  for (const [x, inX] of [
    [EDGE.left, arm],
    [EDGE.right, -arm],
  ] as const) {
    for (const [y, inY] of [
      [EDGE.top, arm],
      [EDGE.bottom, -arm],
    ] as const) {
      context.beginPath();
      context.moveTo(x + inX, y);
      context.lineTo(x, y);
      context.lineTo(x, y + inY);
      context.stroke();
    }
  }
}
