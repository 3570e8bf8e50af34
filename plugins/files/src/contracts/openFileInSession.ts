import type { DomainObjectHandle } from '@vorn/kernel';
import { fileType, type Pane, type panesObject } from '@vorn/plugin-work-sessions/contracts';
import { FILE_PANE_METADATA_KEYS, FILES_PANE_KIND } from './panePaths';

/** Shows a file in the pane kind that opens it, at a line when one is given. Null when no pane opens files. */
export async function openFileInSession(
  panes: DomainObjectHandle<typeof panesObject>,
  { workSessionId, path, line, column }: { workSessionId: string; path: string; line?: number; column?: number },
): Promise<Pane | null> {
  const pane = await panes.methods.openObject({ workSessionId, ref: { type: fileType.id, id: path } });
  if (!pane || pane.kind !== FILES_PANE_KIND || line === undefined) return pane;
  const { line: _line, column: _column, ...metadata } = pane.metadata;
  return panes.methods.update({
    workSessionId,
    paneId: pane.id,
    metadata: {
      ...metadata,
      [FILE_PANE_METADATA_KEYS.line]: String(line),
      ...(column !== undefined && { [FILE_PANE_METADATA_KEYS.column]: String(column) }),
      // Another one each time: who asks for a line again may have scrolled away.
      [FILE_PANE_METADATA_KEYS.revealRequest]: crypto.randomUUID(),
    },
  });
}
