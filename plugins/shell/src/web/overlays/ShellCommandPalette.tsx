import { kernelCommandPoint } from '@vorn/kernel';
import { useContributions } from '@vorn/kernel/react';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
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
import { type KeyboardEvent, type UIEvent, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { usePaletteOpen } from '../ShellUi';
import { firstRows, type PaletteCommand, paletteGroups } from './paletteGroups';
import { useShortcutLabels } from './shortcutLabels';
import { useRunCommand } from './useRunCommand';

/** More rows are drawn when the end of these comes near, so that thousands of commands cost no more than a few. */
const ROWS = 25;
const NEAR_END_PX = 400;

interface PaletteItemProps {
  command: PaletteCommand;
  shortcut: string | undefined;
}

function PaletteItem({ command: { key, metadata }, shortcut }: PaletteItemProps) {
  const [, setPaletteOpen] = usePaletteOpen();
  const runCommand = useRunCommand();
  const run = () => {
    // First, so that the palette neither lies over what the command opens nor gets what is typed for that.
    flushSync(() => setPaletteOpen(false));
    runCommand({ command: key });
  };
  return (
    <CommandItem value={key} onSelect={run}>
      <span className="truncate">{metadata.title}</span>
      {shortcut && <CommandShortcut>{shortcut}</CommandShortcut>}
    </CommandItem>
  );
}

interface PaletteMenuProps {
  commands: readonly PaletteCommand[];
  shortcuts: ReadonlyMap<string, string>;
}

function PaletteMenu({ commands, shortcuts }: PaletteMenuProps) {
  const [search, setSearch] = useState('');
  const [rows, setRows] = useState(ROWS);
  const groups = useMemo(() => paletteGroups(commands, search), [commands, search]);
  const growNearEnd = ({ currentTarget: { scrollTop, clientHeight, scrollHeight } }: UIEvent<HTMLElement>) => {
    if (scrollHeight - scrollTop - clientHeight < NEAR_END_PX) setRows(rows + ROWS);
  };
  /** Keys can be quicker than the scrolling. */
  const growAtEnd = ({ key, currentTarget }: KeyboardEvent<HTMLElement>) => {
    const last = [...currentTarget.querySelectorAll('[role=option]')].at(-1);
    if (key === 'ArrowDown' && last?.ariaSelected === 'true') flushSync(() => setRows(rows + ROWS));
  };
  return (
    <Command label="Commands" shouldFilter={false} onKeyDown={growAtEnd}>
      <CommandInput
        placeholder="Type a command…"
        value={search}
        onValueChange={(next) => {
          setSearch(next);
          setRows(ROWS);
        }}
      />
      <CommandList onScroll={growNearEnd}>
        <CommandEmpty>No matching commands.</CommandEmpty>
        {firstRows(groups, rows).map(({ category, commands: members }) => (
          <CommandGroup key={category} heading={category}>
            {members.map((command) => (
              <PaletteItem key={command.key} command={command} shortcut={shortcuts.get(command.key)} />
            ))}
          </CommandGroup>
        ))}
      </CommandList>
    </Command>
  );
}

/** Apart from the search, so that a letter typed asks neither for all commands nor for all their keys. */
const PaletteContent = () => (
  <PaletteMenu commands={useContributions(kernelCommandPoint)} shortcuts={useShortcutLabels()} />
);

/** Every command that can run now. */
export default function ShellCommandPalette() {
  const [isOpen, setOpen] = usePaletteOpen();
  return (
    <CommandPalette
      title="Commands"
      description="Run a command"
      closedBy={shellPlugin.commands['command-palette'].key}
      open={isOpen}
      onOpenChange={(next) => setOpen(next)}
    >
      <PaletteContent />
    </CommandPalette>
  );
}
