/*
 * Draws the depth maps that shadows are looked up in: one for the sun, one shared by spot lights
 * and panels, and a cube for a point light. Each of the three calls makes its map on first use,
 * feeds all that shapes the map into a fingerprint, and draws again only if that differs from the
 * last time. It then returns a binding with the shader define, the textures and the uniforms,
 * which are worked out anew on every call. For the sun and the spots, glass casters go into a
 * separate colour layer. Soft shadows read the same depth map a second time through another
 * sampler, together with a noise texture.
 */
import type { DrawItem } from '../../core/frame/FrameRecord';
import { Fingerprint } from '../../core/frame/Fingerprint';
import { shadowSoftnessOf, SOFT_SHADOW_SPREAD } from '../../core/frame/jitterShadowLight';
import type { PointShadowPlan, SpotShadowPlan, SunShadowPlan } from '../../core/frame/planShadows';
import { CLIP_TO_MAP, POINT_SHADOW_SIZE, SPOT_SHADOW_SIZE, SUN_SHADOW_SIZE } from '../../core/frame/shadowFrusta';
import type { GlContext } from '../../core/gpu/GlContext';
import type { ShadowBinding } from '../../core/gpu/passModules';
import { SCRATCH_TEXTURE_UNIT } from '../../core/gpu/renderTargets';
import { multiplyMat4, transformMat4Vec3, type Numbers } from '../../core/math';
import { isGlassItem } from '../../core/renderer/glass';
import type { FrameLight } from '../../core/scene';
import { BLUE_NOISE } from './blueNoise';
import type { DepthPass } from './DepthPass';

/**
 * A depth texture and the framebuffers that draw into it.
 */
interface DepthMap {
  texture: WebGLTexture;
  /** One, or one for each side of a cube. */
  framebuffers: WebGLFramebuffer[];
}

/**
 * Side of one quarter of the spot map, which holds two tiles by two.
 */
const TILE_SIZE = SPOT_SHADOW_SIZE / 2;
/**
 * Has to fit the decoded noise: 64 * 64 pixels of one byte each are 4096 bytes.
 */
const NOISE_SIZE = 64;

/** Glass does not stop light: it colours it. */
function splitGlass(casters: readonly DrawItem[]): [solid: DrawItem[], glass: DrawItem[]] {
  return [casters.filter((item) => !isGlassItem(item)), casters.filter(isGlassItem)];
}

/** How soft a light's shadow is: an angle, or below 0 the size of a panel in the world. */
function spotSoftness(light: FrameLight): number {
  // 0 means hard edges. The sign tells the other two cases apart, so tests for softness must
  // compare with 0 and not ask for more than 0.
  if (light.hardShadow) return 0;
  if (light.kind !== 'rect') return shadowSoftnessOf(light) * SOFT_SHADOW_SPREAD;
  // A panel with half sides 0.5 and 0.3 gives about -0.577: the longer half side times 1.1547,
  // made negative.
  return -(2 / Math.sqrt(3)) * Math.max(light.halfWidth!.len(), light.halfHeight!.len());
}

/** Which way a panel lies in its map, and how long its sides are beside the longer one. */
function rectShadowShape(light: FrameLight, viewProjection: Numbers): number[] {
  // No turn and equal sides, for lights whose shape does not matter.
  if (light.kind !== 'rect' || light.hardShadow) return [1, 0, 1, 1];
  const [a, b] = [light.halfWidth!.len(), light.halfHeight!.len()];
  // For half sides 1 and 0.5 the last two results are 1 and 0.5. The tiny floor keeps a panel
  // without size from dividing by 0.
  const longer = Math.max(a, b, 1e-6);
  // Starts in front of the light, not on it, because the eye point of a perspective view has no
  // place in its own picture. The second point lies 0.01 further along the panel's width, and the
  // way from one to the other in the map is the panel's direction there.
  const start = light.position!.clone().add(light.direction!);
  const end = start.clone().add(light.halfWidth!.clone().multiplyScalar(0.01 / Math.max(a, 1e-6)));
  const from = transformMat4Vec3([0, 0, 0], start, viewProjection);
  const to = transformMat4Vec3([0, 0, 0], end, viewProjection);
  const [x, y] = [to[0]! - from[0]!, to[1]! - from[1]!];
  // If both points fall on the same spot, dividing by 1 gives a direction of 0, 0 and no NaN.
  const length = Math.hypot(x, y) || 1;
  return [x / length, y / length, a / longer, b / longer];
}

