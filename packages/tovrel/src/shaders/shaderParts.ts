import { lazyModule } from '../core/lazyModule';

// Parts of shaders that only some materials need. They come later, and stand where a line "#pragma part NAME" is.

type Parts = Readonly<Record<string, string>>;
interface PartModule {
  /** What is missing while it is not there, in warnings. */
  feature: string;
  code: () => Promise<Parts>;
}

/** Parts that are fetched when a material first needs them. */
export const shaderPartModules: Readonly<Record<string, PartModule>> = {
  materials: {
    feature: 'clearcoat, sheen, iridescence, brushed metal, toon and glass materials',
    code: async () => (await import('../modules/parts-materials')).MATERIAL_PARTS,
  },
  hooks: { feature: 'shader hooks', code: async () => (await import('../modules/parts-hooks')).HOOK_PARTS },
};

const parts = new Map<string, string>();
const loadedModules = new Set<string>();
const listeners = new Set<() => void>();
const requests = new Map<string, ReturnType<typeof lazyModule<Parts>>>();

export function registerShaderParts(module: string, texts: Parts): void {
  for (const [name, text] of Object.entries(texts)) parts.set(name, text);
  loadedModules.add(module);
}

/** Whether a module's parts are there. Asking is what fetches them. */
export function requireShaderParts(module: string): boolean {
  if (loadedModules.has(module)) return true;
  const known = shaderPartModules[module];
  if (!known) return false;
  const request = requests.get(module) ?? lazyModule(known.feature, known.code);
  requests.set(module, request);
  request((texts) => {
    registerShaderParts(module, texts);
    for (const listener of listeners) listener();
  });
  return false;
}

export function shaderPart(name: string): string {
  return parts.get(name) ?? '';
}

/** Returns what takes the listener off again. */
export function onShaderPartsLoaded(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Whether the condition before a part holds. One that is not understood does: the preprocessor decides then. */
export function evaluatePartCondition(condition: string, defines: readonly string[]): boolean {
  const valueOf = (name: string) => {
    const define = defines.find((text) => text === name || text.startsWith(`${name} `));
    return define?.slice(name.length + 1);
  };
  const line = condition.trim();
  const single = /^#ifdef (\w+)$/.exec(line);
  if (single) return valueOf(single[1]!) !== undefined;
  const above = /^#if (\w+) > 0$/.exec(line);
  if (above) return Number(valueOf(above[1]!) ?? 0) > 0;
  if (/^#if defined\s*\(?\w+\)?(\s*\|\|\s*defined\s*\(?\w+\)?)*$/.test(line)) {
    return [...line.matchAll(/defined\s*\(?(\w+)/g)].some(([, name]) => valueOf(name!) !== undefined);
  }
  return true;
}

/** Puts the parts in. Those whose condition does not hold for the defines are left out. */
export function substituteParts(source: string, defines?: readonly string[]): string {
  if (!source.includes('#pragma part')) return source;
  return source.replace(
    /^(#if(?:def)? .*\n)?#pragma part ([\w-]+)$/gm,
    (_, condition: string | undefined, name: string) => {
      if (!condition) return shaderPart(name);
      const holds = !defines || evaluatePartCondition(condition, defines);
      return condition + (holds ? shaderPart(name) : '');
    },
  );
}
