import { useAuiState } from '@assistant-ui/react';
import { useContextKey } from '@vorn/kernel/react';
import type { ReactNode } from 'react';
import { useOptionalComposerPlace } from '../composer/composerContext';
import { useOlderHistoryStatus, useSessionState } from '../runtime/thread/sessionExtras';
import type { SavedItemsService } from './SavedItemsService';
import { SavedPassagesLayer } from './SavedPassagesLayer';
import { useSavedRevealJump } from './useSavedRevealJump';

interface ThreadSavedProps {
  saved: SavedItemsService | undefined;
  viewport: HTMLElement | null;
  /** Holds the messages. */
  column: HTMLElement | null;
  toastSlot: HTMLElement | null;
  children: ReactNode;
}

/** All messages that a chat has are there, or no more will come. */
function useIsHistoryComplete(): boolean {
  const hasMessages = useAuiState(({ thread }) => thread.messages.length > 0);
  const isLoaded = useSessionState(({ loadState: { type } }) => type === 'ready' || type === 'error') ?? false;
  return useOlderHistoryStatus() !== 'loading' && (hasMessages || isLoaded);
}

/** What was saved from a chat, in its transcript. */
export function ThreadSaved({ saved, viewport, column, toastSlot, children }: ThreadSavedProps) {
  const { workSessionId = null, chatId = null } = useOptionalComposerPlace() ?? {};
  const isSecondary = useContextKey('kernel/secondaryWindow');
  useSavedRevealJump(saved?.reveals, chatId, viewport, useIsHistoryComplete());
  return (
    <SavedPassagesLayer
      saved={saved}
      workSessionId={workSessionId ?? ''}
      chatId={chatId}
      root={column}
      surface="chat"
      toastSlot={toastSlot}
      canView={!isSecondary}
    >
      {children}
    </SavedPassagesLayer>
  );
}
