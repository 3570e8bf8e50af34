/*
 * Shows the menu of one tree entry at the spot that the tree gives. Actions contributed for the
 * entry's path are grouped and placed around the fixed Open, Rename and Delete, which run the
 * caller's callbacks. Closing goes through one function, which tells the tree a single time and
 * says whether the focus should return to it.
 */
import { useContributions } from '@vorn/kernel/react';
import { fileType, groupResourceActions, resourceActionPoint } from '@vorn/plugin-work-sessions/contracts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuSeparator,
  ResourceActionMenuGroups,
} from '@vorn/ui';
import type { ContextMenuItem, ContextMenuOpenContext } from '@vorn/ui/trees';
import { type FocusEvent, type RefObject, useMemo, useRef } from 'react';

interface FilesContextMenuProps {
  workSessionId: string;
  item: ContextMenuItem;
  /** The entry's absolute path. */
  path: string;
  context: ContextMenuOpenContext;
  /** Whether the tree was last used by key. */
  byKeyRef: RefObject<boolean>;
  onOpen: () => void;
  onRename: () => void;
  onDelete: () => void;
}

/** What can be done with an entry of the tree. */
export function FilesContextMenu({
  workSessionId,
  item,
  path,
  context,
  byKeyRef,
  onOpen,
  onRename,
  onDelete,
}: FilesContextMenuProps) {
  const contributions = useContributions(resourceActionPoint);
  const groups = useMemo(() => {
    const directory = item.kind === 'directory';
    // A file's resource has no directory key at all; a folder's carries directory: true.
    return groupResourceActions(contributions, {
      workSessionId,
      resources: [{ ref: { type: fileType.id, id: path }, ...(directory && { directory }) }],
    });
  }, [contributions, workSessionId, path, item.kind]);
  // Rename and Delete close the menu themselves, and the menu may still report its closing through
  // onOpenChange. The ref lets only the first call through, so a close without focus is not
  // followed by one that restores it.
  const isClosed = useRef(false);
  const close = (restoreFocus = true) => {
    if (isClosed.current) return;
    isClosed.current = true;
    context.close({ restoreFocus });
  };
  /** Who has opened the menu by key begins at its first entry. */
  const begin = ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    // React's focus events bubble, so focus on an item arrives here, too; only focus on the menu
    // itself counts. Clearing the flag keeps a later focus from jumping to the first entry again.
    if (!byKeyRef.current || target !== currentTarget) return;
    byKeyRef.current = false;
    currentTarget.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
  };
  const { anchorRect } = context;
  const anchor = useMemo(
    () => ({
      getBoundingClientRect: () => new DOMRect(anchorRect.x, anchorRect.y, anchorRect.width, anchorRect.height),
    }),
    [anchorRect],
  );
  const opening = groups.filter(({ group }) => group === 'open');
  const modifying = groups.filter(({ group }) => group === 'modify');
  // Groups of other names keep their order and follow the open ones; only modify goes below
  // Delete.
  const others = groups.filter(({ group }) => group !== 'open' && group !== 'modify');
  return (
    <DropdownMenu open modal={false} onOpenChange={(isOpen) => !isOpen && close()}>
      <DropdownMenuContent
        anchor={anchor}
        align="start"
        onFocus={begin}
        className="min-w-52"
        data-file-tree-context-menu-root="true"
        data-qa-id="files-context-menu"
      >
        <DropdownMenuGroup>
          <DropdownMenuItem onClick={onOpen}>Open</DropdownMenuItem>
        </DropdownMenuGroup>
        <ResourceActionMenuGroups
          groups={[...opening, ...others]}
          qaId="files-menu"
          isSeparated={opening.length === 0}
        />
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuItem
            onClick={() => {
              // The focus is not given back to the tree, because the name field that renaming
              // opens needs it.
              close(false);
              onRename();
            }}
          >
            Rename…
          </DropdownMenuItem>
          <DropdownMenuItem
            variant="destructive"
            onClick={() => {
              close(false);
              onDelete();
            }}
          >
            Delete
          </DropdownMenuItem>
        </DropdownMenuGroup>
        <ResourceActionMenuGroups groups={modifying} qaId="files-menu" />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
