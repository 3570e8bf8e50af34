/*
 * Renders frame items through one pair of shaders whose defines decide what comes out: bare depth,
 * normals with it, or the tint of glass. Each item first gets a program that fits its material and
 * shape, then its uniforms and its draw call. The pass sets up the GL state for shadows and for
 * glass around those draws, and the caller has to keep them between the matching steps. Time and
 * camera position are read while drawing, so they must be set beforehand.
 */
import type { ShaderSources } from '../../shaders/assembleShader';
import { DEPTH_FRAGMENT } from '../../shaders/depthFragment';
import { MESH_VERTEX } from '../../shaders/meshVertex';
import type { DrawItem } from '../../core/frame/FrameRecord';
import type { GlContext } from '../../core/gpu/GlContext';
import type { DepthOptions } from '../../core/gpu/passModules';
import type { Program } from '../../core/gpu/ProgramCache';
import type { RenderTarget } from '../../core/gpu/renderTargets';
import { determinantMat4, invertMat4, setIdentityMat4, type Numbers } from '../../core/math';
import {
  cutoutDefines,
  glassMapDefines,
  setCutoutUniforms,
  setDeformUniforms,
  setGlassUniforms,
  setHookUniforms,
  setNormalMatrix,
  showsInsides,
} from '../../core/renderer/silhouette';
import type { Material } from '../../core/materials';

const DEPTH: ShaderSources = [MESH_VERTEX, DEPTH_FRAGMENT];

/**
 * What drawing needs to know of a program, kept so that items alike in material and shape share it
 * within one call.
 */
interface Choice {
  program: Program;
  hooked: boolean;
  holes: boolean;
}

/** Draws things for their depth: as a light sees them, or as the camera does. */
export class DepthPass {
  time = 0;
  cameraPosition: Numbers = [0, 0, 0];
  /** Counts calls: uniforms that all items of one share are set once. */
  #run = 0;

  constructor(readonly context: GlContext) {}

  draw(items: readonly DrawItem[], viewProjection: Numbers, options: DepthOptions = {}): void {
    // A program outlives the call and remembers the run it was last set up in. Without a new
    // number it would keep the matrices of the previous call.
    this.#run += 1;
    // Lives for one call, because the options also shape the defines and are not part of the key.
    const choices = new Map<Material, Map<number, Choice>>();
    for (const item of items) {
      const choice = this.#choose(item, options, choices);
      // Items whose program failed are passed over, and the rest are still drawn.
      if (choice.program.failed === null) this.#drawItem(item, choice, viewProjection, options);
    }
  }

