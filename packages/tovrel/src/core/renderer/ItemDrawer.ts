/*
 * Turns one draw item into one draw on the graphics card. A draw first works out which features it
 * needs, then gets a program for them, which may still be compiling and then makes the draw fall
 * out. After that it sets the uniforms of the pass, the textures, and those of the item and its
 * material, and hands over to the way of drawing for lines, points or meshes. Draws have to stand
 * between a call of begin and one of end, because the drawer remembers the program, the material
 * and the context state of the draw before. The counts it keeps tell the renderer whether a
 * picture is complete.
 */
import type { DrawItem, FrameRecord } from '../frame/FrameRecord';
import type { MaterialBinder } from '../frame/materialFeatures';
import { drawKindOf } from '../frame/orderItems';
import type { GlContext } from '../gpu/GlContext';
import { GlStateCache } from '../gpu/GlStateCache';
import type { Program } from '../gpu/ProgramCache';
import { uvTransform } from '../scene/uvTransform';
import { determinantMat4 } from '../math';
import type { Material } from '../materials';
import {
  drawProgram,
  materialProgramState,
  shedFeatures,
  type DrawRequest,
  type MaterialProgramState,
} from './drawProgram';
import type { DrawState } from './DrawState';
import { drawLines, drawPoints, hasSprites } from './drawThin';
import { isGlassItem } from './glass';
import { reportHookFailure } from './shaderHooks';
import { setDeformUniforms, setHookUniforms, setNormalMatrix, showsInsides } from './silhouette';

/** What the renderer says of how it draws. */
export interface DrawLook {
  toneMapping: number;
  exposure: number;
  pixelRatio: number;
}
export interface DrawCounts {
  drawCalls: number;
  triangles: number;
  compiling: number;
}

type Side = 'back' | 'front';

/**
 * Gathers what the choice of a program depends on. Shadows, occlusion and the view through glass
 * are asked for just where the pass has them and the item can use them, so that a program has no
 * more features and textures than it needs.
 */
function requestOf(item: DrawItem, frame: FrameRecord, state: DrawState, transparent: boolean): DrawRequest {
  const { node, material } = item;
  const kind = drawKindOf(node);
  const lit = kind === 'mesh' && !material.unlit;
  // The copy of what lies behind is made after the opaque draws, so glass outside the transparent
  // pass, or before that copy exists, goes without it.
  const behind = transparent && state.behind !== null && isGlassItem(item);
  return {
    kind,
    item,
    fog: material.fog ? frame.fog : null,
    sprites: hasSprites(item),
    receives: lit && node.receiveShadow,
    occluded: lit && !transparent && state.occlusion !== null,
    behind,
    self: behind && state.glassSelf !== null,
    shadowTexels: frame.shadowTexels,
  };
}

/**
 * Both marks are negative, so that neither can be taken for an index counted from 0.
 */
const NOTHING_HIGHLIGHTED = -2;
const WHOLE_NODE = -1;

