/*
 * Shows an editor in place of a sent message and, after a question, sends the new words. Enter and
 * the save button lead to the same check, which opens the dialog; only its confirmation sends.
 * Meanwhile the changed text is kept as unfinished, under a place made from the message's id. How
 * the editor closes decides what becomes of that text: sending or cancelling clears it, while
 * moving the focus away keeps it. For that, the leaving has to be marked before the composer is
 * cancelled.
 */
import { ComposerPrimitive, useAui, useAuiState } from '@assistant-ui/react';
import { mergeClasses, QuestionDialog } from '@vorn/ui';
import { Check, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { AgentKey } from '../composer/AgentKey';
import { ComposerActionSlot } from '../composer/ComposerActionSlot';
import { ComposerAttachments } from '../composer/ComposerAttachments';
import { ComposerInput } from '../composer/ComposerInput';
import { refuseFiles } from '../composer/refuseFiles';
import { ComposerDirectives } from '../composer/triggers/ComposerDirectives';
import { MentionTriggers } from '../composer/triggers/MentionTriggers';
import { SlashCommandTrigger } from '../composer/triggers/SlashCommandTrigger';
import { useOptionalComposerPlace } from '../common/composerContext';
import { MessageRoot } from '../common/MessageRoot';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { editPlace, useUnfinishedTexts } from '../common/useUnfinishedTexts';
import { keepLeftEdit, threadMessageText } from '../runtime/messages/messageContent';
import { useCancelOnFocusLeave } from './useCancelOnFocusLeave';
import { useFocusAfterEdit } from './useFocusAfterEdit';

interface EditConfirmDialogProps {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  onConfirm: () => void;
}

/**
 * Stands between the edit and its sending, because sending also removes later messages and undoes
 * their file changes. Closing it in any other way sends nothing.
 */
const EditConfirmDialog = ({ open, onOpenChange, onConfirm }: EditConfirmDialogProps) => (
  <QuestionDialog
    open={open}
    title="Edit this message?"
    description="This reverts the conversation to this message, removing the messages after it and undoing their file changes, then sends your edit. This can't be undone."
    cancel={{ label: 'Keep editing', 'data-qa-id': 'vorn-edit-message-dialog-cancel' }}
    onClose={() => onOpenChange(false)}
    answers={[
      {
        label: 'Revert and send',
        variant: 'destructive',
        run() {
          // The dialog is closed before the edit is sent, as sending may take the whole composer
          // away with it.
          onOpenChange(false);
          onConfirm();
        },
        'data-qa-id': 'vorn-edit-message-dialog-confirm',
      },
    ]}
    data-qa-id="vorn-edit-message-dialog"
  />
);

/** Keeps the message's new words, until they are sent or given up. Answers what tells that they are only left. */
function useKeptEdit(messageId: string): () => void {
  const aui = useAui();
  // Words equal to those of the sent message count as empty, so opening the editor without
  // changing anything keeps no text. Typing a letter and deleting it again brings this back to
  // empty, too.
  const text = useAuiState(({ message }) =>
    message.composer.text === threadMessageText(message) ? '' : message.composer.text,
  );
  // A ref and not state: it is set right before the composer is cancelled, and the cleanup below
  // must read it at once, without another render.
  const isLeft = useRef(false);
  const unfinished = useUnfinishedTexts();
  const place = editPlace(messageId);
  const workSessionId = useOptionalComposerPlace()?.workSessionId;
  useEffect(
    () => unfinished.keep(place, text, workSessionId ? { workSessionId } : {}),
    [unfinished, place, text, workSessionId],
  );
  // The text is not among the dependencies, so typing does not run this cleanup. It matters when
  // the composer goes away.
  useEffect(() => {
    // Taken while the message is mounted, so that the cleanup need not look it up when the message
    // may be gone.
    const composer = aui.message().composer();
    return () => {
      // Who looks at another session is still at it.
      if (!isLeft.current && !composer.getState().isEditing) unfinished.keep(place, '');
    };
  }, [aui, unfinished, place]);
  return () => void (isLeft.current = true);
}

/** Takes a sent message's place while it is edited. */
export function EditMessageComposer() {
  const aui = useAui();
  // A function, so that each use asks for the composer of that moment and none is held across
  // renders.
  const composer = () => aui.message().composer();
  const messageId = useAuiState(({ message }) => message.id);
  const isEmpty = useAuiState(({ message }) => message.composer.isEmpty);
  const [isAsking, setAsking] = useState(false);
  const leave = useKeptEdit(messageId);
  // The order counts. Cancelling ends the editing, and the cleanup in useKeptEdit would then clear
  // the text unless leaving was marked first. The edit is also read from the message before
  // cancelling, while the composer still has it. The cancel button skips both steps, so its words
  // are given up.
  const focusHandlers = useCancelOnFocusLeave(() => {
    leave();
    keepLeftEdit(aui.message().getState());
    composer().cancel();
  });
  const root = useRef<HTMLDivElement>(null);
  useFocusAfterEdit(root, messageId);
  // The message may have begun above the view. The editor has its words, and its height, in the next frame.
  useEffect(() => {
    const show = () => root.current?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    // Waits one frame and is called off if the composer goes away before that.
    const frame = requestAnimationFrame(show);
    return () => cancelAnimationFrame(frame);
  }, []);
  // Each step can end it: an empty composer asks nothing, and refused files keep the dialog shut.
  // The files are read at the moment of asking, not at the last render.
  const ask = () => !isEmpty && !refuseFiles(composer().getState().attachments) && setAsking(true);
  return (
    <MessageRoot
      ref={root}
      data-slot="aui_user-edit-composer-root"
      data-role="user"
      className="mb-3 scroll-mt-8"
      {...focusHandlers}
    >
      <ComposerDirectives promptCommandsOnly>
        <ComposerPrimitive.Root data-qa-id="vorn-edit-message-composer">
          <ComposerPrimitive.AttachmentDropzone asChild>
            <div
              className={mergeClasses(
                'relative rounded-2xl border border-border bg-pane-raised transition-colors',
                'data-dragging:border-dashed data-dragging:border-ring',
              )}
            >
              <ComposerAttachments />
              <AgentKey>
                <ComposerInput label="Edit message" qaId="vorn-edit-message-input" autoFocus onSubmit={ask} />
              </AgentKey>
              <SlashCommandTrigger canTurn />
              <MentionTriggers canTurn />
              <div className="@container flex flex-wrap items-center gap-0.5 px-2 pb-2">
                <ComposerActionSlot slot="toolbar" />
                <div className="ml-auto flex items-center gap-1.5">
                  <ComposerActionSlot slot="toolbar-end" />
                  <TooltipIconButton
                    size="icon-sm"
                    className="rounded-full"
                    tooltip="Cancel"
                    aria-label="Cancel editing"
                    data-qa-id="vorn-edit-message-cancel"
                    onClick={() => composer().cancel()}
                  >
                    <X />
                  </TooltipIconButton>
                  <TooltipIconButton
                    size="icon-sm"
                    variant="default"
                    className="rounded-full border-primary-brand-edge bg-primary-brand text-primary-brand-foreground hover:bg-primary-brand-hover"
                    tooltip="Save"
                    aria-label="Save edit"
                    data-qa-id="vorn-edit-message-save"
                    disabled={isEmpty}
                    onClick={ask}
                  >
                    <Check />
                  </TooltipIconButton>
                </div>
              </div>
            </div>
          </ComposerPrimitive.AttachmentDropzone>
        </ComposerPrimitive.Root>
      </ComposerDirectives>
      <EditConfirmDialog open={isAsking} onOpenChange={setAsking} onConfirm={() => composer().send()} />
    </MessageRoot>
  );
}
