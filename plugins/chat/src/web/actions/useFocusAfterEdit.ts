import { type RefObject, useLayoutEffect } from 'react';

/** Who ends an edit by key goes on from the message's Edit button, not from the top of the window. */
export function useFocusAfterEdit(editor: RefObject<HTMLElement | null>, messageId: string): void {
  useLayoutEffect(() => {
    const element = editor.current;
    const thread = element?.closest('[data-slot="aui_thread-root"]');
    return () => {
      if (!element?.contains(document.activeElement)) return;
      requestAnimationFrame(() => {
        if (document.activeElement !== document.body) return;
        const message = thread?.querySelector(`[data-message-id="${CSS.escape(messageId)}"]`);
        message?.querySelector<HTMLElement>('[data-begins-edit]')?.focus({ preventScroll: true });
      });
    };
  }, [editor, messageId]);
}
