import type { Pane, WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { filesPaneLocation, type WorkspaceFileInput } from '../../contracts';

const wholeNumber = (text: string | undefined): number | undefined =>
  text !== undefined && /^[1-9]\d*$/.test(text) ? Number(text) : undefined;

export interface PaneTarget {
  /** The file to show; without one the pane shows the tree. */
  file: WorkspaceFileInput | null;
  /** The pane names a file that is in no folder of its session. */
  isOutside: boolean;
  line: number | undefined;
  column: number | undefined;
  revealRequest: string | undefined;
}

/** What a pane's record asks its view to show. */
export function targetOfPane(
  pane: Pick<Pane, 'object' | 'metadata'>,
  folders: readonly WorkspacePathFolder[],
): PaneTarget {
  const file = filesPaneLocation(pane, folders);
  const { line, column, revealRequest, relativePath } = pane.metadata;
  return {
    file,
    isOutside: !file && Boolean(pane.object ?? relativePath),
    line: wholeNumber(line),
    column: wholeNumber(column),
    revealRequest,
  };
}
