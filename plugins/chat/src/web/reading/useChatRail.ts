import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChord, useContextKey, useKernel } from '@vorn/kernel/react';
import { chatCommandIds } from '@vorn/plugin-chat/contracts';

/** The rail beside a text of the chat. A window of its own has no room for the reader. */
export function useChatRail(): { qaId: string; shortcut: string | undefined } | undefined {
  const shortcut = chordLabel(useCommandChord(chatCommandIds.toggleFocus), useKernel().keyboard.platform);
  return useContextKey('kernel/secondaryWindow') ? undefined : { qaId: 'chat-focus-rail', shortcut };
}
