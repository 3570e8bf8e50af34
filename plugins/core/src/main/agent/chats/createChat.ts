/*
 * Creates a chat on the agent server once everything it needs is known. The folder is settled
 * first, because plugins are configured with it. Tool decisions and plugin configuration are then
 * gathered side by side and merged into the permission rules. The server is called last, so a
 * failure before that leaves no chat there.
 */
import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { type ChatCreateInput, toolPoint, zudovuzChatMetadata } from '../../../contracts';
import type { ChatClient } from './ChatClient';
import type { ChatInfo } from './chatInfo';
import { chatPermissionRules, decideTools, gatherChatConfig } from './chatPermissions';
import { serverCall } from './serverCall';

/** Makes a folder for a chat that was given none. */
export type CreateUnscopedDirectory = () => Promise<string>;

async function directoryFor(
  { directory }: ChatCreateInput,
  create: CreateUnscopedDirectory | undefined,
): Promise<string> {
  if (directory !== undefined) return directory;
  if (!create) throw new KernelError('VALIDATION', 'A chat needs a directory to work in.');
  try {
    return await create();
  } catch (error) {
    throw new KernelError('UNAVAILABLE', `Could not create the chat's folder: ${messageOf(error)}`, { cause: error });
  }
}

/** A new chat on the agent server, with all that the plugins and the tools want of it. */
export async function createChat(
  sdk: PluginSdk,
  client: ChatClient,
  input: ChatCreateInput,
  createUnscopedDirectory: CreateUnscopedDirectory | undefined,
): Promise<ChatInfo> {
  const directory = await directoryFor(input, createUnscopedDirectory);
  const { workSessionId = null, workspaceId = null, workspaceFolders = [], title, agent, model } = input;
  const tools = sdk.extensions.list(toolPoint);
  // Neither result depends on the other. Both are asked with a null chat id, as the chat does not
  // exist yet.
  const [decisions, config] = await Promise.all([
    decideTools(sdk, tools, workSessionId),
    gatherChatConfig(sdk, { chatId: null, directory, workSessionId, workspaceId }),
  ]);
  const permission = chatPermissionRules({ folders: workspaceFolders, config, tools, decisions });
  const metadata = { ...zudovuzChatMetadata(input), 'vorncode.sandbox': { enabled: false, version: 0 } };
  const options = { title, agent, model, metadata, ...(permission.length > 0 && { permission }) };
  const info = await serverCall('create the chat', client.createChat(directory, options));
  // If the server answers without metadata, what was sent takes its place, so the result still
  // tells which work session and workspace it belongs to.
  return info.metadata === null ? { ...info, metadata } : info;
}
