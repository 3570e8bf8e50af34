/*
 * Implements the compact command on the composer's context. It first turns away what cannot be
 * compacted, with a hint for each case: no chat yet, a running turn, no model. Then it waits for
 * the connection and asks the agent server to summarize the session with the chosen model.
 */
import { isRecord, type PluginSdk } from '@vorn/kernel';
import { chatPlugin, type ComposerContext, withComposerContext } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import type { ChatWindowService } from '../../runtime/service/ChatWindowService';

/**
 * Gives the first text that is not empty: an Error's own message, then data.message, then the
 * message of another record. For a plain record with the message "Failed" and the data message
 * "Busy" that is "Busy".
 */
function reasonOf(error: unknown): string | undefined {
  if (!isRecord(error)) return undefined;
  const texts = [error instanceof Error && error.message, isRecord(error.data) && error.data.message, error.message];
  return texts.find((text): text is string => typeof text === 'string' && text !== '');
}

/** Has the agent sum up the chat, which then goes on from there. */
async function compactChat(service: ChatWindowService, context: ComposerContext): Promise<void> {
  const { chatId, directory, running, selection } = context;
  const { model } = selection;
  if (!chatId) return void toast.info('Nothing to compact yet', { description: 'Send a message first.' });
  if (running) {
    const description = 'A chat can be compacted between turns.';
    return void toast.info('Wait for the agent to finish', { description });
  }
  if (!model) return void toast.info('Pick a model to compact with');
  try {
    // Awaited inside the try, so a connection that fails ends in the same toast as a failed
    // request.
    const connection = await service.connection;
    // A chat without a directory falls back to the server's global one; client and request must
    // name the same folder.
    const folder = directory ?? connection.globalDirectory;
    await directoryClient(connection, folder).session.summarize({ sessionID: chatId, directory: folder, ...model });
  } catch (error) {
    toast.error("Couldn't compact the chat", { description: reasonOf(error) ?? null });
  }
  return undefined;
}

export const registerCompactCommand = (sdk: PluginSdk, service: ChatWindowService): void =>
  void sdk.extensions.implement(
    chatPlugin.commands.compact,
    withComposerContext((context) => compactChat(service, context)),
  );
