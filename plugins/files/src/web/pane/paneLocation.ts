import type { Pane, WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { fileBaseName, filesPaneLocation, filesPanePath, type WorkspaceFileInput } from '../../contracts';

const wholeNumber = (text: string | undefined): number | undefined =>
  text !== undefined && /^[1-9]\d*$/.test(text) ? Number(text) : undefined;

export interface PaneTarget {
  /** The file to show; without one the pane shows the tree. */
  file: WorkspaceFileInput | null;
  /** The file is in no folder of the session, or no longer. Only what was typed into it can be shown. */
  isOutside: boolean;
  line: number | undefined;
  column: number | undefined;
  revealRequest: string | undefined;
}

function placeOutside(path: string | undefined): WorkspaceFileInput | null {
  if (path === undefined) return null;
  const relativePath = fileBaseName(path);
  return { workspaceDirectory: path.slice(0, -relativePath.length), relativePath };
}

/** What a pane's record asks its view to show. */
export function targetOfPane(
  pane: Pick<Pane, 'object' | 'metadata'>,
  folders: readonly WorkspacePathFolder[],
): PaneTarget {
  const inside = filesPaneLocation(pane, folders);
  const { line, column, revealRequest, relativePath } = pane.metadata;
  return {
    file: inside ?? placeOutside(filesPanePath(pane)),
    isOutside: !inside && Boolean(pane.object ?? relativePath),
    line: wholeNumber(line),
    column: wholeNumber(column),
    revealRequest,
  };
}