  #choose(item: DrawItem, options: DepthOptions, choices: Map<Material, Map<number, Choice>>): Choice {
    const { material, geometry, instances, clip } = item;
    // Deformed geometry and glass maps bring defines that the variant number does not cover, so
    // such items are worked out one by one.
    const isSteady = !geometry.deform && !options.filter;
    // One bit for each trait, so no two mixes collide: instances and a second set of uvs without a
    // clip give 1 + 4 = 5.
    const variant = (instances ? 1 : 0) + (clip ? 2 : 0) + (geometry.uvs2 ? 4 : 0);
    let variants = choices.get(material);
    if (!variants) choices.set(material, (variants = new Map()));
    const known = isSteady ? variants.get(variant) : undefined;
    if (known) return known;
    const { defines, hook, holes } = cutoutDefines(item, true);
    const all = new Set(defines);
    if (options.normals) all.add('NORMALS');
    if (options.normals && material.doubleSided) all.add('DOUBLE_SIDED');
    if (options.filter) for (const define of ['GLASS_FILTER', ...glassMapDefines(item)]) all.add(define);
    if ((options.normals || options.filter) && material.flatShading) all.add('FLAT_SHADING');
    const program = this.context.programs.ready('depth', [...all], DEPTH, hook?.source);
    const choice = { program, hooked: hook !== null, holes };
    if (isSteady) variants.set(variant, choice);
    return choice;
  }

  #drawItem(item: DrawItem, { program, hooked, holes }: Choice, viewProjection: Numbers, options: DepthOptions): void {
    const { gl, programs, resources } = this.context;
    const { material, worldMatrix, geometry, instances } = item;
    const { normals, filter = false, culled = false } = options;
    programs.use(program);
    if (hooked) setHookUniforms(program, material, this.time, this.cameraPosition, resources);
    // Items that share a program follow each other here, and what is the same for all of them is
    // sent with the first.
    if (program.run !== this.#run) {
      program.run = this.#run;
      program.set('uViewProjection', viewProjection);
      if (normals) program.set('uView', normals);
      if (filter) {
        const inverse = new Float32Array(16);
        // A matrix that cannot be inverted falls back to identity, so the uniform still gets a
        // usable value.
        program.set('uLightInverse', invertMat4(inverse, viewProjection) ?? setIdentityMat4(inverse));
      }
    }
    program.model(worldMatrix);
    setDeformUniforms(program, item, resources);
    if (filter) setGlassUniforms(program, item, resources);
    if (normals || filter || hooked) setNormalMatrix(program, worldMatrix);
    if (normals || filter || culled) {
      // A mirroring matrix turns the winding round: a scale of (-1, 1, 1) has determinant -1, so
      // clockwise faces become the front. Plain shadow draws skip this and keep the culling as it
      // was set before.
      gl.frontFace(determinantMat4(worldMatrix) < 0 ? gl.CW : gl.CCW);
      gl.cullFace(gl.BACK);
      if (showsInsides(item)) gl.disable(gl.CULL_FACE);
      else gl.enable(gl.CULL_FACE);
    }
    setCutoutUniforms(program, item, holes, resources);
    resources.drawTriangles(geometry, instances);
  }

  /** Both faces of everything are drawn, a little behind where they are. */
  beginShadow(): void {
    const { gl } = this.context;
    // Has to come before the clear, which leaves the depth buffer untouched while depth writes are
    // off.
    gl.depthMask(true);
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(gl.LEQUAL);
    gl.disable(gl.BLEND);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.POLYGON_OFFSET_FILL);
    // Pushes depths back by 1.5 times the slope plus two of the smallest steps, so that a lit
    // surface does not shadow itself.
    gl.polygonOffset(1.5, 2);
    gl.clear(gl.DEPTH_BUFFER_BIT);
  }
  endShadow(): void {
    const { gl } = this.context;
    // The offset would otherwise shift the depths of whatever is drawn next.
    gl.disable(gl.POLYGON_OFFSET_FILL);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  }

  /** Where glass gives its colour to a shadow: half as fine as the shadow's own map. */
  glassTarget(name: string, mapSize: number): RenderTarget {
    const { gl, targets } = this.context;
    // A map of 2048 gets a glass target of 1024. The size should be even, since a target needs
    // whole pixels.
    const size = mapSize / 2;
    return targets.get(name, { width: size, height: size, color: targets.float ? gl.RGBA16F : gl.RGBA8 });
  }

  /** The tints of all glass above a place multiply; the nearest one's depth is kept beside them. */
  drawGlass(target: RenderTarget, draw: (size: number) => void): void {
    const { gl } = this.context;
    gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
    // The width serves for both sides, so the target has to be square, as glassTarget makes it.
    gl.viewport(0, 0, target.width, target.width);
    // White leaves a product unchanged, and an alpha of 1 is the farthest depth, so places without
    // glass tint nothing.
    gl.clearColor(1, 1, 1, 1);
    gl.clear(gl.COLOR_BUFFER_BIT);
    // Panes behind other panes must count too. Products and minima come out the same in any order,
    // so no sorting is needed either.
    gl.disable(gl.DEPTH_TEST);
    gl.depthMask(false);
    gl.enable(gl.BLEND);
    gl.blendEquationSeparate(gl.FUNC_ADD, gl.MIN);
    // Colour becomes source times what is there, while MIN ignores the factors for alpha. Panes of
    // 0.5 and 0.8 at depths 0.6 and 0.3 leave 0.4 and 0.3.
    gl.blendFunc(gl.DST_COLOR, gl.ZERO);
    draw(target.width);
    // Sets colour and alpha alike, so that MIN does not linger in later blending.
    gl.blendEquation(gl.FUNC_ADD);
    gl.disable(gl.BLEND);
    gl.depthMask(true);
    gl.enable(gl.DEPTH_TEST);
    // Drawing glass may have switched culling on for its last item.
    gl.disable(gl.CULL_FACE);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  }
}
