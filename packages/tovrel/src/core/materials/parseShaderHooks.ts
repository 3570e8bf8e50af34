/*
 * Checks the `shader` option of a material and turns it into hooks with every field filled in, or
 * into null when there is none. The GLSL texts and the bounds are checked once, while the uniforms
 * live behind a proxy that checks the name and converts the value on each assignment. The first
 * table, single values set later and a whole new table therefore all pass through the same checks.
 * `shaderHooksToJSON` goes the other way and leaves out what is empty.
 */
import { checkOptions, describeValue, requireNumber, throwTovrelError, type Hints } from '../checks';
import { Color } from './Color';
import { Texture } from './Texture';
import type { TextureOptions } from './textureOptions';

export type UniformValue = number | number[] | Color | Texture;

/** GLSL lines that run inside the library's own shader. */
export interface ShaderHooksInput {
  /** Run on each vertex. */
  vertex?: string;
  /** Run before lighting. */
  fragment?: string;
  /** Run after lighting. */
  lit?: string;
  uniforms?: Record<string, UniformValue | string | ArrayLike<number> | TextureOptions>;
  /** How far the vertex lines may move a vertex, in world units. */
  bounds?: number | null;
}
export interface ShaderHooks {
  vertex: string;
  fragment: string;
  lit: string;
  get uniforms(): Record<string, UniformValue>;
  /**
   * Takes more than the getter gives back: a colour as a string goes in and comes out as a
   * `Color`, texture options come out as a `Texture`.
   */
  set uniforms(value: ShaderHooksInput['uniforms']);
  bounds: number | null;
}

/**
 * `parseShaderHooks` takes the texts apart by position, so this order must match the one there.
 */
const HOOKS = ['vertex', 'fragment', 'lit'] as const;
const KEYS = [...HOOKS, 'uniforms', 'bounds'];
const HINTS: Hints = {
  vertexShader: "use 'vertex' - a few lines run on each vertex, not a whole shader",
  fragmentShader: "use 'fragment' (before lighting) or 'lit' (after) - a few lines, not a whole shader",
};

/** Functions that every hook can call. */
const HOOK_FUNCTIONS: readonly string[] = [
  'hash',
  'vnoise',
  'snoise',
  'snoised',
  'vfbm',
  'sfbm',
  'sfbmd',
  'voronoi',
  'srgb',
  'hsv2rgb',
  'palette',
  'fresnel',
  'rotate2',
  'rotate3',
  'remap',
  'saturate',
];
/**
 * Each text is added to the end of an error message as it stands, hence the leading dash.
 */
const GIVEN_UNIFORMS: Record<string, string> = {
  uTime: " - uTime is there already, the View's clock in seconds",
  cameraPosition: " - cameraPosition is there already, the camera's world position",
};

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function checkUniformName(name: string): void {
  if (!/^[A-Za-z_]\w*$/.test(name)) {
    const rule = 'letters, digits and _, not starting with a digit';
    throwTovrelError('Material', `shader uniform '${name}' isn't a GLSL name - ${rule}`);
  }
  const isFunction = HOOK_FUNCTIONS.includes(name);
  // `Object.hasOwn` keeps inherited names such as `toString` from counting as given uniforms.
  // Names that start with `gl_` or `tovrel` are refused without a further reason.
  if (!isFunction && !Object.hasOwn(GIVEN_UNIFORMS, name) && !/^(gl_|tovrel)/.test(name)) return;
  const reason = isFunction ? ` - ${name}() is a function every hook can call` : (GIVEN_UNIFORMS[name] ?? '');
  throwTovrelError('Material', `shader uniform '${name}' is a name tovrel2 keeps${reason}`);
}

