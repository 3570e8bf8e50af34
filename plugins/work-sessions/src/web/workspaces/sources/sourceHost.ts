import { useDomainObject } from '@vorn/kernel/react';
import { type Workspace, type WorkspaceSourceProps, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { createContext, useContext, useEffect, useState } from 'react';
import { type FormFields, useWorkspaceFormShell } from '../form/useFolderPicker';

/** A workspace as far as it is filled in. */
export interface WorkspaceDraft {
  name: string;
  color: string;
  /** The primary one first. */
  folders: readonly string[];
}

/** The form for local folders as it was left. */
export interface EnteredFolders {
  fields: FormFields;
  mode: 'existing' | 'new';
  location: string | undefined;
}

type PresentScreen = WorkspaceSourceProps['children'];

/** What a dialog or a step of the first run gives the source that it shows. */
export interface WorkspaceSourceHost {
  origin: 'dialog' | 'onboarding';
  appearance: WorkspaceSourceProps['appearance'];
  /** Where new folders go, until the person chooses. */
  defaultLocation: string | undefined;
  canPickDirectories: boolean;
  pickLocation(current: string | undefined): Promise<string | undefined>;
  onCreated(workspace: Workspace): void;
  onDraft?: (draft: WorkspaceDraft) => void;
  /** What was entered before the person went elsewhere. */
  entered?: EnteredFolders | undefined;
  onEntered?: (entered: EnteredFolders) => void;
  present: PresentScreen;
}

export const WorkspaceSourceHostContext = createContext<WorkspaceSourceHost | undefined>(undefined);

export function useWorkspaceSourceHost(): WorkspaceSourceHost {
  const host = useContext(WorkspaceSourceHostContext);
  if (!host) throw new Error('Workspace forms render only inside a workspace source host.');
  return host;
}

/** Hands each new draft on. */
export function useReportDraft(draft: WorkspaceDraft): void {
  const { onDraft } = useWorkspaceSourceHost();
  const text = JSON.stringify(draft);
  useEffect(() => onDraft?.(JSON.parse(text) as WorkspaceDraft), [text, onDraft]);
}

/** Where new folders are offered to go; undefined until that is known. */
function useDefaultNewFolderLocation(): string | undefined {
  const workspaces = useDomainObject(workspacesObject);
  const [location, setLocation] = useState<string>();
  useEffect(() => {
    let isCurrent = true;
    // Without an answer the person chooses the place.
    workspaces?.methods.newFolderLocation().then(
      ({ path }) => isCurrent && setLocation(path ?? undefined),
      () => {},
    );
    return () => void (isCurrent = false);
  }, [workspaces]);
  return location;
}

export function useWorkspaceLocationServices(): Pick<
  WorkspaceSourceHost,
  'defaultLocation' | 'canPickDirectories' | 'pickLocation'
> {
  const { canPickDirectories, showOpenDialog } = useWorkspaceFormShell();
  return {
    defaultLocation: useDefaultNewFolderLocation(),
    canPickDirectories,
    pickLocation: async (current) => (await showOpenDialog(current === undefined ? {} : { defaultPath: current }))[0],
  };
}
