import { definePlugin } from '@vorn/kernel';
import { providePromptQueues } from './prompt-queues/providePromptQueues';

export const chatMainPlugin = definePlugin({
  register(sdk) {
    providePromptQueues(sdk);
  },
});
