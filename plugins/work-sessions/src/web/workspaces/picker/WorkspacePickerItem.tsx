/*
 * Renders the entries of a picker, above all those for workspaces. `PickerEntry` is the general
 * row, with a check or an icon, a label and room for children at its end. `WorkspacePickerItem`
 * fills it from a workspace and puts `WorkspaceActions` into that room. Choosing goes through the
 * row's `onSelect`, while the actions keep their events to themselves, close the picker and open a
 * dialog through the workspace context.
 */
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  CommandItem,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@vorn/ui';
import { Check, Ellipsis, Folder, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode, SyntheticEvent } from 'react';
import { displayColor } from '../displayColor';
import { useWorkspaceContext } from '../useWorkspaceContext';

interface PickerEntryProps {
  value: string;
  label: string;
  /**
   * Defaults to the label, as `value` may be an id that nobody would type.
   */
  keywords?: string[];
  icon: LucideIcon;
  /**
   * Tints the icon; a chosen entry shows a check in its place, without this colour.
   */
  color?: string | undefined;
  isChosen: boolean;
  onChoose: () => void;
  children?: ReactNode;
}

/** Something that can be chosen. */
export const PickerEntry = ({
  value,
  label,
  keywords = [label],
  icon: Icon,
  color,
  isChosen,
  onChoose,
  children,
}: PickerEntryProps) => (
  <CommandItem
    value={value}
    keywords={keywords}
    aria-current={isChosen || undefined}
    onSelect={onChoose}
    className="group [&>[data-slot=command-item-check]]:hidden"
  >
    {/* At its end an entry has its actions. */}
    {isChosen ? <Check /> : <Icon style={{ color }} />}
    <span className={`min-w-0 flex-1 truncate ${isChosen ? 'font-medium' : ''}`}>{label}</span>
    {children}
  </CommandItem>
);

/**
 * Keeps presses, clicks and keys on the actions from reaching the row, where they could choose the
 * workspace. React events bubble along the component tree, so this also covers the menu's items,
 * wherever on the page the menu is drawn.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation();

interface WorkspaceActionsProps {
  workspace: Workspace;
  /** Closes the picker: a dialog follows. */
  onClose: () => void;
}

/** At the end of a workspace's entry. What happens here does not choose the workspace. */
function WorkspaceActions({ workspace, onClose }: WorkspaceActionsProps) {
  const { hasUnavailableFolders, openEdit, openDelete } = useWorkspaceContext();
  // Serves both the warning button and the menu's "Edit", so a workspace with unavailable folders
  // is mended in the same dialog.
  const edit = () => {
    onClose();
    openEdit(workspace.id);
  };
  return (
    <span className="-my-1 flex items-center" onPointerDown={stop} onClick={stop} onKeyDown={stop}>
      {hasUnavailableFolders(workspace) && (
        <Button
          variant="ghost"
          size="icon-xs"
          className="text-warning"
          aria-label={`Unavailable folders: open ${workspace.name} settings`}
          onClick={edit}
        >
          <TriangleAlert />
        </Button>
      )}
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={`Workspace actions for ${workspace.name}`}
              className="opacity-0 group-hover:opacity-100 group-data-[selected=true]:opacity-100 focus-visible:opacity-100"
            />
          }
        >
          <Ellipsis />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onClick={edit}>Edit</DropdownMenuItem>
          <DropdownMenuItem
            variant="destructive"
            onClick={() => {
              // As in `edit`, the picker is closed before the dialog is asked for. This entry
              // deletes nothing itself, it passes the id to `openDelete`.
              onClose();
              openDelete(workspace.id);
            }}
          >
            Delete
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </span>
  );
}

interface WorkspacePickerItemProps extends WorkspaceActionsProps {
  isChosen: boolean;
  onChoose: () => void;
}

/**
 * `onClose` is taken out for the actions, and the rest, `isChosen` and `onChoose`, goes to the
 * entry. The id serves as value, so two workspaces of the same name remain distinct entries.
 */
export const WorkspacePickerItem = ({ workspace, onClose, ...choice }: WorkspacePickerItemProps) => (
  <PickerEntry
    value={workspace.id}
    label={workspace.name}
    icon={Folder}
    color={displayColor(workspace.color)}
    {...choice}
  >
    <WorkspaceActions workspace={workspace} onClose={onClose} />
  </PickerEntry>
);
