import type { ThreadMessage, useAui } from '@assistant-ui/react';
import { takeFromComposer, threadMessageToComposerContent } from '../../runtime/messages/messageContent';
import { toThreadPrompt } from '../../runtime/messages/threadMessages';
import { sessionExtras } from '../../runtime/thread/sessionExtras';
import { promptsFrom } from './revertedMessages';

/** Takes the chat back to a prompt, or brings everything back. The first prompt that is taken back stands in the composer. */
export async function moveRevertPoint(aui: ReturnType<typeof useAui>, prompt?: ThreadMessage): Promise<void> {
  const extras = sessionExtras.tryGet(aui.thread().getState().extras);
  if (!extras) return;
  const [first] = promptsFrom(extras.state, extras.state.session?.revert?.messageID);
  const before = first && toThreadPrompt(first);
  // Not afterwards: by then the person may look at another session, and this composer does not change, or the page has gone.
  const isTaken = before && (await takeFromComposer(aui.thread().composer(), threadMessageToComposerContent(before)));
  try {
    await (prompt ? extras.takeBack(prompt) : extras.unrevert());
  } catch (error) {
    if (isTaken) extras.putBack(before);
    throw error;
  }
}
