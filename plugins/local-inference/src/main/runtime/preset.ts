import { mkdir, rm, symlink } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import {
  flagAliasesOf,
  isReservedLlamaFlag,
  isSingleLineValue,
  type LlamaFlags,
  type LocalModel,
  normalizeFlagName,
} from '../../contracts';

/** What stands in the preset file of one model. */
export interface PresetSection {
  id: string;
  path: string;
  flags: LlamaFlags;
}

const CONTEXT_FLAGS = flagAliasesOf('contextLength');
const isContextFlag = (name: string) => CONTEXT_FLAGS.includes(name);

const usableFlags = (flags: LlamaFlags = {}) =>
  Object.entries(flags).filter(([name, value]) => !isReservedLlamaFlag(name) && isSingleLineValue(value));

/** The flags of a model: those of its recipe, and over them its own. */
export function mergeLlamaFlags({ settings, launchRecipe }: LocalModel): LlamaFlags {
  const own = usableFlags(settings?.llamaFlags);
  const setsContext = settings?.contextLength !== undefined || own.some(([name]) => isContextFlag(name));
  const recommended = usableFlags(launchRecipe?.llamaFlags).filter(([name]) => !(setsContext && isContextFlag(name)));
  return Object.fromEntries([...recommended, ...own]);
}

export function presetSectionOf(model: LocalModel): PresetSection {
  const flags = mergeLlamaFlags(model);
  const contextLength = model.settings?.contextLength ?? model.launchRecipe?.contextLength;
  const setsContext = Object.keys(flags).some(isContextFlag);
  if (contextLength !== undefined && !setsContext) flags['ctx-size'] = String(contextLength);
  return { id: model.id, path: model.path, flags };
}

/** The name by which llama.cpp knows a flag. People also write `ctx`. */
export const llamaFlagName = (name: string): string => {
  const normalized = normalizeFlagName(name);
  return normalized === 'ctx' ? 'ctx-size' : normalized;
};

/** These begin a comment wherever they stand in a preset file, and nothing can be put before them to prevent it. */
const COMMENT = /[#;]/;

/** The flags that can stand in a preset file. Each of the others is told, with the reason. */
function writableFlags(
  { id, flags }: PresetSection,
  known: ReadonlySet<string> | undefined,
  warn: (sentence: string) => void,
): [string, string][] {
  return Object.entries(flags).flatMap(([name, value]) => {
    const flag = llamaFlagName(name);
    const problem =
      known?.has(flag) === false ? 'llama.cpp does not know it' : COMMENT.test(value) && 'it holds # or ;';
    if (problem) warn(`Left out the flag "${name}" of "${id}": ${problem}.`);
    return problem ? [] : [[flag, value]];
  });
}

interface PresetFileOptions {
  knownFlags: ReadonlySet<string> | undefined;
  /** The server's working folder. */
  folder: string;
  warn: (sentence: string) => void;
}

/** The text of the preset file. Models whose path cannot stand there are reached through links in the folder. */
export async function writePreset(
  sections: readonly PresetSection[],
  { knownFlags, folder, warn }: PresetFileOptions,
): Promise<string> {
  const links = join(folder, 'links');
  await rm(links, { recursive: true, force: true });
  const texts = sections.map(async (section) => {
    const path = COMMENT.test(section.path) ? await linkTo(section, links) : section.path;
    const flags = writableFlags(section, knownFlags, warn).toSorted(([one], [other]) => (one < other ? -1 : 1));
    const lines = [['model', path] as const, ...flags].map(([name, value]) => `${name} = ${value}\n`);
    return `[${section.id}]\n${lines.join('')}`;
  });
  return (await Promise.all(texts)).join('\n');
}

/** The model's path through a link, as seen from the folder above. Further parts are found beside its first one. */
async function linkTo({ id, path }: PresetSection, links: string): Promise<string> {
  await mkdir(links, { recursive: true });
  const name = basename(path);
  const isFolderLink = !COMMENT.test(name);
  const link = isFolderLink ? id : `${id}.gguf`;
  await symlink(isFolderLink ? dirname(path) : path, join(links, link), isFolderLink ? 'junction' : 'file');
  return isFolderLink ? join('links', link, name) : join('links', link);
}
