/*
 * Renders a Fix button and the dialog it opens, which names the missing program, gives advice,
 * lists commands to run and offers the installation page or a chat. Whether it is open is state of
 * this component, which the dialog, its Close button and the start of a chat can each end. The
 * commands come from a check that InstallCommands makes for itself, so the rest of the dialog does
 * not wait for it.
 */
import {
  Button,
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@vorn/ui';
import { Wrench } from 'lucide-react';
import { useState } from 'react';
import { InstallCommandList } from './CopyCommandRow';
import { installAdvice } from './launchCommands';
import { MissingCommandActions } from './MissingCommandActions';
import { useMissingCommand } from './useMissingCommand';

/** Opens the way out for a server that failed because its program is missing. */
export function MissingCommandFixDialog({ command }: { command: string }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button variant="destructive" size="xs" onClick={() => setOpen(true)} data-qa-id="marketplace-fix">
        <Wrench data-icon="inline-start" />
        Fix
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="sm:max-w-md" data-qa-id="marketplace-fix-dialog">
          <DialogHeader>
            <DialogTitle>{command} was not found</DialogTitle>
            <DialogDescription>
              Vorn Zudovuz needs {command} to start this MCP server. {installAdvice(command)}
            </DialogDescription>
          </DialogHeader>
          <InstallCommands command={command} />
          <DialogFooter>
            <DialogClose render={<Button variant="outline" />}>Close</DialogClose>
            <MissingCommandActions command={command} size="default" onFixInChat={() => setOpen(false)} />
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}

/**
 * A component of its own, so that the check belongs to the dialog's content and not to the Fix
 * button.
 */
function InstallCommands({ command }: { command: string }) {
  // Undefined while the check has no data, and also when the command is not among the missing
  // ones. Both give an empty list, and then the whole box is left out.
  const installCommands = useMissingCommand(command)?.installCommands ?? [];
  return (
    installCommands.length > 0 && (
      <div className="on-tint grid gap-2 rounded-lg bg-state-hover p-3">
        <p className="text-muted-foreground">Run this in a terminal:</p>
        <InstallCommandList commands={installCommands} />
      </div>
    )
  );
}
