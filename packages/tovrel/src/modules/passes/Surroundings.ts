/*
 * Turns a picture that wraps all around the scene into light and into a background. For an HDR
 * picture, environment() uploads the pixels with mipmaps, filters them into one level for each
 * step of roughness, sums them up as nine coefficients for each colour, and keeps the lot until
 * the texture's version changes. background() draws one full-screen pass that finds the direction
 * seen through each pixel and reads the picture there. It takes HDR pictures from the same kept
 * set, and other textures straight from the context's resources.
 */
import { COLOR_CHUNK, EQUIRECT_CHUNK, PRECISION } from '../../shaders/chunks';
import { FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import type { ShaderSources } from '../../shaders/assembleShader';
import { TONE_CHUNK } from '../../shaders/toneMapping';
import type { FrameRecord } from '../../core/frame/FrameRecord';
import type { GlContext } from '../../core/gpu/GlContext';
import { GpuCopies } from '../../core/gpu/GpuCopies';
import type { EnvironmentMaps, PictureLook } from '../../core/gpu/passModules';
import { SCRATCH_TEXTURE_UNIT } from '../../core/gpu/renderTargets';
import { toHalfFloats } from '../../core/gpu/toHalfFloats';
import { invertMat4, setIdentityMat4 } from '../../core/math';
import type { RawPixels, Texture } from '../../core/materials';

/**
 * What is kept for a texture: the upload itself, which the sharp background reads, and the version
 * it was made from.
 */
interface Maps extends EnvironmentMaps {
  source: WebGLTexture;
  version: number;
}

/**
 * Levels run from 0 to 5, so level 2 stands for roughness 2 / 5 = 0.4.
 */
const LARGEST_LEVEL = 5;
/**
 * Halves with each level, from 512 by 256 down to 16 by 8.
 */
const PREFILTERED_WIDTH = 512;

/**
 * Averages the light around a direction with 192 samples spread by the GGX distribution, taking
 * the view to be along the normal. Samples are evenly spaced in angle, with the reversed bits of
 * their index as second coordinate, which gives the same even pattern for every pixel and no
 * random noise. Each counts by its cosine to the normal, and those below the surface are left out.
 * Roughness 0 has a single mirror direction, so it is a plain copy.
 */
const PREFILTER: ShaderSources = [
  FULLSCREEN_VERTEX,
  `${PRECISION}
${EQUIRECT_CHUNK}
in vec2 vUv;
uniform sampler2D uSource;
uniform float uSourceTexels;
uniform float uRoughness;
uniform float uCopyLod;
out vec4 fragColor;
const float PI = 3.14159265359;
const int SAMPLES = 192;
float reversedBits(uint i) {
  i = (i << 16) | (i >> 16);
  i = ((i & 0x55555555u) << 1) | ((i & 0xAAAAAAAAu) >> 1);
  i = ((i & 0x33333333u) << 2) | ((i & 0xCCCCCCCCu) >> 2);
  i = ((i & 0x0F0F0F0Fu) << 4) | ((i & 0xF0F0F0F0u) >> 4);
  i = ((i & 0x00FF00FFu) << 8) | ((i & 0xFF00FF00u) >> 8);
  return float(i) * 2.3283064365386963e-10;
}
void main() {
  vec3 n = equirectDirection(vUv);
  if (uRoughness == 0.0) {
    fragColor = vec4(textureLod(uSource, equirectUv(n), uCopyLod).rgb, 1.0);
    return;
  }
  float a2 = pow(uRoughness, 4.0);
  vec3 t = normalize(cross(abs(n.y) < 0.999 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0), n));
  vec3 b = cross(n, t);
  vec3 sum = vec3(0.0);
  float weight = 0.0;
  for (int i = 0; i < SAMPLES; i++) {
    float phi = 2.0 * PI * float(i) / float(SAMPLES);
    float y = reversedBits(uint(i));
    float cosine = sqrt((1.0 - y) / (1.0 + (a2 - 1.0) * y));
    float sine = sqrt(max(1.0 - cosine * cosine, 0.0));
    vec3 h = t * sine * cos(phi) + b * sine * sin(phi) + n * cosine;
    vec3 l = 2.0 * dot(n, h) * h - n;
    float NoL = dot(n, l);
    if (NoL <= 0.0) continue;
    float f = (cosine * a2 - cosine) * cosine + 1.0;
    float pdf = a2 / (PI * f * f) * 0.25;
    // Rare directions stand for much of the picture: they read its smaller levels.
    float lod = max(0.5 * log2(1.0 / (float(SAMPLES) * pdf * 4.0 * PI / uSourceTexels)) + 1.0, 0.0);
    sum += textureLod(uSource, equirectUv(l), lod).rgb * NoL;
    weight += NoL;
  }
  fragColor = vec4(sum / max(weight, 0.0001), 1.0);
}
`,
];

/**
 * Carries the pixel back to the far plane, and its direction from the camera picks the spot in the
 * picture. Tone mapping is for HDR pictures alone.
 */
const BACKGROUND: ShaderSources = [
  FULLSCREEN_VERTEX,
  `${PRECISION}
${COLOR_CHUNK}
${EQUIRECT_CHUNK}
${TONE_CHUNK}
in vec2 vUv;
uniform sampler2D uBackground;
uniform float uLod;
uniform float uIntensity;
uniform float uHdr;
uniform mat4 uInverseViewProjection;
uniform vec3 uCameraPosition;
out vec4 fragColor;
void main() {
  vec4 far = uInverseViewProjection * vec4(vUv * 2.0 - 1.0, 1.0, 1.0);
  vec3 d = normalize(far.xyz / far.w - uCameraPosition);
  vec3 c = textureLod(uBackground, equirectUv(d), uLod).rgb * uIntensity;
  if (uHdr > 0.5) c = toneMap(c);
  fragColor = outputColor(c, 1.0, 1.0);
}
`,
];

/** The light that comes from all around, as nine numbers for each colour: enough for what matt surfaces show of it. */
export function projectIrradianceSH({ data, width, height }: RawPixels): Float32Array {
  // Reads roughly 128 by 64 spots however large the picture is: at 1024 by 512 it takes every 8th
  // column and row. Smaller pictures are read whole, since a step can't fall below 1.
  const [stepX, stepY] = [Math.max(1, Math.floor(width / 128)), Math.max(1, Math.floor(height / 64))];
  const area = ((2 * Math.PI * stepX) / width) * ((Math.PI * stepY) / height);
  const sums = new Float64Array(27);
  for (let row = 0; row < height; row += stepY) {
    const theta = ((row + 0.5 * stepY) / height) * Math.PI;
    // Rows near the poles cover less of the sphere, which the sine makes up for. Without it, the
    // sky straight above and below would count far too much.
    const weight = area * Math.sin(theta);
    for (let column = 0; column < width; column += stepX) {
      const phi = ((column + 0.5 * stepX) / width - 0.5) * 2 * Math.PI;
      const x = Math.cos(phi) * Math.sin(theta);
      const y = Math.cos(theta);
      const z = Math.sin(phi) * Math.sin(theta);
      // The first nine spherical harmonics without their constant factors, which are applied at
      // the end.
      const basis = [1, y, z, x, x * y, y * z, 3 * z * z - 1, x * z, x * x - y * y];
      const pixel = (row * width + column) * 4;
      // Sums lie colour by colour within each function: k = 14 is function 4, x * y, in blue.
      // Pixels are four numbers apart and the fourth, alpha, is never read.
      for (let k = 0; k < 27; k++) sums[k]! += data[pixel + (k % 3)]! * basis[Math.floor(k / 3)]! * weight;
    }
  }
  // Squared below, once for measuring the light and once for evaluating it, so a reader can use
  // the plain polynomials.
  const strength = [0.282095, 0.488603, 0.488603, 0.488603, 1.092548, 1.092548, 0.315392, 1.092548, 0.546274];
  // How much of each band is left after matt reflection, already divided by pi. An even light of 1
  // sums to 4 * pi, and 12.566 * 0.282095 ** 2 * 1 gives back 1.
  const spread = [1, 2 / 3, 2 / 3, 2 / 3, 0.25, 0.25, 0.25, 0.25, 0.25];
  return Float32Array.from(sums, (sum, k) => {
    const band = Math.floor(k / 3);
    return sum * strength[band]! ** 2 * spread[band]!;
  });
}

/** Pictures of everything around: as light, and as what is seen behind all things. */
export class Surroundings {
  /**
   * Keyed by the scene's texture, with #free() to delete both GPU textures of an entry.
   */
  readonly #maps = new GpuCopies<Maps>((maps) => this.#free(maps));

  constructor(readonly context: GlContext) {}

  reset(): void {
    this.#maps.reset();
  }

  environment(texture: Texture): Maps | null {
    // Filtering draws into half float levels, so without float targets there is no environment,
    // and callers must be ready for null.
    if (!texture.isHDR || !this.context.targets.float) return null;
    const known = this.#maps.get(texture);
    // The costly work below is done once for each version of a texture.
    if (known?.version === texture.version) return known;
    const image = texture.image as RawPixels;
    const source = this.#createTexture(image.width, image.height, image);
    const prefiltered = this.#prefilter(source, image);
    const maps = {
      source,
      prefiltered,
      maxLod: LARGEST_LEVEL,
      sh: projectIrradianceSH(image),
      version: texture.version,
    };
    this.#maps.set(texture, maps, texture);
    return maps;
  }

  #free({ source, prefiltered }: Maps): void {
    for (const texture of [source, prefiltered]) this.context.gl.deleteTexture(texture);
  }

  #createTexture(width: number, height: number, image?: RawPixels): WebGLTexture {
    const { gl } = this.context;
    const texture = gl.createTexture();
    // An image gets its full chain, 11 levels at a width of 1024. Without one, the texture gets
    // just the six levels that #prefilter() draws.
    const levels = image ? Math.floor(Math.log2(Math.max(width, height))) + 1 : LARGEST_LEVEL + 1;
    gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.texStorage2D(gl.TEXTURE_2D, levels, gl.RGBA16F, width, height);
    if (image) {
      gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
      const data = toHalfFloats(image.data as Float32Array);
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, width, height, gl.RGBA, gl.FLOAT, data);
      // Must be done before #prefilter(), whose rough samples read the smaller levels.
      gl.generateMipmap(gl.TEXTURE_2D);
    }
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
    // Left and right edge are the same meridian, so sampling runs on across it. Top and bottom are
    // the poles and must not blend into each other.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.REPEAT);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
    return texture;
  }

  /** A level for each roughness: what surfaces see of the picture that are no mirrors. */
  #prefilter(source: WebGLTexture, { width, height }: RawPixels): WebGLTexture {
    const { gl, programs } = this.context;
    const texture = this.#createTexture(PREFILTERED_WIDTH, PREFILTERED_WIDTH / 2);
    const framebuffer = gl.createFramebuffer();
    const program = programs.ready('prefilter', [], PREFILTER);
    programs.fullscreenPasses(() => {
      gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
      programs.use(program);
      program.set('uSource', source);
      program.set('uSourceTexels', width * height);
      for (let level = 0; level <= LARGEST_LEVEL; level++) {
        const size = PREFILTERED_WIDTH >> level;
        gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, level);
        gl.viewport(0, 0, size, size / 2);
        program.set('uRoughness', level / LARGEST_LEVEL);
        // Used at roughness 0 only. A source 2048 wide is copied into 512 from level log2(4) = 2,
        // so that no pixels are skipped; a source narrower than the target stays at level 0.
        program.set('uCopyLod', Math.max(0, Math.log2(width / size)));
        programs.drawFullscreen();
      }
      gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    });
    gl.deleteFramebuffer(framebuffer);
    return texture;
  }

  /** Draws into what is bound. */
  background(frame: FrameRecord, texture: Texture, { exposure, toneMapping, linear }: PictureLook): void {
    const { programs, resources } = this.context;
    const maps = texture.isHDR ? this.environment(texture) : null;
    // An HDR picture without float targets draws no background at all.
    if (texture.isHDR && !maps) return;
    const program = programs.ready('background', linear ? ['LINEAR_OUTPUT'] : [], BACKGROUND);
    const blur = Math.min(1, Math.max(0, frame.backgroundBlur));
    // Without blur the full upload is shown, as the filtered copy is only 512 wide.
    const picture = maps ? (blur > 0 ? maps.prefiltered : maps.source) : resources.texture(texture);
    const inverse = new Float32Array(16);
    programs.fullscreenPasses(() => {
      programs.use(program);
      program.set('uBackground', picture);
      // Blur 0.5 reads an HDR picture at level 2.5, a mix of two levels. Other textures use their
      // own mipmaps, up to level 6.
      program.set('uLod', blur * (maps ? LARGEST_LEVEL : 6));
      // The intensity belongs to the scene's light, so it applies only if this very texture is
      // also the environment.
      program.set('uIntensity', maps && frame.environment === texture ? frame.environmentIntensity : 1);
      program.set('uHdr', maps ? 1 : 0);
      program.set('uExposure', exposure);
      program.set('uToneMapping', toneMapping);
      // A matrix that can't be inverted falls back to the identity, so the uniform always gets a
      // full matrix.
      program.set(
        'uInverseViewProjection',
        invertMat4(inverse, frame.camera.viewProjection) ?? setIdentityMat4(inverse),
      );
      program.set('uCameraPosition', frame.camera.position);
      programs.drawFullscreen();
    });
  }
}
