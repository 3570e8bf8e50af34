import type { AssistantState, CreateAttachment } from '@assistant-ui/react';
import { withoutEmptyEnds } from '../state/contentText';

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
  withoutEmptyEnds(content.flatMap((part) => (part.type === 'text' && part.text !== '' ? [part.text] : [])).join('\n'));

/** What is copied of a message: its texts, as the agent or the person wrote them. */
export const messageCopyText = ({ content }: Pick<Message, 'content'>): string =>
  content.flatMap((part) => (part.type === 'text' && part.text.trim() !== '' ? [part.text] : [])).join('\n\n');

const toComposerContent = (text: string, attachments: Message['composer']['attachments'] = []): ComposerContent => ({
  text,
  attachments: attachments.map(({ id, type, name, contentType, content }) => ({
    id,
    type,
    name,
    ...(contentType && { contentType }),
    content: [...(content ?? [])],
  })),
});

export const threadMessageToComposerContent = (message: Pick<Message, 'content' | 'attachments'>): ComposerContent =>
  toComposerContent(threadMessageText(message), message.attachments);

const leftEdits = new Map<string, ComposerContent>();

/** Keeps what was written into a message whose edit ends because the person went elsewhere. */
export function keepLeftEdit({ id, composer }: Message): void {
  leftEdits.set(id, toComposerContent(composer.text, composer.attachments));
}

/**
 * Where the next edit of a message begins: with what an earlier one left, or with the message. Of one that a closed
 * window left there are only the words.
 */
export function contentToEdit(message: Message, unfinished = ''): ComposerContent {
  const left = leftEdits.get(message.id);
  leftEdits.delete(message.id);
  const content = left ?? threadMessageToComposerContent(message);
  return unfinished === '' ? content : { ...content, text: unfinished };
}

/** An attachment that cannot be had again is left out. */
async function addAttachments(composer: FillableComposer, attachments: readonly CreateAttachment[]): Promise<void> {
  for (const attachment of attachments) await composer.addAttachment(attachment).catch(() => {});
}

/** Puts a message back where it can be changed. */
export async function fillComposer(composer: FillableComposer, { text, attachments }: ComposerContent): Promise<void> {
  composer.setText(text);
  // Should a file stay attached, the person sees it there.
  await composer.clearAttachments().catch(() => {});
  await addAttachments(composer, attachments);
}

interface EmptiableComposer {
  getState(): { text: string; attachments: readonly { id: string }[] };
  setText(text: string): void;
  attachment(selector: { index: number }): { remove(): Promise<void> };
}

/**
 * Takes out a prompt that was put back there, and leaves what was written since. What the person has changed stays: then
 * the answer is false.
 */
export async function takeFromComposer(
  composer: EmptiableComposer,
  { text, attachments }: ComposerContent,
): Promise<boolean> {
  const { text: written, attachments: held } = composer.getState();
  const since = written.slice(text.length);
  // "Fix the bugs" is no longer "Fix the bug".
  if (!written.startsWith(text) || (text !== '' && /^[\p{L}\p{N}]/u.test(since))) return false;
  if (text !== '') composer.setText(since.replace(/^\s/, ''));
  const added = new Set(attachments.map(({ id }) => id));
  for (const [index, { id }] of [...held.entries()].toReversed()) {
    if (added.has(id)) await composer.attachment({ index }).remove();
  }
  return true;
}

/** Messages that the agent server does not know yet. */
export const isUnsentMessageId = (id: string): boolean => id.startsWith('local:');
