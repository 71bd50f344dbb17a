/*
 * Computes an image pixel by pixel and packs it as a PNG without any image library. For each
 * pixel, drawBey works out the distance and angle from the centre, and from these how much each
 * layer covers it. The colours are mixed from the ground up into one buffer of raw rows, which
 * encodePng compresses and wraps in chunks. The same input gives the same pixels.
 */
import { crc32, deflateSync } from 'node:zlib';

type Picture = { width: number; height: number; color: string; /** Its number decides the shape. */ nr: number };

const GROUND = [13, 16, 24];

/** A PNG of a spinning bey, seen from above, on rays of light in its colour. */
export function drawBey({ width, height, color, nr }: Picture): Buffer {
  // Needs the form #rrggbb: '#3fa7ff' becomes 63, 167, 255.
  const tint = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  // Number 5 gets 3 + 1 = 4 blades and a twist of 2 + 2 = 4. Blades must be whole, or the wave
  // would show a seam where atan2 jumps from π to -π.
  const blades = 3 + (nr % 4);
  const twist = 2 + (nr % 3);
  const radius = Math.min(width, height) * 0.42;

  const rows = Buffer.alloc(height * (width * 3 + 1));
  let at = 0;
  for (let y = 0; y < height; y++) {
    // Skips the row's filter byte. The buffer starts out zeroed, and zero tells PNG that the row
    // is unfiltered.
    at++;
    for (let x = 0; x < width; x++) {
      // Measured from the pixel's middle in units of the radius: a distance of 1 is the rim,
      // whatever the picture's size.
      const dx = (x + 0.5 - width / 2) / radius;
      const dy = (y + 0.5 - height / 2) / radius;
      const far = Math.sqrt(dx * dx + dy * dy);
      const angle = Math.atan2(dy, dx) + nr;
      const wave = (Math.sin(blades * angle + twist * far) + 1) / 2;
      // Takes nr off again: the shape turns with the number, but the light falls from the same
      // side in every picture.
      const light = 0.75 + 0.25 * Math.cos(angle - nr + 2);
      const ray = (0.1 + 0.14 * Math.sin(14 * angle + nr) ** 2) / (0.6 + far * 0.5);

      // How much of the pixel lies within each edge, from the outer one to the hub.
      const blade = within(0.78 + 0.2 * wave ** 2, far, radius);
      const groove = within(0.6, far, radius) * 0.85;
      const ring = within(0.52, far, radius);
      const gap = within(0.3, far, radius);
      const hub = within(0.2, far, radius);
      for (let channel = 0; channel < 3; channel++) {
        const ground = GROUND[channel]!;
        const full = tint[channel]!;
        // From the bottom up, each layer covers the ones before it, so the order decides what is
        // seen.
        let value = mix(ground, full, ray);
        value = mix(value, mix(ground, full, light), blade);
        value = mix(value, ground, groove);
        value = mix(value, mix(full, 255, 0.45 * light * wave), ring);
        value = mix(value, ground, gap);
        rows[at++] = mix(value, mix(full, 255, 0.7), hub);
      }
    }
  }
  return encodePng(width, height, rows);
}

/**
 * Share of a pixel inside a circle, for soft edges: 0.5 right on the edge, 1 from 0.75 pixels
 * inside, 0 from 0.75 pixels outside.
 */
const within = (edge: number, far: number, radius: number) =>
  Math.min(1, Math.max(0, ((edge - far) * radius) / 1.5 + 0.5));
const mix = (under: number, over: number, share: number) => under + (over - under) * share;

/** Rows of three bytes a pixel, each behind a zero. */
function encodePng(width: number, height: number, rows: Buffer): Buffer {
  // Width and height are filled in below; then come 8 bits a channel, colour type 2 (RGB), and the
  // standard compression and filtering without interlacing.
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0]);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // As latin1 each character is one byte; UTF-8 would turn \x89 into two and spoil the signature.
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND')]);
}

function chunk(type: string, data = Buffer.alloc(0)): Buffer {
  // The checksum covers type and data, while the length counts the data alone.
  const body = Buffer.concat([Buffer.from(type), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}
