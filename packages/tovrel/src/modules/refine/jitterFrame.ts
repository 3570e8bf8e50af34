import { squareToDisk } from '../../core/frame/jitterShadowLight';
import type { FrameRecord } from '../../core/frame/FrameRecord';
import { Vec3, type Mat4 } from '../../core/math';
import { PerspectiveCamera, type Camera } from '../../view/camera/cameras';

const NOISE_SIZE = 64;

/** The digits of a number mirrored behind the point: each next one falls into the largest gap. */
export function radicalInverse(n: number, base: number): number {
  let [rest, digit, result] = [n, 1, 0];
  while (rest > 0) {
    digit /= base;
    result += (rest % base) * digit;
    rest = Math.floor(rest / base);
  }
  return result;
}

// Everything that varies has a prime of its own: with one in common, two of them would go together.
const pairOf = (i: number, a: number, b: number) => [radicalInverse(i + 1, a), radicalInverse(i + 1, b)] as const;

/** The point of its lights that one of several pictures uses. */
export const lightSampleOf = (i: number) => pairOf(i, 5, 7);

/** From -1 to 1 pixel, mostly near 0. */
function tentOffset(u: number): number {
  const t = 2 * u;
  return t < 1 ? Math.sqrt(t) - 1 : 1 - Math.sqrt(2 - t);
}

/** Moves everything on the picture, whose sides go from -1 to 1. */
function offsetProjection(matrix: Mat4, x: number, y: number): Mat4 {
  const moved = matrix.clone();
  for (let column = 0; column < 16; column += 4) {
    moved[column]! += x * matrix[column + 3]!;
    moved[column + 1]! += y * matrix[column + 3]!;
  }
  return moved;
}

/** Looks through another point of the lens. What lies in focus stays where it is. */
function jitterDepthOfField(frame: FrameRecord, i: number, aperture: number, focus: number): void {
  if (!(aperture > 0 && focus > 0)) return;
  const [x, y] = squareToDisk(...pairOf(i, 17, 19)).map((part) => part * aperture) as [number, number];
  const { view: v, projection: p, position } = frame.camera;
  const view = v.clone();
  view[12]! -= x;
  view[13]! -= y;
  const projection = offsetProjection(p, (p[0]! * x) / focus, (p[5]! * y) / focus);
  const aside = [0, 4, 8].map((column) => v[column]! * x + v[column + 1]! * y);
  frame.camera = {
    ...frame.camera,
    view,
    projection,
    viewProjection: projection.clone().multiply(view),
    position: Vec3.fromInput(aside as [number, number, number]).add(position),
  };
}

/** Makes a frame one of several whose average has smooth edges, a depth of field and no noise. */
export function applyRefineJitter(frame: FrameRecord, i: number, camera: Camera, width: number, height: number): void {
  const [across, down] = pairOf(i, 11, 13);
  frame.noiseShift = [Math.floor(across * NOISE_SIZE), Math.floor(down * NOISE_SIZE)];
  frame.spectrum = 2 * radicalInverse(i + 1, 23);
  if (camera instanceof PerspectiveCamera) jitterDepthOfField(frame, i, camera.aperture, camera.focus);
  const [x, y] = pairOf(i, 2, 3).map(tentOffset) as [number, number];
  const move = (matrix: Mat4) => offsetProjection(matrix, (2 * x) / width, (2 * y) / height);
  const { projection, viewProjection } = frame.camera;
  frame.camera = { ...frame.camera, projection: move(projection), viewProjection: move(viewProjection) };
}
