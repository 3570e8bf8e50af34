/*
 * Offers the attach action as a button description and lets the caller's render function draw it.
 * A click opens the browser's file picker, and each chosen file goes to the composer one by one.
 */
import { useAui, useAuiState } from '@assistant-ui/react';
import type { ComposerButton } from '@vorn/plugin-chat/contracts';
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { ACCEPTED_FILES } from '../../runtime/attachments/attachmentAdapter';
import { messageInputOf } from './messageInputOf';

function pickFiles(onFile: (file: File) => void): void {
  const input = document.createElement('input');
  Object.assign(input, { type: 'file', multiple: true, accept: ACCEPTED_FILES });
  input.addEventListener('change', () => [...(input.files ?? [])].forEach(onFile));
  // Whoever has chosen files, or none after all, goes on writing.
  const button = document.activeElement;
  // The button that had the focus when the picker opened leads to the message input once it
  // closes. If messageInputOf answers with a boolean, the focus is left where it is.
  const writeOn = () => {
    const field = button instanceof HTMLElement && messageInputOf(button);
    if (field instanceof HTMLElement) field.focus({ preventScroll: true });
  };
  // Added after the listener that hands over the files, so it runs second. A cancelled picker
  // sends no change event, hence the second registration.
  input.addEventListener('change', writeOn);
  input.addEventListener('cancel', writeOn);
  input.click();
}

export function AddAttachmentButton({ children }: { children: (button: ComposerButton) => ReactNode }) {
  const aui = useAui();
  const disabled = useAuiState(({ thread }) => thread.isDisabled || !thread.capabilities.attachments);
  // A file that is refused says so itself.
  const add = (file: File) =>
    void aui
      .composer()
      .addAttachment(file)
      .catch(() => {});
  return children({ icon: Plus, tooltip: 'Add attachment', disabled, run: () => pickFiles(add) });
}
