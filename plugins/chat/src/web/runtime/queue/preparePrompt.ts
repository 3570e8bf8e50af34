import type { AppendMessage } from '@assistant-ui/react';
import type { PromptPart } from '@vorn/agent-client';
import type { AttachmentPreview, QueuedPrompt, QueuedText } from '@vorn/plugin-chat/contracts';
import { matchServerCommand } from './slashCommands';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import { contentTextOf } from '../state/contentText';

export interface ModelChoice {
  providerID: string;
  modelID: string;
}

/** What a pane adds to its prompts, as it is when they are sent. */
export interface PromptChoices {
  agent?: string | undefined;
  model?: ModelChoice | undefined;
  variant?: string | undefined;
  /** The commands that the agent server knows. */
  commandNames?: readonly string[];
  getSystem: (chatId: string) => string | undefined | Promise<string | undefined>;
  /** Readies a model before its first use. */
  prepareModel?: (model: ModelChoice) => Promise<void>;
  /** Puts what mentions stand for in their place. */
  resolveParts?: (parts: PromptPart[]) => Promise<PromptPart[]>;
}

export type MessageContent = Pick<AppendMessage, 'content' | 'attachments'>;

const MAX_PREVIEW_LENGTH = 262_144;

/** What a prompt says: its mentions stand for something, and the whole of it perhaps for one of the server's commands. */
export async function prepareText(text: string, choices: PromptChoices): Promise<QueuedText> {
  const written: PromptPart[] = text === '' ? [] : [{ type: 'text', text }];
  const parts = (await choices.resolveParts?.(written)) ?? written;
  const command = matchServerCommand({ parts }, choices.commandNames ?? []);
  const textParts = parts.filter((part) => part.type === 'text' || part.type === 'file');
  return { text, textParts, ...(command && { command }) };
}

/** Makes a prompt ready for the agent, whether it goes out at once or waits. Its model is ready, too, when this ends. */
export async function preparePrompt(
  message: MessageContent,
  chat: string | Promise<string>,
  getChoices: () => PromptChoices,
): Promise<{ prompt: QueuedPrompt; /** Why the model cannot be had. */ failure?: unknown }> {
  // As they are now: the person may choose anew for the next prompt.
  const { agent, model, variant } = getChoices();
  const chatId = await chat;
  // With what has become known together with the chat.
  const choices = getChoices();
  const [said, system] = await Promise.all([
    prepareText(contentTextOf(message.content), choices),
    choices.getSystem(chatId),
  ]);
  const attachmentPreview = attachmentPreviewOf(message);
  const prompt: QueuedPrompt = {
    ...said,
    attachmentParts: attachmentFileParts({ content: message.content, attachments: message.attachments }),
    ...(attachmentPreview && { attachmentPreview }),
    ...(agent && { agent }),
    ...(model && { model: { aiProviderId: model.providerID, modelId: model.modelID } }),
    ...(variant && { variant }),
    ...(system && { system }),
  };
  try {
    if (model) await choices.prepareModel?.(model);
    return { prompt };
  } catch (failure) {
    return { prompt, failure };
  }
}

export function attachmentPreviewOf({ attachments = [] }: MessageContent): AttachmentPreview | undefined {
  const [first] = attachments;
  if (!first) return undefined;
  const src = first.content?.find((part) => part.type === 'image')?.image;
  const isShort = src?.startsWith('data:') && src.length <= MAX_PREVIEW_LENGTH;
  return { name: first.name, ...(isShort && { src }) };
}
