import { type RefObject, useLayoutEffect } from 'react';

/** Who ends an edit by key goes on from the message's Edit button, not from the top of the window. */
export function useFocusAfterEdit(editor: RefObject<HTMLElement | null>, messageId: string): void {
  useLayoutEffect(() => {
    const element = editor.current;
    const thread = element?.closest('[data-qa-id="vorn-chat-thread"]');
    return () => {
      if (!element?.contains(document.activeElement)) return;
      requestAnimationFrame(() => {
        if (document.activeElement !== document.body) return;
        const message = thread?.querySelector(`[data-message-id="${CSS.escape(messageId)}"]`);
        message?.querySelector<HTMLElement>('[data-qa-id="vorn-edit-message-button"]')?.focus({ preventScroll: true });
      });
    };
  }, [editor, messageId]);
}
