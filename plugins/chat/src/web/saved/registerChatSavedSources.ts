import type { PluginSdk } from '@vorn/kernel';
import { chatPlugin } from '@vorn/plugin-chat/contracts';
import type { ReadingService } from '@vorn/ui/reading/service';
import { SavedItemsService } from './SavedItemsService';

/** Tells the page of all that was saved how to go back to a chat. */
export function registerChatSavedSources(sdk: PluginSdk, reading?: ReadingService): SavedItemsService {
  const saved = new SavedItemsService(sdk, reading);
  const source = { reveal: saved.reveal.bind(saved) };
  sdk.extensions.implement(chatPlugin.savedSources['chat-text'], source);
  sdk.extensions.implement(chatPlugin.savedSources['chat-bookmark'], source);
  return saved;
}
