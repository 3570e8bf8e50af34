// What the chat kit keeps for those who write a runtime of their own. Everything else of it is imported where it is used.

export { createRuntimeExtras, useStreamingTiming } from '@assistant-ui/core/react';
export type {
  Unstable_TriggerAdapter as TriggerAdapter,
  Unstable_TriggerItem as TriggerItem,
} from '@assistant-ui/core';
