/*
 * Turns the shader hooks of materials into records that programs are built from, and explains
 * hooks that fail to compile. Records are shared by signature, the hook sources together with the
 * declared uniforms, while a second cache goes from a hooks object straight to its record. A
 * signature that was refused, for a name clash or a failed compile, gives null from then on, and
 * its material is drawn without hooks.
 */
import { hasHookMarker, type DrawKind, type HookSource, type ShaderSources } from '../../shaders/assembleShader';
import { requireShaderParts, shaderPart } from '../../shaders/shaderParts';
import { warnOnce } from '../checks';
import { Color, Texture, type Material, type ShaderHooks, type UniformValue } from '../materials';
import { libraryUniformNames } from './libraryUniformNames';

/** The hooks of a material as programs take them. Materials with the same lines share one. */
export interface HookRecord {
  signature: string;
  defines: string[];
  source: HookSource;
  /** Whether it moves vertices. */
  moves: boolean;
  /**
   * Goes into the defines as "HOOKS 1", "HOOKS 2" and so on, so that records with different lines
   * never have equal defines.
   */
  number: number;
}

const records = new Map<string, HookRecord>();
/** Hooks that did not compile: they are not tried again. */
const refused = new Set<string>();
/**
 * Held weakly, so an entry goes when its hooks object does. A null record is kept too, so a
 * refusal isn't worked out again.
 */
const known = new WeakMap<ShaderHooks, { declarations: string; record: HookRecord | null }>();

function uniformType(value: UniformValue): string {
  if (typeof value === 'number') return 'float';
  if (value instanceof Texture) return 'sampler2D';
  // A list of 2 numbers becomes vec2, and one of 4 becomes vec4.
  return `vec${value instanceof Color ? 3 : value.length}`;
}

/** Whether a material has to wait for what hooks may call. Asking fetches it. */
export function awaitsHookParts(material: Material): boolean {
  return material.shader !== null && !requireShaderParts('hooks');
}

export function hookRecord(material: Material): HookRecord | null {
  const { shader } = material;
  // Null while the parts are still being fetched isn't cached, so a later call can still get the
  // record.
  if (!shader || awaitsHookParts(material)) return null;
  const declared = Object.entries(shader.uniforms).map(([name, value]) => `${uniformType(value)} ${name}`);
  const declarations = declared.join(';');
  const cached = known.get(shader);
  // A new value of the same type keeps the record. A uniform that goes from a number to a Color
  // turns from float to vec3, and that leads to another record.
  if (cached?.declarations === declarations) return cached.record;
  const record = createRecord(material, shader, declared);
  known.set(shader, { declarations, record });
  return record;
}

function createRecord(material: Material, shader: ShaderHooks, declared: string[]): HookRecord | null {
  const { vertex, fragment, lit } = shader;
  const signature = JSON.stringify([vertex, fragment, lit, declared.join(';')]);
  // Has to be asked before the records: one that failed to compile is still among them.
  if (refused.has(signature)) return null;
  const earlier = records.get(signature);
  if (earlier) return earlier;
  // Both declarations could end up in the same shader, where a second one of the same name doesn't
  // compile.
  const clash = Object.keys(shader.uniforms).find((name) => libraryUniformNames().has(name));
  if (clash !== undefined) {
    refused.add(signature);
    const help = 'give it another name; the material is drawn without its shader hooks';
    warnOnce(material, `shader uniform '${clash}' is one of tovrel2's own - ${help}`);
    return null;
  }
  // Stays unique because records are never removed from the map.
  const number = records.size + 1;
  const record: HookRecord = {
    signature,
    number,
    defines: [
      ...(vertex ? ['HOOK_VERTEX'] : []),
      ...(fragment ? ['HOOK_FRAGMENT'] : []),
      ...(lit ? ['HOOK_LIT'] : []),
      `HOOKS ${number}`,
    ],
    source: {
      uniforms: ['float uTime', 'vec3 cameraPosition', ...declared].map((line) => `uniform ${line};`).join('\n'),
      helpers: shaderPart('hook-helpers'),
      vertex,
      fragment,
      lit,
    },
    moves: vertex !== '',
  };
  records.set(signature, record);
  return record;
}

const SOURCES: Record<string, string> = { '101': 'vertex', '102': 'fragment', '103': 'lit' };
const GIVEN_NAMES =
  'local, n, uv, index, size, along (vertex); base, emissive, normal, vUv, vWorldPosition, vNormal, vColor, pointUv, ' +
  'distance (fragment); color, base (lit)';
const FUNCTIONS =
  'hash, vnoise, snoise, snoised, vfbm, sfbm, sfbmd, voronoi, srgb, hsv2rgb, palette, fresnel, rotate2, rotate3, ' +
  'remap and saturate';

/** What went wrong, by the lines that the person wrote. */
function explainLog(log: string): string {
  const errors = [...log.matchAll(/ERROR:\s*(\d+):(\d+):\s*(.*)/g)];
  const own = errors.filter(([, source]) => SOURCES[source!]);
  // Errors in the hooks themselves come first. Without any, the first error elsewhere is quoted,
  // or the first line of a log that has no such errors.
  if (own.length > 0) {
    return own.map(([, source, line, text]) => `shader.${SOURCES[source!]} line ${line}: ${text}`).join('; ');
  }
  return `in tovrel2's shader around the hook: ${errors[0]?.[3] ?? log.trim().split('\n')[0]}`;
}

/** From now on the material is drawn without its hooks. */
export function reportHookFailure(material: Material, record: HookRecord, log: string): void {
  refused.add(record.signature);
  const { shader } = material;
  // hookRecord looks at this cache before it looks at the refused ones, so without the delete it
  // would keep handing out the failed record.
  if (shader) known.delete(shader);
  const names = [GIVEN_NAMES, 'uTime', ...Object.keys(shader?.uniforms ?? {}), 'cameraPosition'].join(', ');
  const help = `Hooks can use ${names}, and call ${FUNCTIONS}. The material is drawn without its hooks`;
  warnOnce(material, `a shader hook doesn't compile - ${explainLog(log)}. ${help}`);
}

/**
 * Filled when something is missing, and the object then also serves as the key of the warning.
 * Kinds with all their markers are looked at again on each call, since another hook may need
 * another place.
 */
const checkedKinds: Partial<Record<DrawKind, object>> = {};

/** A build that strips comments takes the places away where hooks go in. */
export function checkHookMarkers(kind: DrawKind, [vertex, fragment]: ShaderSources, hook: HookSource): void {
  if (checkedKinds[kind]) return;
  // The place for uniforms is needed in both shaders, the others just when the hook has lines for
  // them.
  const missing = [
    ...(hasHookMarker(vertex, 'uniforms') && hasHookMarker(fragment, 'uniforms') ? [] : ['uniforms']),
    ...(hook.vertex && !hasHookMarker(vertex, 'vertex') ? ['vertex'] : []),
    ...(hook.fragment && !hasHookMarker(fragment, 'fragment') ? ['fragment'] : []),
    ...(hook.lit && !hasHookMarker(fragment, 'lit') ? ['lit'] : []),
  ];
  if (missing.length === 0) return;
  checkedKinds[kind] = {};
  const left = `so shader hooks there are left out - is this build stripping GLSL comments?`;
  warnOnce(checkedKinds[kind], `the ${kind} shader has no //@hook line for ${missing.join(', ')}, ${left}`);
}
