/*
 * Draws a combobox button whose popover holds a search field, the workspaces, an entry for no
 * workspace and one that creates another. A caller either controls the value through `value` and
 * `onValueChange`, or leaves both out, and the picker then reads and sets the active workspace of
 * the context. The current value is resolved to a workspace, a label and a flag, which go to
 * `trigger` so that the caller draws the button. Choosing an entry closes the popover and passes
 * the new value on, while the actions at the end of a workspace's entry close it and open a dialog
 * through the context.
 */
import {
  Button,
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  Popover,
  PopoverContent,
  PopoverTrigger,
} from '@vorn/ui';
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import { Check, Ellipsis, Folder, FolderX, Layers, type LucideIcon, Plus, TriangleAlert } from 'lucide-react';
import { type ReactElement, type SyntheticEvent, useState } from 'react';
import { displayColor, useWorkspaceContext, type WorkspaceContext } from './useWorkspaceContext';

interface WorkspacePickerProps {
  /** The button, which says what is chosen. */
  trigger: (choice: WorkspaceChoice) => ReactElement;
  label: string;
  /** A workspace's id, null for all workspaces, or `unscopedValue`. Without `onValueChange` it is the active workspace. */
  value?: string | null;
  /**
   * Has to come along with `value`: without it `value` is ignored and the choice goes to the
   * context.
   */
  onValueChange?: (value: string | null) => void;
  /** Heads the list with an entry that stands for null. */
  emptyLabel?: string;
  /**
   * The value of the "No workspace" entry, null by default. With an `emptyLabel` it has to differ
   * from null, or both entries would be marked as chosen and set the same value.
   */
  unscopedValue?: string | null;
}

export interface WorkspaceChoice {
  label: string;
  workspace: Workspace | undefined;
  /**
   * True when the value equals `unscopedValue`, so with the default also for a plain null.
   */
  isUnscoped: boolean;
}

const NO_WORKSPACE = 'No workspace';
/** Until the person moves or types, Enter chooses nothing. */
const NOTHING_HIGHLIGHTED = '__no-workspace-command-selection__';

/** Finds an entry by what people read, never by its id. */
export const matchWorkspaceEntry = (value: string, search: string, keywords: readonly string[] = []): number => {
  // An empty search becomes '' and is contained in every text, so the whole list stays. ' UNSC '
  // becomes 'unsc' and finds "No workspace" through its second keyword 'unscoped'.
  const wanted = search.trim().toLowerCase();
  const texts = keywords.length > 0 ? keywords : [value];
  return texts.some((text) => text.toLowerCase().includes(wanted)) ? 1 : 0;
};

function workspaceTriggerLabel(
  value: string | null,
  workspace: Workspace | undefined,
  { emptyLabel = 'Select workspace', unscopedValue }: { emptyLabel: string | undefined; unscopedValue: string | null },
): string {
  // A found workspace wins. The id of one that is gone falls through to `emptyLabel`, and so does
  // null, even where null is the `unscopedValue`: the button then says 'Select workspace' rather
  // than 'No workspace'.
  if (workspace) return workspace.name;
  return value !== null && value === unscopedValue ? NO_WORKSPACE : emptyLabel;
}

interface EntryProps {
  /**
   * Identifies the entry within the list. For a workspace it is the id, as two of them may share a
   * name.
   */
  value: string;
  label: string;
  keywords?: string[];
  icon: LucideIcon;
  color?: string | undefined;
  isChosen: boolean;
  onChoose: () => void;
  children?: ReactElement | false;
}

/**
 * The keywords fall back to the label, which keeps the search away from the id in `value`. A
 * chosen entry shows a check in place of its icon, and `aria-current` is left out on the others
 * instead of being false.
 */
