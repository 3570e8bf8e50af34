/*
 * Lays a smooth curve through given points and turns it into points, line pairs or a tube. The
 * constructor measures the curve once into a table of running lengths, and later lookups go from a
 * fraction of the length through that table to a parameter, and from there to a place. Because of
 * this, even fractions give evenly spaced points however unevenly the given ones lie. Points,
 * options and table stay fixed after construction, so a different shape needs a new curve.
 */
import {
  checkOptions,
  describeValue,
  optionalPositive,
  optionalWholeNumber,
  requireNumber,
  throwTovrelError,
} from '../checks';
import { crossVec3, distanceVec3, normalizeVec3, subVec3, Vec3, type Floats, type VectorInput } from '../math';
import { Geometry } from './Geometry';

export interface CurveOptions {
  closed?: boolean;
  /** From 0, round, to 1, straight. */
  tension?: number;
}
export interface CurveLineOptions {
  /**
   * Counted over the whole curve, not per dash; it sets the longest piece that a dash is cut into.
   */
  segments?: number;
  /** Lengths drawn and left out, in the curve's units. */
  dash?: readonly [on: number, off: number];
}
/**
 * By default the radius is 0.1 and there are 8 sides, with 3 as the fewest; segments follow from
 * the length.
 */
export interface TubeOptions {
  radius?: number;
  segments?: number;
  sides?: number;
}

/** Measured pieces in each span between two points. */
const CURVE_SAMPLES = 48;
/**
 * Stands in for a zero divisor, and absorbs rounding when pieces are counted.
 */
const NEARLY_ZERO = 1e-9;

/** A smooth way through points. Fractions are parts of its length. */
export class Curve {
  static readonly name: string = 'Curve';
  readonly closed: boolean;
  readonly #points: readonly Vec3[];
  readonly #tension: number;
  /** The length up to each sample. */
  readonly #lengths: Float64Array;

  constructor(points: readonly VectorInput[], options: CurveOptions = {}) {
    if (!Array.isArray(points) || points.length < 2) {
      throwTovrelError('curve()', `needs an array of two or more points, got ${describeValue(points)}`);
    }
    checkOptions('curve()', options, ['closed', 'tension'], {
      loop: "use 'closed: true'",
      smooth: "the curve is always smooth - 'tension' (0-1) sets how tight",
    });
    this.#points = points.map((point) => Vec3.fromInput(point, 'curve()'));
    this.closed = Boolean(options.closed);
    this.#tension = options.tension === undefined ? 0 : requireNumber('curve()', 'tension', options.tension);
    // Must come last: measuring evaluates the curve, which reads the points, closed and the
    // tension.
    this.#lengths = this.#measure();
  }

