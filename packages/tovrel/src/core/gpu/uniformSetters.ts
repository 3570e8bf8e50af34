/**
 * Turns uniform values into WebGL calls and leaves out those that would change nothing.
 * samplerTarget tells samplers from other uniforms; after that createSamplerSetter or
 * createPlainSetter gives a function tied to one location, and `remembering` can wrap one that
 * sends numbers or lists. The program that owns the location must be in use when a setter runs.
 * All sampler setters of a context share one record of what is bound, so code that binds textures
 * by other ways has to call forgetTextureBindings afterwards.
 */
export type UniformData =
  | number
  | boolean
  | ArrayLike<number>
  | WebGLTexture
  | { texture: WebGLTexture; sampler: WebGLSampler }
  | null;
export type UniformSetter = (value: UniformData | undefined) => void;

/**
 * Textures are kept by unit and target together, samplers by unit alone, because a sampler object
 * holds for a whole unit.
 */
interface Bindings {
  textures: Map<number, WebGLTexture | null>;
  samplers: Map<number, WebGLSampler | null>;
}
/**
 * Weak, so the record doesn't keep a discarded context alive.
 */
const bindingsOf = new WeakMap<WebGL2RenderingContext, Bindings>();

/** The context was lost, or others have bound textures. */
export function forgetTextureBindings(gl: WebGL2RenderingContext): void {
  bindingsOf.delete(gl);
}

/** What a sampler of a type reads from, or undefined for a uniform that is no sampler. */
export function samplerTarget(gl: WebGL2RenderingContext, type: number): number | undefined {
  const { TEXTURE_2D: flat, TEXTURE_CUBE_MAP: cube, TEXTURE_3D: solid, TEXTURE_2D_ARRAY: array } = gl;
  const targets: [number, readonly number[]][] = [
    [flat, [gl.SAMPLER_2D, gl.SAMPLER_2D_SHADOW, gl.INT_SAMPLER_2D, gl.UNSIGNED_INT_SAMPLER_2D]],
    [cube, [gl.SAMPLER_CUBE, gl.SAMPLER_CUBE_SHADOW, gl.INT_SAMPLER_CUBE, gl.UNSIGNED_INT_SAMPLER_CUBE]],
    [solid, [gl.SAMPLER_3D, gl.INT_SAMPLER_3D, gl.UNSIGNED_INT_SAMPLER_3D]],
    [
      array,
      [gl.SAMPLER_2D_ARRAY, gl.SAMPLER_2D_ARRAY_SHADOW, gl.INT_SAMPLER_2D_ARRAY, gl.UNSIGNED_INT_SAMPLER_2D_ARRAY],
    ],
  ];
  return targets.find(([, types]) => types.includes(type))?.[0];
}

/** Binds a texture, or a texture and how it is read, to a unit of its own. */
export function createSamplerSetter(
  gl: WebGL2RenderingContext,
  location: WebGLUniformLocation,
  unit: number,
  target: number,
): UniformSetter {
  // A program keeps its uniform values, so the unit is sent once per setter. After linking the
  // program again, new setters are needed.
  let unitIsSet = false;
  return (value) => {
    if (!unitIsSet) gl.uniform1i(location, unit);
    unitIsSet = true;
    const pair = typeof value === 'object' && value !== null && 'sampler' in value ? value : null;
    const texture = pair ? pair.texture : ((value ?? null) as WebGLTexture | null);
    const sampler = pair?.sampler ?? null;
    const bindings = bindingsOf.get(gl) ?? { textures: new Map(), samplers: new Map() };
    bindingsOf.set(gl, bindings);
    // One number for unit and target. Targets are below 65536, so no two pairs meet: unit 2 with
    // TEXTURE_2D (3553) gives 134625.
    const place = unit * 65536 + target;
    // A place not yet seen gives undefined, which differs from null too, so a first null still
    // unbinds what might be there.
    if (bindings.textures.get(place) !== texture) {
      gl.activeTexture(gl.TEXTURE0 + unit);
      gl.bindTexture(target, texture);
      bindings.textures.set(place, texture);
    }
    // A sampler object overrules the texture's own filter and wrap, so a texture that comes
    // without one must clear what an earlier pair left on the unit.
    if ((bindings.samplers.get(unit) ?? null) !== sampler) {
      gl.bindSampler(unit, sampler);
      bindings.samplers.set(unit, sampler);
    }
  };
}

