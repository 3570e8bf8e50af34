import { useAuiState } from '@assistant-ui/react';

/** When the person sent what the message around the view answers. */
export const useTurnStartedAt = (): number =>
  useAuiState(({ thread, message }) => {
    const prompt = thread.messages.slice(0, message.index).findLast(({ role }) => role === 'user');
    return (prompt ?? message).createdAt.getTime();
  });
