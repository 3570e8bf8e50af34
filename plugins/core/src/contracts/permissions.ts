import { z } from 'zod';

export const PermissionRule = z.object({
  permission: z.string(),
  pattern: z.string(),
  action: z.enum(['allow', 'ask', 'deny']),
});
export type PermissionRule = z.infer<typeof PermissionRule>;

/** The agent asks to use a permission. */
export const PermissionRequest = z.object({
  id: z.string(),
  chatId: z.string(),
  /** For a desktop tool its `toolPermissionName`. */
  permission: z.string(),
  /** The key of the tool's contribution, for a desktop tool. */
  toolKey: z.string().optional(),
  /** What the permission is asked for: paths, commands. */
  patterns: z.array(z.string()),
  metadata: z.record(z.string(), z.unknown()),
});
export type PermissionRequest = z.infer<typeof PermissionRequest>;
