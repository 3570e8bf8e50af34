import { checkNumber, throwTovrelError, warnOnce } from '../../core/checks';
import type { ImageOptions } from './makeImage';

const OWNER = 'View';
/** Sides that were rounded still count as the canvas's shape. */
const SHAPE_TOLERANCE = 0.01;

interface Drawn {
  canvas: { width: number; height: number };
  /** Of the picture on the canvas, in its own pixels. */
  width: number;
  height: number;
  /** The longest side that can be drawn. */
  largest: number;
}

/** How many times larger than the picture on the canvas the wanted one is. */
export function imageFactor(options: ImageOptions, { canvas, width, height, largest }: Drawn, about: object): number {
  const factor = wantedFactor(options, canvas, width, height);
  const longest = Math.max(width, height);
  if (factor === 1 || Math.round(longest * factor) <= largest) return factor;
  const size = `${Math.round(width * factor)} x ${Math.round(height * factor)}`;
  warnOnce(about, `toImage(): ${size} is more than this GPU draws (${largest} across) - made as large as it can`);
  return largest / longest;
}

function wantedFactor(options: ImageOptions, canvas: Drawn['canvas'], width: number, height: number): number {
  const size = (key: 'scale' | 'width' | 'height') =>
    options[key] === undefined ? null : checkNumber(OWNER, `toImage ${key}`, options[key], 0, Infinity, true);
  const [scale, wantedWidth, wantedHeight] = [size('scale'), size('width'), size('height')];
  if (scale !== null) {
    if (wantedWidth === null && wantedHeight === null) return scale;
    throwTovrelError(OWNER, "toImage() takes 'scale' or a 'width' / 'height', not both");
  }
  const across = wantedWidth && wantedWidth / width;
  const down = wantedHeight && wantedHeight / height;
  if (across && down && Math.abs(across / down - 1) > SHAPE_TOLERANCE) {
    const shape = `(${canvas.width} x ${canvas.height})`;
    const help = "give a 'width' or a 'height' and the other follows, or 'scale'";
    throwTovrelError(OWNER, `toImage() draws the canvas's shape ${shape}: ${help}`);
  }
  return across ?? down ?? 1;
}
