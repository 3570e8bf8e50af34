import { useContextKey } from '@vorn/kernel/react';
import { type ReactNode, use } from 'react';
import { useOptionalComposerPlace } from '../common/composerContext';
import { useIsHistoryKnown, useOlderHistoryStatus } from '../runtime/thread/sessionExtras';
import { SavedItemsContext } from './chatSavedContext';
import { SavedPassagesLayer } from './passages/SavedPassagesLayer';
import { useSavedRevealJump } from './reveals/useSavedRevealJump';

interface ThreadSavedProps {
  viewport: HTMLElement | null;
  /** Holds the messages. */
  column: HTMLElement | null;
  toastSlot: HTMLElement | null;
  children: ReactNode;
}

/** All messages that a chat has are there, or no more will come. */
function useIsHistoryComplete(): boolean {
  const isKnown = useIsHistoryKnown();
  return useOlderHistoryStatus() !== 'loading' && isKnown;
}

/** What was saved from a chat, in its transcript. */
export function ThreadSaved({ viewport, column, toastSlot, children }: ThreadSavedProps) {
  const chatId = useOptionalComposerPlace()?.chatId ?? null;
  const isSecondary = useContextKey('kernel/secondaryWindow');
  useSavedRevealJump(use(SavedItemsContext)?.reveals, chatId, viewport, useIsHistoryComplete());
  return (
    <SavedPassagesLayer root={column} surface="chat" toastSlot={toastSlot} canView={!isSecondary}>
      {children}
    </SavedPassagesLayer>
  );
}
