import { useAui } from '@assistant-ui/react';
import { toast } from '@vorn/ui';
import { useState } from 'react';
import { addToComposer, takeFromComposer, threadMessageToComposerContent } from '../../runtime/messages/messageContent';
import { toThreadPrompt } from '../../runtime/messages/threadMessages';
import { useSessionExtras } from '../../runtime/thread/sessionExtras';
import { promptsFrom, revertedContent } from './revertedMessages';

/** Brings back messages that were taken back: all, or those up to one of them. */
export function useRestoreMessages() {
  const aui = useAui();
  const extras = useSessionExtras();
  const [isRestoring, setRestoring] = useState(false);

  async function restore(lastId?: string): Promise<void> {
    const revertedId = extras?.state.session?.revert?.messageID;
    if (!extras || revertedId === undefined) return;
    const composer = aui.thread().composer();
    const prompts = promptsFrom(extras.state, revertedId);
    const put = revertedContent(extras.state);
    const next = lastId === undefined ? undefined : prompts[prompts.findIndex(({ id }) => id === lastId) + 1];
    // Not afterwards: by then the person may look at another session, and this composer does not change.
    const isTaken = put && (await takeFromComposer(composer, put));
    try {
      if (next) await extras.revert(next.id);
      else await extras.unrevert();
    } catch (error) {
      if (isTaken && prompts[0]) extras.putBack(toThreadPrompt(prompts[0]));
      throw error;
    }
    const prompt = next && toThreadPrompt(next);
    try {
      if (prompt) await addToComposer(composer, threadMessageToComposerContent(prompt));
    } catch {
      // While the person looks at another session, the composer takes nothing. Its draft does.
      if (prompt) extras.putBack(prompt);
    }
  }

  return {
    isRestoring,
    restore: async (lastId?: string) => {
      setRestoring(true);
      try {
        await restore(lastId);
      } catch {
        toast.error('Could not restore the reverted messages.');
      }
      setRestoring(false);
    },
  };
}
