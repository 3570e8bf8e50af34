/*
 * Creates a workspace in two steps: a list of sources, then the screen of the chosen one. That
 * screen reports its description, its primary action and whether it is busy, and the dialog draws
 * header and footer from the report, so the buttons down there drive the screen through
 * `runPrimary` and `cancel`. Once a workspace is created it is made active, and only then does the
 * dialog close.
 */
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Spinner,
} from '@vorn/ui';
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { AnimatedHeight } from '../sources/AnimatedHeight';
import { type EnteredFolders, useWorkspaceLocationServices } from '../sources/sourceHost';
import {
  type WorkspaceSource,
  WorkspaceSourceChoice,
  useSourceScreenReport,
  useWorkspaceSources,
} from '../sources/WorkspaceSourceChoice';
import { giveKeyboardBack } from '../../keyboard/keyboardInFront';
import { useActivateCreatedWorkspace } from './useActivateCreatedWorkspace';

interface WorkspaceSourceListProps {
  sources: readonly WorkspaceSource[];
  onChoose: (key: string) => void;
}

/**
 * A column takes at least 40% of the width, so no more than two fit beside each other. With three
 * sources the last one would stand alone, and as an odd last child it spans the row.
 */
export const WorkspaceSourceList = ({ sources, onChoose }: WorkspaceSourceListProps) => (
  <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,max(13rem,40%)),1fr))] gap-2 [&>:last-child:nth-child(odd)]:col-span-full">
    {sources.map(({ key, title, description, implementation: { icon: Icon } }) => (
      <Button
        key={key}
        variant="outline"
        onClick={() => onChoose(key)}
        className="h-auto justify-start gap-3 rounded-lg bg-transparent px-3 py-2.5 text-left leading-snug font-normal whitespace-normal"
      >
        <Icon className="text-muted-foreground" />
        <span className="grid min-w-0 flex-1">
          <span className="font-medium">{title}</span>
          <span className="text-muted-foreground">{description}</span>
        </span>
        <ChevronRight className="size-3 text-muted-foreground" />
      </Button>
    ))}
  </div>
);

export function CreateWorkspaceDialog({ onClose }: { onClose: () => void }) {
  const sources = useWorkspaceSources();
  const services = useWorkspaceLocationServices();
  // Undefined while the list is shown. Only the key is kept, so a source that disappears leads
  // back to the list.
  const [sourceKey, setSourceKey] = useState<string>();
  // Folders entered so far. They are kept here because the screen is unmounted when another source
  // is chosen. Changing the map does not render again; it is read at the next render.
  const [left] = useState(() => new Map<'folders', EnteredFolders>());
  const source = sources.find(({ key }) => key === sourceKey);
  const { screen, runPrimary, cancel, reset, report } = useSourceScreenReport();
  const onCreated = useActivateCreatedWorkspace(() => {
    onClose();
    giveKeyboardBack();
  });
  // A report counts only while a source is chosen. While busy, the dialog ignores attempts to
  // dismiss it, and Cancel stops the work instead of closing, if the screen allows that.
  const isBusy = source !== undefined && (screen?.isBusy ?? false);
  const description = source ? screen?.description : 'Choose how to start your workspace.';
  const primary = source && screen?.primary;
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isBusy && onClose()}>
      <DialogContent showCloseButton={!isBusy} className="sm:max-w-120">
        <DialogHeader>
          <DialogTitle>New workspace</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        <AnimatedHeight>
          {source ? (
            <WorkspaceSourceChoice
              source={source}
              host={{
                origin: 'dialog',
                appearance: 'outlined',
                onCreated,
                entered: left.get('folders'),
                onEntered: (folders) => void left.set('folders', folders),
                ...services,
              }}
              report={report}
              onChangeSource={() => {
                // The report belongs to the screen that is left, so it goes together with the key.
                reset();
                setSourceKey(undefined);
              }}
            />
          ) : (
            <WorkspaceSourceList sources={sources} onChoose={setSourceKey} />
          )}
        </AnimatedHeight>
        <DialogFooter>
          <Button variant="outline" disabled={isBusy && !screen?.canCancel} onClick={isBusy ? cancel : onClose}>
            Cancel
          </Button>
          {primary && (
            <Button disabled={isBusy || primary.disabled} onClick={runPrimary}>
              {isBusy && <Spinner />}
              {primary.label}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
