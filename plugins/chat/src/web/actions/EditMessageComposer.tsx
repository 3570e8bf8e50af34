import { ComposerPrimitive, MessagePrimitive, useAui, useAuiState } from '@assistant-ui/react';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  focusWithinRing,
  mergeClasses,
} from '@vorn/ui';
import { Check, X } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { TooltipIconButton } from '../composer/TooltipIconButton';
import { useCancelOnFocusLeave } from './useCancelOnFocusLeave';

interface EditConfirmDialogProps {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  onConfirm: () => void;
}

const EditConfirmDialog = ({ open, onOpenChange, onConfirm }: EditConfirmDialogProps) => (
  <AlertDialog open={open} onOpenChange={onOpenChange}>
    <AlertDialogContent data-qa-id="vorn-edit-message-dialog">
      <AlertDialogHeader>
        <AlertDialogTitle>Edit this message?</AlertDialogTitle>
        <AlertDialogDescription>
          This reverts the conversation to this message, removing the messages after it and undoing their file changes,
          then sends your edit. This can&apos;t be undone.
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel data-qa-id="vorn-edit-message-dialog-cancel">Keep editing</AlertDialogCancel>
        <AlertDialogAction
          variant="destructive"
          data-qa-id="vorn-edit-message-dialog-confirm"
          onClick={() => {
            onOpenChange(false);
            onConfirm();
          }}
        >
          Revert and send
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
);

/** Takes a sent message's place while it is edited. */
export function EditMessageComposer() {
  const aui = useAui();
  const composer = () => aui.message().composer();
  const isEmpty = useAuiState(({ message }) => message.composer.isEmpty);
  const [isAsking, setAsking] = useState(false);
  const focusHandlers = useCancelOnFocusLeave(() => composer().cancel());
  const ask = () => !isEmpty && setAsking(true);
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    ask();
  };
  return (
    <MessagePrimitive.Root data-slot="aui_user-edit-composer-root" data-role="user" {...focusHandlers}>
      <ComposerPrimitive.Root data-qa-id="vorn-edit-message-composer">
        <div
          className={mergeClasses(
            'rounded-2xl border border-border bg-pane-raised p-2 transition-colors',
            focusWithinRing,
          )}
        >
          <ComposerPrimitive.Input
            autoFocus
            aria-label="Edit message"
            data-qa-id="vorn-edit-message-input"
            submitMode="none"
            cancelOnEscape
            minRows={1}
            maxRows={12}
            onKeyDown={onKeyDown}
            className="w-full resize-none bg-transparent px-2 py-1 text-sm outline-none"
          />
          <div className="flex justify-end gap-1">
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
              className="rounded-full"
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
      </ComposerPrimitive.Root>
      <EditConfirmDialog open={isAsking} onOpenChange={setAsking} onConfirm={() => composer().send()} />
    </MessagePrimitive.Root>
  );
}
