/*
 * Answers which item is seen at a place by drawing a small window around it into a target of whole
 * numbers, where each item leaves its own number. Both ways of asking share that drawing and then
 * differ in the reading: one waits for the pixels, the other has them copied to a buffer and asks
 * now and then whether they have come. The drawing leaves its framebuffer bound for the reading,
 * which unbinds it. A reset drops the buffer, and by that a waiting read notices that its answer
 * is lost.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import { frustumPlanes, sphereInFrustum } from '../../core/frame/frustum';
import { BoundState } from '../../core/gpu/BoundState';
import type { GlContext } from '../../core/gpu/GlContext';
import type { GpuPick, PickerModule } from '../../core/gpu/passModules';
import { createRenderTarget, type RenderTarget } from '../../core/gpu/renderTargets';
import { multiplyMat4 } from '../../core/math';
import type { Node } from '../../core/scene';
import { drawPickItem, type PickWindow } from './drawPickItem';
import { PICK_WINDOW_SIZE, readHit, type DrawnPick } from './readHit';

const FENCE_CHECK_MS = 1;

/**
 * A node can be picked only if all its ancestors can. Answers are kept for one search, so siblings
 * do not climb the same parents again, and a later change of pickable is seen by the next pick.
 */
function createPickableTest(): (node: Node) => boolean {
  const known = new Map<Node, boolean>();
  const isPickable = (node: Node): boolean => {
    const answer = known.get(node) ?? (node.pickable && (!node.parent || isPickable(node.parent)));
    known.set(node, answer);
    return answer;
  };
  return isPickable;
}

/** What may lie in the window, in the order in which it is drawn: what ignores depth comes last. */
function findCandidates(frame: FrameRecord, { viewProjection }: PickWindow): DrawItem[] {
  // These planes bound the small window and not the whole view, so most of a large scene drops out
  // here. A negative reach is never culled.
  const planes = frustumPlanes(viewProjection);
  const isPickable = createPickableTest();
  const found = [...frame.opaque, ...frame.transparent].filter(({ node, x, y, z, reach }) => {
    // Lines and points are wider than their vertices.
    const isOutside = node.drawMode === 'triangles' && reach >= 0 && !sphereInFrustum(planes, x, y, z, reach);
    return !isOutside && isPickable(node);
  });
  const [tested, always] = [true, false].map((test) => found.filter(({ material }) => material.depthTest === test));
  return [...tested!, ...always!];
}

/** Finds what is seen at a place: it draws the few pixels around it once more, with numbers in place of colours. */
export class Picker implements PickerModule {
  #target: RenderTarget | null = null;
  /** Where the graphics card leaves the pixels that nobody waits for. */
  #buffer: WebGLBuffer | null = null;
  #isReading = false;
  /**
   * Both ways of reading use this array, but each fills and evaluates it without an await between,
   * so their pixels cannot mix.
   */
  readonly #pixels = new Uint32Array(PICK_WINDOW_SIZE * PICK_WINDOW_SIZE * 4);

  constructor(readonly context: GlContext) {}

  reset(): void {
    this.#target = null;
    this.#buffer = null;
    this.#isReading = false;
  }

