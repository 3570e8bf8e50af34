import { defineExtensionPoint } from '@vorn/kernel';
import { z } from 'zod';

export const deepLinkPoint = defineExtensionPoint({
  id: 'vorn.shell/deep-link',
  kind: 'additive',
  description: 'An app URL host routed to a page.',
  metadata: z.object({
    host: z.string().regex(/^[a-z0-9][a-z0-9-]*$/),
    path: z.string().startsWith('/'),
    /** The names that are taken over from the URL's query. */
    query: z.array(z.string()).readonly().default([]),
    /** The name under which the URL's first path segment is handed on. */
    pathParam: z.string().min(1).optional(),
  }),
});