/** Draws the items of a frame one by one, changing no more than differs from the one before. */
export class ItemDrawer {
  /** Draws left out because their shaders are being fetched: waiting for the compiler does not help them. */
  awaitingCode = 0;
  readonly #state: GlStateCache;
  #program: Program | null = null;
  #material: Material | null = null;
  /**
   * Writes to the program that is current in the drawer, so that field has to be set before a
   * feature gets this binder.
   */
  readonly #binder: MaterialBinder = {
    set: (name, value) => this.#program!.set(name, value),
    map: (name, texture, withUv) => {
      this.#program!.set(name, this.context.resources.texture(texture));
      if (withUv) this.#program!.set(`${name}Uv`, uvTransform(texture));
    },
  };

  constructor(
    readonly context: GlContext,
    readonly look: DrawLook,
    readonly info: DrawCounts,
  ) {
    this.#state = new GlStateCache(context.gl);
  }

  /** Before each row of draws: others have changed the context meanwhile. */
  begin(): void {
    // Forgetting the material as well makes its uniforms go out again in the next row, so changes
    // made to it between two rows are seen.
    this.#state.reset();
    this.#program = null;
    this.#material = null;
  }
  end(): void {
    // Draws that follow outside this class would otherwise inherit the offset of the last mesh.
    this.#state.set(this.context.gl.POLYGON_OFFSET_FILL, false);
  }

  /** Of glass that has two sides, the backs are drawn before the fronts. */
  draw(item: DrawItem, frame: FrameRecord, state: DrawState, transparent: boolean, side?: Side): void {
    const { material } = item;
    const request = requestOf(item, frame, state, transparent);
    const { kind } = request;
    const asked = materialProgramState(material, kind, state);
    // Counted twice on purpose: the picture is incomplete, but by the second count the renderer
    // can tell that the compiler is not what holds it up.
    if (asked.loading) {
      this.info.compiling += 1;
      this.awaitingCode += 1;
      return;
    }
    const program = this.#programFor(request, asked, state);
    if (!program) return;
    // Uniforms go to the program in use, so this comes before the first of them is set.
    this.context.programs.use(program);
    const lit = kind === 'mesh' && !material.unlit;
    this.#setFrameUniforms(program, frame, state, lit);
    if (lit) this.#setPictures(program, frame, state);
    program.model(item.worldMatrix);
    setDeformUniforms(program, item, this.context.resources);
    this.#setHighlight(program, item, frame);
    // Refused hooks are not in the program, and their uniforms may have names of its own.
    if (asked.hook) setHookUniforms(program, material, frame.time, frame.camera.position, this.context.resources);
    if (request.fog) this.#setFog(program, request, state);
    if (item.clip) program.set('uClipPlane', item.clip.plane);
    // Items that share program and material in direct succession skip the material's uniforms. A
    // change of either needs them: another program holds other values, and another material brings
    // its own.
    if (program !== this.#program || material !== this.#material) {
      this.#program = program;
      this.#material = material;
      for (const feature of asked.variant.uniforms) feature.uniforms!(material, this.#binder);
    }
    this.#setBlending(material, transparent);
    if (kind === 'lines') this.#drawLines(program, item);
    else if (kind === 'points') this.#drawPoints(program, item, frame, transparent);
    else this.#drawMesh(program, item, side);
    this.info.drawCalls += 1;
  }

  /** Null while it is being compiled, or when it cannot be. */
  #programFor(request: DrawRequest, asked: MaterialProgramState, state: DrawState): Program | null {
    const { programs } = this.context;
    let entry = drawProgram(request, asked, state, programs);
    if (!this.#isReady(entry.program, state)) return null;
    // A program that reads more textures than can be bound gives up features step by step. Each
    // smaller one may have to be compiled first, which ends this draw for now. When nothing is
    // left to give up, the last program stands, and its failure, if it has one, is handled below.
    while (entry.program.tooManyTextures) {
      const less = shedFeatures(entry, request, asked, programs);
      if (!less) break;
      entry = less;
      if (!this.#isReady(entry.program, state)) return null;
    }
    const { failed } = entry.program;
    if (failed === null) return entry.program;
    // Without a hook the failure cannot come from a user's shader code, so it is thrown. With one
    // it is reported against the material, and the draw counts as compiling, which marks the
    // picture as incomplete.
    if (!asked.hook) throw new Error(`tovrel2: ${failed}`);
    reportHookFailure(request.item.material, asked.hook, failed);
    this.info.compiling += 1;
    return null;
  }

  /**
   * A program that is not ready is either finished on the spot, which blocks, or counted and left
   * for a later picture.
   */
  #isReady(program: Program, { wait }: DrawState): boolean {
    const { programs } = this.context;
    if (programs.isReady(program)) return true;
    if (wait) {
      programs.finish(program);
      return true;
    }
    this.info.compiling += 1;
    return false;
  }

  #setFrameUniforms(program: Program, frame: FrameRecord, state: DrawState, lit: boolean): void {
    // The number of the context goes up with each scene drawn, so a program gets these values once
    // per scene, however many items use it.
    if (program.frame === this.context.frame) return;
    program.frame = this.context.frame;
    const { camera } = frame;
    program.set('uView', camera.view);
    program.set('uProjection', camera.projection);
    program.set('uViewProjection', camera.viewProjection);
    program.set('uCameraPosition', camera.position);
    program.set('uExposure', this.look.exposure);
    program.set('uToneMapping', this.look.toneMapping);
    program.set('uResolution', [state.width, state.height]);
    program.set('uNear', camera.near);
    // With a perspective camera, the pixels that a unit length covers at distance 1: a projection
    // entry of 1 and a height of 800 give 400.
    program.set('uScale', (camera.projection[5]! * state.height) / 2);
    if (!lit) return;
    for (const [name, value] of Object.entries(state.lights.uniforms)) program.set(name, value);
    const { environment, shadows } = state;
    if (environment || state.studio) program.set('uEnvIntensity', frame.environmentIntensity);
    if (environment) {
      program.set('uEnvMaxLod', environment.maxLod);
      program.set('uEnvSH', environment.sh);
    }
    for (const { uniforms } of shadows) {
      for (const [name, value] of Object.entries(uniforms)) program.set(name, value);
    }
  }

  /** Another program may have read other pictures since: these are looked at for each draw. */
  #setPictures(program: Program, frame: FrameRecord, state: DrawState): void {
    const { environment, ltc, shadows, behind, glassSelf, occlusion } = state;
    if (environment) program.set('uEnvMap', environment.prefiltered);
    if (ltc) {
      program.set('uLtcMatrix', ltc.matrix);
      program.set('uLtcAmplitude', ltc.amplitude);
    }
    for (const { sampler, texture, glass, soft, textures = {} } of shadows) {
      program.set(sampler, texture);
      if (glass) program.set(glass.sampler, glass.texture);
      for (const [name, more] of Object.entries(textures)) program.set(name, more);
      // The remaining textures belong to soft shadows, and a program for hard ones has no use for
      // them.
      if (!soft) continue;
      program.set(soft.sampler, soft.value);
      program.set('uBlueNoise', soft.noise);
      program.set('uBlueNoiseShift', frame.noiseShift);
    }
    if (behind) {
      program.set('uBehind', behind);
      program.set('uSpectrum', frame.spectrum);
    }
    if (glassSelf) program.set('uGlassSelf', glassSelf);
    if (occlusion) {
      program.set('uSsao', occlusion.texture);
      program.set('uSsaoScale', occlusion.scale);
      program.set('uSsaoViewZ', occlusion.viewZ);
    }
  }

  #setHighlight(program: Program, { node }: DrawItem, { highlight }: FrameRecord): void {
    // A set of nodes decides alone when there is one; the single node is compared just when there
    // is no set.
    if (highlight && (highlight.nodes?.has(node) ?? highlight.node === node)) {
      program.set('uHighlightIndex', highlight.index ?? WHOLE_NODE);
      program.set('uHighlight', highlight.color);
      program.highlighted = true;
    } else if (program.highlighted) {
      // Uniforms stay in a program between draws. Without this the next item with the same program
      // would be highlighted too, and the flag spares the call when nothing was.
      program.set('uHighlightIndex', NOTHING_HIGHLIGHTED);
      program.highlighted = false;
    }
  }

  #setFog(program: Program, { fog }: DrawRequest, { fogLight }: DrawState): void {
    if (!fog) return;
    program.set('uFogColor', fog.color);
    program.set('uFogLight', fogLight);
    program.set('uFogRange', [fog.near, fog.far]);
    program.set('uFogDensity', fog.density);
  }

  #setBlending({ depthWrite, depthTest, blending }: Material, transparent: boolean): void {
    const { gl } = this.context;
    // Transparent things are tested against depth but do not write it, so they do not hide what is
    // drawn after them.
    this.#state.depthMask(!transparent && depthWrite);
    this.#state.set(gl.DEPTH_TEST, depthTest);
    if (!transparent) return;
    // Colours are expected to be multiplied by their alpha already, hence a source factor of ONE.
    // Multiplying takes the colour below as the factor: 0.5 at full alpha over 0.8 gives 0.4.
    if (blending === 'additive') this.#state.blendFunc(gl.ONE, gl.ONE);
    else if (blending === 'multiply') this.#state.blendFunc(gl.DST_COLOR, gl.ONE_MINUS_SRC_ALPHA);
    else this.#state.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
  }

  #drawLines(program: Program, item: DrawItem): void {
    const { gl, resources } = this.context;
    // Lines have no back to leave out, and a mesh drawn before may have left both of these on.
    this.#state.set(gl.CULL_FACE, false);
    this.#state.set(gl.POLYGON_OFFSET_FILL, false);
    drawLines(program, item, this.look.pixelRatio, resources);
  }

  #drawPoints(program: Program, item: DrawItem, frame: FrameRecord, transparent: boolean): void {
    const { gl, resources } = this.context;
    this.#state.set(gl.CULL_FACE, false);
    this.#state.set(gl.POLYGON_OFFSET_FILL, false);
    // Discs have a soft edge, which lies over what is behind them.
    const soft = !transparent && !item.material.map;
    // Blending is off in the opaque row, so it is switched on for these points and off again after
    // them, or the opaque items that follow would blend as well.
    if (soft) {
      this.#state.set(gl.BLEND, true);
      this.#state.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    }
    drawPoints(program, item, frame.camera.view, this.look.pixelRatio, resources);
    if (soft) this.#state.set(gl.BLEND, false);
  }

  #drawMesh(program: Program, item: DrawItem, side?: Side): void {
    const { gl, resources } = this.context;
    const { material, geometry, worldMatrix, instances } = item;
    setNormalMatrix(program, worldMatrix);
    // A negative determinant means the matrix mirrors, which reverses the winding of the triangles
    // on the screen.
    this.#state.frontFace(determinantMat4(worldMatrix) < 0 ? gl.CW : gl.CCW);
    // Culling is off when both sides are wanted in one draw. When a side is named, the other one
    // is culled: the backs are drawn by leaving out the fronts.
    const both = showsInsides(item) && !side;
    this.#state.set(gl.CULL_FACE, !both);
    if (!both) this.#state.cullFace(side === 'back' ? gl.FRONT : gl.BACK);
    // Lines, points and outlines that lie on a surface are seen.
    this.#state.set(gl.POLYGON_OFFSET_FILL, true);
    // Moves surfaces slightly away in depth, so a line at the same place passes the depth test.
    this.#state.polygonOffset(1, 2);
    this.info.triangles += resources.drawTriangles(geometry, instances, material.anisotropy > 0 && !material.unlit);
  }
}
