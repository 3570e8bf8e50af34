/*
 * Shows the command palette and runs what is picked in it. The open flag lives in the shell's
 * state, so the dialog and a picked command close it through the same setter. The commands come
 * from contributions, are grouped by category and carry their keyboard shortcut where there is
 * one.
 */
import { kernelCommandPoint } from '@vorn/kernel';
import { useContributions, useKernel } from '@vorn/kernel/react';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandPalette,
  CommandShortcut,
} from '@vorn/ui';
import { useShellState, useShellUi } from '../frame/ShellUi';
import { chordLabel, useCommandChords } from './shortcutLabels';
import { useRunCommand } from './useRunCommand';
import { groupBy } from '../groupBy';

function PaletteCommands() {
  const ui = useShellUi();
  const { platform } = useKernel().keyboard;
  const chords = useCommandChords();
  const runCommand = useRunCommand();
  // Commands that do not ask for a place in the palette are left out here.
  const commands = useContributions(kernelCommandPoint).filter(({ metadata }) => metadata.palette);
  // Commands without a category share the heading 'Other'.
  const categories = groupBy(commands, ({ metadata }) => metadata.category ?? 'Other');
  return [...categories].map(([category, members]) => (
    <CommandGroup key={category} heading={category}>
      {members.map(({ key, metadata: { title } }) => {
        // A command may have several chords or none. Only the first is shown, and without a label
        // the shortcut is left out.
        const label = chordLabel(chords[key]?.[0], platform);
        return (
          <CommandItem
            key={key}
            value={`${category} ${title}`}
            onSelect={() => {
              // First, so that the palette does not lie over what the command opens.
              ui.setPaletteOpen(false);
              // The key of the contribution doubles as the name by which the command is run.
              runCommand({ command: key });
            }}
          >
            {title}
            {label && <CommandShortcut>{label}</CommandShortcut>}
          </CommandItem>
        );
      })}
    </CommandGroup>
  ));
}

/** Every command that can run now. */
export default function CommandPaletteHost() {
  const ui = useShellUi();
  // Picks out the one flag, which is all this component needs of the shell's state.
  const isOpen = useShellState((state) => state.isPaletteOpen);
  return (
    <CommandPalette
      title="Commands"
      description="Run a command"
      open={isOpen}
      onOpenChange={(next) => ui.setPaletteOpen(next)}
    >
      <Command>
        <CommandInput placeholder="Type a command…" />
        <CommandList>
          <CommandEmpty>No matching commands.</CommandEmpty>
          <PaletteCommands />
        </CommandList>
      </Command>
    </CommandPalette>
  );
}
