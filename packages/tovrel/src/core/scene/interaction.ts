import type { Vec3 } from '../math';
import type { Node } from './Node';

/** What lies at a point of the picture. */
export interface Hit {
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
  datum: unknown;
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
  | { title?: unknown; rows?: Record<string, unknown> | readonly (readonly [unknown, unknown])[] }
  | null
  | undefined
  | false;

export type HitHandler = (hit: Hit | null, event?: Event) => void;
export type UpdateHandler = (node: Node, dt: number, t: number) => void;