function toUniformValue(name: string, value: unknown): UniformValue {
  // `Number.isFinite` converts nothing, so the string '5' goes on to be read as a colour, and NaN
  // and Infinity reach the error at the end.
  if (Number.isFinite(value)) return value as number;
  if (value instanceof Texture || value instanceof Color) return value;
  // A `DataView` has no elements to list, so it is kept out. Arrays and typed arrays are copied,
  // so a later write into the caller's array does not change the uniform; to change one component,
  // write to the stored array or assign a new one.
  if (Array.isArray(value) || (ArrayBuffer.isView(value) && !(value instanceof DataView))) {
    const numbers = Array.from(value as unknown as ArrayLike<unknown>);
    if (numbers.length >= 2 && numbers.length <= 4 && numbers.every(Number.isFinite)) return numbers as number[];
  } else if (isObject(value) && 'url' in value) {
    // An object without `url` falls through to the error.
    return new Texture(value as TextureOptions);
  } else if (typeof value === 'string') {
    return Color.fromInput(value, 'Material');
  }
  const expected = 'a number, two to four numbers, a colour or a Texture';
  return throwTovrelError('Material', `shader uniform '${name}' is ${expected}, got ${describeValue(value)}`);
}

/** Values that are set later go through the same checks. */
function guardedUniforms(given: unknown): Record<string, UniformValue> {
  const table = given ?? {};
  if (!isObject(table)) {
    const got = describeValue(table);
    return throwTovrelError('Material', `shader 'uniforms' is an object of name: value, got ${got}`);
  }
  const uniforms = new Proxy<Record<string, UniformValue>>(
    {},
    {
      // Both checks throw before anything is stored, so a refused assignment leaves the old value
      // in place.
      set(target, name, value) {
        checkUniformName(String(name));
        return Reflect.set(target, name, toUniformValue(String(name), value));
      },
    },
  );
  // The values are written through the proxy; handing `table` over as its target would skip the
  // checks.
  for (const [name, value] of Object.entries(table)) uniforms[name] = value as UniformValue;
  return uniforms;
}

export function parseShaderHooks(value: unknown): ShaderHooks | null {
  if (value == null) return null;
  if (!isObject(value)) {
    const expected = "'shader' is { vertex, fragment, lit, uniforms, bounds } - GLSL hooks";
    return throwTovrelError('Material', `${expected} - got ${describeValue(value)}`);
  }
  checkOptions('Material shader', value, KEYS, HINTS);
  const [vertex, fragment, lit] = HOOKS.map((hook) => {
    // A hook that is missing or null becomes an empty text, which also marks it as unused when
    // hooks are saved.
    const text = value[hook] ?? '';
    if (typeof text === 'string') return text;
    return throwTovrelError('Material', `shader '${hook}' is GLSL as a string, got ${describeValue(text)}`);
  }) as [string, string, string];
  if (!vertex && !fragment && !lit) {
    throwTovrelError('Material', "'shader' needs at least one of 'vertex', 'fragment' or 'lit'");
  }
  let uniforms = guardedUniforms(value.uniforms);
  // Null means that no bounds were given, which is not the same as 0. A negative number is raised
  // to 0.
  const bounds = value.bounds == null ? null : Math.max(0, requireNumber('Material', 'shader bounds', value.bounds));
  return {
    vertex,
    fragment,
    lit,
    get uniforms() {
      return uniforms;
    },
    // The new table is checked in full before it takes over, so a bad one throws and the current
    // one stays. Null or undefined gives an empty table.
    set uniforms(table) {
      uniforms = guardedUniforms(table);
    },
    bounds,
  };
}

/**
 * Colours are saved as style strings, a form that `toUniformValue` reads back. With `keepTextures`
 * the `Texture` objects themselves stay in the result; otherwise each is saved by its `toJSON`,
 * and dropped if that gives null.
 */
export function shaderHooksToJSON(hooks: ShaderHooks, keepTextures: boolean): Record<string, unknown> {
  const saved = Object.entries(hooks.uniforms)
    .map(([name, value]) => {
      if (value instanceof Color) return [name, value.getStyle()];
      return [name, value instanceof Texture && !keepTextures ? value.toJSON() : value];
    })
    .filter(([, value]) => value != null);
  return {
    ...Object.fromEntries(HOOKS.filter((hook) => hooks[hook] !== '').map((hook) => [hook, hooks[hook]])),
    ...(saved.length > 0 && { uniforms: Object.fromEntries(saved) }),
    ...(hooks.bounds !== null && { bounds: hooks.bounds }),
  };
}
