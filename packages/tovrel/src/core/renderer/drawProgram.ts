/*
 * Finds the shader program for one draw, building it only when no equal draw has asked before.
 * `materialProgramState` comes first: it keeps what a material contributes and attaches the map of
 * programs for its variant. `drawProgram` then turns the request into a number, looks it up in
 * that map, and on a miss collects the defines and asks the `ProgramCache`. Where a program reads
 * too many textures, `shedFeatures` puts a poorer one in the same place. The ordinals that make up
 * the numbers are kept for the whole module, across all renderers.
 */
import { shaderSets, type DrawKind } from '../../shaders/assembleShader';
import { requireShaderParts } from '../../shaders/shaderParts';
import { warnOnce } from '../checks';
import type { DrawItem } from '../frame/FrameRecord';
import {
  frameVariantBits,
  placedSlots,
  secondUvDefines,
  sharedTextureDefines,
  variantDefines,
  variantOf,
  type Variant,
} from '../frame/materialFeatures';
import type { ProgramCache } from '../gpu/ProgramCache';
import { SLOT_KEYS, slotDefine, TEXTURE_SLOTS, type Material, type SlotKey } from '../materials';
import type { Fog } from '../scene';
import type { TextureSlot } from '../materials/materialOptions';
import type { DrawState, ProgramEntry } from './DrawState';
import { awaitsHookParts, checkHookMarkers, hookRecord, type HookRecord } from './shaderHooks';
import { deformationOf, deformDefines } from './silhouette';

/** What decides the program of one draw besides its material. */
export interface DrawRequest {
  kind: DrawKind;
  item: DrawItem;
  fog: Fog | null;
  /** Points with sizes of their own. */
  sprites: boolean;
  /** A lit mesh that shadows fall on. */
  receives: boolean;
  occluded: boolean;
  /** Glass that shows what is behind it; `self` when it hides its own back. */
  behind: boolean;
  self: boolean;
  shadowTexels: boolean;
}

/** What a material asks of its programs. It stays as it is until the material changes. */
export interface MaterialProgramState {
  variant: Variant;
  bits: number;
  hook: HookRecord | null;
  fog: boolean;
  /** Slots, textures and their sets, to see whether they changed. */
  maps: readonly unknown[];
  /** A number for all that the material adds to the signature of a draw. */
  own: number;
  programs: Map<number, ProgramEntry>;
  /** Shader parts are still missing. */
  loading: boolean;
  serial: number;
}

/**
 * Held weakly, so that the states go when their material does.
 */
const states = new WeakMap<Material, Partial<Record<DrawKind, MaterialProgramState>>>();
const ownOrdinals = new Map<string, number>();
const deformOrdinals = new Map<number, number>();

/**
 * Numbers keys in the order they are first seen: a, b, a gives 0, 1, 0. Keys are never removed,
 * because the next number is the size of the map and would otherwise be given twice.
 */
function ordinalIn<Key>(ordinals: Map<Key, number>, key: Key): number {
  const ordinal = ordinals.get(key) ?? ordinals.size;
  ordinals.set(key, ordinal);
  return ordinal;
}

function isSame(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((value, i) => value === b[i]);
}

export function materialProgramState(material: Material, kind: DrawKind, state: DrawState): MaterialProgramState {
  let kinds = states.get(material);
  if (!kinds) states.set(material, (kinds = {}));
  const known = kinds[kind];
  // With the same serial the state is returned without looking at the material again, so a change
  // to the material shows only once the serial has moved on.
  if (known?.serial === state.serial) return known;
  const bits = frameVariantBits(material, kind, state.stamp);
  const hook = hookRecord(material);
  const current = known && isUnchanged(known, material, bits, hook) ? known : createState(material, kind, bits, hook);
  kinds[kind] = current;
  const { variant } = current;
  // The map belongs to the variant, not to the material, so materials of one variant share their
  // programs. Their `own` numbers keep them apart where they differ.
  let programs = state.programs.get(variant.key);
  if (!programs) state.programs.set(variant.key, (programs = new Map()));
  current.programs = programs;
  // Both are asked, so that both are fetched.
  const awaitsParts = variant.part !== null && !requireShaderParts(variant.part);
  current.loading = awaitsHookParts(material) || awaitsParts;
  current.serial = state.serial;
  return current;
}

/**
 * A flat list, so that a changed slot, texture or UV set shows up in a comparison value by value.
 */
function mapsOf(material: Material): readonly unknown[] {
  return material.mapEntries.flatMap(([slot, texture]) => [slot, texture, texture.uvSet]);
}

