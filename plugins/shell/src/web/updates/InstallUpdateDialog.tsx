import type { UpdaterState } from '@vorn/kernel';
import { QuestionDialog } from '@vorn/ui';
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
    <QuestionDialog
      open={isOpen}
      title={title}
      description={description}
      onClose={() => setOpen(false)}
      answers={[
        {
          label: 'Install and restart',
          run() {
            setOpen(false);
            void installUpdate(updater);
          },
        },
      ]}
    >
      {note && <p className="text-muted-foreground">{note}</p>}
    </QuestionDialog>
  );
}
