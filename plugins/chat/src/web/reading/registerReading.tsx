import type { PluginSdk } from '@vorn/kernel';
import { chatPlugin } from '@vorn/plugin-chat/contracts';
import type { OverlayProps } from '@vorn/plugin-shell/contracts';
import { createReadingProgram } from '@vorn/plugin-work-sessions/contracts';
import { ReadingService } from '@vorn/ui/reading/service';
import { lateView } from '@vorn/ui';

const FocusTakeover = lateView<OverlayProps & { reading: ReadingService }>(
  async () => (await import('./ChatFocusTakeover')).ChatFocusTakeover,
);

/** Replies and plans can be read in the whole window. */
export function registerReading(sdk: PluginSdk): ReadingService {
  const reading = new ReadingService(
    createReadingProgram(sdk, { takeover: 'vorn.chat/focus', contextKey: 'focusAvailable' }),
  );
  sdk.onDispose(() => reading.dispose());
  sdk.extensions.implement(chatPlugin.takeovers.focus, (props) => <FocusTakeover {...props} reading={reading} />);
  sdk.extensions.implement(chatPlugin.commands['toggle-focus'], () => reading.toggle());
  // The reader hears these keys itself. As commands they stand in the list of shortcuts.
  for (const id of ['exit-focus', 'focus-move'] as const) sdk.extensions.implement(chatPlugin.commands[id], () => {});
  return reading;
}
