/*
 * Shows the list of shortcuts in a dialog, with a button that leads on to the settings page.
 * Whether it is open comes from useShortcutsDialog, and both the dialog's own dismissal and the
 * button write it back through the same setter.
 */
import { useNavigate } from '@tanstack/react-router';
import { shellPlugin } from '@vorn/plugin-shell/contracts';
import { Button, Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '@vorn/ui';
import { useShortcutsDialog } from '../ShellUi';
import { ShortcutsList } from './ShortcutsList';

/** The shortcuts in force, and the way to change them. */
export default function ShortcutsDialog() {
  const navigate = useNavigate();
  const [isOpen, setOpen] = useShortcutsDialog();
  return (
    <Dialog open={isOpen} onOpenChange={(next) => setOpen(next)}>
      <DialogContent
        data-closed-by={shellPlugin.commands['show-shortcuts'].key}
        className="flex h-160 max-h-[calc(100dvh-4rem)] flex-col sm:max-w-lg"
      >
        <DialogHeader>
          <DialogTitle>Keyboard shortcuts</DialogTitle>
        </DialogHeader>
        <ShortcutsList autoFocus />
        <DialogFooter className="items-center sm:justify-between">
          <span className="text-xs text-muted-foreground">Change any of these in Settings → Shortcuts</span>
          <Button
            variant="outline"
            onClick={() => {
              // The open state does not follow from the route here, so it is set by hand before
              // the navigation starts. Nothing waits for the navigation to end.
              setOpen(false);
              void navigate({ to: '/settings/keyboard-shortcuts' } as never);
            }}
          >
            Open settings
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
