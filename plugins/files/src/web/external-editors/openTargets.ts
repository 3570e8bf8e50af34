/*
 * Works out where a file can be opened besides the app, which place comes first, and opens it
 * there. The installed editors come from a query that is kept for good, the last place from a
 * stored value. The hook joins the two, and a successful `open` writes the stored value, which in
 * turn changes the preferred target.
 */
import { useQuery } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { storedValue, useContextKey, useDomainObject, useValue } from '@vorn/kernel/react';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { z } from 'zod';
import {
  documentsObject,
  EXTERNAL_EDITORS,
  type ExternalEditorId,
  joinWorkspacePath,
  type WorkspaceFileInput,
} from '../../contracts';
import { type FilesServices, requireDocuments } from '../services';

/** An editor, or the system's file manager. */
export type OpenTarget = ExternalEditorId | 'file-manager';

/** What a file was opened in last. */
const lastTarget = storedValue('files.preferredExternalEditor', z.string(), '');

export const externalEditorLabel = (id: ExternalEditorId): string =>
  EXTERNAL_EDITORS.find((editor) => editor.id === id)?.label ?? id;

/**
 * Walks the table and not the ids, so the order is the table's, an id given twice appears once,
 * and one that the table lacks is dropped.
 */
const inTableOrder = (ids: readonly ExternalEditorId[]): ExternalEditorId[] =>
  EXTERNAL_EDITORS.map(({ id }) => id).filter((id) => ids.includes(id));

/** Asked once in a window: whoever installs an editor opens another one. */
export const externalEditorsQuery = (sdk: Pick<FilesServices['sdk'], 'domainObjects'>) => ({
  queryKey: ['vorn.files', 'external-editors'],
  async queryFn() {
    return inTableOrder((await requireDocuments(sdk).listExternalEditors()).editors);
  },
  staleTime: Infinity,
  gcTime: Infinity,
});

/**
 * Only reads the cache and starts no request: undefined until the query has been answered.
 */
export const cachedInstalledEditors = ({ sdk, queries }: Pick<FilesServices, 'sdk' | 'queries'>) =>
  queries.getQueryData<ExternalEditorId[]>(externalEditorsQuery(sdk).queryKey);

export interface ExternalEditorTargets {
  /** In the order of the menu; null until it is known. */
  availableTargets: readonly OpenTarget[] | null;
  /**
   * Null while the targets are unknown, and also when there are none.
   */
  preferredTarget: OpenTarget | null;
  error: string | null;
  open(target: OpenTarget): Promise<void>;
}

/** Where else the file can be opened, and where it mostly is. */
export function useExternalEditorTargets(
  { sdk }: Pick<FilesServices, 'sdk'>,
  file: WorkspaceFileInput | null,
): ExternalEditorTargets {
  const documents = useDomainObject(documentsObject);
  const workspaces = useDomainObject(workspacesObject);
  const hasFileManager = useContextKey('kernel/zudovuz') && workspaces !== undefined;
  // Held back until the documents object is there, since the query asks it for the editors.
  const { data: editors, error: listError } = useQuery({ ...externalEditorsQuery(sdk), enabled: Boolean(documents) });
  const last = useValue(lastTarget);
  // The failure of the last opening, which is shown before one of the listing.
  const [error, setError] = useState<string | null>(null);

  const availableTargets: OpenTarget[] | null = editors
    ? [...editors, ...(hasFileManager ? (['file-manager'] as const) : [])]
    : null;
  // A stored target that is not in the list gives way to the first one: with `[a, b]` and `c`
  // stored, `a` is preferred.
  return {
    availableTargets,
    preferredTarget: availableTargets?.find((target) => target === last) ?? availableTargets?.[0] ?? null,
    error: error ?? (listError ? messageOf(listError, 'The file operation failed.') : null),
    async open(target) {
      // Without a file nothing happens, and an earlier error stays.
      if (!file) return;
      setError(null);
      try {
        if (target === 'file-manager') {
          if (!workspaces) throw new Error('Revealing files is unavailable.');
          const path = joinWorkspacePath(file.workspaceDirectory, file.relativePath);
          await workspaces.methods.revealInFileManager({ path });
        } else {
          await requireDocuments(sdk).openExternalEditor({ ...file, editor: target });
        }
        // Reached only when nothing was thrown, so a target that failed does not become the
        // preferred one.
        lastTarget.set(target);
      } catch (failure) {
        setError(messageOf(failure, 'The file operation failed.'));
      }
    },
  };
}
