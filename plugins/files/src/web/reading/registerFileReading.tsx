/*
 * Sets up one reading service, shows it as a takeover of the whole window, lets a command toggle
 * it, and returns it so that the caller can share the same one.
 */
import type { PluginSdk } from '@vorn/kernel';
import { createReadingProgram } from '@vorn/plugin-work-sessions/contracts';
import { ReadingService } from '@vorn/ui/reading/service';
import { lateView } from '@vorn/ui';
import { filesPlugin } from '../../contracts';

const FocusTakeover = lateView(async () => (await import('@vorn/ui/reading')).FocusTakeover);

/** A Markdown file can be read in the whole window. */
export function registerFileReading(sdk: PluginSdk): ReadingService {
  const reading = new ReadingService(
    createReadingProgram(sdk, { takeover: 'vorn.files/focus', contextKey: 'focusAvailable' }),
  );
  // The service lives as long as the plugin, so no view has to dispose of it.
  sdk.onDispose(() => reading.dispose());
  sdk.extensions.implement(filesPlugin.takeovers.focus, ({ close }) => (
    <FocusTakeover qaId="files" {...{ close, reading }} />
  ));
  sdk.extensions.implement(filesPlugin.commands['toggle-focus'], () => reading.toggle());
  return reading;
}
