/*
 * Shows where the next session will run and lets the person change it, along with the branch that
 * goes with that place. The menu offers a new worktree, the local repository and, when there are
 * some, a searchable list of worktrees that exist. Nothing chosen is kept here: every pick goes
 * out through onChange and comes back as the choice prop, from which the button label, the checked
 * item and the fields beside the menu are derived. The only state is whether the menu is open, and
 * opening it tells the caller through onOpen so that the options can be refreshed.
 */
import {
  folderLabel,
  type IsolationChoice,
  type IsolationOptions,
  primaryFolderOf,
  type WorkspaceFolder,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  nameInText,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { ChevronDown, FolderGit2, GitBranch, Laptop, type LucideIcon } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useId, useState } from 'react';
import { matchWorkspaceEntry } from '../../workspaces/picker/matchWorkspaceEntry';
import { capsuleButtonClass, LauncherLocationField } from '../LauncherLocationCapsule';
import { BaseBranchPicker } from './BaseBranchPicker';
import { hasNoCommits, isolationLabel, type IsolationMode, newWorktreeChoice } from './isolationChoice';

interface IsolationPickerProps {
  /** Those of the workspace. */
  folders: readonly WorkspaceFolder[];
  options: IsolationOptions;
  choice: IsolationChoice;
  /** Why there is nothing to choose but the folder itself. */
  problem?: string | undefined;
  /**
   * The mode comes along only when one of the two radio items is picked. An existing worktree or
   * another base branch is reported without it, so the mode that is remembered for the workspace
   * stays as it was.
   */
  onChange: (choice: IsolationChoice, mode?: IsolationMode) => void;
  /**
   * Runs when the menu opens, not when it closes.
   */
  onOpen: () => void;
  disabled: boolean;
  /** A plugin's control for the branch that is checked out in a folder. */
  renderBranch?: ((directory: string) => ReactNode) | undefined;
}

interface IsolationOptionItemProps {
  value: IsolationMode;
  icon: LucideIcon;
  title: string;
  description: string;
  disabled?: boolean;
}

const IsolationOptionItem = ({ value, icon: Icon, title, description, disabled = false }: IsolationOptionItemProps) => (
  <DropdownMenuRadioItem
    value={value}
    disabled={disabled}
    closeOnClick
    className="items-start py-1.5 [&>[data-slot$=indicator]]:mt-0.5"
  >
    <Icon className="mt-0.75" />
    <span className="grid">
      {title}
      <span className="text-xs wrap-anywhere text-muted-foreground">{description}</span>
    </span>
  </DropdownMenuRadioItem>
);

const NO_COMMITS = 'This repository has no commits yet. Create an initial commit to use worktrees.';

/** Only the first folder of a workspace is copied. */
function describeCopy(folders: readonly WorkspaceFolder[]): string {
  const primary = primaryFolderOf(folders);
  // With no folder or a single one there is no other folder to warn about, so the plain sentence
  // is enough.
  if (!primary || folders.length < 2) return 'Creates a separate copy for this session';
  // Two folders leave one that is worked in directly, hence 'other folder'; three leave two, hence
  // 'other folders'.
  const others = folders.length === 2 ? 'other folder' : 'other folders';
  return `Creates a separate copy of "${nameInText(folderLabel(primary.path, folders))}" for this session, and works in the ${others} directly`;
}

/**
 * Renders nothing when the name is null, undefined or empty. The title gives the whole name where
 * the visible text is truncated.
 */
const CurrentBranchLabel = ({ name }: { name: string | null | undefined }) =>
  name ? (
    <span aria-label={`Branch ${name}`} title={name} className="flex min-w-0 items-center gap-1.5 px-2 text-foreground">
      <GitBranch className="flex-none" />
      <span className="truncate">{name}</span>
    </span>
  ) : null;

/**
 * A submenu with a search field over the worktrees there are. The directory is the value of an
 * item because it identifies the worktree, while name and branch are handed to the filter as
 * keywords. The check mark compares directories, so it needs a choice of the kind 'existing-copy'.
 */
function ExistingWorktrees({
  options,
  choice,
  onChoose,
  onClose,
}: Pick<IsolationPickerProps, 'options' | 'choice'> & {
  onChoose: (directory: string) => void;
  /** Closes the whole menu. */
  onClose: () => void;
}) {
  // The menu around the search would take its keys for its own.
  const keepKeys = (event: KeyboardEvent) => {
    // Stopping the event also hides Escape from the menu, which could then no longer close on it.
    // That is why the next line closes it by hand.
    event.stopPropagation();
    if (event.key === 'Escape') onClose();
  };
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>Existing worktrees</DropdownMenuSubTrigger>
      <DropdownMenuSubContent width="rich" className="p-0">
        <Command label="Search worktrees" filter={matchWorkspaceEntry} onKeyDown={keepKeys}>
          <CommandInput autoFocus placeholder="Search worktrees" />
          <CommandList>
            <CommandEmpty>No worktrees found.</CommandEmpty>
            <CommandGroup>
              {options.copies.map(({ directory, name, branch }) => (
                <CommandItem
                  key={directory}
                  value={directory}
                  keywords={[name, branch]}
                  data-checked={choice.kind === 'existing-copy' && choice.directory === directory}
                  onSelect={() => onChoose(directory)}
                >
                  <span className="grid min-w-0">
                    <span className="truncate">{name}</span>
                    <span className="truncate text-xs text-muted-foreground">{branch}</span>
                  </span>
                </CommandItem>
              ))}
            </CommandGroup>
          </CommandList>
        </Command>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}

