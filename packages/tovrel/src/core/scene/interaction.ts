import type { Vec3 } from '../math';
import type { Node } from './Node';

/** What lies at a point of the picture. `Datum` is what its node's `data` holds: for instances, one row. */
export interface Hit<Datum = unknown> {
  node: Node;
  /** In the world. */
  point: Vec3;
  distance: number;
  normal: Vec3 | null;
  /** The triangle, point or segment. */
  face: number | null;
  instance: number | null;
  uv: [number, number] | null;
  /** What the node knows of the thing that was hit. */
  datum: Datum;
}

export interface DragInfo {
  phase: 'start' | 'move' | 'end';
  hit: Hit;
  /** The node whose handler runs. */
  node: Node;
  ray: { origin: Vec3; direction: Vec3 };
  /** Where the pointer moves along. A handler may change it when the drag starts. */
  plane: { normal: Vec3; point: Vec3 };
  start: Vec3;
  point: Vec3 | null;
  delta: Vec3;
  event: PointerEvent;
}

export type TooltipContent =
  | string
  | number
  | Element
  | DocumentFragment
  | { title?: unknown; rows?: Record<string, unknown> | readonly (readonly [unknown, unknown])[] }
  | null
  | undefined
  | false;

interface HitCallbacks<Datum> {
  /** Only the handlers of a whole view hear of the event. It is null where there is none, as with keys. */
  handle(hit: Hit<Datum> | null, event?: Event | null): void;
  describe(hit: Hit<Datum>): TooltipContent;
}
// Taken from methods, so that a node whose data are known still counts as a node.
export type HitHandler<Datum = unknown> = HitCallbacks<Datum>['handle'];
export type TooltipFunction<Datum = unknown> = HitCallbacks<Datum>['describe'];
export type UpdateHandler = (node: Node, dt: number, t: number) => void;
