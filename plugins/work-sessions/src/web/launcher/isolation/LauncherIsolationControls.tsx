/*
 * Connects the isolation state of the launcher with the picker and with the controls that plugins
 * contribute for the slots 'branch' and 'setup'. The state comes in from the caller; picks go back
 * through its change, and opening the menu or finishing a branch change calls its reload. While
 * the options of another workspace are still loading, the former ones stay visible but cannot be
 * used.
 */
import { ContributionView, useContributions } from '@vorn/kernel/react';
import {
  type NewWorkSessionOptionProps,
  newWorkSessionOptionPoint,
  type Workspace,
} from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useState } from 'react';
import { IsolationPicker } from './IsolationPicker';
import { noteBranchChange } from './branchChanges';
import type { IsolationState } from './useIsolationChoice';

const DIMMED_AFTER_MS = 300;

/** Becomes true only when it has been so for a moment: what is over at once should not flicker. */
function useDelayedFlag(flag: boolean, delayMs: number): boolean {
  const [isDue, setDue] = useState(false);
  // Reset during rendering, so that the next time the flag is set the full delay runs again
  // instead of showing at once.
  if (!flag && isDue) setDue(false);
  useEffect(() => {
    if (!flag) return undefined;
    const timer = setTimeout(() => setDue(true), delayMs);
    // Clears the timer when the flag drops early. With 300 ms, a load of 200 ms never dims the
    // controls, and one of 500 ms dims them for the last 200.
    return () => clearTimeout(timer);
  }, [flag, delayMs]);
  return flag && isDue;
}

interface LauncherIsolationControlsProps {
  workspace: Workspace | undefined;
  primaryFolder: string | null;
  isolation: IsolationState;
  isStarting: boolean;
}

export function LauncherIsolationControls({
  workspace,
  primaryFolder,
  isolation,
  isStarting,
}: LauncherIsolationControlsProps) {
  const contributions = useContributions(newWorkSessionOptionPoint);
  // Takes the first contribution for the slot that has an implementation; further ones for the
  // same slot are not shown.
  const optionOf = (slot: 'branch' | 'setup') =>
    contributions.find(({ metadata, implementation }) => metadata.slot === slot && implementation);
  const { shown, change, reload } = isolation;
  const isDimmed = useDelayedFlag(shown?.isPending ?? false, DIMMED_AFTER_MS);

  const renderOption = (slot: 'branch' | 'setup', repositoryDirectory: string, directory: string) => {
    const option = optionOf(slot);
    // Undefined, not an empty element, so that the picker can fall back to its plain branch label.
    if (!option || !workspace) return undefined;
    const props: NewWorkSessionOptionProps = {
      workspaceId: workspace.id,
      repositoryDirectory,
      directory,
      onIsolationChange: (choice) => change(choice),
      // Recorded under the directory this control was rendered for, which may be a worktree and
      // not the repository itself.
      onChanging: (change) => noteBranchChange(directory, change),
      onChanged: () => void reload(),
      disabled: isStarting || isDimmed,
    };
    return <ContributionView contribution={option} props={props} loading={<span data-awaited />} />;
  };

  if (isolation.isFirstLoading) return <span data-awaited />;
  // Without isolation options there is no picker, but a plugin may still offer a setup for the
  // primary folder, which then serves as both repository and directory.
  if (!shown) return (primaryFolder && renderOption('setup', primaryFolder, primaryFolder)) ?? null;
  // A pending state makes the controls inert at once, while disabling them waits for the delay
  // above.
  const { options, choice, problem, isPending } = shown;
  return (
    <div inert={isPending} className="contents">
      <IsolationPicker
        folders={workspace?.folders ?? []}
        options={options}
        choice={choice}
        problem={problem}
        onChange={change}
        onOpen={() => void reload()}
        disabled={isStarting || isDimmed}
        renderBranch={
          optionOf('branch') && ((directory: string) => renderOption('branch', options.directory, directory))
        }
      />
    </div>
  );
}
