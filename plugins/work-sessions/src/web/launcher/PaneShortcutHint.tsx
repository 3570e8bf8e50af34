import { chordLabel } from '@vorn/kernel/keys';
import { useCommandChord, useKernel } from '@vorn/kernel/react';
import { Kbd } from '@vorn/ui';

/** The keys that open a kind of pane, where a wide button is under the pointer or has the focus. */
export function PaneShortcutHint({ command }: { command: string }) {
  const label = chordLabel(useCommandChord(command), useKernel().keyboard.platform);
  if (!label) return null;
  return (
    <Kbd
      aria-hidden
      className="ml-auto hidden flex-none group-hover/kind:@min-[10rem]/kinds:inline-flex group-focus-visible/kind:@min-[10rem]/kinds:inline-flex"
    >
      {label}
    </Kbd>
  );
}
