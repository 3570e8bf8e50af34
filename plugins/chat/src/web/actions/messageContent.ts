import type { AssistantState, CreateAttachment } from '@assistant-ui/react';

type Message = AssistantState['message'];

export interface ComposerContent {
  text: string;
  attachments: CreateAttachment[];
}

interface FillableComposer {
  setText(text: string): void;
  clearAttachments(): Promise<void>;
  addAttachment(attachment: CreateAttachment): Promise<void>;
}

export const threadMessageText = ({ content }: Pick<Message, 'content'>): string =>
  content
    .flatMap((part) => (part.type === 'text' && part.text !== '' ? [part.text] : []))
    .join('\n')
    .trim();

export const threadMessageToComposerContent = (message: Message): ComposerContent => ({
  text: threadMessageText(message),
  attachments: (message.attachments ?? []).map(({ id, type, name, contentType, content }) => ({
    id,
    type,
    name,
    ...(contentType && { contentType }),
    content: [...(content ?? [])],
  })),
});

/** Puts a message back where it can be changed. An attachment that cannot be had again is left out. */
export async function fillComposer(composer: FillableComposer, { text, attachments }: ComposerContent): Promise<void> {
  composer.setText(text);
  await composer.clearAttachments().catch(() => {});
  for (const attachment of attachments) await composer.addAttachment(attachment).catch(() => {});
}

/** Messages that the agent server does not know yet. */
export const isUnsentMessageId = (id: string): boolean =>
  id.startsWith('vazureza-new-user:') || id.startsWith('local:');
