/*
 * Compiles and links shader programs for one context and keeps them by name and defines, so that
 * asking again for the same pair gives the same object. Compiling starts in `get`; the outcome is
 * read in `#finish`, which runs at once where the context cannot compile in the background, and
 * otherwise when `finish`, `ready` or `isReady` gets to it. Until then a program's setters do
 * nothing. Finishing builds them from the active uniforms, and a fault is either recorded in
 * `failed` or thrown. Draws without vertex data go through the same `BoundState` as the programs.
 */
import {
  assembleShader,
  shaderSets,
  type DrawKind,
  type HookSource,
  type ShaderSources,
} from '../../shaders/assembleShader';
import { BoundState } from './BoundState';
import {
  createPlainSetter,
  createSamplerSetter,
  forgetTextureBindings,
  remembering,
  samplerTarget,
  type UniformData,
  type UniformSetter,
} from './uniformSetters';

/** Textures that one draw can read; the next unit is for filling them. */
const TEXTURE_LIMIT = 15;
const COMPLETION_STATUS = 0x91b1;

/**
 * Read the setters from the object at each use: finishing replaces `set`, `model` and
 * `normalMatrix`, so one taken out earlier goes on doing nothing.
 */
export interface Program {
  readonly program: WebGLProgram;
  readonly key: string;
  /** The frame, and the pass, for which the uniforms are set that all its draws share. */
  frame: number;
  run: number;
  /** Whether the uniforms of the highlight say more than "nothing". */
  highlighted: boolean;
  ready: boolean;
  /** Does nothing for a name that the program does not use. */
  set: (name: string, value: UniformData | undefined) => void;
  model: UniformSetter;
  normalMatrix: UniformSetter;
  /** Why it cannot be used: `tooManyTextures`, or a fault in a hook. */
  failed: string | null;
  tooManyTextures: boolean;
}

interface Entry extends Program {
  shaders: WebGLShader[];
  readonly sources: ShaderSources;
  readonly hooked: boolean;
}

const nothing: UniformSetter = () => {};

function numberedSource(source: string): string {
  return source
    .split('\n')
    .map((line, i) => `${String(i + 1).padStart(4)}  ${line}`)
    .join('\n');
}

/** The programs of a context, one for each name and list of defines. They are compiled in the background if it can. */
export class ProgramCache {
  readonly #entries = new Map<string, Entry>();
  readonly #bound: BoundState;
  #parallel: unknown;
  #emptyArray: WebGLVertexArrayObject | null = null;

  constructor(readonly gl: WebGL2RenderingContext) {
    this.#bound = BoundState.of(gl);
    this.#parallel = gl.getExtension('KHR_parallel_shader_compile');
  }