function isUnchanged(known: MaterialProgramState, material: Material, bits: number, hook: HookRecord | null): boolean {
  if (known.bits !== bits || known.hook !== hook || known.fog !== material.fog) return false;
  // Materials without textures are settled first, without building a list for each check.
  return (known.maps.length === 0 && material.mapEntries.length === 0) || isSame(known.maps, mapsOf(material));
}

function createState(material: Material, kind: DrawKind, bits: number, hook: HookRecord | null): MaterialProgramState {
  const variant = variantOf(bits, kind);
  const own = ownNumber(material, kind, variant, hook);
  // Placeholders only: `materialProgramState` fills in all three before it hands the state out.
  const rest = { programs: new Map(), loading: false, serial: -1 };
  return { variant, bits, hook, fog: material.fog, maps: mapsOf(material), own, ...rest };
}

/**
 * Gathers what the variant does not tell apart into one text and numbers it. With fog, no second
 * UVs, no hook and no shared textures the text is `1||0|`. The factor 512 leaves the nine lowest
 * bits free for the flags in `programSignature`, so the first texts get 0, 512 and 1024.
 */
function ownNumber(material: Material, kind: DrawKind, variant: Variant, hook: HookRecord | null): number {
  const second = material.mapEntries.filter(([, texture]) => texture.uvSet === 1).map(([slot]) => slot);
  const shared = kind === 'mesh' ? sharedTextureDefines(material, variant) : [];
  const text = [material.fog ? 1 : 0, second.join(), hook?.number ?? 0, shared.join()].join('|');
  return 512 * ordinalIn(ownOrdinals, text);
}

/** Two draws of one pass with the same number have the same program. */
function programSignature(request: DrawRequest, { own }: MaterialProgramState): number {
  const { item, sprites, receives, occluded, behind, self } = request;
  const { geometry } = item;
  const { colors, uvs2 } = geometry;
  // Nine flags, at most 511 together, so they never run into `own`. An instanced, clipped mesh
  // that receives shadows has 1 + 2 + 8 = 11, and with an `own` of 512 the sum is 523. A tenth
  // flag would need a larger factor in `ownNumber`.
  const bits =
    (item.instances ? 1 : 0) +
    (item.clip ? 2 : 0) +
    (sprites ? 4 : 0) +
    (receives ? 8 : 0) +
    (occluded ? 16 : 0) +
    (behind ? 32 : 0) +
    (colors ? 64 : 0) +
    (uvs2 ? 128 : 0) +
    (self ? 256 : 0);
  if (!geometry.deform) return bits + own;
  const { skinned, targets, withNormals } = deformationOf(item);
  // The count of targets starts at 4, above the two flags: skinned, with normals and two targets
  // gives 1 + 2 + 8 = 11.
  const deformation = (skinned ? 1 : 0) + (withNormals ? 2 : 0) + 4 * targets;
  // Multiplied rather than shifted, since bit operators cut numbers to 32 bits. The added 1 keeps
  // the first deformation apart from none at all. Sums stay exact below 2 ** 53, which leaves room
  // for 8191 deformations.
  return bits + own + (deformation === 0 ? 0 : (1 + ordinalIn(deformOrdinals, deformation)) * 2 ** 40);
}

/**
 * Lights, environment, shadows and linear output come from the state and are not part of the
 * signature. A map of programs therefore fits only while these stay as they are. The studio is
 * used only where there is no environment.
 */
function drawDefines(request: DrawRequest, material: MaterialProgramState, state: DrawState): string[] {
  const { kind, item, fog, sprites, receives, occluded } = request;
  const { material: look, geometry } = item;
  const { variant, hook } = material;
  const lit = kind === 'mesh' && !look.unlit;
  return [
    ...deformDefines(item),
    ...(state.linear ? ['LINEAR_OUTPUT'] : []),
    ...variantDefines(variant, look, geometry),
    ...(lit ? state.lights.defines : []),
    ...(lit && state.environment ? ['ENV_MAP'] : []),
    ...(lit && !state.environment && state.studio ? ['STUDIO'] : []),
    ...(kind === 'mesh' ? secondUvDefines(geometry, placedSlots(look, variant)) : []),
    ...(kind === 'mesh' ? sharedTextureDefines(look, variant) : []),
    ...(sprites ? ['SPRITES'] : []),
    ...(receives ? shadowDefines(state, request.shadowTexels) : []),
    ...(fog ? ['FOG'] : []),
    ...(fog?.linear ? ['FOG_LINEAR'] : []),
    ...(fog && look.blending === 'additive' ? ['FOG_ADD'] : []),
    ...(fog && look.blending === 'multiply' ? ['FOG_MULTIPLY'] : []),
    ...(occluded ? ['SSAO'] : []),
    ...(occluded && state.occlusion?.depth ? ['SSAO_DEPTH'] : []),
    ...(request.behind ? ['REFRACTION'] : []),
    ...(request.self ? ['GLASS_SELF'] : []),
    ...(hook?.defines ?? []),
  ];
}

