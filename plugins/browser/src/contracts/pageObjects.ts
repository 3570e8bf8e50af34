import { objectRef, type ObjectRef } from '@vorn/kernel';
import { fileType, urlType, type Pane } from '@vorn/plugin-work-sessions/contracts';
import { PAGE_URL_METADATA_KEY } from './pages';
import { localFilePathFromUrl, localFileUrlFromPath } from './urls';

/** What a page shows: a file of this computer, or a web address. */
export function pageObjectRef(url: string, isWindows: boolean): ObjectRef {
  const path = localFilePathFromUrl(url, isWindows);
  return path === undefined ? objectRef(urlType, url) : objectRef(fileType, path);
}

/** A short name for what a page shows: the file's name or the web address's host. */
export function pageObjectLabel({ type, id }: ObjectRef): string | undefined {
  if (type === fileType.id) return id.split(/[\\/]/).findLast(Boolean) ?? id;
  return type === urlType.id && URL.canParse(id) ? new URL(id).host || undefined : undefined;
}

/** The address that a Browser pane shows; empty for a new pane. */
export function browserPaneUrl(pane: Pick<Pane, 'object' | 'metadata'>): string {
  const url = pane.metadata[PAGE_URL_METADATA_KEY];
  if (url) return url;
  if (pane.object?.type === urlType.id) return pane.object.id;
  return pane.object?.type === fileType.id ? localFileUrlFromPath(pane.object.id) : '';
}
