/*
 * Shows the conversation of a subagent, read-only, together with what it asks the user. The
 * child's state is not loaded by itself: it is taken from the session of the chat it belongs to,
 * so the pane first works out that chat and provides its services. The transcript then puts a
 * second runtime over the child's messages and replaces the session, state and requests in the
 * context by the child's. The prompt dock beneath answers for the child, because the interactions
 * provider is given the child's id.
 */
import { AssistantRuntimeProvider, useExternalStoreRuntime } from '@assistant-ui/react';
import { useDomainState } from '@vorn/kernel/react';
import { paneMetadataChatId, subagentChatId } from '@vorn/plugin-chat/contracts';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { toastFloorAttribute } from '@vorn/plugin-shell/contracts';
import { type PaneProps, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { EmptyState, Spinner } from '@vorn/ui';
import { Bot, TriangleAlert } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { ComposerPlaceProvider, useComposerPlace } from '../common/composerContext';
import { MediaGalleryProvider } from '../parts/media/MediaGallery';
import { SubagentActivityProvider } from '../parts/subagents/SubagentActivityProvider';
import { subagentConversationState } from '../parts/subagents/subagentConversationState';
import { ChatInteractionsProvider, useChatInteractions } from '../pending/ChatInteractionsProvider';
import { PendingRequestCard } from '../requests/PendingRequestSlot';
import { focusFreeAnswer } from '../requests/QuestionCard';
import { threadOfChild } from '../runtime/messages/buildThreadRepository';
import { type AgentSessionState, isSessionBusy } from '../runtime/state/AgentSessionState';
import { sessionExtras, useSessionExtras } from '../runtime/thread/sessionExtras';
import { ReadonlyThread } from '../transcript/ReadonlyThread';
import { ChatServicesProvider } from './ChatServicesProvider';
import type { ChatViewServices } from './windowServices';

/** The live conversation of a subagent, which its chat knows. */
export function SubagentPane({ services, ...props }: PaneProps & { services: ChatViewServices }) {
  const { pane, workSessionId, keyboardRef } = props;
  const childId = subagentChatId(pane);
  // The parent that the child's own record names, if the child has one among the chats. The hook
  // has to run even when the pane names no child, hence the fallback key.
  const ownParent = useDomainState(chatsObject, ({ chats }) => chats[childId ?? '']?.parentId);
  const firstChat = useDomainState(
    workSessionsObject,
    ({ workSessions }) => workSessions.find(({ id }) => id === workSessionId)?.chatIds[0],
  );
  // The pane's metadata comes first, then the parent on record, then the first chat of the work
  // session. With no metadata, a parent "p" and a first chat "f", the result is "p". If all three
  // are missing, the pane says that the conversation is unavailable.
  const chatId = paneMetadataChatId(pane) ?? ownParent ?? firstChat;
  return (
    <div
      role="region"
      aria-label={pane.title}
      data-qa-id="vorn-subagent-pane"
      className="chat-text [container-type:size] flex h-full flex-col [--thread-height:100cqh]"
      onKeyDown={focusFreeAnswer}
    >
      {childId && chatId ? (
        <ChatServicesProvider {...props} {...{ services, chatId }}>
          <ChatInteractionsProvider sessionId={childId}>
            <Conversation {...{ childId, keyboardRef }} />
            <PromptDock />
          </ChatInteractionsProvider>
        </ChatServicesProvider>
      ) : (
        <Unavailable />
      )}
    </div>
  );
}

type Keyboard = Pick<PaneProps, 'keyboardRef'>;

/**
 * Must stand inside the parent chat's provider, since the state read here is the parent's and the
 * child is looked up in it.
 */
function Conversation({ childId, keyboardRef }: Keyboard & { childId: string }) {
  const state = useSessionExtras()?.state;
  const conversation = subagentConversationState(state, childId);
  switch (conversation.type) {
    case 'loading':
      return <Note qaId="subagent-pane-loading" icon={<Spinner />} title="Loading subagent conversation..." />;
    case 'ready':
      // A child that is known but has no messages yet gets a waiting note, which gives way to the
      // transcript with the first message.
      return conversation.child.messageOrder.length === 0 ? (
        <Note qaId="subagent-pane-empty" icon={<Bot />} title="Waiting for subagent activity..." />
      ) : (
        <Transcript child={conversation.child} keyboardRef={keyboardRef} />
      );
    default:
      // Any state other than loading or ready ends here, so a new kind of state shows this note
      // until it gets a case of its own.
      return <Unavailable />;
  }
}

interface NoteProps {
  qaId: string;
  icon: ReactNode;
  title: string;
  children?: ReactNode;
}

/**
 * The children become the description, so a note without them consists of icon and title. The
 * status role lets screen readers announce the change from one note to the next.
 */
const Note = ({ qaId, icon, title, children }: NoteProps) => (
  <EmptyState
    role="status"
    data-qa-id={qaId}
    className="min-h-0 flex-1"
    icon={icon}
    title={title}
    description={children}
  />
);

const Unavailable = () => (
  <Note qaId="subagent-pane-unavailable" icon={<TriangleAlert />} title="Subagent conversation unavailable">
    The child session could not be restored from this task.
  </Note>
);

/**
 * The runtime requires a handler for new messages. It rejects, so that a message sent by some way
 * past the disabled composer fails audibly instead of vanishing.
 */
const readOnly = () => Promise.reject(new Error("This pane can't send a message."));
const nothing = () => {};

/** The subagent's messages as a thread of their own. Its views find the subagent's session where a chat's is. */
function Transcript({ child, keyboardRef }: Keyboard & { child: AgentSessionState }) {
  // Taken here, above the new runtime, because below it the same hook gives the child's extras.
  const parent = useSessionExtras();
  const parentPlace = useComposerPlace();
  const chatId = child.sessionId;
  // Keeps the parent's place, such as its work session and folders, and changes only the chat id,
  // so views below refer to the child.
  const place = useMemo(() => ({ ...parentPlace, chatId }), [parentPlace, chatId]);
  const messages = threadOfChild(child);
  // Starts from the parent's extras and overrides what belongs to one session. The parent's
  // earlier messages and recalled count would be wrong for the child, so they are emptied. Without
  // a parent there are no extras at all.
  const extras = useMemo(
    () =>
      parent &&
      sessionExtras.provide({
        ...parent,
        session: child.session,
        state: child,
        permissions: child.interactions.permissions.pending,
        questions: child.interactions.questions.pending,
        earlierMessages: [],
        recalledCount: 0,
        showMessages: nothing,
        // Goes through the parent's refresh but names the child, so that the child's session is
        // the one refreshed.
        refresh: () => parent.refresh(child.sessionId),
      }),
    [parent, child],
  );
  // Running follows the child's own state, so the transcript can show activity while the parent is
  // idle, and the other way round.
  const runtime = useExternalStoreRuntime({
    messages,
    isRunning: isSessionBusy(child),
    isDisabled: true,
    onNew: readOnly,
    extras,
  });
  return (
    <AssistantRuntimeProvider runtime={runtime}>
      <ComposerPlaceProvider value={place}>
        <SubagentActivityProvider>
          <MediaGalleryProvider>
            <div data-qa-id="subagent-pane-transcript" className="min-h-0 flex-1">
              <ReadonlyThread viewportRef={keyboardRef} />
            </div>
          </MediaGalleryProvider>
        </SubagentActivityProvider>
      </ComposerPlaceProvider>
    </AssistantRuntimeProvider>
  );
}

/** What the subagent asks. Enter allows nothing here: it may be meant for the chat beside it. */
function PromptDock() {
  const { permissions, questions } = useChatInteractions();
  // One pending request of either kind is enough: 1 permission + 0 questions = 1 shows the dock, 0
  // + 0 removes it along with its padding.
  if (permissions.length + questions.length === 0) return null;
  return (
    <div
      data-qa-id="subagent-pane-prompt"
      {...{ [toastFloorAttribute]: '' }}
      className="on-tint mx-auto flex min-h-0 w-full max-w-200 flex-col px-4 pb-3"
    >
      <PendingRequestCard allowsByEnter={false} />
    </div>
  );
}