/** Draws what lights see, as long as anything of it has changed. */
export class ShadowMaps {
  #sun: DepthMap | null = null;
  #spots: DepthMap | null = null;
  #point: DepthMap | null = null;
  #sampler: WebGLSampler | null = null;
  #noise: WebGLTexture | null = null;
  readonly #sunPrint = new Fingerprint();
  readonly #spotPrint = new Fingerprint();
  readonly #pointPrint = new Fingerprint();

  constructor(
    readonly context: GlContext,
    readonly depth: DepthPass,
  ) {}

  /**
   * Lets go of the handles without deleting anything on the GPU; each is made again when next
   * needed. The fingerprints go with the maps they describe, so the next call draws.
   */
  reset(): void {
    this.#sun = null;
    this.#spots = null;
    this.#point = null;
    this.#sampler = null;
    this.#noise = null;
    for (const print of [this.#sunPrint, this.#spotPrint, this.#pointPrint]) print.forget();
  }

  #createMap(size: number, isCube = false): DepthMap {
    const { gl } = this.context;
    const target = isCube ? gl.TEXTURE_CUBE_MAP : gl.TEXTURE_2D;
    const texture = gl.createTexture();
    // Binding on the scratch unit leaves the textures on the other units in place.
    gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
    gl.bindTexture(target, texture);
    gl.texStorage2D(target, 1, gl.DEPTH_COMPONENT24, size, size);
    const parameters = [
      [gl.TEXTURE_COMPARE_MODE, gl.COMPARE_REF_TO_TEXTURE],
      [gl.TEXTURE_COMPARE_FUNC, gl.LEQUAL],
      [gl.TEXTURE_MIN_FILTER, gl.LINEAR],
      [gl.TEXTURE_MAG_FILTER, gl.LINEAR],
      [gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE],
      [gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE],
    ] as const;
    for (const [name, value] of parameters) gl.texParameteri(target, name, value);
    // The six cube sides have consecutive GL numbers, in the order +X, -X, +Y, -Y, +Z, -Z. The
    // framebuffers keep that order.
    const faces = isCube ? [0, 1, 2, 3, 4, 5].map((face) => gl.TEXTURE_CUBE_MAP_POSITIVE_X + face) : [gl.TEXTURE_2D];
    const framebuffers = faces.map((face) => {
      const framebuffer = gl.createFramebuffer();
      gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.DEPTH_ATTACHMENT, face, texture, 0);
      // The framebuffer has depth alone, so there is no colour to write or to read.
      gl.drawBuffers([gl.NONE]);
      gl.readBuffer(gl.NONE);
      return framebuffer;
    });
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return { texture, framebuffers };
  }

  /** Reads the depths of a map as they are, not how they compare. */
  get #nearestDepth(): WebGLSampler {
    // Made once and shared by all maps. A bound sampler object replaces the texture's own
    // settings, which lets one depth map be read both ways in the same draw.
    if (this.#sampler) return this.#sampler;
    const { gl } = this.context;
    this.#sampler = gl.createSampler();
    gl.samplerParameteri(this.#sampler, gl.TEXTURE_COMPARE_MODE, gl.NONE);
    // Depth read without comparison can't be filtered in WebGL 2; with LINEAR the texture would
    // count as incomplete.
    for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
      gl.samplerParameteri(this.#sampler, filter, gl.NEAREST);
    }
    // A new sampler repeats by default and ignores the clamping set on the texture, so that has to
    // be said again.
    for (const wrap of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T, gl.TEXTURE_WRAP_R]) {
      gl.samplerParameteri(this.#sampler, wrap, gl.CLAMP_TO_EDGE);
    }
    return this.#sampler;
  }

  get #blueNoise(): WebGLTexture {
    if (this.#noise) return this.#noise;
    const { gl } = this.context;
    const bytes = Uint8Array.from(atob(BLUE_NOISE), (character) => character.charCodeAt(0));
    this.#noise = gl.createTexture();
    gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
    gl.bindTexture(gl.TEXTURE_2D, this.#noise);
    // Pixel store settings outlast the call that made them, so an earlier upload could otherwise
    // turn the rows over.
    gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.R8, NOISE_SIZE, NOISE_SIZE, 0, gl.RED, gl.UNSIGNED_BYTE, bytes);
    // The default minifying filter wants mipmaps, and this texture has one level. Wrapping is left
    // at its default, REPEAT, so the noise can be tiled.
    for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
      gl.texParameteri(gl.TEXTURE_2D, filter, gl.NEAREST);
    }
    return this.#noise;
  }

