import { crossVec3, dotVec3, negateVec3, normalizeVec3, rangeOf, Vec3, type Numbers } from '../../core/math';

export type KeepRule = 'height' | 'width' | 'both';

export interface CameraFit {
  center: Vec3;
  /** The camera's distance from the centre, or the height of an orthographic camera. */
  size: number;
}

const SMALLEST = 0.001;
const CENTRING_ROUNDS = 8;
const CENTRED = 0.0001;
/** What is framed sits a little below the middle, where it looks centred. */
const BELOW_MIDDLE = 0.12;

/** The points along the axes of a picture: to the right, up, and away from the camera. */
function alongView(points: readonly Numbers[], direction: Numbers) {
  const away = negateVec3([0, 0, 0], direction);
  const right = crossVec3([0, 0, 0], away, Math.abs(away[1]!) > 0.9999 ? [0, 0, -1] : [0, 1, 0]);
  normalizeVec3(right, right);
  const up = crossVec3([0, 0, 0], right, away);
  const axes = [right, up, away];
  return { axes, places: points.map((point) => axes.map((axis) => dotVec3(point, axis)) as [number, number, number]) };
}

/** Where a camera must stand that looks against `direction`, so that all points fill the view. */
export function fitCameraToBounds(
  points: readonly Numbers[],
  direction: Numbers,
  { aspect, fov, padding = 0 }: { aspect: number; fov?: number; padding?: number },
): CameraFit {
  const { axes, places } = alongView(points, direction);
  const ranges = [0, 1, 2].map((i) => rangeOf(places.map((place) => place[i]!)));
  const extent = ranges.map(([least, greatest]) => greatest - least);
  const middle = ranges.map(([least, greatest]) => (least + greatest) / 2);
  const center = () => {
    const at = [0, 1, 2].map((i) => axes.reduce((sum, axis, k) => sum + axis[i]! * middle[k]!, 0));
    return new Vec3(at[0], at[1], at[2]);
  };
  const shape = aspect > 0 ? aspect : 1;
  const room = 1 + padding;
  if (fov === undefined) {
    const half = Math.max(extent[1]! / 2, extent[0]! / 2 / shape) * room;
    return { center: center(), size: Math.max(2 * half, SMALLEST) };
  }

  const tangentY = Math.tan((fov * Math.PI) / 360);
  const tangentX = tangentY * shape;
  const margin = 0.05 * Math.max(...extent, SMALLEST);
  const distance = () => {
    let needed = SMALLEST;
    for (const [x, y, z] of places) {
      const across = (Math.abs(x - middle[0]!) * room) / tangentX;
      const upwards = (Math.abs(y - middle[1]!) * room) / tangentY;
      needed = Math.max(needed, Math.max(across, upwards, margin) - (z - middle[2]!));
    }
    return needed;
  };
  let size = distance();
  for (let round = 0; round < CENTRING_ROUNDS; round++) {
    const shown = places.map(([x, y, z]) => {
      const depth = size + z - middle[2]!;
      return [(x - middle[0]!) / depth / tangentX, (y - middle[1]!) / depth / tangentY] as const;
    });
    const middleOf = (axis: 0 | 1) => {
      const [least, greatest] = rangeOf(shown.map((place) => place[axis]));
      return (least + greatest) / 2;
    };
    const [offX, offY] = [middleOf(0), middleOf(1) + BELOW_MIDDLE];
    if (Math.abs(offX) < CENTRED && Math.abs(offY) < CENTRED) break;
    middle[0]! += offX * tangentX * size;
    middle[1]! += offY * tangentY * size;
    size = distance();
  }
  return { center: center(), size };
}

/** How much more must be seen when a view that was set up for one shape gets another. */
export function framingScale(keep: KeepRule, setUpAspect: number, aspect: number): number {
  if (keep === 'height' || !(setUpAspect > 0) || !(aspect > 0)) return 1;
  const ratio = setUpAspect / aspect;
  return keep === 'width' ? ratio : Math.max(1, ratio);
}

export function easeInOut(t: number): number {
  return t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2;
}
