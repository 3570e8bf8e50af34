/*
 * Wraps a transcript: marks the passages saved from its chat, offers a menu on a selection, and
 * reports in a toast how a step went. The saved items of the chat feed both the highlights and the
 * menu state, so a change in them reaches both. The menu needs the chat value, which exists only
 * when the saving service, the work session and the chat are all known; without it the children
 * are still drawn. The children get the same value through the context, so their notices end up in
 * the same toast.
 */
import { useKernel, useSdk } from '@vorn/kernel/react';
import { chatTelemetryEvents } from '@vorn/plugin-chat/contracts';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { workSessionsCommandIds } from '@vorn/plugin-work-sessions/contracts';
import { SavedToast } from '@vorn/ui';
import { noteCopiedText } from '@vorn/ui/reading';
import {
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  use,
  useCallback,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useOptionalComposerPlace } from '../../common/composerContext';
import {
  type ChatSaved,
  ChatSavedContext,
  SavedItemsContext,
  type SavedNotice,
  useChatSavedItems,
} from '../chatSavedContext';
import type { SelectionChoice } from './readSelection';
import { clearTextSelection } from '../anchors/replyText';
import type { SavedSurface } from '../SavedItemsService';
import { useSavedHighlights } from './savedHighlights';
import { SavedSelectionMenu } from './SavedSelectionMenu';
import { removeSaved, tellSaved } from '../savedSteps';
import { useSelectionMenuState } from './useSelectionMenuState';

interface SavedPassagesLayerProps {
  /** What holds the messages. */
  root: HTMLElement | null;
  surface: SavedSurface;
  /** Where toasts are drawn. */
  toastSlot: HTMLElement | null;
  /** This window can show the page of all that was saved. */
  canView: boolean;
  children: ReactNode;
}

interface SelectionMenuProps {
  chat: ChatSaved;
  surface: SavedSurface;
  choice: SelectionChoice;
  setChoice: Dispatch<SetStateAction<SelectionChoice | null>>;
}

function SelectionMenu({ chat, surface, choice, setChoice }: SelectionMenuProps) {
  // By the time of an answer something else may be selected.
  const change = (next: SelectionChoice | null) => setChoice((shown) => (shown === choice ? next : shown));
  const track = (action: 'save' | 'remove' | 'copy') =>
    chat.saved.track(chatTelemetryEvents.selectionMenuUsed, { action, surface });

  // The words to save are held in the choice, so the selection can be cleared before the wait
  // without losing them. An answer that comes late changes the menu only if this choice is still
  // the one shown.
  const save = async () => {
    if (choice.mode !== 'save') return;
    clearTextSelection();
    const outcome = await chat.saved.saveText(chat, choice.messageId, choice.quote, surface);
    track('save');
    // An object carries the stored item. Other outcomes are failures, of which only 'too-long'
    // gets a message of its own.
    if (typeof outcome === 'object') {
      // The menu stays at the same words and now offers to remove them.
      change({ mode: 'remove', rect: choice.rect, item: outcome.item });
      tellSaved(chat, outcome.item, outcome.created);
      return;
    }
    change(null);
    const isTooLong = outcome === 'too-long';
    chat.showToast({
      message: isTooLong ? 'Too long to save. Select a shorter passage.' : "Couldn't save this text",
      hasFailed: true,
    });
  };
  // The choice isn't reset here. Once the item has left the saved items, useSelectionMenuState no
  // longer hands out a choice to remove it, and the menu goes. While it is still saved, the menu
  // can stay.
  const remove = async () => {
    if (choice.mode !== 'remove') return;
    clearTextSelection();
    track('remove');
    await removeSaved(chat, choice.item, 'highlight-menu');
  };
  // Mode and text also make up the key, so other words or another mode mount a new menu instead of
  // reusing the state of the last one.
  const text = choice.mode === 'save' ? choice.quote.exact : choice.item.text;
  return (
    <SavedSelectionMenu
      key={`${choice.mode} ${text}`}
      anchor={choice.rect}
      mode={choice.mode}
      text={text}
      qaId="chat-selection-menu"
      onSave={() => void save()}
      onRemove={() => void remove()}
      onCopy={() => {
        clearTextSelection();
        if (surface === 'focus') noteCopiedText(text, 'reply');
        track('copy');
      }}
      onDismiss={() => change(null)}
    />
  );
}

/** Marks what was saved from a transcript, and lets people save more of it. */
export function SavedPassagesLayer({ root, surface, toastSlot, canView, children }: SavedPassagesLayerProps) {
  const saved = use(SavedItemsContext);
  // Outside a composer place both ids are null, and so is the chat value below.
  const { workSessionId = null, chatId = null } = useOptionalComposerPlace() ?? {};
  const { commands } = useKernel();
  const sdk = useSdk();
  const items = useChatSavedItems(chatId);
  useSavedHighlights(root, items);
  const { choice, setChoice } = useSelectionMenuState(root, items);
  // The id is the key of the toast: with the same message twice in a row, 1 becomes 2 and the
  // second mounts anew. It also keeps a late close of the first from taking away the second.
  const [toast, setToast] = useState<(SavedNotice & { id: number }) | null>(null);
  const showToast = useCallback(
    (notice: SavedNotice) => setToast((last) => ({ ...notice, id: (last?.id ?? 0) + 1 })),
    [],
  );
  // Whoever leaves the session and comes back much later is not told again.
  useEffect(() => () => setToast(null), []);
  // Memoized because it is the context value; a new object on each render would redraw whoever
  // reads the context.
  const chat = useMemo<ChatSaved | null>(() => {
    if (!saved || chatId === null || workSessionId === null) return null;
    // Focus is left before the page is asked for. If either step fails, the page isn't reported as
    // shown: the error goes to tellFailure.
    const viewSaved = async () => {
      await saved.leaveFocus();
      await commands.execute(workSessionsCommandIds.showSaved, { source: 'toast-view' });
    };
    return {
      saved,
      workSessionId,
      chatId,
      showToast,
      viewSaved: () => void viewSaved().catch(tellFailure(sdk, 'Could not show what is saved')),
    };
  }, [saved, workSessionId, chatId, showToast, commands, sdk]);

  return (
    <ChatSavedContext value={chat}>
      {children}
      {chat && choice && <SelectionMenu {...{ chat, surface, choice, setChoice }} />}
      {toast &&
        toastSlot &&
        createPortal(
          <SavedToast
            key={toast.id}
            isNextStop
            qaId="chat-saved-toast"
            message={toast.message}
            hasFailed={toast.hasFailed}
            onView={canView ? toast.onView : undefined}
            onUndo={toast.onUndo}
            onClose={() => setToast((shown) => (shown?.id === toast.id ? null : shown))}
          />,
          toastSlot,
        )}
    </ChatSavedContext>
  );
}
