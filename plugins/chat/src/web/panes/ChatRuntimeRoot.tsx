import { AssistantRuntimeProvider, useAui, useAuiEvent, useAuiState } from '@assistant-ui/react';
import { useContributions } from '@vorn/kernel/react';
import { composerMentionPoint, modelSourcePoint } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { PendingEditProvider } from '../actions/PendingEdit';
import { type ComposerPlace, ComposerPlaceProvider } from '../composer/composerContext';
import type { ComposerService } from '../composer/ComposerService';
import { resolveMentionsInParts } from '../composer/mentions/resolveMentionsInParts';
import { useServerCommandNames } from '../composer/useServerCommandNames';
import { ChatInteractionsProvider } from '../panels/interactions/ChatInteractionsProvider';
import { ChatMarkdownContext } from '../parts/code/ChatMarkdownText';
import { type ChatPaneRuntimeOptions, useChatRuntimeBackend } from '../runtime/thread/useChatRuntimeBackend';
import { type ChatSelection, ChatSelectionProvider } from '../selection/ChatSelectionProvider';

type RuntimeOptions = Pick<
  ChatPaneRuntimeOptions,
  'services' | 'chatId' | 'createChat' | 'directoryOf' | 'getSystem' | 'onChatId' | 'onPrompted' | 'onPromptFailed'
>;

export interface ChatRuntimeRootProps extends RuntimeOptions {
  composers: ComposerService;
  paneId: string;
  place: ComposerPlace;
  focusComposer: () => void;
  children: ReactNode;
}

function reportChatStartFailure(error: unknown): void {
  console.error('[vorn.chat] Could not start the chat', error);
  const reason = error instanceof Error ? error.message : '';
  toast.error('Could not start the chat', { description: reason || 'Your message was returned to the composer.' });
}

/** Lets the rest of the window reach the composer, and keeps what is written in it. */
function ComposerRegistration({
  composers,
  paneId,
  place: { workSessionId },
  focusComposer,
}: Pick<ChatRuntimeRootProps, 'composers' | 'paneId' | 'place' | 'focusComposer'>) {
  const aui = useAui();
  const text = useAuiState(({ thread }) => thread.composer.text);
  const focus = useRef(focusComposer);
  focus.current = focusComposer;
  useEffect(
    () =>
      composers.register({
        workSessionId,
        paneId,
        focus: () => focus.current(),
        getText: () => aui.thread().composer().getState().text,
        setText: (value) => aui.thread().composer().setText(value),
      }),
    [aui, composers, paneId, workSessionId],
  );
  useEffect(() => composers.reportDraft(workSessionId, paneId, text), [composers, workSessionId, paneId, text]);
  useAuiEvent('composer.send', () => composers.clearDraft(workSessionId, paneId));
  return null;
}

/** Until the runtime shows the chat it has a thread that takes no words. */
function WhenShown({ chatId, children }: { chatId: string | null; children: ReactNode }) {
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  return chatId === null || threadId === chatId ? children : null;
}

/** The composer's place, with the chat as soon as it exists: the pane's record learns of it later. */
function PlaceWithChat({ place, children }: { place: ComposerPlace; children: ReactNode }) {
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const current = useMemo(
    () => (threadId && threadId !== place.chatId ? { ...place, chatId: threadId } : place),
    [place, threadId],
  );
  return <ComposerPlaceProvider value={current}>{children}</ComposerPlaceProvider>;
}

/** A chat at work: all that its transcript and its composer need stands around them. */
export function ChatRuntimeRoot(props: ChatRuntimeRootProps) {
  const { chatId, composers, paneId, place, children, ...options } = props;
  const selection = useRef<ChatSelection>(undefined);
  const mentions = useRef(useContributions(composerMentionPoint));
  mentions.current = useContributions(composerMentionPoint);
  const modelSources = useRef(useContributions(modelSourcePoint));
  modelSources.current = useContributions(modelSourcePoint);
  const commandNames = useServerCommandNames(place.directory);
  const latestPlace = useRef(place);
  latestPlace.current = place;
  const { workSessionId, workspaceFolders } = place;

  const runtime = useChatRuntimeBackend({
    ...options,
    chatId,
    onCreateFailed: reportChatStartFailure,
    getAgent: () => selection.current?.agent,
    getModel: () => selection.current?.model,
    getVariant: () => selection.current?.variant,
    getKnownCommandNames: () => commandNames,
    resolveParts: (parts) => resolveMentionsInParts(parts, mentions.current, latestPlace.current),
    async prepareModel({ providerID, modelID }) {
      const source = modelSources.current.find(({ metadata }) => metadata.aiProviderId === providerID);
      await source?.implementation?.prepare(modelID);
    },
    keepSent: (words) => composers.keepSent(workSessionId, paneId, words),
    returnToDraft: (words) => composers.returnToDraft(workSessionId, paneId, words),
  });

  const markdown = useMemo(
    () => ({ workSessionId: workSessionId ?? '', workspaceFolders }),
    [workSessionId, workspaceFolders],
  );
  return (
    <AssistantRuntimeProvider runtime={runtime}>
      <PlaceWithChat place={place}>
        <ChatSelectionProvider isDraft={chatId === null} onSelection={(chosen) => void (selection.current = chosen)}>
          <WhenShown chatId={chatId}>
            <ComposerRegistration {...props} />
          </WhenShown>
          <ChatInteractionsProvider>
            <PendingEditProvider>
              <ChatMarkdownContext value={markdown}>{children}</ChatMarkdownContext>
            </PendingEditProvider>
          </ChatInteractionsProvider>
        </ChatSelectionProvider>
      </PlaceWithChat>
    </AssistantRuntimeProvider>
  );
}