/** The call that sends a uniform of a type, or undefined when there is none. */
export function createPlainSetter(
  gl: WebGL2RenderingContext,
  location: WebGLUniformLocation,
  type: number,
): UniformSetter | undefined {
  type Send = (values: Float32List & Int32List & Uint32List) => void;
  const list =
    (send: Send): UniformSetter =>
    (value) =>
      send(value as Float32List & Int32List & Uint32List);
  // Takes a single number or a list, as the uniform may be an array. Booleans are sent as 1 or 0.
  const one = (single: (value: number) => void, send: Send): UniformSetter => {
    const many = list(send);
    return (value) => (typeof value === 'number' || typeof value === 'boolean' ? single(Number(value)) : many(value));
  };
  // Matrices are sent untransposed, so their values must be column by column.
  const setters: Record<number, UniformSetter> = {
    [gl.FLOAT]: one(
      (value) => gl.uniform1f(location, value),
      (values) => gl.uniform1fv(location, values),
    ),
    [gl.FLOAT_VEC2]: list((values) => gl.uniform2fv(location, values)),
    [gl.FLOAT_VEC3]: list((values) => gl.uniform3fv(location, values)),
    [gl.FLOAT_VEC4]: list((values) => gl.uniform4fv(location, values)),
    [gl.UNSIGNED_INT]: one(
      (value) => gl.uniform1ui(location, value),
      (values) => gl.uniform1uiv(location, values),
    ),
    [gl.UNSIGNED_INT_VEC2]: list((values) => gl.uniform2uiv(location, values)),
    [gl.UNSIGNED_INT_VEC3]: list((values) => gl.uniform3uiv(location, values)),
    [gl.UNSIGNED_INT_VEC4]: list((values) => gl.uniform4uiv(location, values)),
    [gl.FLOAT_MAT2]: list((values) => gl.uniformMatrix2fv(location, false, values)),
    [gl.FLOAT_MAT3]: list((values) => gl.uniformMatrix3fv(location, false, values)),
    [gl.FLOAT_MAT4]: list((values) => gl.uniformMatrix4fv(location, false, values)),
  };
  // WebGL has no calls of its own for booleans; the integer ones fill them.
  for (const whole of [gl.INT, gl.BOOL]) {
    setters[whole] = one(
      (value) => gl.uniform1i(location, value),
      (values) => gl.uniform1iv(location, values),
    );
  }
  for (const pair of [gl.INT_VEC2, gl.BOOL_VEC2]) setters[pair] = list((values) => gl.uniform2iv(location, values));
  for (const triple of [gl.INT_VEC3, gl.BOOL_VEC3]) setters[triple] = list((values) => gl.uniform3iv(location, values));
  for (const four of [gl.INT_VEC4, gl.BOOL_VEC4]) setters[four] = list((values) => gl.uniform4iv(location, values));
  return setters[type];
}

/** Sends only what differs from the last time. */
export function remembering(send: UniformSetter): UniformSetter {
  // Lists are kept as a copy, so that a caller who changes the same array in place is still
  // noticed. This holds only while nothing else writes the uniform.
  let last: number | Float64Array | null = null;
  return (value) => {
    if (typeof value === 'number' || typeof value === 'boolean') {
      if (last === Number(value)) return;
      last = Number(value);
    } else if (value == null) {
      // Nothing is sent and the uniform keeps its value, but the next value goes out even if it
      // equals the one before.
      last = null;
      return;
    } else {
      const values = value as ArrayLike<number>;
      if (last instanceof Float64Array && last.length === values.length) {
        let same = true;
        // Runs to the end, because it also brings the copy up to date: after [1, 2, 3], the list
        // [1, 5, 3] changes one entry and the whole list is sent.
        for (let i = 0; i < values.length; i++) {
          if (last[i] === values[i]) continue;
          last[i] = values[i]!;
          same = false;
        }
        if (same) return;
      } else {
        last = Float64Array.from(values);
      }
    }
    send(value);
  };
}
