/*
 * Declares the services that are handed to the chat panes as one object, so that views in the same
 * window work on the same instances.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { ComposerService } from '../composer/service/ComposerService';
import type { ReadingService } from '@vorn/ui/reading/service';
import type { ChatWindowService } from '../runtime/service/ChatWindowService';
import type { SavedItemsService } from '../saved/SavedItemsService';

/** What all chat views of a window share. */
export interface ChatViewServices {
  chat: ChatWindowService;
  composers: ComposerService;
  /**
   * `SessionStarter` puts this client into its own query provider.
   */
  queries: QueryClient;
  reading: ReadingService;
  saved: SavedItemsService;
}
