/*
 * Fills the openings that a clipping plane leaves in solid things, by counting faces in the
 * stencil buffer and then painting one flat square where the count is not zero. For a cap, the
 * programs of all its items are gathered first, then the items are drawn into the stencil alone,
 * and last a made-up draw item for the square goes through the shared item drawer. The stencil is
 * cleared for each cap, so caps do not disturb one another. The framebuffer that is bound needs a
 * stencil buffer.
 */
import { DEPTH_FRAGMENT } from '../../shaders/depthFragment';
import type { ShaderSources } from '../../shaders/assembleShader';
import { MESH_VERTEX } from '../../shaders/meshVertex';
import type { DrawItem, FrameCap, FrameRecord } from '../frame/FrameRecord';
import { Geometry } from '../geometry';
import type { GlContext } from '../gpu/GlContext';
import type { Program } from '../gpu/ProgramCache';
import { crossVec3, determinantMat4, Mat4, normalizeVec3 } from '../math';
import { Material } from '../materials';
import { Mesh } from '../scene';
import type { DrawState } from './DrawState';
import type { DrawCounts, ItemDrawer } from './ItemDrawer';
import {
  cutoutDefines,
  type Cutout,
  setCutoutUniforms,
  setDeformUniforms,
  setHookUniforms,
  setNormalMatrix,
} from './silhouette';

const CLIP_MASK: ShaderSources = [MESH_VERTEX, DEPTH_FRAGMENT];
interface Mask {
  item: DrawItem;
  cutout: Cutout;
  program: Program;
}

const CAP_ROUGHNESS = 0.6;
/** The cap is a little larger than what it closes. */
const CAP_MARGIN = 1.05;

/**
 * A square from -1 to 1 in the xz plane that faces +y. The world matrix made for a cap maps y to
 * the normal of the plane and stretches the other two axes.
 */
const quad = new Geometry({
  positions: [-1, 0, -1, 1, 0, -1, 1, 0, 1, -1, 0, 1],
  normals: [0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0],
  uvs: [0, 0, 1, 0, 1, 1, 0, 1],
  indices: [0, 2, 1, 0, 3, 2],
});
const capNode = new Mesh({ geometry: quad, receiveShadow: true });

/** Closes solid things where a plane cuts them. */
export class ClipCaps {
  /**
   * By the hex number of the colour, so that a cap keeps its material from picture to picture
   * instead of getting a new one for each draw.
   */
  readonly #materials = new Map<number, Material>();

  constructor(
    readonly context: GlContext,
    readonly drawer: ItemDrawer,
    readonly info: DrawCounts,
  ) {}

  draw(cap: FrameCap, frame: FrameRecord, state: DrawState): void {
    const { gl, programs } = this.context;
    const masks = cap.items.map((item): Mask => {
      const cutout = cutoutDefines(item, true);
      const program = programs.get('clip-mask', cutout.defines, CLIP_MASK, cutout.hook?.source);
      return { item, cutout, program };
    });
    const missing = masks.filter(({ program }) => !programs.isReady(program));
    // One item missing from the count would leave wrong openings, so the whole cap waits. It
    // counts as one thing being compiled, however many programs are missing.
    if (missing.length > 0 && !state.wait) {
      this.info.compiling += 1;
      return;
    }
    for (const { program } of missing) programs.finish(program);

    // Where more backs than fronts are seen, one looks into a cut thing.
    gl.enable(gl.STENCIL_TEST);
    gl.clearStencil(0);
    gl.stencilMask(255);
    gl.clear(gl.STENCIL_BUFFER_BIT);
    gl.colorMask(false, false, false, false);
    gl.depthMask(false);
    // Faces hidden behind others must count too, so depth is neither tested nor written here.
    gl.disable(gl.DEPTH_TEST);
    gl.disable(gl.CULL_FACE);
    gl.stencilFunc(gl.ALWAYS, 0, 255);
    // A ray through an uncut solid meets a front and a back, which add up to 0; with the front cut
    // away, the back leaves 1. Wrapping makes the order of faces irrelevant: a front that comes
    // first takes 0 to 255, and the back returns it to 0. Clamping at 0 would lose that front.
    gl.stencilOpSeparate(gl.BACK, gl.KEEP, gl.KEEP, gl.INCR_WRAP);
    gl.stencilOpSeparate(gl.FRONT, gl.KEEP, gl.KEEP, gl.DECR_WRAP);
    for (const mask of masks) if (mask.program.failed === null) this.#drawMask(mask, cap, frame);
    gl.colorMask(true, true, true, true);
    gl.stencilFunc(gl.NOTEQUAL, 0, 255);
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.KEEP);
    // Depth writing, depth testing and culling were changed directly above, so the drawer has to
    // start a new row and set them again.
    this.drawer.begin();
    this.drawer.draw(this.#capItem(cap), frame, state, false);
    this.drawer.end();
    gl.disable(gl.STENCIL_TEST);
  }

  #drawMask({ item, cutout, program }: Mask, cap: FrameCap, frame: FrameRecord): void {
    const { gl, programs, resources } = this.context;
    programs.use(program);
    program.set('uViewProjection', frame.camera.viewProjection);
    program.model(item.worldMatrix);
    setDeformUniforms(program, item, resources);
    setCutoutUniforms(program, item, cutout.holes, resources);
    program.set('uClipPlane', cap.plane);
    if (cutout.hook) {
      setNormalMatrix(program, item.worldMatrix);
      setHookUniforms(program, item.material, frame.time, frame.camera.position, resources);
    }
    // A mirroring matrix turns the winding round. Without the swap, fronts would be counted as
    // backs.
    gl.frontFace(determinantMat4(item.worldMatrix) < 0 ? gl.CW : gl.CCW);
    resources.drawTriangles(item.geometry, item.instances);
    this.info.drawCalls += 1;
  }

  #capItem({ plane, color, center, radius }: FrameCap): DrawItem {
    const hex = color.getHex();
    const material = this.#materials.get(hex) ?? new Material({ color, roughness: CAP_ROUGHNESS });
    this.#materials.set(hex, material);
    const normal = [plane[0]!, plane[1]!, plane[2]!];
    // The axis to cross with must not be nearly parallel to the normal, or the result would be
    // close to zero.
    const across = crossVec3([0, 0, 0], normal, Math.abs(normal[0]!) < 0.9 ? [1, 0, 0] : [0, 1, 0]);
    normalizeVec3(across, across);
    // In this order the three axes form a matrix with a positive determinant, so the square is not
    // mirrored.
    const along = crossVec3([0, 0, 0], across, normal);
    // Half the side of the square: a radius of 2 gives 2.1.
    const size = radius * CAP_MARGIN;
    const worldMatrix = new Mat4();
    [across.map((part) => part * size), normal, along.map((part) => part * size), center].forEach((column, i) => {
      worldMatrix.set(column, i * 4);
    });
    const { x, y, z } = center;
    // The square lies in the clipping plane itself and must not be cut by it, hence no clip.
    const place = { depth: 0, x, y, z, reach: -1, clip: null, instances: null };
    return { node: capNode, geometry: quad, material, worldMatrix, ...place };
  }
}