  get count(): number {
    return this.#entries.size;
  }
  /**
   * Only counts: a program that is complete but not finished stays unfinished. Without the
   * extension this is 0.
   */
  get compiling(): number {
    return [...this.#entries.values()].filter((entry) => !entry.ready && !this.#isComplete(entry)).length;
  }

  /** Makes the program when there is none yet. It may still be compiling. */
  get(name: string, defines: readonly string[], sources?: ShaderSources, hook?: HookSource | null): Program {
    // Neither the sources nor the hook are part of the key, so different ones need a different
    // name or different defines; otherwise the program made first comes back. 'mesh' with the
    // defines A and B gives 'mesh|A,B', and B before A would be another program.
    const key = `${name}|${defines.join(',')}`;
    const known = this.#entries.get(key);
    if (known) return known;
    const texts = assembleShader(sources ?? shaderSets[name as DrawKind], defines, hook);
    const entry = this.#compile(key, texts, Boolean(hook));
    this.#entries.set(key, entry);
    if (!this.#parallel) this.#finish(entry);
    return entry;
  }

  /** The same, waiting for it. */
  ready(name: string, defines: readonly string[], sources?: ShaderSources, hook?: HookSource | null): Program {
    return this.finish(this.get(name, defines, sources, hook));
  }
  /**
   * Waits if it must, since asking for the link status blocks until the driver is done. The
   * program has to come from this cache: the cast relies on its shaders and sources.
   */
  finish(program: Program): Program {
    if (!program.ready) this.#finish(program as Entry);
    return program;
  }

  /**
   * Never waits for a compilation in the background, but does finish a program that turns out to
   * be complete, so this call can throw what `#finish` throws.
   */
  isReady(program: Program): boolean {
    if (program.ready) return true;
    if (!this.#isComplete(program)) return false;
    this.#finish(program as Entry);
    return true;
  }
  /**
   * Without the extension there is no way to ask without waiting, so everything counts as
   * complete.
   */
  #isComplete({ program }: Program): boolean {
    return !this.#parallel || Boolean(this.gl.getProgramParameter(program, COMPLETION_STATUS));
  }

  /**
   * The first source is the vertex shader, the other the fragment shader. No status is asked for
   * here, because the answer would hold up the caller until the compiler is done.
   */
  #compile(key: string, sources: ShaderSources, hooked: boolean): Entry {
    const { gl } = this;
    const program = gl.createProgram();
    const shaders = sources.map((source, i) => {
      const shader = gl.createShader(i === 0 ? gl.VERTEX_SHADER : gl.FRAGMENT_SHADER)!;
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(program, shader);
      return shader;
    });
    gl.linkProgram(program);
    return {
      program,
      key,
      frame: -1,
      run: -1,
      highlighted: true,
      ready: false,
      set: () => {},
      model: nothing,
      normalMatrix: nothing,
      failed: null,
      tooManyTextures: false,
      shaders,
      sources,
      hooked,
    };
  }

  #finish(entry: Entry): void {
    const { gl } = this;
    entry.ready = true;
    // On a lost context this is false without any fault in the shader. Nothing is reported then,
    // and the program keeps its empty setters.
    const linked = Boolean(gl.getProgramParameter(entry.program, gl.LINK_STATUS));
    if (!linked && !gl.isContextLost()) this.#explainFailure(entry);
    // Has to follow the explanation, which reads the logs of the shaders. They are still attached,
    // so the context frees them only along with the program.
    for (const shader of entry.shaders) gl.deleteShader(shader);
    entry.shaders = [];
    if (linked) this.#readUniforms(entry);
  }

