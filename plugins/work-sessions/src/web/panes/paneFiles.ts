/*
 * Works out which file a pane or a resource target stands for, copies that path, whole or
 * relative, and shows it in the file manager. Callers that hold a pane get its path first and then
 * call the copy or reveal function; the registered actions take the path from their target and end
 * in the same two functions. Folders and the clipboard are looked up when an action runs or is
 * offered, so nothing here goes stale after registration.
 */
import { kernelClipboardObject, type PluginSdk, requireObject } from '@vorn/kernel';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  fileType,
  type Pane,
  type PaneKindImplementation,
  resolveWorkspacePath,
  type ResourceActionImplementation,
  type ResourceTarget,
  singleResource,
  type WorkspaceFolderInput,
  workSessionFolders,
  workspacesObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import { revealActionTitle } from '@vorn/ui';

/** The absolute path of the file that a pane shows. */
export function filePathOfPane(pane: Pane, implementation: PaneKindImplementation | undefined): string | undefined {
  try {
    // An empty path counts as none, and the object of the pane is asked next.
    const path = implementation?.path?.(pane);
    if (path) return path;
  } catch {
    // A kind that fails to tell has no path of its own.
  }
  return pane.object?.type === fileType.id ? pane.object.id : undefined;
}

/** The path within the innermost of the folders that holds it; anything else stays as it is. */
function relativePanePath(path: string, folders: readonly WorkspaceFolderInput[]): string {
  const { workspaceDirectory, relativePath } = resolveWorkspacePath(folders, path) ?? {};
  // Outside of all folders both values are undefined. For a folder itself the relative path is
  // empty, and an empty copy would help nobody.
  if (!relativePath) return path;
  // With a folder like C:\work, src/web/a.ts becomes src\web\a.ts; a folder without backslashes
  // keeps the slashes.
  return workspaceDirectory?.includes('\\') ? relativePath.replaceAll('/', '\\') : relativePath;
}

export async function copyPanePath(
  sdk: PluginSdk,
  { path, workSessionId, isRelative }: { path: string; workSessionId: string; isRelative: boolean },
): Promise<void> {
  const text = isRelative ? relativePanePath(path, workSessionFolders(sdk, workSessionId)) : path;
  const clipboard = sdk.domainObjects.get(kernelClipboardObject);
  const copy = () => (clipboard ? clipboard.methods.writeText({ text }) : navigator.clipboard.writeText(text));
  await runAction(sdk, 'Could not copy the path', copy, "The clipboard isn't available.");
}

export async function revealPaneFile(sdk: PluginSdk, path: string): Promise<void> {
  const reveal = () => {
    // Looked up within the callback, so that missing workspaces fail inside runAction and not
    // before it.
    return requireObject(
      sdk.domainObjects,
      workspacesObject,
      'Workspaces are unavailable.',
    ).methods.revealInFileManager({ path });
  };
  await runAction(sdk, 'Could not reveal the file', reveal, "The file manager isn't available.");
}

const paneFilePath = (target: ResourceTarget): string | undefined => {
  const ref = singleResource(target)?.ref;
  // An empty id gives undefined, so no action applies to it.
  return ref?.type === fileType.id && ref.id ? ref.id : undefined;
};

const allWorkspaceFolders = ({ domainObjects }: PluginSdk): WorkspaceFolderInput[] =>
  (domainObjects.get(workspacesObject)?.getState().workspaces ?? []).flatMap(({ folders }) => folders);

/** The actions on a file, wherever one is shown. */
export function registerPaneResourceActions(sdk: PluginSdk): void {
  const copy = (isRelative: boolean): ResourceActionImplementation => ({
    appliesTo: (target) => paneFilePath(target) !== undefined,
    async run(target) {
      const path = paneFilePath(target);
      if (path) await copyPanePath(sdk, { path, workSessionId: target.workSessionId, isRelative });
    },
  });
  sdk.extensions.implement(workSessionsPlugin.resourceActions['copy-path'], copy(false));
  sdk.extensions.implement(workSessionsPlugin.resourceActions['copy-relative-path'], copy(true));
  sdk.extensions.implement(workSessionsPlugin.resourceActions['reveal-in-file-manager'], {
    title: () => revealActionTitle(),
    appliesTo(target) {
      const path = paneFilePath(target);
      // Copying works for any file path, but revealing is offered only within a folder of some
      // workspace, not just of this session.
      return path !== undefined && resolveWorkspacePath(allWorkspaceFolders(sdk), path) !== null;
    },
    async run(target) {
      const path = paneFilePath(target);
      if (path) await revealPaneFile(sdk, path);
    },
  });
}