  /**
   * Binds the map's depths under a second name, with comparison off, next to the noise.
   */
  #softly(define: string, sampler: string, texture: WebGLTexture): ShadowBinding['soft'] {
    return { define, sampler, value: { texture, sampler: this.#nearestDepth }, noise: this.#blueNoise };
  }

  sun({ light, viewProjection, texelSize, casters }: SunShadowPlan): ShadowBinding {
    const { gl } = this.context;
    const map = (this.#sun ??= this.#createMap(SUN_SHADOW_SIZE));
    const [solid, glass] = splitGlass(casters);
    const layer = glass.length > 0 ? this.depth.glassTarget('shadow-glass', SUN_SHADOW_SIZE) : null;
    // The texture and the glass layer are part of the print, so a newly made one is drawn even if
    // the scene stood still. Softness and bias are not: they change uniforms, never the map.
    const print = this.#sunPrint.begin().object(map.texture).object(layer).numbers(viewProjection);
    const kept = print.casters(solid).casters(glass, true).same();
    if (!kept) {
      gl.bindFramebuffer(gl.FRAMEBUFFER, map.framebuffers[0]!);
      gl.viewport(0, 0, SUN_SHADOW_SIZE, SUN_SHADOW_SIZE);
      this.depth.beginShadow();
      this.depth.draw(solid, viewProjection);
      this.depth.endShadow();
      if (layer) this.depth.drawGlass(layer, () => this.depth.draw(glass, viewProjection, { filter: true }));
    }
    const softness = shadowSoftnessOf(light);
    const texel = 1 / SUN_SHADOW_SIZE;
    // Length of the third row of the column-major matrix: how much clip depth changes for one unit
    // in the world. For a flat view 100 units deep it is 0.02, and 2 / 0.02 below gives back the
    // 100 units.
    const depthPerUnit = Math.hypot(viewProjection[2]!, viewProjection[6]!, viewProjection[10]!);
    return {
      define: 'SHADOW',
      sampler: 'uShadowMap',
      texture: map.texture,
      uniforms: {
        uShadowMatrix: multiplyMat4(new Float32Array(16), CLIP_TO_MAP, viewProjection),
        uShadowTexel: texel,
        uShadowBias: texelSize * 1.5,
        ...(softness > 0 && { uShadowSoft: [softness * SOFT_SHADOW_SPREAD, 2 / depthPerUnit, texel / texelSize] }),
      },
      soft: softness > 0 ? this.#softly('SHADOW_SOFT', 'uShadowDepth', map.texture) : null,
      glass: layer && { define: 'SHADOW_GLASS', sampler: 'uShadowGlass', texture: layer.texture! },
      kept,
    };
  }

  /** Up to four lights share one map, a quarter each. */
  spots(plans: readonly SpotShadowPlan[]): ShadowBinding {
    const { gl } = this.context;
    const map = (this.#spots ??= this.#createMap(SPOT_SHADOW_SIZE));
    const parts = plans.map((plan) => ({ plan, split: splitGlass(plan.casters) }));
    const hasGlass = parts.some(({ split: [, glass] }) => glass.length > 0);
    const layer = hasGlass ? this.depth.glassTarget('spot-shadow-glass', SPOT_SHADOW_SIZE) : null;
    const print = this.#spotPrint.begin().object(map.texture).object(layer).number(plans.length);
    for (const { plan, split } of parts) {
      // The tile belongs in the print: the same light moved to another quarter has to be drawn
      // there.
      print.number(plan.tile).numbers(plan.viewProjection).casters(split[0]).casters(split[1], true);
    }
    const kept = print.same();
    // Lower left corner of a tile. With size 512, tile 1 starts at 512, 0, tile 2 at 0, 512 and
    // tile 3 at 512, 512.
    const place = (tile: number, size: number) => [(tile % 2) * size, Math.floor(tile / 2) * size] as const;
    if (!kept) {
      gl.bindFramebuffer(gl.FRAMEBUFFER, map.framebuffers[0]!);
      gl.viewport(0, 0, SPOT_SHADOW_SIZE, SPOT_SHADOW_SIZE);
      this.depth.beginShadow();
      for (const { plan, split } of parts) {
        // Triangles are clipped to the view volume, which ends up as this viewport, so no light
        // draws into another's quarter.
        gl.viewport(...place(plan.tile, TILE_SIZE), TILE_SIZE, TILE_SIZE);
        this.depth.draw(split[0], plan.viewProjection);
      }
      this.depth.endShadow();
      if (layer) {
        this.depth.drawGlass(layer, (size) => {
          for (const { plan, split } of parts) {
            if (split[1].length === 0) continue;
            // The glass layer may have a size of its own, so its quarters are cut from the size
            // the callback receives.
            gl.viewport(...place(plan.tile, size / 2), size / 2, size / 2);
            this.depth.draw(split[1], plan.viewProjection, { filter: true });
          }
        });
      }
    }
    // One soft light switches the soft shader on for all of them; the hard ones then carry
    // softness 0 in their slot.
    const isSoft = plans.some(({ light }) => spotSoftness(light) !== 0);
    return {
      define: 'SPOT_SHADOWS',
      sampler: 'uSpotShadowMap',
      texture: map.texture,
      uniforms: spotUniforms(plans, isSoft),
      soft: isSoft ? this.#softly('SPOT_SHADOWS_SOFT', 'uSpotShadowDepth', map.texture) : null,
      glass: layer && { define: 'SPOT_SHADOWS_GLASS', sampler: 'uSpotShadowGlass', texture: layer.texture! },
      kept,
    };
  }

  /**
   * Takes the casters of each side unsplit and has no glass layer.
   */
  point({ light, faces, near, far, texelAngle }: PointShadowPlan): ShadowBinding {
    const { gl } = this.context;
    const map = (this.#point ??= this.#createMap(POINT_SHADOW_SIZE, true));
    const print = this.#pointPrint.begin().object(map.texture).number(faces.length);
    for (const { viewProjection, casters } of faces) print.numbers(viewProjection).casters(casters);
    const kept = print.same();
    if (!kept) {
      // Side i is drawn into framebuffer i, so the plan must list its faces in GL's cube order.
      // beginShadow() runs for each side after its bind, endShadow() once after the last.
      faces.forEach(({ viewProjection, casters }, i) => {
        gl.bindFramebuffer(gl.FRAMEBUFFER, map.framebuffers[i]!);
        gl.viewport(0, 0, POINT_SHADOW_SIZE, POINT_SHADOW_SIZE);
        this.depth.beginShadow();
        this.depth.draw(casters, viewProjection);
      });
      this.depth.endShadow();
    }
    const softness = shadowSoftnessOf(light);
    return {
      define: 'POINT_SHADOW',
      sampler: 'uPointShadowMap',
      texture: map.texture,
      uniforms: {
        uPointShadowNearFar: [near, far],
        uPointShadowTexel: texelAngle,
        uPointShadowBias: texelAngle * 1.5,
        ...(softness > 0 && { uPointShadowSoft: softness * SOFT_SHADOW_SPREAD }),
      },
      soft: softness > 0 ? this.#softly('POINT_SHADOW_SOFT', 'uPointShadowDepth', map.texture) : null,
      glass: null,
      kept,
    };
  }
}

/**
 * Packs the values of up to four lights into fixed arrays. Slots go by tile and not by place in
 * the list, and slots without a light stay 0.
 */
function spotUniforms(plans: readonly SpotShadowPlan[], isSoft: boolean): Record<string, Float32Array | number> {
  const texel = 1 / SPOT_SHADOW_SIZE;
  const matrices = new Float32Array(64);
  const [tiles, soft, shapes] = [new Float32Array(16), new Float32Array(16), new Float32Array(16)];
  const bias = new Float32Array(4);
  for (const { light, tile, viewProjection, texelAngle, near, far } of plans) {
    const [column, row] = [tile % 2, Math.floor(tile / 2)];
    // Column-major matrix that takes clip space to the tile's part of the map and depth to 0..1.
    // For tile 3, x from -1 to 1 becomes 0.25 * x + 0.75, so 0.5 to 1.
    const toTile = [0.25, 0, 0, 0, 0, 0.25, 0, 0, 0, 0, 0.5, 0, column * 0.5 + 0.25, row * 0.5 + 0.25, 0.5, 1];
    matrices.set(multiplyMat4(new Float32Array(16), toTile, viewProjection), tile * 16);
    // Edges of the tile as least x, least y, greatest x, greatest y: 0.5, 0, 1, 0.5 for tile 1.
    tiles.set([column * 0.5, row * 0.5, column * 0.5 + 0.5, row * 0.5 + 0.5], tile * 4);
    soft.set([spotSoftness(light), near, far, texel / texelAngle], tile * 4);
    shapes.set(rectShadowShape(light, viewProjection), tile * 4);
    bias[tile] = texelAngle * 1.5;
  }
  return {
    uSpotShadowMatrix: matrices,
    uSpotShadowTile: tiles,
    uSpotShadowBias: bias,
    uSpotShadowTexel: texel,
    ...(isSoft && { uSpotShadowSoft: soft, uSpotShadowShape: shapes }),
  };
}
