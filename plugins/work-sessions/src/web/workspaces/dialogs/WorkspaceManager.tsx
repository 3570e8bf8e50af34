/*
 * Lists the workspaces and leads from each to its edit or delete dialog, and from the footer to
 * the one that creates another. It changes nothing itself: a button hands a request to
 * `WorkspaceDialogs`, which then shows that dialog in place of this one. As the manager is
 * replaced, closing the next dialog closes the overlay and does not lead back here.
 */
import { Button, Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle, EmptyState } from '@vorn/ui';
import { Folder, Pencil, Plus, Trash2 } from 'lucide-react';
import { displayColor } from '../displayColor';
import { useWorkspaceContext } from '../useWorkspaceContext';
import type { WorkspaceDialogRequest } from './WorkspaceDialogs';

interface WorkspaceManagerProps {
  onClose: () => void;
  /**
   * The type comes from the module that renders this component. The import is a type import and
   * vanishes at runtime, so the two modules do not load each other in a circle.
   */
  onDialogChange: (request: WorkspaceDialogRequest) => void;
}

export function WorkspaceManager({ onClose, onDialogChange }: WorkspaceManagerProps) {
  // The list comes from the context, so the rows follow it without a copy here that would have to
  // be kept in step.
  const { workspaces } = useWorkspaceContext();
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent showCloseButton={false} className="sm:max-w-120">
        <DialogHeader>
          <DialogTitle>Manage workspaces</DialogTitle>
        </DialogHeader>
        {workspaces.length === 0 ? (
          <EmptyState
            icon={<Folder />}
            title="No workspaces yet"
            description="Create a workspace to group folders for your sessions."
          />
        ) : (
          <ul className="-mx-2 max-h-80 overflow-y-auto">
            {workspaces.map(({ id, name, color }) => (
              <li key={id} className="flex min-h-9 items-center gap-2 rounded-sm px-2 hover:bg-state-hover">
                <Folder className="flex-none text-muted-foreground" style={{ color: displayColor(color) }} />
                <span className="min-w-0 flex-1 truncate">{name}</span>
                <Button
                  variant="ghost"
                  size="icon-xs"
                  aria-label={`Edit ${name}`}
                  onClick={() => onDialogChange({ mode: 'edit', workspaceId: id })}
                >
                  <Pencil />
                </Button>
                <Button
                  variant="ghost"
                  size="icon-xs"
                  aria-label={`Delete ${name}`}
                  onClick={() => onDialogChange({ mode: 'delete', workspaceId: id })}
                >
                  <Trash2 />
                </Button>
              </li>
            ))}
          </ul>
        )}
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            Close
          </Button>
          <Button onClick={() => onDialogChange({ mode: 'create' })}>
            <Plus data-icon="inline-start" />
            Create workspace
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
