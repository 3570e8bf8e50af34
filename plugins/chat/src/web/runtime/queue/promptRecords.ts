import type { AppendMessage } from '@assistant-ui/react';
import type { PromptPart } from '@vorn/agent-client';
import type { AttachmentPreview, QueuedPrompt, QueuedText } from '@vorn/plugin-chat/contracts';
import { matchServerCommand } from '../../composer/slashCommands';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import type { PromptOptions } from '../backend/promptPreparation';
import { contentTextOf, withoutEmptyEnds } from '../state/contentText';

export type MessageContent = Pick<AppendMessage, 'content' | 'attachments'>;

export type QueuedPromptOptions = Pick<
  PromptOptions,
  'getSystem' | 'getAgent' | 'getModel' | 'getVariant' | 'getKnownCommandNames' | 'resolveParts'
>;

const MAX_PREVIEW_LENGTH = 262_144;

/** What a prompt says, with its mentions resolved and the command that it runs. */
export async function promptTextRecord(text: string, options: QueuedPromptOptions): Promise<QueuedText> {
  const written: PromptPart[] = text === '' ? [] : [{ type: 'text', text }];
  const parts = (await options.resolveParts?.(written)) ?? written;
  const textParts = parts.filter((part) => part.type === 'text' || part.type === 'file');
  const command = matchServerCommand({ parts }, options.getKnownCommandNames?.() ?? []);
  return { text, textParts, ...(command && { command }) };
}

export async function buildQueuedPrompt(
  message: MessageContent,
  chatId: string,
  options: QueuedPromptOptions,
): Promise<QueuedPrompt> {
  const [record, system] = await Promise.all([
    promptTextRecord(contentTextOf(message.content), options),
    options.getSystem(chatId),
  ]);
  const attachmentPreview = attachmentPreviewOf(message);
  const [agent, model, variant] = [options.getAgent?.(), options.getModel?.(), options.getVariant?.()];
  return {
    ...record,
    attachmentParts: attachmentFileParts({ content: message.content, attachments: message.attachments }),
    ...(attachmentPreview && { attachmentPreview }),
    ...(agent && { agent }),
    ...(model && { model: { aiProviderId: model.providerID, modelId: model.modelID } }),
    ...(variant && { variant }),
    ...(system && { system }),
  };
}

export function attachmentPreviewOf({ attachments = [] }: MessageContent): AttachmentPreview | undefined {
  const [first] = attachments;
  if (!first) return undefined;
  const src = first.content?.find((part) => part.type === 'image')?.image;
  return { name: first.name, ...(src !== undefined && src.length <= MAX_PREVIEW_LENGTH && { src }) };
}

/** The message as text alone: it names the files that it cannot keep. */
export function reattachNote({ content, attachments = [] }: MessageContent): string {
  const names = attachments.map(({ name }) => name).filter((name) => name !== '');
  const note = names.length > 0 ? `(Re-attach these files: ${names.join(', ')})` : '';
  return [withoutEmptyEnds(contentTextOf(content)), note].filter((part) => part !== '').join('\n\n');
}
