/*
 * Turns the lights, shadows, materials and glass of one frame into sentences for a report. Each
 * exported function takes the same facts, counts what matters in the frame record or in the items,
 * and hands findings to say and advice to warn. They share no state and return nothing, so none
 * depends on another having run. Advice is given only where settings contradict each other, such
 * as a light that casts while no mesh does.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import type { ShaderHooks } from '../../core/materials/parseShaderHooks';
import type { ViewFacts } from './explain';
import { countOf, words, type Report } from './Report';

/**
 * Gives a suffix that brings its own semicolon, or an empty string for 'none', so that the caller
 * can append it untested. An environment object without an image counts as loading before isHDR is
 * looked at.
 */
function describeEnvironment({ environment }: FrameRecord): string {
  if (environment === 'none') return '';
  if (typeof environment === 'string') return `; environment '${environment}'`;
  const state = !environment.image ? 'loading' : environment.isHDR ? 'HDR' : 'not HDR - ignored; use a .hdr file';
  return `; environment ${environment.url === null ? 'image' : `'${environment.url}'`} (${state})`;
}

export function explainLights({ frame }: ViewFacts, report: Report): void {
  // A Map keeps the order of insertion, so kinds are listed as they first appear: lights of kinds
  // a, b, a give "2 a, 1 b".
  const counts = new Map<string, number>();
  for (const { kind } of frame.lights) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  const kinds = Array.from(counts, ([kind, count]) => `${count} ${kind}`).join(', ');
  report.say(`Lights: ${kinds || 'none'}${describeEnvironment(frame)}`);
}

export function explainShadows({ frame, items }: ViewFacts, report: Report): void {
  const { shadow, spotShadows, pointShadow, caustics, lights } = frame;
  if (shadow) {
    // Receivers are counted among the items only, so a receiving ground that is not one of them
    // still leads to the warning below.
    const receivers = items.filter(({ node }) => node.receiveShadow).length;
    const counts = `${countOf(shadow.casters.length, 'caster')}, ${countOf(receivers, 'receiver')} in view`;
    report.say(words`Shadows: ${counts}, ${shadow.texelSize} units per shadow texel`);
    if (receivers === 0) {
      const help = 'set it on the ground and other surfaces';
      report.warn(`shadows are cast but nothing in view has receiveShadow: true - ${help}`);
    }
  } else if (spotShadows.length === 0 && !pointShadow && lights.some(({ castShadow }) => castShadow)) {
    // Reached only when the frame has no shadow in any of its three forms although a light asks
    // for one. A spot or point shadow alone is enough to keep this quiet.
    report.warn('a light has castShadow but nothing casts - set castShadow: true on the meshes too');
  }

  // Matters only when the frame has no caustics. It then tells apart a light that lacks castShadow
  // from one that has it but finds no suitable glass.
  const asking = lights.find((light) => light.caustics);
  if (caustics) {
    const glass = countOf(caustics.glass.length, 'glass object');
    report.say(
      words`Caustics: from the ${caustics.light.kind} light, bent by ${glass}, softened ${caustics.blur} texels`,
    );
  } else if (asking?.castShadow) {
    const help = "give the glass castShadow: true and a 'thickness' (thin walls only tint the light)";
    report.warn(`a light asks for caustics but no glass with thickness casts in its shadow - ${help}`);
  } else if (asking) {
    report.warn('a light asks for caustics but has no castShadow - set castShadow: true on it');
  }
}

const HOOKS = ['vertex', 'fragment', 'lit'] as const;
function describeHooks({ node }: DrawItem, shader: ShaderHooks): string {
  // An empty string stands for a hook that is not in use. The order of HOOKS is also the order in
  // the text.
  const hooks = HOOKS.filter((hook) => shader[hook] !== '');
  // The word boundaries keep a longer name such as uTimeScale from counting as uTime.
  const usesTime = hooks.some((hook) => /\buTime\b/.test(shader[hook]));
  const uniforms = [...(usesTime ? ['uTime'] : []), ...Object.keys(shader.uniforms)];
  const name = node.name === '' ? '' : ` '${node.name}'`;
  // The filter drops an empty half, so no stray semicolon is left. Hooks vertex and lit with uTime
  // and a uniform uSize give "(vertex, lit; uTime, uSize)".
  return `${node.constructor.name}${name} (${[hooks.join(', '), uniforms.join(', ')].filter(Boolean).join('; ')})`;
}

export function explainMaterials({ view, frame, items }: ViewFacts, report: Report): void {
  // Points and lines are left out here, whatever their material says.
  const lit = items.filter(({ node, material }) => node.drawMode === 'triangles' && !material.unlit).length;
  if (lit > 0 && frame.lights.length === 0 && frame.environment === 'none' && !view.autoLight) {
    const help = "add a light, set scene.environment = 'studio' or use unlit materials";
    report.warn(`${countOf(lit, 'lit object')} but no lights and autoLight is off - they draw black; ${help}`);
  }
  const invisible = items.filter(({ material }) => material.opacity === 0).length;
  if (invisible > 0) report.warn(`${countOf(invisible, 'object')} with material opacity 0 - drawn but invisible`);

  // Filters and pairs in one step, which lets the type of the shader be known as present in
  // everything that follows.
  const hooked = items.flatMap((item) => (item.material.shader ? [[item, item.material.shader] as const] : []));
  if (hooked.length === 0) return;
  report.say(`Shader hooks: ${hooked.map(([item, shader]) => describeHooks(item, shader)).join(', ')}`);
  const unbounded = hooked.filter(([, { vertex, bounds }]) => vertex !== '' && bounds === null).length;
  if (unbounded === 0) return;
  const effect = 'not frustum culled, and picked on the GPU';
  report.say(`  ${countOf(unbounded, 'object')} moved by a vertex hook without shader.bounds - ${effect}`);
}

export function explainGlass({ items }: ViewFacts, report: Report): void {
  const splitting = items.filter(({ material }) => material.transmission > 0 && material.dispersion > 0);
  // The negated comparison takes in negative numbers and NaN as well as 0.
  const thin = splitting.filter(({ material }) => !(material.thickness > 0)).length;
  if (thin === 0) return;
  const reason = "a thin shell doesn't bend light, so it splits no colours; give it a thickness";
  report.warn(`${countOf(thin, 'glass object')} with dispersion but thickness 0 - ${reason}`);
}
