/*
 * A searchable popover of workspaces that works in two ways: with `onValueChange` it is a
 * controlled field, and without it it shows and sets the active workspace. The root owns the open
 * state and shares it, with the trigger's label and key handler, through a context, while it draws
 * the list itself. Choosing an entry closes the popover and then hands on the new value. Null and
 * `unscopedValue` can have entries of their own, and the last entry leads to the dialog that
 * creates a workspace.
 */
import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
  Popover,
  PopoverContent,
} from '@vorn/ui';
import { FolderX, Layers, Plus } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { useWorkspaceContext } from '../useWorkspaceContext';
import { matchWorkspaceEntry } from './matchWorkspaceEntry';
import { WorkspacePickerContext } from './useWorkspacePicker';
import { PickerEntry, WorkspacePickerItem } from './WorkspacePickerItem';

interface WorkspacePickerRootProps {
  /** A `WorkspacePickerTrigger`. */
  children: ReactNode;
  /** A workspace's id, null for all workspaces, or `unscopedValue`. Without `onValueChange` it is the active workspace. */
  value?: string | null;
  onValueChange?: (value: string | null) => void;
  /** Heads the list with an entry that stands for null. */
  emptyLabel?: string;
  unscopedValue?: string | null;
}

/**
 * Used by the trigger, the list entry and that entry's search keywords, so what people read is
 * also what they can search for.
 */
const NO_WORKSPACE = 'No workspace';
/** Until the person moves or types, Enter chooses nothing. */
const NOTHING_HIGHLIGHTED = '__no-workspace-command-selection__';

/**
 * A workspace that was found gives its own name. An id that matches none falls through to
 * `emptyLabel`. The null check matters because `unscopedValue` may itself be null: a null value
 * then reads "Select workspace" and not "No workspace".
 */
function workspaceTriggerLabel(
  value: string | null,
  workspace: Workspace | undefined,
  { emptyLabel = 'Select workspace', unscopedValue }: { emptyLabel: string | undefined; unscopedValue: string | null },
): string {
  if (workspace) return workspace.name;
  return value !== null && value === unscopedValue ? NO_WORKSPACE : emptyLabel;
}

/** Chooses a workspace, and leads to what can be done with each. */
export function WorkspacePickerRoot({
  children,
  value,
  onValueChange,
  emptyLabel,
  unscopedValue = null,
}: WorkspacePickerRootProps) {
  const { workspaces, isUnavailable, activeWorkspaceId, setActiveWorkspaceId, openCreate } = useWorkspaceContext();
  const [open, setOpen] = useState(false);
  // An undefined `value` counts as null here. Without `onValueChange` a given `value` has no
  // effect.
  const current = onValueChange ? (value ?? null) : activeWorkspaceId;
  const active = workspaces.find(({ id }) => id === current);
  // An `unscopedValue` other than null is what tells "No workspace" apart from the `emptyLabel`
  // entry. With the default of null, both stand for the same value.
  const isUnscoped = current === unscopedValue;
  const close = () => setOpen(false);
  // Returns a handler and does not choose yet, so each entry can bind its own value during render.
  const choose = (next: string | null) => () => {
    close();
    (onValueChange ?? setActiveWorkspaceId)(next);
  };
  const state = {
    open,
    onTriggerKeyDown(event: KeyboardEvent) {
      // Up and down open the list from the closed trigger, and `preventDefault` keeps them from
      // scrolling the page. Other keys keep their usual effect.
      if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
      event.preventDefault();
      setOpen(true);
    },
    active,
    isUnscoped,
    triggerLabel: workspaceTriggerLabel(current, active, { unscopedValue, emptyLabel }),
  };

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <WorkspacePickerContext value={state}>{children}</WorkspacePickerContext>
      <PopoverContent aria-label="Workspaces" align="start" className="w-64 p-0">
        <Command label="Search workspaces" filter={matchWorkspaceEntry} defaultValue={NOTHING_HIGHLIGHTED}>
          <CommandInput placeholder="Search workspaces" />
          <CommandList>
            {workspaces.length > 0 && <CommandEmpty>No workspaces found.</CommandEmpty>}
            <CommandGroup>
              {emptyLabel !== undefined && (
                <PickerEntry
                  value="all-workspaces"
                  label={emptyLabel}
                  icon={Layers}
                  isChosen={current === null}
                  onChoose={choose(null)}
                />
              )}
              <PickerEntry
                value="dont-work-in-a-workspace"
                label={NO_WORKSPACE}
                keywords={[NO_WORKSPACE, 'unscoped']}
                icon={FolderX}
                isChosen={isUnscoped}
                onChoose={choose(unscopedValue)}
              />
              {workspaces.length === 0 && (
                <div className="py-1.5 pr-2 pl-7.5 text-sm text-muted-foreground">
                  {isUnavailable ? 'Workspaces are unavailable.' : 'No workspaces yet.'}
                </div>
              )}
              {workspaces.map((workspace) => (
                <WorkspacePickerItem
                  key={workspace.id}
                  workspace={workspace}
                  isChosen={workspace === active}
                  onChoose={choose(workspace.id)}
                  onClose={close}
                />
              ))}
            </CommandGroup>
            <CommandSeparator alwaysRender />
            <CommandGroup forceMount>
              <CommandItem
                value="create-workspace"
                forceMount
                onSelect={() => {
                  // Closed in the same event that asks for the dialog, so the picker does not stay
                  // open behind it.
                  close();
                  openCreate();
                }}
              >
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
