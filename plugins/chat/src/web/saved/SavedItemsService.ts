/*
 * Saves passages and chat bookmarks in a shared domain object, removes and restores them, and
 * leads back to where an item was saved. Both kinds are added through one private method, which
 * fills in the chat's title and sends telemetry. When the store rejects a change, the error is
 * logged and counted, and the caller gets a return value instead of an exception. A reveal is
 * first queued as a request, then the window and pane are opened, and the request's promise
 * carries the outcome.
 */
import { ageBucket, countBucket, largeCountBucket, type PluginSdk, trackEvent } from '@vorn/kernel';
import { chatRef, chatTelemetryEvents } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  panesObject,
  type RevealOutcome,
  SAVED_ANCHOR_MAX,
  SAVED_TEXT_MAX,
  type SavedItem,
  savedItemsObject,
  sessionsWindowObject,
} from '@vorn/plugin-work-sessions/contracts';
import type { ReadingService } from '@vorn/ui/reading/service';
import { PaneWindowReveals } from './reveals/PaneWindowReveals';
import {
  parseBookmarkAnchor,
  parseSavedTextAnchor,
  SAVED_CHAT_SOURCE,
  SAVED_TEXT_SOURCE,
  savedItemKind,
} from './anchors/savedAnchors';
import { type RevealTarget, SavedRevealQueue } from './reveals/SavedRevealQueue';
import type { TextQuote } from './anchors/textQuotes';

export interface SavedPlace {
  workSessionId: string;
  chatId: string;
}

export type SavedSurface = 'chat' | 'focus';
type SavedKind = ReturnType<typeof savedItemKind>;

interface Addition extends SavedPlace {
  source: string;
  text: string;
  anchor: string;
  surface: SavedSurface;
}

/**
 * The type is compared as well as the id, since a ref to another type of object could carry the
 * same id.
 */
const ofChat = ({ ref }: SavedItem, chatId: string) => ref.type === chatRef(chatId).type && ref.id === chatId;

/** What this window's chats save, and the way back to it. */
export class SavedItemsService {
  readonly reveals = new SavedRevealQueue();
  readonly #sdk: PluginSdk;
  readonly #reading: ReadingService | undefined;
  readonly #paneWindows: PaneWindowReveals;

