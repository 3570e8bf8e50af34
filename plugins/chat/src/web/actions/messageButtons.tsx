import { useCopyToClipboard } from '@vorn/kernel/react';
import { useAui, useAuiState } from '@assistant-ui/react';
import { Spinner, toast } from '@vorn/ui';
import { Check, Copy, GitFork, Pencil, Undo2 } from 'lucide-react';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { revertedContent } from '../composer/shelves/revertedMessages';
import { editPlace, useUnfinishedTexts } from '../common/useUnfinishedTexts';
import { earlierMessagesOf, sessionExtras, useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { useChatFork } from './ForkContext';
import {
  addToComposer,
  contentToEdit,
  fillComposer,
  isUnsentMessageId,
  messageCopyText,
  takeFromComposer,
  threadMessageToComposerContent,
} from '../runtime/messages/messageContent';
import { usePendingEdit } from './PendingEdit';
import { useIsGitProject } from './useIsGitProject';

/** A reply that failed may have no words. */
export const useHasCopyText = (): boolean => useAuiState(({ message }) => messageCopyText(message) !== '');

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
  const hasSession = useSessionExtrasValue(() => true) === true;
  const isGitProject = useIsGitProject();
  const isAnswered = useAuiState(({ thread, message }) => thread.messages[message.index + 1]?.role === 'assistant');
  return hasSession && isGitProject && isAnswered;
}

const WAIT = 'Wait for agent to finish';

export function EditMessageButton() {
  const aui = useAui();
  const canTakeBack = useCanTakeBack();
  const canEdit = useAuiState(({ thread }) => thread.capabilities.edit);
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const { pendingId } = usePendingEdit();
  const unfinished = useUnfinishedTexts();
  if (!canTakeBack || !canEdit) return null;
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
  const revertTo = useSessionExtrasValue((extras) => extras.revert);
  const putBack = useSessionExtrasValue((extras) => extras.putBack);
  const canTakeBack = useCanTakeBack();
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const messageId = useAuiState(({ message }) => message.id);
  const { pendingId, setPendingId } = usePendingEdit();
  if (!canTakeBack || !revertTo) return null;
  const isReverting = pendingId === messageId;

  const revert = async () => {
    const [composer, message] = [aui.thread().composer(), aui.message().getState()];
    const state = sessionExtras.tryGet(aui.thread().getState().extras)?.state;
    const earlier = state && revertedContent(state);
    setPendingId(message.id);
    try {
      await revertTo(message.id);
    } catch {
      toast.error('Could not revert the conversation.');
      return;
    } finally {
      setPendingId(undefined);
    }
    try {
      if (earlier) await takeFromComposer(composer, earlier);
      await addToComposer(composer, threadMessageToComposerContent(message));
    } catch {
      // While the person looks at another session, the composer takes nothing. Its draft does.
      putBack?.(message);
    }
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
  const isFirst = useAuiState(
    ({ thread, message }) => message.id === (earlierMessagesOf(thread)[0] ?? thread.messages[0])?.id,
  );
  if (!fork || !chatId || isFirst || isUnsentMessageId(messageId)) return null;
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
