/*
 * Draws the line above a file: its path, a Save button, the button for other editors and the
 * switch between rendered and plain view. It keeps no state of its own. What it shows comes from
 * the document and the props, and clicks go to `onSave` or to the controller's `setRendered`.
 */
import type { WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { Button, PathLabel, Spinner, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Eye, Table } from 'lucide-react';
import { delimiterOf, type FileDocument } from '../document/documentState';
import type { FileDocumentController } from '../document/FileDocumentController';
import { OpenInExternalEditorButton } from '../external-editors/OpenInExternalEditorButton';
import type { ExternalEditorTargets } from '../external-editors/openTargets';
import { pathWithFolder } from '../../shared/pathWithFolder';
import { renderedToggle } from './viewers';

interface FileBarProps {
  document: FileDocument;
  folders: readonly WorkspacePathFolder[];
  controller: FileDocumentController;
  /**
   * The Save button shows while there are changes or a save is running. During the save it stays
   * in place, but disabled and with a spinner, so a second click cannot start another one.
   */
  dirty: boolean;
  /** Neither can it be saved, nor do other programs get it from here. */
  isOutside: boolean;
  targets: ExternalEditorTargets;
  onSave: () => void;
}

/** Where the file lies, and what can be done with it. */
export function FileBar({ document, folders, controller, dirty, isOutside, targets, onSave }: FileBarProps) {
  const { selectedPath, workspaceDirectory, file, saving, rendered, loading } = document;
  // Loading counts like text, because the kind of the file may not be known yet. The result is
  // both the label and the tooltip of the switch, and without one there is no switch.
  const toggle = file?.kind === 'text' || loading ? renderedToggle(selectedPath ?? '', rendered) : undefined;
  // The empty strings satisfy the types. FileView draws the bar only when a path is selected.
  const place = { workspaceDirectory: workspaceDirectory ?? '', relativePath: selectedPath ?? '' };
  const path = pathWithFolder(place, folders);
  return (
    <div className="flex h-9 flex-none items-center gap-1 border-b border-border-subtle pr-1.5 pl-3 text-xs">
      <PathLabel steps={path.split('/')} title={path} />
      {(dirty || saving) && !isOutside && (
        <Button size="xs" aria-label="Save file" disabled={!dirty || saving} onClick={onSave}>
          {saving && <Spinner data-icon="inline-start" />}
          {saving ? 'Saving…' : 'Save'}
        </Button>
      )}
      {!isOutside && <OpenInExternalEditorButton model={targets} />}
      {toggle && (
        <Tooltip>
          <TooltipTrigger
            render={
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={toggle}
                aria-pressed={rendered}
                onClick={() => controller.setRendered(!rendered)}
              />
            }
          >
            {delimiterOf(selectedPath ?? '') ? <Table /> : <Eye />}
          </TooltipTrigger>
          <TooltipContent>{toggle}</TooltipContent>
        </Tooltip>
      )}
    </div>
  );
}
