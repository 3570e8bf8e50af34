import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import { z } from 'zod';
import { PermissionRule } from './permissions';

/** What is known of a chat when its configuration is asked for. */
export const ChatStamp = z.object({
  chatId: z.string().nullable(),
  directory: z.string().nullable(),
  workSessionId: z.string().nullable(),
  workspaceId: z.string().nullable(),
});
export type ChatStamp = z.infer<typeof ChatStamp>;

export const ChatConfig = z.object({
  instructions: z.array(z.string()),
  /** Names of tools or permissions that the agent may not use. */
  disableTools: z.array(z.string()),
  permissions: z.array(PermissionRule),
});
export type ChatConfig = z.infer<typeof ChatConfig>;

export interface ChatConfigImplementation {
  configure(stamp: ChatStamp): Partial<ChatConfig> | Promise<Partial<ChatConfig>>;
}

export const chatConfigPoint = defineExtensionPoint({
  id: 'vorn.core/chat-config',
  kind: 'additive',
  description: 'Instructions and permissions for a chat, given its id, directory and stamp.',
  implementation: implementedIn<ChatConfigImplementation>('main'),
});
