/*
 * Gathers the workspace list, the active id and the dialog actions into one memoised value for
 * views. State is read from the workspaces object, choosing goes through `chooseWorkspace`, and
 * dialogs open through the shell's navigation object.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { type Workspace, WORKSPACE_DIALOGS_KEY, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { chooseWorkspace, useActiveWorkspaceId } from './activeWorkspace';

export interface WorkspaceContext {
  workspaces: readonly Workspace[];
  activeWorkspaceId: string | null;
  /** The workspaces cannot be reached. */
  isUnavailable: boolean;
  hasUnavailableFolders(workspace: Workspace): boolean;
  setActiveWorkspaceId(id: string | null): void;
  openCreate(): void;
  openEdit(workspaceId: string): void;
  openDelete(workspaceId: string): void;
}

/**
 * Constants and not fresh arrays, because a new array on each render would defeat the memo below.
 */
const NO_WORKSPACES: readonly Workspace[] = [];
const NO_IDS: readonly string[] = [];

/** The workspaces and what any view of them can do. Failures are the dialogs' to show. */
export function useWorkspaceContext(): WorkspaceContext {
  const object = useDomainObject(workspacesObject);
  const sdk = useSdk();
  const navigation = useDomainObject(navigationObject);
  // The list is empty both when there are no workspaces and when the object is absent;
  // `isUnavailable` tells the two apart.
  const workspaces = useDomainState(workspacesObject, (state) => state.workspaces) ?? NO_WORKSPACES;
  const activeWorkspaceId = useActiveWorkspaceId();
  const unavailable = useDomainState(workspacesObject, (state) => state.unavailableFolderIds) ?? NO_IDS;
  return useMemo(() => {
    const openDialog = (input: object) => {
      // Callers do not wait for the dialog, so a rejection is caught and logged here. Without a
      // navigation object nothing happens.
      navigation?.methods
        .openDialog({ dialog: WORKSPACE_DIALOGS_KEY, input })
        .catch(logFailure(sdk, 'Could not open the workspace dialog'));
    };
    return {
      workspaces,
      activeWorkspaceId,
      isUnavailable: object === undefined,
      // One unavailable folder is enough to mark the whole workspace.
      hasUnavailableFolders: ({ folders }) => folders.some(({ id }) => unavailable.includes(id)),
      // Does nothing while the workspaces object is absent; `void` drops the result, as callers
      // expect none.
      setActiveWorkspaceId: (id) => void (object && chooseWorkspace(object, id)),
      openCreate: () => openDialog({ mode: 'create' }),
      openEdit: (workspaceId) => openDialog({ mode: 'edit', workspaceId }),
      openDelete: (workspaceId) => openDialog({ mode: 'delete', workspaceId }),
    };
  }, [sdk, object, navigation, workspaces, activeWorkspaceId, unavailable]);
}
