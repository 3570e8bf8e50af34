/*
 * Prepares what ChangesPane needs from the workspace and the theme: the session's folders, the
 * primary one among them, and the colours for the highlighter. Without a primary folder it shows a
 * notice instead, so ChangesPane can rely on having one.
 */
import { useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import {
  type PaneProps,
  primaryFolderOf,
  withPrimaryFolder,
  type WorkspacePathFolder,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { DiffHighlighterProvider, type DiffTheme } from '@vorn/ui/diffs';
import { defaultAppearance, effectiveTheme } from '@vorn/ui/themes';
import { FolderX } from 'lucide-react';
import { useMemo } from 'react';
import { ChangesPane } from './ChangesPane';
import { Notice } from './ChangesNotice';

/** The folders that the session works in. They keep their identity until one of them changes. */
function useSessionFolders({ workspaceId, directory }: Pick<PaneProps, 'workspaceId' | 'directory'>) {
  const workspace = useDomainState(workspacesObject, ({ workspaces }) =>
    workspaces.find(({ id }) => id === workspaceId),
  );
  // The list is compared by its text: an equal list built anew gives the same string, and useMemo
  // then returns the earlier array. A session without a workspace gets an empty list.
  const folders = JSON.stringify(workspaceId === null ? [] : withPrimaryFolder(workspace?.folders ?? [], directory));
  return useMemo(() => JSON.parse(folders) as WorkspacePathFolder[], [folders]);
}

/**
 * Stands in while there is no theme state; as a constant it is the same object on every render.
 */
const plainTheme: DiffTheme = { mode: 'light', codeTheme: effectiveTheme(defaultAppearance, 'light').codeTheme };

/**
 * The selector builds a new object each time, so the two fields are compared instead of the
 * identity.
 */
const useDiffTheme = (): DiffTheme =>
  useDomainState(
    themeObject,
    ({ mode, codeTheme }) => ({ mode, codeTheme }),
    (one, other) => one.mode === other.mode && one.codeTheme === other.codeTheme,
  ) ?? plainTheme;

/** The uncommitted changes of one of the session's folders. */
export function ChangesPaneRoot(props: PaneProps) {
  const folders = useSessionFolders(props);
  const { codeTheme, mode } = useDiffTheme();
  const primary = primaryFolderOf(folders);
  if (!primary) {
    return (
      <Notice
        icon={<FolderX />}
        title="No workspace"
        description="Open a workspace session to review its uncommitted changes."
      />
    );
  }
  return (
    <DiffHighlighterProvider codeTheme={codeTheme}>
      <ChangesPane {...props} folders={folders} primaryFolder={primary.path} theme={{ codeTheme, mode }} />
    </DiffHighlighterProvider>
  );
}
