import { useAuiState } from '@assistant-ui/react';
import { useMemo } from 'react';
import { useChatInteractions } from '../../panels/interactions/ChatInteractionsProvider';
import { isRecord } from '../../runtime/events/agentEvents';
import { hasPendingPermission, hasPendingQuestion } from '../activity/pendingRequests';

/** The agent server's own list of a message's parts. */
export function useServerMessageParts(): readonly unknown[] | undefined {
  return useAuiState(({ message }) => {
    const record = message.metadata.custom.vazureza;
    return isRecord(record) && Array.isArray(record.parts) ? record.parts : undefined;
  });
}

/** What the groups of a message are drawn from. */
export function useMessageWork(indices: readonly number[]) {
  const parts = useAuiState(({ message }) => message.parts);
  const messageId = useAuiState(({ message }) => message.id);
  const doesMessageAsk = useAuiState(({ message }) => message.status?.type === 'requires-action');
  const serverParts = useServerMessageParts();
  const interactions = useChatInteractions();
  return useMemo(() => {
    const turnIds = (serverParts ?? []).flatMap((part) =>
      isRecord(part) && typeof part.messageID === 'string' ? part.messageID : [],
    );
    return {
      parts,
      serverParts,
      interactions,
      asksQuestion: hasPendingQuestion(parts, indices, interactions, doesMessageAsk),
      asksPermission: hasPendingPermission(parts, indices, interactions, new Set([messageId, ...turnIds])),
    };
  }, [parts, serverParts, interactions, indices, doesMessageAsk, messageId]);
}
