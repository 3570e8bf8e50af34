import type { AppendMessage, ThreadRuntime } from '@assistant-ui/react';
import { contentTextOf } from '../state/contentText';

type Composer = Pick<ThreadRuntime['composer'], 'getState' | 'setText' | 'addAttachment'>;

/** Puts a message that was not sent back above what has been typed since. */
export async function returnToComposer(composer: Composer, message: AppendMessage): Promise<void> {
  const { text, attachments } = composer.getState();
  const returned = contentTextOf(message.content);
  const isThere = text === returned || text.startsWith(`${returned}\n`);
  if (returned !== '' && !isThere) composer.setText(text === '' ? returned : `${returned}\n${text}`);
  const held = new Set(attachments.map(({ id }) => id));
  const missing = (message.attachments ?? []).filter(({ id }) => !held.has(id));
  await Promise.all(
    missing.map(({ id, type, name, contentType, content }) =>
      composer.addAttachment({ id, type, name, ...(contentType && { contentType }), content: [...content] }),
    ),
  );
}
