import { useDomainState } from '@vorn/kernel/react';
import { draftsObject, type DraftsState } from '@vorn/plugin-chat/contracts';
import { useCallback, useMemo } from 'react';
import { PAGE_ID } from './pageId';
import type { KnownPrompt } from './Prompts';

/** A prompt for the chat that another window still hands over. With many photos that takes long, and it would seem lost. */
export function useSentElsewhere(chatId: string | undefined): KnownPrompt | undefined {
  const find = useCallback(
    ({ sent = {} }: DraftsState) =>
      Object.entries(sent).find(
        ([, { sentTo, page }]) => sentTo && sentTo.chatId === chatId && !sentTo.isWaiting && page !== PAGE_ID,
      ),
    [chatId],
  );
  const found = useDomainState(draftsObject, find, (one, other) => one?.[0] === other?.[0]);
  return useMemo(() => {
    if (!found) return undefined;
    const [id, { text, files: [name] = [], sentTo }] = found;
    if (!sentTo) return undefined;
    return { id, text, sentAt: sentTo.sentAt, ...(name !== undefined && { attachmentPreview: { name } }) };
  }, [found]);
}