const Entry = ({ value, label, keywords = [label], icon: Icon, color, isChosen, onChoose, children }: EntryProps) => (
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
 * React events bubble along the component tree, also out of a menu that is rendered elsewhere in
 * the page. Without this, a click or Enter on an action would reach the entry and choose its
 * workspace as well.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation();

interface WorkspaceActionsProps {
  workspace: Workspace;
  access: WorkspaceContext;
  /** Closes the picker: a dialog follows. */
  close: () => void;
}

/** At the end of a workspace's entry. What happens here does not choose the workspace. */
function WorkspaceActions({ workspace, access, close }: WorkspaceActionsProps) {
  // Shared by the warning button and the menu, as unavailable folders are dealt with in the same
  // dialog.
  const edit = () => {
    close();
    access.openEdit(workspace.id);
  };
  return (
    <span className="-my-1 flex items-center" onPointerDown={stop} onClick={stop} onKeyDown={stop}>
      {access.hasUnavailableFolders(workspace) && (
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
              close();
              access.openDelete(workspace.id);
            }}
          >
            Delete
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </span>
  );
}

/** Chooses a workspace, and leads to what can be done with each. */
export function WorkspacePicker({
  trigger,
  label,
  value,
  onValueChange,
  emptyLabel,
  unscopedValue = null,
}: WorkspacePickerProps) {
  const access = useWorkspaceContext();
  const { workspaces, isUnavailable } = access;
  const [isOpen, setOpen] = useState(false);
  // An undefined `value` of a controlled picker counts as null, so the comparisons below need to
  // know only ids, null and `unscopedValue`.
  const current = onValueChange ? (value ?? null) : access.activeWorkspaceId;
  // Undefined for null, for `unscopedValue` and for an id that is no longer in the list.
  const active = workspaces.find(({ id }) => id === current);
  const choice: WorkspaceChoice = {
    label: workspaceTriggerLabel(current, active, { unscopedValue, emptyLabel }),
    workspace: active,
    isUnscoped: current === unscopedValue,
  };
  // Returns the handler for one entry. It writes to the same place that `current` is read from:
  // the caller's if there is `onValueChange`, else the context.
  const choose = (next: string | null) => () => {
    setOpen(false);
    (onValueChange ?? access.setActiveWorkspaceId)(next);
  };
  const closeAnd = (action: () => void) => () => {
    setOpen(false);
    action();
  };
  // Shown only while there are no workspaces. `CommandEmpty` is left out then, so that a search
  // does not put a second message beside it.
  const emptyText = isUnavailable ? 'Workspaces are unavailable.' : 'No workspaces yet.';

  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        role="combobox"
        aria-label={label}
        aria-expanded={isOpen}
        onKeyDown={(event) => {
          // The arrow keys open the list as in a native select. The default is prevented so that
          // the page does not scroll; other keys keep what they do on a button.
          if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
          event.preventDefault();
          setOpen(true);
        }}
        render={trigger(choice)}
      />
      <PopoverContent align="start" className="w-64 p-0">
        <Command label="Search workspaces" filter={matchWorkspaceEntry} defaultValue={NOTHING_HIGHLIGHTED}>
          <CommandInput placeholder="Search workspaces" />
          <CommandList>
            {workspaces.length > 0 && <CommandEmpty>No workspaces found.</CommandEmpty>}
            <CommandGroup>
              {emptyLabel !== undefined && (
                <Entry
                  value="all-workspaces"
                  label={emptyLabel}
                  icon={Layers}
                  isChosen={current === null}
                  onChoose={choose(null)}
                />
              )}
              <Entry
                value="dont-work-in-a-workspace"
                label={NO_WORKSPACE}
                keywords={[NO_WORKSPACE, 'unscoped']}
                icon={FolderX}
                isChosen={current === unscopedValue}
                onChoose={choose(unscopedValue)}
              />
              {workspaces.length === 0 && <div className="px-2 py-1.5 text-sm text-muted-foreground">{emptyText}</div>}
              {workspaces.map((workspace) => (
                <Entry
                  key={workspace.id}
                  value={workspace.id}
                  label={workspace.name}
                  icon={Folder}
                  color={displayColor(workspace.color)}
                  isChosen={current === workspace.id}
                  onChoose={choose(workspace.id)}
                >
                  <WorkspaceActions workspace={workspace} access={access} close={() => setOpen(false)} />
                </Entry>
              ))}
            </CommandGroup>
            <CommandSeparator alwaysRender />
            <CommandGroup forceMount>
              <CommandItem value="create-workspace" forceMount onSelect={closeAnd(access.openCreate)}>
                <Plus />
                New workspace
              </CommandItem>
            </CommandGroup>
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  );
}
