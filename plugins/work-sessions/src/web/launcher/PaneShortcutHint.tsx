import { useKernel } from '@vorn/kernel/react';
import { formatChordForDisplay, parseCanonicalChord } from '@vorn/kernel/keys';
import { Kbd } from '@vorn/ui';
import { useCallback, useSyncExternalStore } from 'react';

/** The first keys of a command, as the platform writes them. */
function useCommandChord(command: string): string | undefined {
  const { keyboard } = useKernel();
  const { platform } = keyboard;
  const chord = useSyncExternalStore(
    useCallback(
      (listener: () => void) => {
        const stop = keyboard.subscribe(listener);
        return () => void stop();
      },
      [keyboard],
    ),
    () => keyboard.resolution().byCommand[command]?.[0],
  );
  const parsed = chord ? parseCanonicalChord(chord) : undefined;
  return parsed && formatChordForDisplay(parsed, platform).join(platform === 'mac' ? '' : '+');
}

/** The keys that open a kind of pane, where a wide button is under the pointer or has the focus. */
export function PaneShortcutHint({ command }: { command: string }) {
  const chord = useCommandChord(command);
  if (!chord) return null;
  return (
    <Kbd
      aria-hidden
      className="ml-auto hidden flex-none group-hover/kind:@min-[10rem]/kinds:inline-flex group-focus-visible/kind:@min-[10rem]/kinds:inline-flex"
    >
      {chord}
    </Kbd>
  );
}
