import type { Hints } from '../checks';
import type { Euler, Numbers, QuatInput, VectorInput } from '../math';
import type { ClipPlane, ClipPlaneOptions } from './ClipPlane';
import type { ColorInput } from '../materials/Color';
import type { DragInfo, HitHandler, TooltipFunction, UpdateHandler } from './interaction';
import type { Node } from './Node';
import type { OutlineInput } from './outline';

export interface NodeOptions<Datum = unknown> {
  /** For messages, and for `find`. */
  name?: string;
  /** In its parent, as `[x, y, z]`. The middle by default. */
  position?: VectorInput;
  /** In radians around x, y and z, one after the other. None by default. */
  rotation?: Euler | Numbers;
  /** In place of `rotation`. */
  quaternion?: QuatInput;
  /** A number, or `[x, y, z]`. 1 by default. */
  scale?: VectorInput;
  /** With everything under it. True by default. */
  visible?: boolean;
  /** Whether the pointer finds it. True by default. */
  pickable?: boolean;
  /** False when you write `matrix` yourself. True by default. */
  matrixAutoUpdate?: boolean;
  /** What stands in it and moves along. */
  children?: readonly Node[];
  /** Whatever you like to keep with it. */
  userData?: Record<string, unknown>;
  /** Called before each frame with the node, the seconds since the last one, and the time. */
  onUpdate?: UpdateHandler | readonly UpdateHandler[];
  /** What the box beside the pointer says: a text, an element, or `{ title, rows }`. */
  tooltip?: TooltipFunction<Datum> | null;
  /** A colour, false for no tint, null for the view's. */
  highlight?: ColorInput | false | null;
  /** The node and everything under it act as one thing. False by default. */
  highlightWhole?: boolean;
  /** Called with what came under the pointer, and with null when it leaves. */
  onHover?: HitHandler<Datum> | null;
  /** Called with what was clicked. */
  onClick?: HitHandler<Datum> | null;
  /** Says for each camera whether the node is seen. */
  showFrom?: ((camera: Node) => boolean) | null;
  /** A plane that cuts the node: `{ normal, offset, cap }`. */
  clip?: ClipPlane | ClipPlaneOptions | null;
  /** Lets people drag it. `drag.phase` is 'start', 'move' or 'end'. */
  onDrag?: ((drag: DragInfo) => void) | null;
  /** A colour, or `{ color, width, occlude }`. */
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
