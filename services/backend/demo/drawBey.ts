import { crc32, deflateSync } from 'node:zlib';

type Rgb = [red: number, green: number, blue: number];
type Picture = { width: number; height: number; color: string; /** Its number decides the shape. */ nr: number };

const GROUND: Rgb = [13, 16, 24];
const WHITE: Rgb = [255, 255, 255];

/** A PNG of a spinning bey, seen from above, on rays of light in its colour. */
export function drawBey({ width, height, color, nr }: Picture): Buffer {
  const tint = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16)) as Rgb;
  const blades = 3 + (nr % 4);
  const twist = 2 + (nr % 3);
  const radius = Math.min(width, height) * 0.42;
  const soft = 1.5 / radius;

  const rows = Buffer.alloc(height * (width * 3 + 1));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [dx, dy] = [(x + 0.5 - width / 2) / radius, (y + 0.5 - height / 2) / radius];
      const far = Math.hypot(dx, dy);
      const angle = Math.atan2(dy, dx) + nr;
      const wave = (Math.sin(blades * angle + twist * far) + 1) / 2;
      const light = 0.75 + 0.25 * Math.cos(angle - nr + 2);
      const inside = (edge: number) => Math.min(1, Math.max(0, (edge - far) / soft + 0.5));

      const ray = (0.1 + 0.14 * Math.sin(14 * angle + nr) ** 2) / (0.6 + far * 0.5);
      let rgb = mix(GROUND, tint, ray);
      rgb = mix(rgb, mix(GROUND, tint, light), inside(0.78 + 0.2 * wave ** 2));
      rgb = mix(rgb, GROUND, inside(0.6) * 0.85);
      rgb = mix(rgb, mix(tint, WHITE, 0.45 * light * wave), inside(0.52));
      rgb = mix(rgb, GROUND, inside(0.3));
      rgb = mix(rgb, mix(tint, WHITE, 0.7), inside(0.2));
      rows.set(rgb, y * (width * 3 + 1) + 1 + x * 3);
    }
  }
  return encodePng(width, height, rows);
}

const mix = (under: Rgb, over: Rgb, share: number) =>
  under.map((value, at) => Math.round(value + (over[at]! - value) * share)) as Rgb;

/** Rows of three bytes a pixel, each behind a zero. */
function encodePng(width: number, height: number, rows: Buffer): Buffer {
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0]);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND')]);
}

function chunk(type: string, data = Buffer.alloc(0)): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}
