/*
 * Restores reverted messages by moving the revert point forward through moveRevertPoint, and
 * reports a failure as a toast.
 */
import { useAui } from '@assistant-ui/react';
import { messageOf } from '@vorn/kernel';
import { toast } from '@vorn/ui';
import { useState } from 'react';
import { toThreadPrompt } from '../../runtime/messages/threadMessages';
import { useSessionExtras } from '../../runtime/thread/sessionExtras';
import { moveRevertPoint } from './moveRevertPoint';
import { promptsFrom } from './revertedMessages';

/** Brings back messages that were taken back: all, or those up to one of them. */
export function useRestoreMessages() {
  const aui = useAui();
  const extras = useSessionExtras();
  const [isRestoring, setRestoring] = useState(false);
  return {
    isRestoring,
    restore: async (lastId?: string) => {
      const prompts = extras ? promptsFrom(extras.state, extras.state.session?.revert?.messageID) : [];
      // The prompt after the last one to restore becomes the new revert point: with A, B and C
      // taken back, restoring up to B leaves C reverted. For C there is no next prompt, and
      // undefined brings everything back.
      const next = lastId === undefined ? undefined : prompts[prompts.findIndex(({ id }) => id === lastId) + 1];
      setRestoring(true);
      try {
        await moveRevertPoint(aui, next && toThreadPrompt(next));
      } catch (error) {
        toast.error('Could not restore the reverted messages', { description: messageOf(error) });
      }
      setRestoring(false);
    },
  };
}
