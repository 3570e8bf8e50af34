/*
 * Turns a chat message into the record of a queued prompt, and a message back into plain text
 * where its files cannot be kept. A new prompt and an edited one go through the same shaping of
 * text, parts and command, so both yield the same fields. Attachments are read from the message
 * itself and never from the edited text.
 */
import type { AppendMessage } from '@assistant-ui/react';
import type { PromptPart } from '@vorn/agent-client';
import type { AttachmentPreview, QueuedPrompt, QueuedText } from '@vorn/plugin-chat/contracts';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import { prepareParts, preparePrompt, type PromptChoices } from '../backend/preparePrompt';
import { contentTextOf, withoutEmptyEnds } from '../state/contentText';

export type MessageContent = Pick<AppendMessage, 'content' | 'attachments'>;

const MAX_PREVIEW_LENGTH = 262_144;

/**
 * Empty text gives no part at all, so a prompt of attachments alone carries no blank text part.
 */
const writtenParts = (text: string): PromptPart[] => (text === '' ? [] : [{ type: 'text', text }]);

/**
 * `text` stays as it was written, while `textParts` holds what preparation made of it, less any
 * part that is neither text nor file.
 */
const toQueuedText = (text: string, { parts, command }: Awaited<ReturnType<typeof prepareParts>>): QueuedText => ({
  text,
  textParts: parts.filter((part) => part.type === 'text' || part.type === 'file'),
  ...(command && { command }),
});

/** What a prompt says after it was edited. */
export const queuedTextOf = async (text: string, choices: PromptChoices): Promise<QueuedText> =>
  toQueuedText(text, await prepareParts(writtenParts(text), choices));

export async function buildQueuedPrompt(
  message: MessageContent,
  chatId: string,
  choices: PromptChoices,
): Promise<QueuedPrompt> {
  const text = contentTextOf(message.content);
  const { parts, command, model, ...chosen } = await preparePrompt(chatId, writtenParts(text), choices);
  const attachmentPreview = attachmentPreviewOf(message);
  // `model` is taken out of `chosen` because the record names its two ids differently. Absent
  // values leave their key out instead of setting it to undefined.
  return {
    ...toQueuedText(text, { parts, command }),
    ...chosen,
    ...(model && { model: { aiProviderId: model.providerID, modelId: model.modelID } }),
    attachmentParts: attachmentFileParts({ content: message.content, attachments: message.attachments }),
    ...(attachmentPreview && { attachmentPreview }),
  };
}

export function attachmentPreviewOf({ attachments = [] }: MessageContent): AttachmentPreview | undefined {
  const [first] = attachments;
  if (!first) return undefined;
  const src = first.content?.find((part) => part.type === 'image')?.image;
  // An image over 262,144 characters is left out whole, as a cut one could not be shown; the name
  // stays.
  return { name: first.name, ...(src !== undefined && src.length <= MAX_PREVIEW_LENGTH && { src }) };
}

/** The message as text alone: it names the files that it cannot keep. */
export function reattachNote({ content, attachments = [] }: MessageContent): string {
  const names = attachments.map(({ name }) => name).filter((name) => name !== '');
  const note = names.length > 0 ? `(Re-attach these files: ${names.join(', ')})` : '';
  // "look" with a.png and b.pdf becomes "look", a blank line, then "(Re-attach these files: a.png,
  // b.pdf)". An empty half goes together with its blank line.
  return [withoutEmptyEnds(contentTextOf(content)), note].filter((part) => part !== '').join('\n\n');
}
