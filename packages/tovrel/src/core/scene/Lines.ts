import { checkEnum, requireNumber, throwTovrelError, type Hints } from '../checks';
import type { Geometry } from '../geometry';
import { Drawable, elementsOf, type DrawableOptions, type DrawMode } from './Drawable';

/** The place in this list tells the shader where the heads are: 1 start, 2 end, 3 both. */
const ARROWS = ['none', 'start', 'end', 'both'] as const;
export type Arrows = (typeof ARROWS)[number];

export interface LinesOptions<Row = unknown> extends DrawableOptions<Row> {
  /** Heads at the ends of each segment's line. 'none' by default. */
  arrows?: Arrows;
  /** In CSS pixels. 0 by default: as fits the width of the line. */
  arrowSize?: number;
}

/** A segment for each two points, as wide on the screen near and far. */
export class Lines<Row = unknown> extends Drawable<Row> {
  static override readonly name: string = 'Lines';
  static override readonly type: string = 'lines';
  static override readonly OPTIONS: readonly string[] = [...Drawable.OPTIONS, 'arrows', 'arrowSize'];
  static override readonly HINTS: Hints = {
    ...Drawable.HINTS,
    points: 'use geometry: curve(points).line(), which is straight with curve(points, { tension: 1 })',
  };
  readonly drawMode: DrawMode = 'lines';
  arrows: Arrows = 'none';
  arrowSize = 0;

  constructor(options: LinesOptions<Row>) {
    super(options);
    if (options.arrows !== undefined) this.arrows = checkEnum('Lines', 'arrows', options.arrows, ARROWS);
    if (options.arrowSize !== undefined) {
      this.arrowSize = Math.max(0, requireNumber('Lines', 'arrowSize', options.arrowSize));
    }
  }

  protected override checkGeometry(geometry: Geometry): void {
    if (geometry.elementCount % 2 === 0) return;
    throwTovrelError('Lines', `geometry has ${elementsOf(geometry)} - segments need them in pairs`);
  }

  get arrowBits(): number {
    return ARROWS.indexOf(this.arrows);
  }
  /** The length of a head, in CSS pixels. */
  arrowPixels(lineWidth: number): number {
    return this.arrowSize || 6 + 3 * lineWidth;
  }

  override cloneOptions(): LinesOptions {
    return { ...super.cloneOptions(), arrows: this.arrows, arrowSize: this.arrowSize };
  }
  protected override jsonOptions(): Record<string, unknown> {
    return {
      ...super.jsonOptions(),
      ...(this.arrows !== 'none' && { arrows: this.arrows }),
      ...(this.arrowSize !== 0 && { arrowSize: this.arrowSize }),
    };
  }
}
