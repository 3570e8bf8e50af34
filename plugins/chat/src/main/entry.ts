/*
 * Puts together the parts of the chat plugin that run once for all windows, handing each the same
 * sdk.
 */
import { definePlugin } from '@vorn/kernel';
import { provideAutoApprove } from './auto-approve/provideAutoApprove';
import { provideChatPanes } from './chat-panes/provideChatPanes';
import { provideDrafts } from './drafts/provideDrafts';
import { provideHtmlPages } from './html-pages/provideHtmlPages';
import { provideMediaViewers } from './media-viewers/provideMediaViewers';
import { keepSessionsWithUnsentWords } from './keepSessionsWithUnsentWords';
import { providePromptQueues } from './prompt-queues/providePromptQueues';

/** What all windows share, and what outlives them. */
export const chatMainPlugin = definePlugin({
  register(sdk) {
    provideAutoApprove(sdk);
    // The queues take prompts out of the drafts through what provideDrafts returns, so the drafts
    // are provided first.
    providePromptQueues(sdk, provideDrafts(sdk));
    keepSessionsWithUnsentWords(sdk);
    provideHtmlPages(sdk);
    provideMediaViewers(sdk);
    provideChatPanes(sdk);
  },
});