function shadowDefines({ shadows }: DrawState, texels: boolean): string[] {
  const defines = shadows.flatMap(({ define, soft, glass }) => [
    define,
    ...(soft ? [soft.define] : []),
    ...(glass ? [glass.define] : []),
  ]);
  // Without a shadow there are no texels to show, so the debug define is left out.
  return texels && shadows.length > 0 ? [...defines, 'DEBUG_SHADOW_TEXELS'] : defines;
}

export function drawProgram(
  request: DrawRequest,
  material: MaterialProgramState,
  state: DrawState,
  cache: ProgramCache,
): ProgramEntry {
  const signature = programSignature(request, material);
  const known = material.programs.get(signature);
  if (known) return known;
  const { kind } = request;
  const source = material.hook?.source;
  // Runs only on a miss, so a hook's source is not checked again for draws that already have their
  // program.
  if (source) checkHookMarkers(kind, shaderSets[kind], source);
  const defines = drawDefines(request, material, state);
  const entry = { asked: defines, defines, program: cache.get(kind, defines, undefined, source), shed: 0 };
  material.programs.set(signature, entry);
  return entry;
}

const lateSlots = new Map<string, SlotKey>(
  SLOT_KEYS.filter((slot) => (TEXTURE_SLOTS[slot] as TextureSlot).late).map((slot) => [slotDefine(slot), slot]),
);
/**
 * Drops a value after a space and a trailing `_FROM`, so `NAME_FROM 2` is looked up as `NAME`.
 * Defines that belong to no late slot give undefined.
 */
const slotOfDefine = (define: string) => lateSlots.get(define.split(' ')[0]!.replace(/_FROM$/, ''));

/** What is left out first where a draw reads more textures than a device can, and how the warning calls it. */
const SHED_STEPS: readonly { drops: (define: string) => boolean; named: (dropped: readonly string[]) => string }[] = [
  {
    drops: (define) => slotOfDefine(define) !== undefined,
    // A slot can lose several defines at once, such as its own and the one ending in `_FROM`; the
    // set names it only once.
    named: (dropped) => [...new Set(dropped.map(slotOfDefine))].join(', '),
  },
  { drops: (define) => define === 'CAUSTICS', named: () => 'caustics' },
  {
    drops: (define) => ['SHADOW_GLASS', 'SPOT_SHADOWS_GLASS'].includes(define),
    named: () => "glass's colour in its shadows",
  },
  {
    drops: (define) => ['SHADOW_SOFT', 'SPOT_SHADOWS_SOFT', 'POINT_SHADOW_SOFT'].includes(define),
    named: () => 'soft shadows',
  },
  { drops: (define) => ['SSAO', 'SSAO_DEPTH'].includes(define), named: () => 'ambient occlusion' },
];

/** The same draw with less, or null when there is nothing left to give up. */
export function shedFeatures(
  entry: ProgramEntry,
  request: DrawRequest,
  material: MaterialProgramState,
  cache: ProgramCache,
): ProgramEntry | null {
  // Gives up one step per call and goes on where the last call stopped. With SHADOW_SOFT and SSAO
  // left, the first call passes over three steps without a match, drops the soft shadows and
  // stores 4. The second drops SSAO and stores 5, and the third returns null.
  for (let step = entry.shed; step < SHED_STEPS.length; step++) {
    const { drops, named } = SHED_STEPS[step]!;
    const dropped = entry.defines.filter(drops);
    if (dropped.length === 0) continue;
    const look = request.item.material;
    const much = `material '${look.name}' samples more textures than this device can in one draw`;
    warnOnce(look, `${much} - drawn without ${named(dropped)}`);
    const defines = entry.defines.filter((define) => !drops(define));
    const program = cache.get(request.kind, defines, undefined, material.hook?.source);
    const next = { asked: entry.asked, defines, program, shed: step + 1 };
    // Stored under the signature of the full draw, so `drawProgram` finds the reduced entry from
    // now on and does not try the full one again.
    material.programs.set(programSignature(request, material), next);
    return next;
  }
  return null;
}
