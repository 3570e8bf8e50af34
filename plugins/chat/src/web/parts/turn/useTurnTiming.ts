/*
 * Pairs the start of the turn with the completion time in the message's custom metadata, which is
 * checked level by level, so a missing record or a time that is no number gives undefined.
 */
import { isRecord } from '@vorn/kernel';
import { useAuiState } from '@assistant-ui/react';
import type { TurnTiming } from './TurnWorkCollapsible';
import { useTurnStartedAt } from './useTurnStartedAt';

export function useTurnTiming(): TurnTiming {
  const startedAt = useTurnStartedAt();
  const completedAt = useAuiState(({ message }) => {
    const record = message.metadata.custom.vazureza;
    const time = isRecord(record) && isRecord(record.originalMessage) ? record.originalMessage.time : undefined;
    return isRecord(time) && typeof time.completed === 'number' ? time.completed : undefined;
  });
  return { startedAt, completedAt };
}
