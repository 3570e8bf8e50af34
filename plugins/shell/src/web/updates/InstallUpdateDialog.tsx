/*
 * Asks for confirmation before an update is installed, and lists what speaks against ending the
 * program now. Opening starts the search for these reasons, and the dialog appears only once they
 * are known, so nobody can agree before seeing them. Agreeing closes the dialog and starts the
 * installation.
 */
import { kernelAppObject, type UpdaterState } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { QuestionDialog } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { describeInstallUpdate } from './updateTexts';
import { installUpdate, type Updater } from './useUpdater';

interface InstallUpdateDialogProps {
  state: UpdaterState;
  updater: Updater;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
}

/** What would be lost if the program ended now; undefined until that is known. */
function useReasonsToStay(isWanted: boolean): readonly string[] | undefined {
  const app = useDomainObject(kernelAppObject);
  const [reasons, setReasons] = useState<readonly string[]>();
  useEffect(() => {
    if (!isWanted) return undefined;
    let isCurrent = true;
    // A failed search, or no app object, counts as no reasons. Otherwise the dialog would wait for
    // an answer that never comes.
    const found = app?.methods.reasonsToStay().catch(() => []) ?? Promise.resolve([]);
    void found.then((all) => isCurrent && setReasons(all));
    return () => {
      // An answer that arrives after closing is ignored.
      isCurrent = false;
      // Back to unknown, so the next opening waits for fresh reasons and does not show the old
      // ones.
      setReasons(undefined);
    };
  }, [app, isWanted]);
  return reasons;
}

/** Asks before the program ends to install its next version. Nobody asks once more after that. */
export function InstallUpdateDialog({ state, updater, isOpen, setOpen }: InstallUpdateDialogProps) {
  const { title, description, note } = describeInstallUpdate(state, navigator.platform);
  const reasons = useReasonsToStay(isOpen);
  return (
    <QuestionDialog
      open={isOpen && reasons !== undefined}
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
      {reasons?.map((reason) => (
        <p key={reason}>{reason}</p>
      ))}
      {note && <p className="text-muted-foreground">{note}</p>}
    </QuestionDialog>
  );
}
