import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChord, useContextKey, useKernel } from '@vorn/kernel/react';
import { chatCommandIds } from '@vorn/plugin-chat/contracts';
import { FocusRail, type FocusRailProps } from '@vorn/ui/reading';

/** The keys that open Focus, as the person's keyboard shows them. */
export const useFocusShortcut = (): string | undefined =>
  chordLabel(useCommandChord(chatCommandIds.toggleFocus), useKernel().keyboard.platform);

/** Reads from the paragraph under the pointer on. A window of its own has no room for the reader. */
export function ChatFocusRail(props: Pick<FocusRailProps, 'host' | 'onFocusFrom' | 'placement'>) {
  const shortcut = useFocusShortcut();
  const isSecondary = useContextKey('kernel/secondaryWindow');
  return isSecondary ? null : <FocusRail qaId="chat-focus-rail" shortcut={shortcut} {...props} />;
}
