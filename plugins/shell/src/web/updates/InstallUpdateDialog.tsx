import type { UpdaterState } from '@vorn/kernel';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@vorn/ui';
import { describeInstallUpdate } from './updateTexts';
import { installUpdate, type Updater } from './useUpdater';

interface InstallUpdateDialogProps {
  state: UpdaterState;
  updater: Updater;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
}

/** Asks before the program ends to install its next version. */
export function InstallUpdateDialog({ state, updater, isOpen, setOpen }: InstallUpdateDialogProps) {
  const { title, description, note } = describeInstallUpdate(state, navigator.platform);
  return (
    <AlertDialog open={isOpen} onOpenChange={setOpen}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{description}</AlertDialogDescription>
          {note && <p className="text-muted-foreground">{note}</p>}
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          <AlertDialogAction
            onClick={() => {
              setOpen(false);
              void installUpdate(updater);
            }}
          >
            Install and restart
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