  #explainFailure(entry: Entry): void {
    const { gl } = this;
    const { key, shaders, sources } = entry;
    const broken = shaders.filter((shader) => !gl.getShaderParameter(shader, gl.COMPILE_STATUS));
    const log = gl.getProgramInfoLog(entry.program) || 'failed to link';
    // A mesh program whose shaders all compile but do not link is taken to have too many textures.
    // This comes before the test for hooks, so it holds for hooked meshes too.
    if (broken.length === 0 && key.startsWith('mesh|')) {
      entry.failed = log;
      entry.tooManyTextures = true;
    } else if (entry.hooked) {
      // With no broken shader the joined text is empty, and the log of the linking stands in for
      // it.
      entry.failed = broken.map((shader) => gl.getShaderInfoLog(shader) ?? '').join('\n') || log;
    } else if (broken[0]) {
      const stage = shaders.indexOf(broken[0]);
      const what = `${stage === 0 ? 'vertex' : 'fragment'} shader '${key}'`;
      const source = numberedSource(sources[stage]!);
      throw new Error(`tovrel2: ${what} failed to compile:\n${gl.getShaderInfoLog(broken[0])}\n${source}`);
    } else {
      throw new Error(`tovrel2: shader program '${key}' failed to link: ${log}`);
    }
  }

  #readUniforms(entry: Entry): void {
    const { gl } = this;
    const { program, key } = entry;
    const setters = new Map<string, UniformSetter>();
    let units = 0;
    const count = gl.getProgramParameter(program, gl.ACTIVE_UNIFORMS) as number;
    for (let i = 0; i < count; i++) {
      const { name: listed, type, size } = gl.getActiveUniform(program, i)!;
      // Arrays are listed as `name[0]`, but callers set them by the bare name.
      const name = listed.replace(/\[0\]$/, '');
      const location = gl.getUniformLocation(program, name);
      // Uniforms inside a uniform block are listed too, but have no location.
      if (!location) continue;
      const target = samplerTarget(gl, type);
      if (target !== undefined) {
        if (size > 1) {
          throw new Error(`tovrel2: shader '${key}' has an array of samplers ('${name}'), which nothing binds`);
        }
        // Each sampler keeps its unit for good: the first one listed gets 0, the next 1, and so
        // on. Other uniforms take none.
        setters.set(name, createSamplerSetter(gl, location, units, target));
        units += 1;
        continue;
      }
      const plain = createPlainSetter(gl, location, type);
      if (!plain) {
        const shown = `0x${type.toString(16)}`;
        throw new Error(`tovrel2: shader '${key}' has uniform '${name}' of a type nothing sets (${shown})`);
      }
      // The place of a thing changes with every draw: to compare it first would only cost time.
      setters.set(name, name === 'uModel' ? plain : remembering(plain));
    }
    // Fifteen samplers fill the units 0 to 14. A sixteenth would get unit 15, the one that is kept
    // for filling textures.
    if (units > TEXTURE_LIMIT) this.#refuseTextures(entry, units);
    entry.set = (name, value) => setters.get(name)?.(value);
    entry.model = setters.get('uModel') ?? nothing;
    entry.normalMatrix = setters.get('uNormalMatrix') ?? nothing;
  }

  /**
   * Meshes and hooked programs are marked as failed, so that the caller can react; others throw.
   * Only for a mesh is `tooManyTextures` set: a hooked program of another kind gets just the text.
   */
  #refuseTextures(entry: Entry, units: number): void {
    const text = `shader '${entry.key}' samples ${units} textures, more than the ${TEXTURE_LIMIT} a draw can have`;
    const mesh = entry.key.startsWith('mesh|');
    if (!mesh && !entry.hooked) throw new Error(`tovrel2: ${text}`);
    entry.failed = entry.hooked ? `${text} - give its hooks fewer texture uniforms` : text;
    entry.tooManyTextures = mesh;
  }

  use(program: Program): void {
    this.#bound.useProgram(program.program);
  }

  /** Vertices that the shader makes out of their numbers. */
  drawEmpty(mode: number, count: number): void {
    // WebGL 2 can draw with no attribute enabled. An array of its own keeps those of other vertex
    // arrays out of the draw.
    this.#emptyArray ??= this.gl.createVertexArray();
    this.#bound.bindVertexArray(this.#emptyArray);
    this.gl.drawArrays(mode, 0, count);
  }
  drawFullscreen(): void {
    this.drawEmpty(this.gl.TRIANGLES, 3);
  }
  /** Nothing but colours counts while the passes run. */
  fullscreenPasses(run: () => void): void {
    const { gl } = this;
    for (const capability of [gl.DEPTH_TEST, gl.CULL_FACE, gl.BLEND]) gl.disable(capability);
    gl.depthMask(false);
    run();
    // A pass may have turned blending on. Afterwards depth test and depth writes are on, blending
    // and culling off, whatever they were before.
    gl.disable(gl.BLEND);
    gl.depthMask(true);
    gl.enable(gl.DEPTH_TEST);
    this.#bound.bindVertexArray(null);
  }

  /** The context was lost, and everything on it with it. */
  reset(): void {
    // Nothing is deleted, as the objects went with the context. Programs handed out earlier are
    // dead, and have to be asked for again.
    this.#entries.clear();
    this.#emptyArray = null;
    this.#bound.forget();
    forgetTextureBindings(this.gl);
    // Extensions have to be asked for again once a context is restored.
    this.#parallel = this.gl.getExtension('KHR_parallel_shader_compile');
  }
  dispose(): void {
    for (const { program } of this.#entries.values()) this.gl.deleteProgram(program);
    this.#entries.clear();
    if (this.#emptyArray) {
      // Forgotten before it is deleted, so that `BoundState` does not go on counting it as bound.
      this.#bound.forget(this.#emptyArray);
      this.gl.deleteVertexArray(this.#emptyArray);
      this.#emptyArray = null;
    }
  }
}
