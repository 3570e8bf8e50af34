/*
 * Shows a workspace picker whose button displays the current choice, with a warning button beside
 * it when the chosen workspace has unavailable folders. The choice is owned by the caller: `value`
 * goes into the picker root and changes come back through `onValueChange`. The warning opens the
 * settings of that workspace and leaves the filter as it is.
 */
import { UNSCOPED_FOCUS } from '@vorn/plugin-work-sessions/contracts';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { ChevronsUpDown, Folder, FolderX, Layers, TriangleAlert } from 'lucide-react';
import { displayColor } from '../../workspaces/displayColor';
import { useWorkspaceContext } from '../../workspaces/useWorkspaceContext';
import { useWorkspacePicker } from '../../workspaces/picker/useWorkspacePicker';
import { WorkspacePickerRoot } from '../../workspaces/picker/WorkspacePickerRoot';
import { WorkspacePickerTrigger } from '../../workspaces/picker/WorkspacePickerTrigger';

function WorkspaceFilterButton() {
  const { active, isUnscoped, triggerLabel } = useWorkspacePicker();
  // A chosen workspace comes first, then the unscoped choice, and `Layers` stands for no
  // restriction. With no active workspace, `displayColor` is given `undefined`.
  const Icon = active ? Folder : isUnscoped ? FolderX : Layers;
  return (
    <WorkspacePickerTrigger
      aria-label="Filter by workspace"
      render={<Button variant="ghost" size="sm" className="min-w-0 flex-1 justify-start px-2 pl-2.25" />}
    >
      <Icon className="mx-px text-muted-foreground" style={{ color: displayColor(active?.color) }} />
      <span className="truncate">{triggerLabel}</span>
      <ChevronsUpDown className="ml-auto size-3 text-muted-foreground" />
    </WorkspacePickerTrigger>
  );
}

/** Narrows the list to one workspace, which also becomes the one for new sessions. */
export function WorkspaceFilter({
  value,
  onValueChange,
}: {
  /**
   * Either a workspace id, `UNSCOPED_FOCUS`, or `null` for all workspaces.
   */
  value: string | null;
  onValueChange: (focus: string | null) => void;
}) {
  const { workspaces, hasUnavailableFolders, openEdit } = useWorkspaceContext();
  // Stays undefined for `null` and for an id that is not in the list, for instance of a deleted
  // workspace, and then no warning is drawn.
  const workspace = workspaces.find(({ id }) => id === value);
  return (
    <div className="flex min-w-0 flex-1 items-center">
      <WorkspacePickerRoot
        emptyLabel="All workspaces"
        unscopedValue={UNSCOPED_FOCUS}
        value={value}
        onValueChange={onValueChange}
      >
        <WorkspaceFilterButton />
      </WorkspacePickerRoot>
      {workspace && hasUnavailableFolders(workspace) && (
        <Tooltip>
          <TooltipTrigger
            render={
              <Button
                variant="ghost"
                size="icon-sm"
                className="text-warning"
                aria-label={`${workspace.name} has unavailable folders`}
                onClick={() => openEdit(workspace.id)}
              />
            }
          >
            <TriangleAlert />
          </TooltipTrigger>
          <TooltipContent>Open workspace settings to fix unavailable folders.</TooltipContent>
        </Tooltip>
      )}
    </div>
  );
}
