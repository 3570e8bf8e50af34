/*
 * Builds the runtime of one chat and stands the providers around it that its views need.
 * `ChatRuntimeProviders` does this for any view of a chat; `ChatRuntimeRoot` adds the registration
 * of the composer and the plan sync. Choices made further down, such as the selection and the
 * command names, come back up through callbacks into refs. The runtime reads these refs when it
 * asks for its choices, so a changed choice needs no new render here.
 */
import { AssistantRuntimeProvider, useAuiState } from '@assistant-ui/react';
import { messageOf } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import { composerMentionPoint, mcpAppPoint } from '@vorn/plugin-chat/contracts';
import { toast } from '@vorn/ui';
import { type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { PendingEditProvider } from '../actions/PendingEdit';
import { type ComposerPlace, ComposerPlaceProvider } from '../common/composerContext';
import { resolveMentionsInParts } from '../composer/mentions/resolveMentionsInParts';
import { serverCommandNames } from '../composer/commands/commandList';
import { useChatCommands } from '../composer/commands/useChatCommands';
import { ChatInteractionsProvider } from '../pending/ChatInteractionsProvider';
import { PlanFollowupAgentSync } from '../parts/plans/PlanFollowupAgentSync';
import { SubagentActivityProvider } from '../parts/subagents/SubagentActivityProvider';
import { ChatMarkdownProvider } from '../parts/code/ChatMarkdownText';
import { setMcpApps } from '../parts/mcp-app/mcpApps';
import { MediaGalleryProvider } from '../parts/media/MediaGallery';
import type { PromptChoices } from '../runtime/queue/preparePrompt';
import { type ChatPaneRuntimeOptions, useChatRuntimeBackend } from '../runtime/thread/useChatRuntimeBackend';
import { type ChatSelection, ChatSelectionProvider } from '../selection/ChatSelectionProvider';
import { usePrepareModel } from '../selection/usePrepareModel';
import { ComposerRegistration, type ComposerRegistrationProps } from './ComposerRegistration';

/**
 * What a pane has to supply for the runtime. The remaining options, such as the prompt's choices
 * and the handling of a failed start, are filled in by `ChatRuntimeProviders`.
 */
type RuntimeOptions = Pick<
  ChatPaneRuntimeOptions,
  'services' | 'chatId' | 'createChat' | 'directoryOf' | 'onChatId' | 'onPrompted'
> &
  Pick<PromptChoices, 'getSystem'>;

interface ChatRuntimeProvidersProps
  extends RuntimeOptions, Pick<ComposerRegistrationProps, 'composers' | 'paneId' | 'chatId' | 'place'> {
  children: ReactNode;
}

/**
 * The error goes to the console in full; the toast shows its message, with the sentence about the
 * composer handed over as the fallback.
 */
function reportChatStartFailure(error: unknown): void {
  console.error('[vorn.chat] Could not start the chat', error);
  const description = messageOf(error, 'Your message was returned to the composer.');
  toast.error('Could not start the chat', { description });
}

/** The composer's place, with the chat as soon as it exists: the pane's record learns of it later. */
function PlaceWithChat({ place, children }: { place: ComposerPlace; children: ReactNode }) {
  const threadId = useAuiState(({ threadListItem }) => threadListItem.remoteId);
  // With a place whose chatId is null and a thread that has become c1, the views get a copy with
  // c1. Once the pane's record has caught up, both ids agree and the place itself is passed on. A
  // thread without an id leaves the place as it is.
  const current = useMemo(
    () => (threadId && threadId !== place.chatId ? { ...place, chatId: threadId } : place),
    [place, threadId],
  );
  return <ComposerPlaceProvider value={current}>{children}</ComposerPlaceProvider>;
}

interface CommandNamesProps {
  directory: string | null;
  /**
   * Called after each render of `CommandNames`. It must return nothing, since its result becomes
   * the result of the effect, where React expects a cleanup function or undefined.
   */
  onNames: (names: readonly string[]) => void;
}

/** Which commands there are changes with the keyboard's place. Only this is drawn again then, and not the whole chat. */
function CommandNames({ directory, onNames }: CommandNamesProps) {
  const { commands } = useChatCommands(directory);
  // Without a dependency list this runs after each render, and as a layout effect it does so
  // before the browser paints, so the names are in place before the person can act on what is
  // drawn.
  useLayoutEffect(() => onNames(serverCommandNames(commands)));
  return null;
}

/** A chat at work with its composer. */
export const ChatRuntimeRoot = (props: ChatRuntimeProvidersProps & ComposerRegistrationProps) => (
  <ChatRuntimeProviders {...props}>
    <ComposerRegistration {...props} />
    <PlanFollowupAgentSync />
    {props.children}
  </ChatRuntimeProviders>
);

/** A chat at work: all that its views need stands around them. */
export function ChatRuntimeProviders(props: ChatRuntimeProvidersProps) {
  const { chatId, composers, paneId, place, getSystem, children, ...options } = props;
  // Undefined until `ChatSelectionProvider` reports a selection. Both readers allow for that:
  // spreading undefined adds nothing, and a missing selection doesn't count as a loading model.
  const selection = useRef<ChatSelection>(undefined);
  // Filled from below by `ChatSelectionProvider`, and null until then, hence the optional call in
  // `createChat`.
  const promote = useRef<(chatId: string) => void>(null);
  const mentions = useContributions(composerMentionPoint);
  const prepareModel = usePrepareModel();
  setMcpApps(useContributions(mcpAppPoint));
  // A ref and not state, because new names would otherwise draw the whole chat again.
  const commandNames = useRef<readonly string[]>([]);
  const { workSessionId, workspaceFolders } = place;

  const runtime = useChatRuntimeBackend({
    ...options,
    chatId,
    // The New Session page gives way to the chat before it has heard of it.
    async createChat() {
      // The selection is promoted to the new chat's id before the runtime receives the chat, so
      // that what follows finds it under that id. If creating fails, the error passes through and
      // nothing is promoted.
      const chat = await options.createChat();
      promote.current?.(chat.id);
      return chat;
    },
    onCreateFailed: reportChatStartFailure,
    // A function, so that the refs are read when a prompt needs them. An object built here would
    // hold the selection and names of the last render.
    choices: () => ({
      ...selection.current,
      commandNames: commandNames.current,
      getSystem,
      resolveParts: (parts) => resolveMentionsInParts(parts, mentions, place),
      prepareModel,
    }),
    isModelLoading: () => selection.current?.isModelLoading === true,
    // The runtime knows nothing of panes; the session and pane that the prompt belongs to are
    // added here.
    keepSent: (...prompt) => composers.keepSent(workSessionId, paneId, ...prompt),
  });

  return (
    <AssistantRuntimeProvider runtime={runtime}>
      <CommandNames directory={place.directory} onNames={(names) => void (commandNames.current = names)} />
      <PlaceWithChat place={place}>
        <ChatSelectionProvider
          paneId={paneId}
          workSessionId={workSessionId}
          isDraft={chatId === null}
          promote={promote}
          onSelection={(chosen) => void (selection.current = chosen)}
        >
          <ChatInteractionsProvider>
            <SubagentActivityProvider>
              <PendingEditProvider>
                <ChatMarkdownProvider workSessionId={workSessionId ?? ''} workspaceFolders={workspaceFolders}>
                  <MediaGalleryProvider>{children}</MediaGalleryProvider>
                </ChatMarkdownProvider>
              </PendingEditProvider>
            </SubagentActivityProvider>
          </ChatInteractionsProvider>
        </ChatSelectionProvider>
      </PlaceWithChat>
    </AssistantRuntimeProvider>
  );
}
