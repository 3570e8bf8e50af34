import type { DrawItem } from '../frame/FrameRecord';
import { glassPassage } from '../frame/glassPassage';
import { secondUvDefines } from '../frame/materialFeatures';
import type { GpuResources } from '../gpu/GpuResources';
import type { Program } from '../gpu/ProgramCache';
import { identityMat3, normalMatrix3, type Numbers } from '../math';
import { uvTransform } from '../scene/uvTransform';
import { slotUniform, Texture, type Material, type SlotKey } from '../materials';
import { Mesh } from '../scene';
import { hookRecord, type HookRecord } from './shaderHooks';

// What decides where a thing is and where it has holes. Every pass asks for it, not only the one that draws colours:
// shadows, outlines and what the pointer finds have the same shape.

export interface Deformation {
  skinned: boolean;
  /** How many morph targets there are. */
  targets: number;
  withNormals: boolean;
}

const UNMOVED: Deformation = { skinned: false, targets: 0, withNormals: false };

export function deformationOf({ node, geometry }: DrawItem): Deformation {
  const { deform } = geometry;
  if (!deform || !(node instanceof Mesh)) return UNMOVED;
  const targets = node.morphWeights ? (deform.targets ?? []) : [];
  return {
    skinned: node.skin !== null && deform.joints !== undefined,
    targets: targets.length,
    withNormals: targets.some((target) => target.normals),
  };
}

/** One draw cannot leave out the insides of instances of which some are mirrored. */
export function showsInsides({ material, instances }: DrawItem): boolean {
  return material.doubleSided || (instances !== null && instances.hasMirrored);
}

export function deformDefines(item: DrawItem): string[] {
  const { skinned, targets, withNormals } = deformationOf(item);
  return [
    ...(item.instances ? ['INSTANCED'] : []),
    ...(item.clip ? ['CLIP'] : []),
    ...(skinned ? ['SKINNED'] : []),
    ...(targets > 0 ? [`MORPH ${targets}`, `MORPH_STRIDE ${withNormals ? 2 : 1}`] : []),
  ];
}

export function setDeformUniforms(program: Program, item: DrawItem, resources: GpuResources): void {
  const { node, geometry } = item;
  if (!geometry.deform || !(node instanceof Mesh)) return;
  const { skinned, targets } = deformationOf(item);
  if (skinned) {
    const matrices = node.skin!.update(node.worldMatrix);
    program.set('uJoints', resources.jointTexture(node.skin!, matrices));
  }
  if (targets === 0) return;
  program.set('uMorphs', resources.morphTexture(geometry));
  program.set('uMorphWeights', node.morphWeights);
  program.set('uMorphVertices', geometry.vertexCount);
}

const normals = new Float32Array(9);
/** For programs that read normals, as all do that run a hook on fragments. */
export function setNormalMatrix(program: Program, worldMatrix: Numbers): void {
  program.normalMatrix(normalMatrix3(normals, worldMatrix) ?? identityMat3(normals));
}

/** A program for the shape of a thing. */
export interface Cutout {
  defines: string[];
  hook: HookRecord | null;
  /** The material's alpha cuts holes. */
  holes: boolean;
}

/** Hooks that move vertices always count; those that cut holes only where the pass can run them. */
export function hookDefines(hook: HookRecord | null, withFragment: boolean): string[] {
  return (hook?.defines ?? []).filter(
    (define) => define !== 'HOOK_LIT' && (withFragment || define !== 'HOOK_FRAGMENT'),
  );
}

export function cutoutDefines(item: DrawItem, withFragmentHook: boolean): Cutout {
  const { material, geometry } = item;
  const hook = hookRecord(material);
  const holes = material.alphaTest > 0;
  const { map } = material;
  const mapDefines = map
    ? ['MAP', ...(material.triplanar > 0 ? ['TRIPLANAR'] : []), ...secondUvDefines(geometry, [['map', map]])]
    : [];
  const defines = [
    ...deformDefines(item),
    ...(holes ? ['ALPHA_TEST', ...mapDefines] : []),
    ...hookDefines(hook, withFragmentHook),
  ];
  return { defines, hook, holes };
}

export function setCutoutUniforms(program: Program, item: DrawItem, holes: boolean, resources: GpuResources): void {
  const { material, clip } = item;
  if (clip) program.set('uClipPlane', clip.plane);
  if (!holes) return;
  program.set('uOpacity', material.opacity);
  program.set('uAlphaTest', material.alphaTest);
  if (!material.map) return;
  program.set('uMapUv', uvTransform(material.map));
  program.set('uMap', resources.texture(material.map));
  if (material.triplanar > 0) program.set('uTriplanar', material.triplanar);
}

/** Pictures that thin or colour the glass of an item. */
function glassMaps({ material }: DrawItem): [SlotKey, Texture][] {
  return material.mapEntries.filter(([slot]) => slot === 'thicknessMap' || slot === 'map');
}

/** For passes that ask what glass does to light. */
export function glassMapDefines(item: DrawItem): string[] {
  const maps = glassMaps(item);
  if (maps.length === 0) return [];
  return [
    ...maps.map(([slot]) => (slot === 'map' ? 'GLASS_MAP' : 'THICKNESS_MAP')),
    ...(item.material.triplanar > 0 ? ['TRIPLANAR'] : []),
    ...secondUvDefines(item.geometry, maps),
  ];
}

export function setGlassUniforms(program: Program, item: DrawItem, resources: GpuResources): void {
  const { material, worldMatrix } = item;
  const { through, body } = glassPassage(material, worldMatrix);
  program.set('uGlassThrough', through);
  program.set('uGlassBody', body);
  const maps = glassMaps(item);
  for (const [slot, texture] of maps) {
    program.set(slotUniform(slot), resources.texture(texture));
    program.set(`${slotUniform(slot)}Uv`, uvTransform(texture));
  }
  if (maps.length > 0 && material.triplanar > 0) program.set('uTriplanar', material.triplanar);
}

export function setHookUniforms(
  program: Program,
  { shader }: Material,
  time: number,
  cameraPosition: ArrayLike<number>,
  resources: GpuResources,
): void {
  if (!shader) return;
  program.set('uTime', time);
  program.set('cameraPosition', cameraPosition);
  for (const [name, value] of Object.entries(shader.uniforms)) {
    program.set(name, value instanceof Texture ? resources.texture(value) : value);
  }
}
