/*
 * Turns the pointer events of a canvas into drags of nodes, orbit movement, hover updates and
 * clicks. A press picks the node to drag, or else goes to the orbit control. Moves then feed
 * whichever of the two has it, and the hover state is refreshed as well. A drag starts only after
 * the pointer has gone far enough, and the same flag keeps the click that follows from counting.
 */
import { dotVec3, Vec3 } from '../core/math';
import type { DragInfo, Node } from '../core/scene';
import { capturePointer, DRAG_PIXELS, type PointerHandlers } from './camera/OrbitControl';
import { pick, pointerPoint, rayAt, type PointerPoint } from './picking/pickAt';
import type { Ray } from './picking/Ray';
import { chainOf, type ViewHover } from './ViewHover';
import type { ViewHost } from './ViewHost';

interface Drag {
  info: DragInfo;
  /**
   * Kept apart from info.ray, which changes with each drag step, because a plane chosen at the
   * start is met with the ray of the press.
   */
  pressRay: Ray;
  started: boolean;
}
interface Press {
  pointerId: number;
  at: PointerPoint;
  /** It went too far to be a click. */
  moved: boolean;
}

function meet(ray: Ray, { normal, point }: DragInfo['plane']): Vec3 | null {
  const t = ray.intersectPlane(normal, point);
  return t === null ? null : ray.at(t);
}

/** Gives each press to the node that can be dragged there, or to the orbit control, and never to both. */
export class ViewPointer {
  #press: Press | null = null;
  #drag: Drag | null = null;
  readonly #listeners = new AbortController();

  constructor(
    readonly host: ViewHost,
    readonly hover: ViewHover,
    readonly orbit: PointerHandlers | null,
    readonly onMove: () => void,
  ) {
    const { canvas, camera } = host;
    const { signal } = this.#listeners;
    const listen = <Name extends keyof HTMLElementEventMap>(
      name: Name,
      listener: (event: HTMLElementEventMap[Name]) => void,
    ) => canvas.addEventListener(name, listener, { signal, passive: true });
    listen('pointerdown', (event) => this.#down(event));
    listen('pointermove', (event) => this.#move(event));
    listen('pointerup', (event) => this.#up(event));
    listen('pointercancel', (event) => this.#up(event));
    listen('pointerleave', () => {
      hover.pointer = null;
      hover.look();
    });
    listen('click', (event) => this.#click(event));
    listen('wheel', () => camera.stopFlight());
  }
  dispose(): void {
    this.#listeners.abort();
  }

  #down(event: PointerEvent): void {
    const { host } = this;
    // A drag that is still held gets its end before a new press replaces it.
    this.#endDrag(event);
    host.camera.stopFlight();
    this.#press = { pointerId: event.pointerId, at: pointerPoint(host.canvas, event), moved: false };
    // Touch and pen always count as main; a mouse only with button 0.
    const isMain = event.pointerType !== 'mouse' || event.button === 0;
    const hit = host.lastFrame?.draggable && isMain ? pick(host, event) : null;
    const node = [...chainOf(hit?.node)].find(({ onDrag }) => onDrag !== null);
    if (!hit || !node) {
      this.orbit?.down(event);
      return;
    }
    capturePointer(host.canvas, event.pointerId);
    const ray = rayAt(host, event);
    const { point: start } = hit;
    // Unless the handler chooses otherwise, the pointer moves along the horizontal plane through
    // the point that was hit.
    const plane = { normal: new Vec3(0, 1, 0), point: start.clone() };
    const delta = new Vec3();
    const info: DragInfo = { phase: 'start', hit, node, ray, plane, start, point: start.clone(), delta, event };
    this.#drag = { info, pressRay: ray, started: false };
  }

  #move(event: PointerEvent): void {
    const { host, hover } = this;
    const press = this.#press;
    this.onMove();
    hover.pointer = pointerPoint(host.canvas, event);
    if (press?.pointerId === event.pointerId) {
      const { x, y } = hover.pointer;
      // Measured from the press, not from the last move: 3 across and 4 down is 5. Once true it
      // stays true, even if the pointer comes back.
      press.moved ||= Math.hypot(x - press.at.x, y - press.at.y) >= DRAG_PIXELS;
    }
    if (this.#drag) this.#dragTo(event, this.#drag);
    else this.orbit?.move(event);
    hover.isButtonDown = event.buttons !== 0;
    hover.moveTooltip();
    hover.look();
  }

  #dragTo(event: PointerEvent, drag: Drag): void {
    const { info } = drag;
    if (!this.#press?.moved || this.#press.pointerId !== event.pointerId) return;
    info.event = event;
    info.ray = rayAt(this.host, event);
    if (!drag.started) {
      drag.started = true;
      this.host.canvas.style.cursor = 'grabbing';
      this.#startDrag(drag);
    }
    info.phase = 'move';
    // The point is null when the ray misses the plane. The handler is still told, and delta keeps
    // its last value.
    info.point = meet(info.ray as Ray, info.plane);
    if (info.point) info.delta = info.point.clone().sub(info.start);
    this.#tell(info);
  }

  /** The handler may choose another plane for the pointer to move along. */
  #startDrag({ info, pressRay }: Drag): void {
    const { plane } = info;
    // Copies are needed because the handler may change the plane in place as well as replace it.
    const before = [plane.normal.clone(), plane.point.clone()] as const;
    this.#tell(info);
    const chosen = info.plane;
    if (chosen === plane && before[0].equals(chosen.normal) && before[1].equals(chosen.point)) return;
    const normal = Vec3.fromInput(chosen.normal, 'Drag').normalize();
    info.plane = { normal, point: Vec3.fromInput(chosen.point, 'Drag') };
    // The start moves to where the press meets the chosen plane, so delta is measured within that
    // plane. If the press ray misses it, the old start stays.
    if (dotVec3(normal, normal) > 0) info.start = meet(pressRay, info.plane) ?? info.start;
  }
  #tell(info: DragInfo): void {
    const { node }: { node: Node } = info;
    node.onDrag?.(info);
    this.host.invalidate();
  }

  #endDrag(event: PointerEvent): void {
    const drag = this.#drag;
    if (!drag) return;
    // Cleared before the handler runs, so that ending again finds no drag.
    this.#drag = null;
    const { canvas } = this.host;
    const { pointerId } = drag.info.event;
    if (canvas.hasPointerCapture(pointerId)) canvas.releasePointerCapture(pointerId);
    // A node that never heard 'start' hears no 'end' either.
    if (!drag.started) return;
    canvas.style.cursor = '';
    drag.info.phase = 'end';
    drag.info.event = event;
    this.#tell(drag.info);
  }

  #up(event: PointerEvent): void {
    if (!this.#drag) this.orbit?.up(event);
    else if (this.#drag.info.event.pointerId === event.pointerId) this.#endDrag(event);
    this.hover.isButtonDown = false;
    this.hover.look();
  }

  #click(event: MouseEvent): void {
    // The press outlives pointerup so that its moved flag can be read here. A click without a
    // press counts as a click.
    const wasDrag = this.#press?.moved;
    this.#press = null;
    if (!wasDrag) this.hover.click(event);
  }
}