  constructor(sdk: PluginSdk, reading?: ReadingService) {
    this.#sdk = sdk;
    this.#reading = reading;
    this.#paneWindows = new PaneWindowReveals(sdk, this.reveals);
    sdk.onDispose(() => this.#paneWindows.dispose());
  }

  track = (event: string, data: Record<string, unknown>): void => trackEvent(this.#sdk, event, data);

  /**
   * Looked up at each use, and callers allow for its absence.
   */
  get #store() {
    return this.#sdk.domainObjects.get(savedItemsObject);
  }

  bookmarkOf(chatId: string): SavedItem | undefined {
    return this.#store?.getState().items.find((item) => item.source === SAVED_CHAT_SOURCE && ofChat(item, chatId));
  }

  /** `created` is false when the passage was saved before. Undefined when it could not be saved. */
  async saveText(
    place: SavedPlace,
    messageId: string,
    selector: TextQuote,
    surface: SavedSurface,
  ): Promise<'too-long' | { item: SavedItem; created: boolean } | undefined> {
    const anchor = JSON.stringify({ v: 1, messageId, selector });
    // The anchor limit applies to the JSON string, so the surroundings, the message id and escaped
    // characters count too. A passage of exactly SAVED_TEXT_MAX characters still passes the first
    // check.
    if (selector.exact.length > SAVED_TEXT_MAX || anchor.length > SAVED_ANCHOR_MAX) {
      this.#trackFailure('add', 'text');
      return 'too-long';
    }
    return this.#add({ ...place, source: SAVED_TEXT_SOURCE, text: selector.exact, anchor, surface });
  }

  /** A chat has one bookmark. A new one takes the place of the old. */
  async bookmark(place: SavedPlace): Promise<SavedItem | undefined> {
    const before = this.bookmarkOf(place.chatId);
    // The old bookmark goes first, and if that fails nothing is added, so the chat does not end up
    // with two. An undefined answer means it was already gone, and adding goes on.
    if (before && (await this.remove(before, 'bookmark-button')) === 'failed') return undefined;
    const anchor = JSON.stringify({ v: 1 });
    const added = await this.#add({ ...place, source: SAVED_CHAT_SOURCE, text: '', anchor, surface: 'chat' });
    // Adding failed after the old bookmark was removed, so the old one is put back. The caller
    // still gets undefined, because the new one was not saved.
    if (!added && before) await this.restore(before);
    return added?.item;
  }

  /** Undefined when there was nothing to remove. */
  async remove(
    item: SavedItem,
    via: 'bookmark-button' | 'undo' | 'highlight-menu',
  ): Promise<SavedItem | 'failed' | undefined> {
    const kind = savedItemKind(item);
    try {
      const answer = await this.#store?.methods.remove({ id: item.id });
      const age = ageBucket(Date.now() - item.createdAt);
      this.track(chatTelemetryEvents.savedItemRemoved, { kind, via, ageBucket: age });
      return answer?.removed ?? undefined;
    } catch (error) {
      this.#trackFailure('remove', kind, error);
      return 'failed';
    }
  }

  /** Puts a removed item back where it was. Answers whether it is there again. */
  async restore(item: SavedItem): Promise<boolean> {
    try {
      await this.#store?.methods.restore({ item });
      return true;
    } catch (error) {
      this.#trackFailure('restore', savedItemKind(item), error);
      return false;
    }
  }

  /** Goes to where the item was saved, and shows it there. */
  async reveal(item: SavedItem): Promise<RevealOutcome> {
    // A text item whose anchor has a valid version but a broken selector gives null here, yet
    // still passes as a bookmark anchor. It then opens its chat at 'latest' instead of at a
    // message. An anchor such as {"v":2} is unavailable.
    const anchor = item.source === SAVED_TEXT_SOURCE ? parseSavedTextAnchor(item.anchor) : null;
    if (!anchor && !parseBookmarkAnchor(item.anchor)) return 'unavailable';
    await this.leaveFocus();
    const { domainObjects } = this.#sdk;
    const sessionWindow = domainObjects.get(sessionsWindowObject);
    const panes = domainObjects.get(panesObject);
    if (!sessionWindow || !panes) return 'unavailable';
    const { workSessionId, ref } = item;
    const target: RevealTarget = anchor ? { messageId: anchor.messageId, anchor: item.anchor } : 'latest';
    // Queued before anything is opened, so a chat that appears during the awaits below can already
    // find its request.
    const outcome = this.reveals.request(ref.id, target);
    try {
      await sessionWindow.methods.openWorkSession({ workSessionId });
      const pane = await panes.methods.openObject({ workSessionId, ref });
      // Thrown to reach the catch below, so a missing pane ends like a failed call: with a warning
      // and a cancelled request.
      if (!pane) throw new Error('Nothing shows the chat.');
      await this.#paneWindows.handOver(workSessionId, pane.id, ref.id);
    } catch (error) {
      this.#sdk.logger.warn('Could not open the chat of a saved item', error);
      // Nothing will show the chat to answer the request, so it is withdrawn before its outcome is
      // returned.
      this.reveals.cancel(ref.id);
    }
    return outcome;
  }

  async leaveFocus(): Promise<void> {
    // What leads away from the reader goes on also while it stays open.
    await this.#reading?.focus.exit('other').catch(() => {});
  }

  async #add({ chatId, workSessionId, source, text, anchor, surface }: Addition) {
    const store = this.#store;
    const kind = savedItemKind({ source });
    // Read before adding, so the count does not include the new item: 0 here means this is the
    // first one, and the lifetime count is reported as 1.
    const { addedTotal = 0 } = store?.getState() ?? {};
    try {
      const title = this.#sdk.domainObjects.get(chatsObject)?.getState().chats[chatId]?.title ?? '';
      const answer = await store?.methods.add({ source, workSessionId, ref: chatRef(chatId), title, text, anchor });
      // A passage that was saved before comes back with created false. It is returned to the
      // caller but not counted as a new save.
      if (answer?.created) {
        this.#reading?.reports.noteSaved();
        this.track(chatTelemetryEvents.savedItemAdded, {
          kind,
          surface,
          origin: kind === 'text' ? 'selection-menu' : 'bookmark-button',
          selectionLength: largeCountBucket(text.length),
          countInChat: countBucket(store?.getState().items.filter((item) => ofChat(item, chatId)).length ?? 0),
          isFirstTime: addedTotal === 0,
          lifetimeCount: countBucket(addedTotal + 1),
        });
      }
      return answer;
    } catch (error) {
      this.#trackFailure('add', kind, error);
      return undefined;
    }
  }

  #trackFailure(action: 'add' | 'remove' | 'restore', kind: SavedKind, error?: unknown): void {
    // A passage that is too long comes here without an error: it is counted, but there is nothing
    // to log.
    if (error !== undefined) this.#sdk.logger.warn(`Could not ${action} a saved item`, error);
    this.track(chatTelemetryEvents.savedActionFailed, { action, kind });
  }
}
