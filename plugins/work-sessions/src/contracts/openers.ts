import { defineExtensionPoint, type ObjectRef, type SdkExtensions } from '@vorn/kernel';
import { z } from 'zod';

const OpenerMetadata = z.object({
  match: z.object({
    /** The id of an object type. */
    type: z.string().min(1),
    /** A glob on the object's id. */
    pattern: z.string().optional(),
  }),
  /** The key of a pane kind. */
  pane: z.string().min(1),
});

export const openerPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/opener',
  kind: 'additive',
  description: 'Opens an object (a file, a URL) in a pane kind.',
  metadata: OpenerMetadata,
});

const GLOB_TOKENS: Readonly<Record<string, string>> = { '**': '.*', '*': '[^/]*', '?': '[^/]' };

/** An opener's glob, matched against the end of a path from a slash on. */
export function globToRegExp(pattern: string): RegExp {
  const source = pattern.replace(/\*\*|[*?.+^${}()|[\]\\]/g, (token) => GLOB_TOKENS[token] ?? `\\${token}`);
  return new RegExp(`(?:^|/)${source}$`, 'is');
}

/** The pane kind that opens an object. */
export function openerForObject(extensions: Pick<SdkExtensions, 'list'>, ref: ObjectRef): string | undefined {
  const opener = extensions.list(openerPoint).find(({ metadata: { match } }) => {
    return match.type === ref.type && (!match.pattern || globToRegExp(match.pattern).test(ref.id));
  });
  return opener?.metadata.pane;
}
