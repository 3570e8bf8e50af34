import { isRecord } from '@vorn/kernel';
import { type AssistantState, useAui, useAuiState } from '@assistant-ui/react';
import { useMemo, useRef } from 'react';
import { useChatInteractions } from '../../pending/ChatInteractionsProvider';
import { isSameWork, partsOfWork } from '../activity/isSameWork';
import type { Part } from '../activity/messageParts';
import { hasPendingPermissionFor, hasPendingQuestion } from '../activity/pendingRequests';

export function serverPartsOf({ metadata }: AssistantState['message']): readonly unknown[] | undefined {
  const record = metadata.custom.vazureza;
  return isRecord(record) && Array.isArray(record.parts) ? record.parts : undefined;
}

/** The agent server's own list of a message's parts. */
export const useServerMessageParts = (): readonly unknown[] | undefined =>
  useAuiState(({ message }) => serverPartsOf(message));

/** The parts of the message, as they were when something last changed for the steps at the indices. */
function useWorkParts(indices: readonly number[]): readonly Part[] {
  const held = useRef<readonly Part[]>(undefined);
  return useAuiState(({ message: { parts } }) => {
    if (!held.current || !isSameWork(held.current, parts, indices)) held.current = partsOfWork(parts, indices);
    return held.current;
  });
}

/** What the groups of a message are drawn from. A long turn has many, and the agent writes below all of them. */
export function useMessageWork(indices: readonly number[]) {
  const aui = useAui();
  const parts = useWorkParts(indices);
  const messageId = useAuiState(({ message }) => message.id);
  const doesMessageAsk = useAuiState(({ message }) => message.status?.type === 'requires-action');
  const interactions = useChatInteractions();
  return useMemo(() => {
    const serverParts = serverPartsOf(aui.message().getState());
    const turnIds = () =>
      (serverParts ?? []).flatMap((part) =>
        isRecord(part) && typeof part.messageID === 'string' ? part.messageID : [],
      );
    return {
      parts,
      serverParts,
      interactions,
      hasPendingAsk: hasPendingQuestion(parts, indices, interactions, doesMessageAsk),
      hasPendingPermission:
        interactions.permissions.length > 0 &&
        hasPendingPermissionFor(parts, indices, interactions, new Set([messageId, ...turnIds()])),
    };
  }, [aui, parts, interactions, indices, doesMessageAsk, messageId]);
}
