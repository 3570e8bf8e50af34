/*
 * Draws a light as line segments in its own colour, with most measures taken from the radius of
 * the scene so that the glyph suits small and large scenes. The kind of the light selects a
 * function from a table, which adds its lines to the caller's list; a kind without an entry adds
 * nothing. A light that lacks the position or direction its glyph needs is skipped.
 */
import { normalizeVec3, perpendicularBasis, type Numbers } from '../../core/math';
import type { FrameLight, LightKind } from '../../core/scene';
import { moved, type SegmentList } from './SegmentList';

/** How large the scene is, and where its middle lies. */
export interface SceneSize {
  radius: number;
  center: Numbers;
}
type Glyph = (lines: SegmentList, light: FrameLight, color: Numbers, size: SceneSize) => void;

const [X, Y, Z] = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
] as const;

/** `barb` is how far its head reaches back. */
function addArrow(lines: SegmentList, from: Numbers, tip: Numbers, along: Numbers, barb: number, color: Numbers): void {
  lines.add(from, tip, color);
  // Two sides at right angles, each taken both ways, give four barbs. With a barb of 0.08 they end
  // 0.08 behind the tip and 0.04 beside it.
  for (const side of perpendicularBasis(along)) {
    for (const half of [0.5, -0.5]) lines.add(tip, moved(tip, [along, -barb], [side, half * barb]), color);
  }
}

/** Lights that come from everywhere have none. */
const GLYPHS: Partial<Record<LightKind, Glyph>> = {
  directional(lines, { direction }, color, { radius, center }) {
    if (!direction) return;
    const along = normalizeVec3(new Float32Array(3), direction);
    // A directional light has no place of its own, so the arrow points at the middle of the scene
    // and stops 0.45 of the radius before it.
    const from = moved(center, [along, -1.1 * radius]);
    addArrow(lines, from, moved(center, [along, -0.45 * radius]), along, 0.08 * radius, color);
  },
  point(lines, { position, range }, color, { radius }) {
    if (!position) return;
    lines.addCircle(position, X, Y, 0.06 * radius, 16, color);
    lines.addCircle(position, X, Z, 0.06 * radius, 16, color);
    lines.addCircle(position, Y, Z, 0.06 * radius, 16, color);
    // The range is a true distance and does not follow the scene's radius. Without one there is no
    // ring.
    if (range) lines.addCircle(position, X, Z, range, 48, color);
  },
  spot(lines, { position, direction, range, angle = Math.PI / 4 }, color, { radius }) {
    if (!position || !direction) return;
    // With a scene radius of 2, a range of 10 is cut to 4, and a light without a range gets a cone
    // 2 long.
    const length = range ? Math.min(range, 2 * radius) : radius;
    const end = moved(position, [direction, length]);
    // The angle is measured from the axis to the edge of the cone, so the default of 45 degrees
    // makes the circle as wide in radius as the cone is long.
    const width = length * Math.tan(angle);
    const [a, b] = perpendicularBasis(direction);
    lines.addCircle(end, a, b, width, 32, color);
    for (const side of [a, b]) {
      for (const half of [width, -width]) lines.add(position, moved(end, [side, half]), color);
    }
    lines.add(position, end, color);
  },
  rect(lines, { position, direction, halfWidth, halfHeight }, color, { radius }) {
    if (!position || !direction || !halfWidth || !halfHeight) return;
    // halfWidth and halfHeight are vectors from the middle to the edges, so they carry the
    // rotation of the light too.
    const corner = (a: number, b: number) => moved(position, [halfWidth, a], [halfHeight, b]);
    const corners = [corner(1, -1), corner(-1, -1), corner(-1, 1), corner(1, 1)];
    // The corners go round in order, and the remainder joins the last to the first.
    corners.forEach((from, i) => lines.add(from, corners[(i + 1) % 4]!, color));
    lines.add(corners[0]!, corners[2]!, color);
    lines.add(corners[1]!, corners[3]!, color);
    addArrow(lines, position, moved(position, [direction, 0.25 * radius]), direction, 0.05 * radius, color);
  },
};

export function addLightGlyph(lines: SegmentList, light: FrameLight, size: SceneSize): void {
  GLYPHS[light.kind]?.(lines, light, light.color.toSRGB(), size);
}
