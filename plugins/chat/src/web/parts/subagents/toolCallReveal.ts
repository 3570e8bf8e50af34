import { createValue } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';

/** The tool call that is to come into view now, wherever it is folded away. */
export const revealRequest = createValue<{ toolCallId: string } | undefined>(undefined);

/** The request, when it is for one of the calls. */
export const useRevealRequest = (toolCallIds: readonly string[]) =>
  useValue(revealRequest, (request) => (request && toolCallIds.includes(request.toolCallId) ? request : undefined));
