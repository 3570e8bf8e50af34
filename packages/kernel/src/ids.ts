import { z } from 'zod';

/** The owner of the kernel's own ids; never the id of a plugin. */
export const KERNEL_OWNER = 'kernel';

const PLUGIN_ID = /^[a-z][a-z0-9-]*(?:\.[a-z][a-z0-9-]*)+$/;
const LOCAL_NAME = /^[a-zA-Z][\w-]*(?:[.:][\w-]+)*$/;

export function isPluginId(text: string): boolean {
  return PLUGIN_ID.test(text);
}

export function isLocalName(text: string): boolean {
  return LOCAL_NAME.test(text);
}

export function isQualifiedId(text: string): boolean {
  return parseQualifiedId(text) !== undefined;
}

export function qualifyId(owner: string, local: string): string {
  return `${owner}/${local}`;
}

export function parseQualifiedId(text: string): { owner: string; local: string } | undefined {
  const [owner = '', local = '', ...rest] = text.split('/');
  if (rest.length > 0 || !(owner === KERNEL_OWNER || isPluginId(owner)) || !isLocalName(local)) return undefined;
  return { owner, local };
}

/** The text before the slash of an id that has one. */
export function ownerOf(qualifiedId: string): string {
  return qualifiedId.slice(0, qualifiedId.indexOf('/'));
}

export const PluginId = z.string().refine(isPluginId, 'Plugin ids are dotted publisher.name');
export const LocalName = z.string().refine(isLocalName, 'Invalid local name');
export const QualifiedId = z.string().refine(isQualifiedId, 'Expected a qualified id: <owner>/<local>');

/** A context key's own name; a final `*` stands for every key that begins with the text before it. */
export const ContextKeyName = z
  .string()
  .refine((name) => isLocalName(name.replace(/\*$/, 'x')), 'Invalid context key name');
