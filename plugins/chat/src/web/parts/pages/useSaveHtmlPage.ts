/*
 * Writes an HTML page into a work session's folder and reports the outcome in a toast.
 * useSaveHtmlPage collects the folder, the theme and the domain objects while rendering; its save
 * function builds a standalone document and passes it to savePageToWorkspace, which stores it and
 * may offer to open the file.
 */
import { type DomainObjectHandle, messageOf, objectRef } from '@vorn/kernel';
import { useContributions, useDomainObject } from '@vorn/kernel/react';
import { htmlPagesObject } from '@vorn/plugin-chat/contracts';
import { fileType, openerPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { toast } from '@vorn/ui';
import { useState } from 'react';
import { useOptionalComposerPlace } from '../../common/composerContext';
import { buildHtmlPageDocument } from './buildHtmlPageDocument';
import { usePageTheme } from './pageTheme';

/**
 * The separator follows the folder's own style, and trailing ones are cut first: "C:\work\" and
 * "a.html" give "C:\work\a.html", while "/" gives "/a.html".
 */
const joinFolderPath = (folder: string, path: string) =>
  `${folder.replace(/[\\/]+$/, '')}${folder.includes('\\') ? '\\' : '/'}${path}`;

interface SavedPage {
  pages: DomainObjectHandle<typeof htmlPagesObject>;
  /** Where the saved file can be opened. */
  panes: DomainObjectHandle<typeof panesObject> | undefined;
  folder: string;
  workSessionId: string;
  title: string;
  html: string;
}

/**
 * Failures end in a toast and not in a rejection, so the caller needs no catch of its own.
 */
async function savePageToWorkspace({ pages, panes, folder, workSessionId, title, html }: SavedPage): Promise<void> {
  try {
    const { relativePath } = await pages.methods.save({ workspaceDirectory: folder, title, html });
    const ref = objectRef(fileType, joinFolderPath(folder, relativePath));
    // Runs on a later click, outside the try block, and therefore handles its own failure.
    const openFile = () =>
      void panes?.methods
        .openObject({ workSessionId, ref })
        .catch((error: unknown) => toast.error("Couldn't open the file", { description: messageOf(error) }));
    toast.success(`Saved ${relativePath}`, {
      description: folder,
      ...(panes && { action: { label: 'Open', onClick: openFile } }),
    });
  } catch (error) {
    toast.error("Couldn't save the page", { description: messageOf(error) });
  }
}

interface PageSaver {
  save: (title: string, html: string) => void;
  isSaving: boolean;
}

/** Keeps a page as a file in the session's first folder; undefined where there is none. */
export function useSaveHtmlPage(): PageSaver | undefined {
  const pages = useDomainObject(htmlPagesObject);
  const panes = useDomainObject(panesObject);
  // Without an opener for files the toast has no Open action, though saving still works.
  const opensFiles = useContributions(openerPoint).some(({ metadata }) => metadata.match.type === fileType.id);
  const theme = usePageTheme();
  const { workSessionId, workspaceFolders = [] } = useOptionalComposerPlace() ?? {};
  const folder = workspaceFolders.find(({ isPrimary }) => isPrimary)?.path;
  const [isSaving, setSaving] = useState(false);
  // Comes after all the hooks, whose order must not change between renders.
  if (!pages || !workSessionId || !folder) return undefined;
  return {
    isSaving,
    save(title, page) {
      setSaving(true);
      const html = buildHtmlPageDocument(page, theme, { standalone: true });
      const place = { pages, panes: opensFiles ? panes : undefined, folder, workSessionId };
      void savePageToWorkspace({ ...place, title, html }).finally(() => setSaving(false));
    },
  };
}