  get length(): number {
    return this.#lengths.at(-1)!;
  }
  /**
   * A closed curve has one span more, from the last point back to the first: three points give 3
   * spans, or 2 when open.
   */
  get #spans(): number {
    return this.closed ? this.#points.length : this.#points.length - 1;
  }

  /**
   * Adds up straight distances between samples, so the entries start at 0 and never fall, as the
   * search in #parameterAt requires. Three open points give 96 pieces and 97 entries.
   */
  #measure(): Float64Array {
    const samples = this.#spans * CURVE_SAMPLES;
    const lengths = new Float64Array(samples + 1);
    let previous = this.#evaluate(0, [0, 0, 0]);
    for (let k = 1; k <= samples; k++) {
      const point = this.#evaluate(k / samples, [0, 0, 0]);
      lengths[k] = lengths[k - 1]! + distanceVec3(previous, point);
      previous = point;
    }
    return lengths;
  }

  /** The point at a parameter from 0 to 1, which runs evenly from point to point, not along the length. */
  #evaluate<Out extends Floats>(parameter: number, out: Out): Out {
    const along = parameter * this.#spans;
    // Parameter 1 would land in a span past the end. With 2 spans, along is 2, so span is held at
    // 1 and f becomes 1, the end of the last span.
    const span = Math.min(this.#spans - 1, Math.floor(along));
    const f = along - span;
    const count = this.#points.length;
    // The outer neighbours of a span may not exist. A closed curve wraps round to them, while an
    // open one repeats its end point, which makes d0 or d2 zero below.
    const pointAt = (i: number) =>
      this.#points[this.closed ? (i + count) % count : Math.min(count - 1, Math.max(0, i))]!;
    const [p0, p1, p2, p3] = [pointAt(span - 1), pointAt(span), pointAt(span + 1), pointAt(span + 2)];
    // The square roots of the distances serve as knot intervals, the centripetal form of a
    // Catmull-Rom spline, which avoids loops and cusps where points are unevenly spaced.
    const d0 = Math.sqrt(distanceVec3(p0, p1));
    // Two equal points in a row would divide by zero; with this the chord is 0 and the span stays
    // in place.
    const d1 = Math.sqrt(distanceVec3(p1, p2)) || NEARLY_ZERO;
    const d2 = Math.sqrt(distanceVec3(p2, p3));
    // Scales both end slopes. At tension 1 it is 0, and the blend below moves straight from p1 to
    // p2.
    const reach = (1 - this.#tension) * d1;
    for (let i = 0; i < 3; i++) {
      const [a, b, c, d] = [p0[i]!, p1[i]!, p2[i]!, p3[i]!];
      const chord = (c - b) / d1;
      // The slope at p1, weighted by the intervals on both sides. Without a neighbour before it,
      // (b - a) / d0 would be 0 / 0, so half the chord is used.
      const start = d0 <= NEARLY_ZERO ? chord / 2 : (b - a) / d0 - (c - a) / (d0 + d1) + chord;
      const end = d2 <= NEARLY_ZERO ? chord / 2 : chord - (d - b) / (d1 + d2) + (d - c) / d2;
      // Cubic Hermite blend: at f = 0 only b is left and at f = 1 only c, so the curve passes
      // through the given points and the spans meet.
      out[i] =
        (2 * f ** 3 - 3 * f ** 2 + 1) * b +
        (3 * f ** 2 - 2 * f ** 3) * c +
        (f ** 3 - 2 * f ** 2 + f) * reach * start +
        (f ** 3 - f ** 2) * reach * end;
    }
    return out;
  }

  /**
   * Searches for the two samples around the wanted length and interpolates between them. Fractions
   * outside 0 to 1 are clamped, also on a closed curve. Halfway between entries 10 and 11 of 97,
   * the result is 10.5 / 96.
   */
  #parameterAt(fraction: number): number {
    const target = Math.min(1, Math.max(0, fraction)) * this.length;
    let [low, high] = [0, this.#lengths.length - 1];
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (this.#lengths[middle]! <= target) low = middle;
      else high = middle;
    }
    const piece = this.#lengths[high]! - this.#lengths[low]!;
    // The last samples coincide when the curve ends in equal points; piece is then 0 and must not
    // be a divisor.
    return (low + (piece === 0 ? 0 : (target - this.#lengths[low]!) / piece)) / (this.#lengths.length - 1);
  }

  at(fraction: number, out = new Vec3()): Vec3 {
    return this.#evaluate(this.#parameterAt(fraction), out);
  }

  tangentAt(fraction: number, out = new Vec3()): Vec3 {
    const parameter = this.#parameterAt(fraction);
    // Points so near each other are one and the same when they are rounded.
    const before = this.#evaluate(Math.max(0, parameter - 0.0001), [0, 0, 0]);
    // The difference of two places just before and after gives the direction. At the ends one of
    // them is clamped, so the tangent there is one-sided.
    const after = this.#evaluate(Math.min(1, parameter + 0.0001), [0, 0, 0]);
    return normalizeVec3(out, subVec3(after, after, before));
  }

  /** Points at even distances. */
  points(count: number): Vec3[] {
    const checked = optionalWholeNumber('curve.points()', 'count', count ?? null, 2, 2);
    // On a closed curve fraction 1 is the start again, so it is left out: 4 points lie at 0, 0.25,
    // 0.5 and 0.75, but on an open one at 0, 1/3, 2/3 and 1.
    const steps = this.closed ? checked : checked - 1;
    return Array.from({ length: checked }, (_, k) => this.at(k / steps));
  }

  #segments(owner: string, segments: number | undefined): number {
    // Twenty segments per unit of length, within 8 and 400: a length of 3 gives 60.
    const natural = Math.min(400, Math.max(8, Math.round(this.length * 20)));
    return optionalWholeNumber(owner, 'segments', segments, natural);
  }

  /** Pairs of points for `Lines`. */
  line(options: CurveLineOptions = {}): Geometry {
    const owner = 'curve.line()';
    checkOptions(owner, options, ['segments', 'dash'], {
      dashed: "use 'dash: [on, off]' - lengths in the curve's units",
    });
    const step = this.length / this.#segments(owner, options.segments);
    const positions: number[] = [];
    for (const [start, end] of this.#runs(owner, options.dash)) {
      // Rounded up so that no piece is longer than a step: a dash of 0.12 with steps of 0.05 gets
      // 3. The tiny subtraction keeps a rounding error from adding a piece to an exact fit.
      const pieces = Math.max(1, Math.ceil((end - start) / step - NEARLY_ZERO));
      const pointAt = (piece: number) => this.at((start + ((end - start) * piece) / pieces) / this.length);
      let from = pointAt(0);
      for (let piece = 1; piece <= pieces; piece++) {
        const to = pointAt(piece);
        // Inner points are written twice, as the end of one pair and the start of the next.
        positions.push(...from, ...to);
        from = to;
      }
    }
    return new Geometry({ positions });
  }

  /** Where the line is drawn: all along, or in dashes. */
  #runs(owner: string, dash: CurveLineOptions['dash']): [number, number][] {
    if (dash === undefined) return [[0, this.length]];
    // Both parts must be above 0, or the loop below might not advance.
    const valid =
      Array.isArray(dash) && dash.length === 2 && dash.every((part) => typeof part === 'number' && part > 0);
    if (!valid) throwTovrelError(owner, `'dash' is [on, off], two lengths above 0, got ${describeValue(dash)}`);
    const [on, off] = dash;
    const runs: [number, number][] = [];
    // Each start is multiplied out rather than summed, so errors do not build up. A length of 1
    // with [0.5, 0.2] gives 0 to 0.5 and 0.7 to 1, the last dash cut short.
    for (let k = 0, start = 0; start < this.length; start = ++k * (on + off)) {
      runs.push([start, Math.min(start + on, this.length)]);
    }
    return runs;
  }

  tube(options: TubeOptions = {}): Geometry {
    const owner = 'curve.tube()';
    checkOptions(owner, options, ['radius', 'segments', 'sides'], {
      tubularSegments: "use 'segments'",
      radialSegments: "use 'sides'",
    });
    const radius = optionalPositive(owner, 'radius', options.radius, 0.1);
    const sides = optionalWholeNumber(owner, 'sides', options.sides, 8, 3);
    const segments = this.#segments(owner, options.segments);
    // A closed tube uses its first ring again as its last; an open one needs a ring at both ends.
    const rings = this.closed ? segments : segments + 1;

    const positions: number[] = [];
    const tangent = this.tangentAt(0);
    // Any direction across the tangent will do, but the axis crossed with it must not be nearly
    // parallel, so x replaces y on steep starts.
    const normal = new Vec3(...(Math.abs(tangent.y) >= 0.9 ? [1, 0, 0] : [0, 1, 0])).cross(tangent).normalize();
    const binormal = new Vec3();
    for (let ring = 0; ring < rings; ring++) {
      const centre = this.at(ring / segments);
      this.tangentAt(ring / segments, tangent);
      // Carried on from ring to ring, so that the tube does not twist.
      crossVec3(normal, tangent, crossVec3(binormal, normal, tangent));
      normalizeVec3(normal, normal);
      crossVec3(binormal, tangent, normal);
      for (let side = 0; side < sides; side++) {
        const angle = (side / sides) * 2 * Math.PI;
        const [x, y] = [Math.cos(angle) * radius, Math.sin(angle) * radius];
        for (let i = 0; i < 3; i++) positions.push(centre[i]! + normal[i]! * x + binormal[i]! * y);
      }
    }
    const indices: number[] = [];
    for (let ring = 0; ring < segments; ring++) {
      const here = ring * sides;
      // Wraps to ring 0 only on a closed tube; on an open one ring + 1 stays below rings.
      const next = ((ring + 1) % rings) * sides;
      for (let side = 0; side < sides; side++) {
        const beside = (side + 1) % sides;
        // Two triangles per side, wound counter-clockwise seen from outside. Sides share vertices,
        // so the computed normals come out smooth. The ends of an open tube get no caps.
        indices.push(here + side, here + beside, next + beside, here + side, next + beside, next + side);
      }
    }
    return new Geometry({ positions, indices });
  }
}

export function curve(points: readonly VectorInput[], options?: CurveOptions): Curve {
  return new Curve(points, options);
}
