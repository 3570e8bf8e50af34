import type { Hints } from '../checks';
import type { Euler, Numbers, QuatInput, VectorInput } from '../math';
import type { ClipPlane, ClipPlaneOptions } from './ClipPlane';
import type { ColorInput } from './Color';
import type { DragInfo, HitHandler, TooltipFunction, UpdateHandler } from './interaction';
import type { Node } from './Node';
import type { OutlineInput } from './outline';

export interface NodeOptions<Datum = unknown> {
  name?: string;
  position?: VectorInput;
  /** Radians, in the order XYZ. */
  rotation?: Euler | Numbers;
  quaternion?: QuatInput;
  scale?: VectorInput;
  visible?: boolean;
  pickable?: boolean;
  matrixAutoUpdate?: boolean;
  children?: readonly Node[];
  userData?: Record<string, unknown>;
  onUpdate?: UpdateHandler | readonly UpdateHandler[];
  /** What the box beside the pointer says. */
  tooltip?: TooltipFunction<Datum> | null;
  /** A colour, false for no tint, null for the view's. */
  highlight?: ColorInput | false | null;
  /** The node and everything under it act as one thing. */
  highlightWhole?: boolean;
  /** Null when the pointer leaves. */
  onHover?: HitHandler<Datum> | null;
  onClick?: HitHandler<Datum> | null;
  showFrom?: ((camera: Node) => boolean) | null;
  clip?: ClipPlane | ClipPlaneOptions | null;
  onDrag?: ((drag: DragInfo) => void) | null;
  outline?: OutlineInput | null;
}

export const NODE_OPTIONS: readonly string[] = [
  'name',
  'position',
  'rotation',
  'quaternion',
  'scale',
  'visible',
  'pickable',
  'matrixAutoUpdate',
  'children',
  'userData',
  'onUpdate',
  'tooltip',
  'highlight',
  'highlightWhole',
  'onHover',
  'onClick',
  'showFrom',
  'clip',
  'onDrag',
  'outline',
];

const PHASE = "use onDrag - drag.phase is 'start', 'move' or 'end'";

export const NODE_HINTS: Hints = {
  rotationX: 'use rotation: [x, y, z] (radians)',
  scaleX: 'use scale: [x, y, z] or a single number',
  translate: 'use position: [x, y, z]',
  parent: 'add the node to its parent instead: parent.add(node)',
  type: "'type' is only used in descriptions passed to create() or add()",
  clippingPlanes: 'use clip: { normal, offset, cap } - one plane, cutting this node and everything under it',
  draggable: 'give the node an onDrag handler: onDrag: (drag) => { ... }',
  onDragStart: PHASE,
  onDragEnd: PHASE,
  selected: "outline what's selected: node.outline = '#ffcc00'",
};
