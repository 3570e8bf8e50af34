/*
 * Connects the actions bar to an open work session. It finds the session's directory from the
 * known workspaces, then gives the bar functions that open the changes pane and put text into the
 * session's chat. Failures of either go to the shell's helpers with a message of their own.
 */
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { composerObject } from '@vorn/plugin-chat/contracts';
import { runAction, tellFailure } from '@vorn/plugin-shell/contracts';
import {
  folderLabel,
  sessionsWindowObject,
  withPrimaryFolder,
  type WorkSession,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { CHANGES_PANE_KIND, workSessionDirectory } from '../../contracts';
import type { RepositoryActionProgress } from './RepositoryActionProgress';
import type { RepositoryActionRequests } from './RepositoryActionRequests';
import { RepositoryActionsBar } from './RepositoryActionsBar';

interface RepositoryActionsHeaderProps {
  workSession: WorkSession;
  progress: RepositoryActionProgress;
  requests: RepositoryActionRequests;
}

/** The repository's next step, in the header of an open session. */
export function RepositoryActionsHeader({ workSession, ...shared }: RepositoryActionsHeaderProps) {
  const sdk = useSdk();
  const sessionsWindow = useDomainObject(sessionsWindowObject);
  const composer = useDomainObject(composerObject);
  const workspaces = useDomainState(workspacesObject, (state) => state.workspaces);
  const directory = workSessionDirectory(workSession, workspaces ?? []);
  // Comes after all hooks, so that their order stays the same when a directory turns up later.
  if (directory === undefined) return null;
  const workspace = workspaces?.find(({ id }) => id === workSession.workspaceId);
  const folders = withPrimaryFolder(workspace?.folders ?? [], directory);
  // The text goes to the composer of this session, named by its id.
  const appendToChat = (text: string) =>
    runAction(sdk, 'Could not add the error to the chat', () =>
      composer?.methods.insert({ workSessionId: workSession.id, text }),
    );
  // The directory as key makes a fresh bar for another folder, so an open question about one
  // repository can't be answered for the next. The folder's name is passed only if there are
  // several, and the way into the chat only if there is a composer.
  return (
    <RepositoryActionsBar
      key={directory}
      directory={directory}
      folderName={folders.length > 1 ? folderLabel(directory, folders) : undefined}
      {...shared}
      onOpenChanges={() => {
        // Without a sessions window the whole chain is skipped, including the catch.
        sessionsWindow?.methods
          .openPane({ kind: CHANGES_PANE_KIND, placement: 'group' })
          .catch(tellFailure(sdk, 'Could not open the changes'));
      }}
      {...(composer && { onAppendToChat: (text: string) => void appendToChat(text) })}
    />
  );
}
