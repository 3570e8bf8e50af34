/*
 * Provides the buttons that copy a message, edit it, take the chat back to it or fork the chat
 * from it. Edit and revert appear under the same conditions and share one pending id, so while the
 * chat is being taken back to one prompt, both are blocked on the other prompts too. Forking goes
 * through a context that may be absent, and it stays possible while the agent is running.
 */
import { useCopyToClipboard } from '@vorn/kernel/react';
import { useAui, useAuiState } from '@assistant-ui/react';
import { Spinner, toast } from '@vorn/ui';
import { Check, Copy, GitFork, Pencil, Undo2 } from 'lucide-react';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { moveRevertPoint } from '../composer/shelves/moveRevertPoint';
import { editPlace, useUnfinishedTexts } from '../common/useUnfinishedTexts';
import { earlierMessagesOf, useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { useChatFork } from './ForkContext';
import { contentToEdit, fillComposer, isUnsentMessageId, messageCopyText } from '../runtime/messages/messageContent';
import { usePendingEdit } from './PendingEdit';
import { useIsGitProject } from './useIsGitProject';

/** A reply that failed may have no words. */
export const useHasCopyText = (): boolean => useAuiState(({ message }) => messageCopyText(message) !== '');

/**
 * Rendering follows just whether there is text, and the text itself is worked out at the click, so
 * a copy has the message as it is then.
 */
export function CopyMessageButton() {
  const aui = useAui();
  const { isCopied, copyToClipboard } = useCopyToClipboard();
  const hasText = useHasCopyText();
  return (
    <TooltipIconButton
      tooltip="Copy"
      disabled={!hasText}
      data-qa-id="chat-message-copy"
      onClick={() => copyToClipboard(messageCopyText(aui.message().getState()))}
    >
      {isCopied ? <Check /> : <Copy />}
    </TooltipIconButton>
  );
}

/** A prompt can be taken back once it has an answer, in a project that can undo what the answer did to its files. */
function useCanTakeBack(): boolean {
  const canEdit = useAuiState(({ thread }) => thread.capabilities.edit);
  const isGitProject = useIsGitProject();
  // For the last message the index is past the end, which gives undefined and so false. A prompt
  // followed directly by another prompt counts as unanswered too.
  const isAnswered = useAuiState(({ thread, message }) => thread.messages[message.index + 1]?.role === 'assistant');
  return canEdit && isGitProject && isAnswered;
}

const WAIT = 'Wait for agent to finish';

export function EditMessageButton() {
  const aui = useAui();
  const canTakeBack = useCanTakeBack();
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const { pendingId } = usePendingEdit();
  const unfinished = useUnfinishedTexts();
  if (!canTakeBack) return null;
  // The content is worked out before beginEdit opens the message's composer. fillComposer then
  // replaces the text and attachments with which that composer started.
  const edit = () => {
    const message = aui.message();
    const state = message.getState();
    const content = contentToEdit(state, unfinished.read(editPlace(state.id))?.text);
    message.composer().beginEdit();
    void fillComposer(message.composer(), content);
  };
  return (
    <TooltipIconButton
      tooltip={isRunning ? WAIT : 'Edit'}
      aria-label="Edit message"
      data-qa-id="vorn-edit-message-button"
      data-begins-edit
      disabled={isRunning || pendingId !== undefined}
      focusableWhenDisabled
      onClick={edit}
    >
      <Pencil />
    </TooltipIconButton>
  );
}

export function RevertToHereButton() {
  const aui = useAui();
  const canTakeBack = useCanTakeBack();
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const messageId = useAuiState(({ message }) => message.id);
  const { pendingId, setPendingId } = usePendingEdit();
  if (!canTakeBack) return null;
  // The pending id is shared by the whole thread, so this comparison picks the one button that
  // shows the spinner; the others are merely disabled.
  const isReverting = pendingId === messageId;

  const revert = async () => {
    const message = aui.message().getState();
    // Set before the wait, so edit and revert are blocked for as long as the move takes.
    setPendingId(message.id);
    try {
      await moveRevertPoint(aui, message);
    } catch {
      toast.error('Could not revert the conversation.');
    }
    // Reached after success and failure alike, because the catch does not rethrow. Without it a
    // failed revert would leave the buttons disabled. Clearing an id that the provider has already
    // cleared changes nothing.
    setPendingId(undefined);
  };
  return (
    <TooltipIconButton
      tooltip={isReverting ? 'Reverting…' : isRunning ? WAIT : 'Revert to here'}
      aria-label="Revert to here"
      data-qa-id="vorn-revert-to-here-button"
      disabled={isRunning || pendingId !== undefined}
      focusableWhenDisabled
      onClick={() => void revert()}
    >
      {isReverting ? <Spinner aria-label="Reverting" data-qa-id="vorn-revert-spinner" /> : <Undo2 />}
    </TooltipIconButton>
  );
}

export function ForkFromHereButton() {
  const aui = useAui();
  const fork = useChatFork();
  const chatId = useSessionExtrasValue(({ state }) => state.sessionId);
  const messageId = useAuiState(({ message }) => message.id);
  // If the thread has earlier messages listed apart, the first of those is the start of the chat;
  // otherwise it is the first one in the thread. That message gets no fork button.
  const isFirst = useAuiState(
    ({ thread, message }) => message.id === (earlierMessagesOf(thread)[0] ?? thread.messages[0])?.id,
  );
  if (!fork || !chatId || isFirst || isUnsentMessageId(messageId)) return null;
  // This component does not follow isRunning, so midTurn is read at the click; a value from the
  // last render could be out of date.
  return (
    <TooltipIconButton
      tooltip="Fork to new chat"
      data-qa-id="vorn-fork-from-here-button"
      disabled={fork.pending}
      onClick={() => fork.fork({ chatId, messageId, midTurn: aui.thread().getState().isRunning })}
    >
      <GitFork />
    </TooltipIconButton>
  );
}
