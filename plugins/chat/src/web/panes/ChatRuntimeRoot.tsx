import {
  type Attachment,
  type CompleteAttachment,
  AssistantRuntimeProvider,
  useAui,
  useAuiEvent,
  useAuiState,
} from '@assistant-ui/react';
import { useContributions } from '@vorn/kernel/react';
import { composerMentionPoint, modelSourcePoint } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { type ReactNode, type RefObject, useEffect, useMemo, useRef } from 'react';
import { PendingEditProvider } from '../actions/PendingEdit';
import { type ComposerPlace, ComposerPlaceProvider } from '../composer/composerContext';
import type { ComposerService } from '../composer/ComposerService';
import { resolveMentionsInParts } from '../composer/mentions/resolveMentionsInParts';
import { useServerCommandNames } from '../composer/useServerCommandNames';
import { ChatInteractionsProvider } from '../panels/interactions/ChatInteractionsProvider';
import { ChatMarkdownContext } from '../parts/code/ChatMarkdownText';
import { addMissingFiles } from '../runtime/thread/returnToComposer';
import { type ChatPaneRuntimeOptions, useChatRuntimeBackend } from '../runtime/thread/useChatRuntimeBackend';
import { type ChatSelection, ChatSelectionProvider } from '../selection/ChatSelectionProvider';
import { focusComposerInput } from './focusComposerInput';

type RuntimeOptions = Pick<
  ChatPaneRuntimeOptions,
  'services' | 'chatId' | 'createChat' | 'directoryOf' | 'getSystem' | 'onChatId' | 'onPrompted' | 'onPromptFailed'
>;

export interface ChatRuntimeRootProps extends RuntimeOptions {
  composers: ComposerService;
  paneId: string;
  place: ComposerPlace;
  /** The view around, in which the composer is. */
  root: RefObject<HTMLElement | null>;
  children: ReactNode;
}

function reportChatStartFailure(error: unknown): void {
  console.error('[vorn.chat] Could not start the chat', error);
  const reason = error instanceof Error ? error.message : '';
  toast.error('Could not start the chat', { description: reason || 'Your message was returned to the composer.' });
}

const isWithin = ({ current }: RefObject<HTMLElement | null>, element: Element | null): boolean =>
  current?.contains(element) ?? false;

const isComplete = (file: Attachment): file is CompleteAttachment => file.status.type === 'complete';

/** Lets the rest of the window reach the composer, and keeps what is written in it. */
function ComposerRegistration({ composers, paneId, place: { workSessionId }, root }: ChatRuntimeRootProps) {
  const aui = useAui();
  const text = useAuiState(({ thread }) => thread.composer.text);
  useEffect(
    () =>
      composers.register({
        workSessionId,
        paneId,
        focus: () => focusComposerInput(root.current),
        getText: () => aui.thread().composer().getState().text,
        setText: (value) => aui.thread().composer().setText(value),
        addFiles: (files) => void addMissingFiles(aui.thread().composer(), files).catch(() => {}),
      }),
    [aui, composers, paneId, workSessionId, root],
  );
  useEffect(() => composers.reportDraft(workSessionId, paneId, text), [composers, workSessionId, paneId, text]);
  const files = useAuiState(({ thread }) => thread.composer.attachments);
  useEffect(
    () => composers.reportFiles(workSessionId, paneId, files.filter(isComplete)),
    [composers, workSessionId, paneId, files],
  );
  useAuiEvent('composer.send', () => {
    composers.clearDraft(workSessionId, paneId);
    if (workSessionId !== null) return;
    // What is typed from now on is for the new session. The keyboard is nowhere until its composer is there.
    composers.expectComposer(null, paneId, (focused) => focused === document.body || isWithin(root, focused));
  });
  return null;
}

/** Until the runtime shows the chat it has a thread that takes no words. */
function WhenShown({ chatId, composers, paneId, place: { workSessionId }, root, children }: ChatRuntimeRootProps) {
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  const isShown = chatId === null || threadId === chatId;
  useEffect(() => {
    if (!isShown) composers.expectComposer(workSessionId, paneId, (focused) => isWithin(root, focused));
  }, [isShown, composers, workSessionId, paneId, root]);
  return isShown ? children : null;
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
          <WhenShown {...props}>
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
