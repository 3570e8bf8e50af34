import type { Box3, Numbers } from '../math';

/** Six planes [x, y, z, offset]: left, right, bottom, top, near, far. Inside is in front of all. */
export type FrustumPlanes = readonly Float64Array[];

export function frustumPlanes(viewProjection: Numbers): FrustumPlanes {
  const m = viewProjection;
  const row = (i: number) => [m[i]!, m[4 + i]!, m[8 + i]!, m[12 + i]!] as const;
  const last = row(3);
  return [0, 1, 2].flatMap((axis) =>
    [1, -1].map((side) => {
      const plane = Float64Array.from(row(axis), (part, i) => last[i]! + side * part);
      const length = Math.hypot(plane[0]!, plane[1]!, plane[2]!) || 1;
      return plane.map((part) => part / length);
    }),
  );
}

export function sphereInFrustum(planes: FrustumPlanes, x: number, y: number, z: number, radius: number): boolean {
  for (const plane of planes) {
    if (plane[0]! * x + plane[1]! * y + plane[2]! * z + plane[3]! < -radius) return false;
  }
  return true;
}

/** As the sphere around the box. */
export function boxInFrustum(planes: FrustumPlanes, box: Box3): boolean {
  const centre = box.getCenter();
  return sphereInFrustum(planes, centre.x, centre.y, centre.z, box.getRadius());
}
