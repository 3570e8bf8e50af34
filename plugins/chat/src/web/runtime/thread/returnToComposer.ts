/*
 * Gives a message back to the composer without doubling what is there: its text goes first, then
 * the files whose ids are not attached yet.
 */
import type { CompleteAttachment, ThreadRuntime } from '@assistant-ui/react';
import type { MessageContent } from '../queue/preparePrompt';
import { contentTextOf } from '../state/contentText';

type Composer = Pick<ThreadRuntime['composer'], 'getState' | 'setText' | 'addAttachment'>;

/** Adds the files that the composer does not hold. */
export async function addMissingFiles(
  composer: Pick<Composer, 'addAttachment'> & { getState(): { attachments: readonly { id: string }[] } },
  files: readonly CompleteAttachment[],
): Promise<void> {
  const held = new Set(composer.getState().attachments.map(({ id }) => id));
  await Promise.all(
    files
      .filter(({ id }) => !held.has(id))
      .map(({ id, type, name, contentType, content }) =>
        composer.addAttachment({ id, type, name, ...(contentType && { contentType }), content: [...content] }),
      ),
  );
}

/** Puts a message that was not sent back above what has been typed since. */
export async function returnToComposer(composer: Composer, message: MessageContent): Promise<void> {
  const { text } = composer.getState();
  const returned = contentTextOf(message.content);
  // The line break keeps a mere prefix from matching: for "first", the text "first\nmore" already
  // has it, but "firstly" does not and becomes "first\nfirstly".
  const isThere = text === returned || text.startsWith(`${returned}\n`);
  // Without the check for an empty text, a message of files alone would put a blank line above the
  // draft.
  if (returned !== '' && !isThere) composer.setText(text === '' ? returned : `${returned}\n${text}`);
  await addMissingFiles(composer, message.attachments ?? []);
}