  pick(...place: Parameters<PickerModule['pick']>): GpuPick | null {
    const drawn = this.#draw(...place);
    if (!drawn) return null;
    const { gl } = this.context;
    gl.readPixels(0, 0, PICK_WINDOW_SIZE, PICK_WINDOW_SIZE, gl.RGBA_INTEGER, gl.UNSIGNED_INT, this.#pixels);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return readHit(this.#pixels, drawn);
  }

  /** Null while an earlier answer is awaited. */
  pickAsync(...place: Parameters<PickerModule['pick']>): Promise<GpuPick | null> | null {
    if (this.#isReading) return null;
    const drawn = this.#draw(...place);
    return drawn ? this.#readLater(drawn) : Promise.resolve(null);
  }

  #draw(frame: FrameRecord, x: number, y: number, width: number, height: number, pixelRatio: number): DrawnPick | null {
    const { gl } = this.context;
    const { camera } = frame;
    const [cx, cy] = [(x / width) * 2 - 1, 1 - (y / height) * 2];
    const [across, up] = [width / PICK_WINDOW_SIZE, height / PICK_WINDOW_SIZE];
    // Moves the place to the middle and enlarges until one pixel of the canvas fills one of the
    // window. At x = 600 of 800, cx is 0.5; a pixel beside it is 2 / 800 away, which becomes 2 /
    // PICK_WINDOW_SIZE. The matrix is stored by columns.
    const enlarge = [across, 0, 0, 0, 0, up, 0, 0, 0, 0, 1, 0, -cx * across, -cy * up, 0, 1];
    const projection = multiplyMat4(new Float32Array(16), enlarge, camera.projection);
    const viewProjection = multiplyMat4(new Float32Array(16), projection, camera.view);
    const area: PickWindow = { frame, projection, viewProjection, height, pixelRatio };
    const items = findCandidates(frame, area);
    if (items.length === 0) return null;

    BoundState.of(gl).forget();
    this.#target ??= createRenderTarget(gl, {
      width: PICK_WINDOW_SIZE,
      height: PICK_WINDOW_SIZE,
      color: gl.RGBA32UI,
      filter: 'nearest',
      depth: 'buffer',
    });
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#target.framebuffer);
    gl.viewport(0, 0, PICK_WINDOW_SIZE, PICK_WINDOW_SIZE);
    gl.disable(gl.BLEND);
    gl.disable(gl.SCISSOR_TEST);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    // Clearing obeys the depth mask and the scissor, so both are set before it.
    gl.depthMask(true);
    gl.clearBufferuiv(gl.COLOR, 0, [0, 0, 0, 0]);
    gl.clearBufferfv(gl.DEPTH, 0, [1]);
    // Numbers start at 1 because 0 is the cleared value; number n belongs to items[n − 1].
    items.forEach((item, i) => drawPickItem(this.context, item, i + 1, area));
    gl.disable(gl.POLYGON_OFFSET_FILL);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.DEPTH_TEST);
    BoundState.of(gl).bindVertexArray(null);
    return { items, centre: [cx, cy], width, height };
  }

  async #readLater(drawn: DrawnPick): Promise<GpuPick | null> {
    const { gl } = this.context;
    const buffer = (this.#buffer ??= gl.createBuffer());
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
    gl.bufferData(gl.PIXEL_PACK_BUFFER, this.#pixels.byteLength, gl.STREAM_READ);
    gl.readPixels(0, 0, PICK_WINDOW_SIZE, PICK_WINDOW_SIZE, gl.RGBA_INTEGER, gl.UNSIGNED_INT, 0);
    // A buffer left bound here would make the direct readPixels of pick fail.
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    const fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
    // Without a flush the fence might never reach the graphics card, and the checks would go on
    // for ever.
    gl.flush();
    this.#isReading = true;
    const isArrived = await this.#passed(fence, buffer);
    // After a loss another read may be on its way already.
    if (this.#buffer === buffer) this.#isReading = false;
    if (!isArrived) return null;
    gl.deleteSync(fence);
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
    gl.getBufferSubData(gl.PIXEL_PACK_BUFFER, 0, this.#pixels);
    gl.bindBuffer(gl.PIXEL_PACK_BUFFER, null);
    return readHit(this.#pixels, drawn);
  }

  /** Whether the graphics card came so far; false when the context was lost before. */
  #passed(fence: WebGLSync | null, buffer: WebGLBuffer): Promise<boolean> {
    const { gl } = this.context;
    return new Promise((resolve) => {
      const check = () => {
        if (!fence || gl.isContextLost() || this.#buffer !== buffer) resolve(false);
        else if (gl.clientWaitSync(fence, 0, 0) === gl.TIMEOUT_EXPIRED) setTimeout(check, FENCE_CHECK_MS);
        else resolve(true);
      };
      setTimeout(check);
    });
  }
}