/** In the repository itself, in a worktree made for the session, or in one that there is. */
export function IsolationPicker({
  folders,
  options,
  choice,
  problem,
  onChange,
  onOpen,
  disabled,
  renderBranch,
}: IsolationPickerProps) {
  // The open state is controlled here because picking a worktree in the search and pressing Escape
  // there both have to close the menu from outside its own items.
  const [isOpen, setOpen] = useState(false);
  // The button is named 'Isolation' by its aria-label, which replaces its visible text for a
  // screen reader. Pointing aria-describedby at that text makes the current choice heard as well.
  const labelId = useId();
  const isEmpty = hasNoCommits(options);
  // The value of the radio group. An existing worktree maps to null, so neither radio item is
  // checked while the submenu marks the one in use.
  const mode = { 'new-copy': 'worktree', local: 'local', 'existing-copy': null }[choice.kind];
  // False for the other kinds of choice, and undefined when the chosen worktree is no longer among
  // the options. In both cases the Branch field at the end is left out.
  const copy =
    choice.kind === 'existing-copy' && options.copies.find(({ directory }) => directory === choice.directory);
  // A plugin's control comes first. The plain label steps in when there is no renderBranch and
  // also when it returns null or undefined for this directory.
  const branchOf = (directory: string, name: string | null | undefined) =>
    renderBranch?.(directory) ?? <CurrentBranchLabel name={name} />;
  // Made once because it is placed in one of two ways: bare, or inside a tooltip that says why it
  // is disabled. Without branches it is disabled, and the tooltip prefers the given problem to the
  // sentence about missing commits.
  const newWorktree = (
    <IsolationOptionItem
      value="worktree"
      icon={FolderGit2}
      title="New worktree"
      description={describeCopy(folders)}
      disabled={isEmpty}
    />
  );

  // At most one field follows the menu: the base branch for a new worktree, the branch of the
  // repository for a local session, or that of the chosen worktree. The first two are dropped when
  // there is a problem, since the options then are empty and would show no real branch. Any radio
  // value other than 'worktree' is taken as local.
  return (
    <>
      <LauncherLocationField label="Use">
        <DropdownMenu
          open={isOpen}
          onOpenChange={(next) => {
            // Open first, then ask for fresh options: the menu shows what is already known and is
            // updated when the answer arrives.
            setOpen(next);
            if (next) onOpen();
          }}
        >
          <DropdownMenuTrigger
            render={
              <Button
                variant="ghost"
                size="sm"
                aria-label="Isolation"
                aria-describedby={labelId}
                disabled={disabled}
                className={capsuleButtonClass}
              />
            }
          >
            {choice.kind === 'local' ? <Laptop /> : <FolderGit2 />}
            <span id={labelId} className="truncate">
              {isolationLabel(choice, options)}
            </span>
            <ChevronDown className="size-3" />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start" width="rich">
            <DropdownMenuRadioGroup
              value={mode}
              onValueChange={(next: unknown) =>
                next === 'worktree'
                  ? onChange(newWorktreeChoice(options), 'worktree')
                  : onChange({ kind: 'local' }, 'local')
              }
            >
              {isEmpty ? (
                <Tooltip>
                  <TooltipTrigger render={<div />}>{newWorktree}</TooltipTrigger>
                  <TooltipContent side="right">{problem ?? NO_COMMITS}</TooltipContent>
                </Tooltip>
              ) : (
                newWorktree
              )}
              <IsolationOptionItem
                value="local"
                icon={Laptop}
                title="Local repository"
                description="Works in the repository already on your machine"
              />
            </DropdownMenuRadioGroup>
            {options.copies.length > 0 && (
              <>
                <DropdownMenuSeparator />
                <ExistingWorktrees
                  options={options}
                  choice={choice}
                  onClose={() => setOpen(false)}
                  onChoose={(directory) => {
                    // No mode is passed, so this worktree counts for the present choice but does
                    // not become the remembered mode of the workspace.
                    onChange({ kind: 'existing-copy', directory });
                    // The items of the search are not radio items with closeOnClick, so the menu
                    // would stay open without this.
                    setOpen(false);
                  }}
                />
              </>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      </LauncherLocationField>
      {choice.kind === 'new-copy' && !problem && (
        <LauncherLocationField label="Base branch">
          <BaseBranchPicker
            branches={options.branches}
            recentBranches={options.recentBranches}
            selectedBase={choice.baseBranch}
            defaultBase={options.defaultBranch}
            disabled={disabled}
            onSelect={(baseBranch) => onChange({ kind: 'new-copy', baseBranch })}
          />
        </LauncherLocationField>
      )}
      {choice.kind === 'local' && !problem && (
        <LauncherLocationField label="Branch">
          {branchOf(options.directory, options.currentBranch)}
        </LauncherLocationField>
      )}
      {copy && <LauncherLocationField label="Branch">{branchOf(copy.directory, copy.branch)}</LauncherLocationField>}
    </>
  );
}
