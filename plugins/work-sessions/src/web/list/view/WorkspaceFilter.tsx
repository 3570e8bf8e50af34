import { UNSCOPED_FOCUS } from '@vorn/plugin-work-sessions/contracts';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { ChevronsUpDown, Folder, FolderX, Layers, TriangleAlert } from 'lucide-react';
import { displayColor, useWorkspaceContext } from '../../workspaces/useWorkspaceContext';
import { type WorkspaceChoice, WorkspacePicker } from '../../workspaces/WorkspacePicker';

function FilterIcon({ workspace, isUnscoped }: WorkspaceChoice) {
  const Icon = workspace ? Folder : isUnscoped ? FolderX : Layers;
  return <Icon className="mx-px text-muted-foreground" style={{ color: displayColor(workspace?.color) }} />;
}

/** Narrows the list to one workspace, which also becomes the one for new sessions. */
export function WorkspaceFilter({
  value,
  onValueChange,
}: {
  value: string | null;
  onValueChange: (focus: string | null) => void;
}) {
  const { workspaces, hasUnavailableFolders, openEdit } = useWorkspaceContext();
  const workspace = workspaces.find(({ id }) => id === value);
  return (
    <div className="flex min-w-0 flex-1 items-center">
      <WorkspacePicker
        label="Filter by workspace"
        emptyLabel="All workspaces"
        unscopedValue={UNSCOPED_FOCUS}
        value={value}
        onValueChange={onValueChange}
        trigger={(choice) => (
          <Button variant="ghost" size="sm" className="min-w-0 flex-1 justify-start px-2 pl-2.25">
            <FilterIcon {...choice} />
            <span className="truncate">{choice.label}</span>
            <ChevronsUpDown className="ml-auto size-3 text-muted-foreground" />
          </Button>
        )}
      />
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
